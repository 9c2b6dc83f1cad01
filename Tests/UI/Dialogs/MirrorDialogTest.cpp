/*
 * Mirrors a box in the three plots, sideways and upside down, with and without a copy, and checks
 * what the project remembers of the choices. The arrow keys choose the direction, the fields after
 * it are passed with Tab, and Enter confirms. A second test follows the adjustment that an object
 * has for the plot from above.
 */
#include "UI/Dialogs/MirrorDialog.h"

#include "UI/Dialogs/EditingFixture.h"

#include <numbers>

namespace {

class MirrorDialogs : public EditingFixture {
protected:
    // The point (1, 1, 1) is the position the dialog offers unless a step types another.
    void Run(const SimulatorView& view, std::vector<std::function<void()>> steps, bool canCopy = true) {
        Play(std::move(steps));
        UI::Dialogs::MirrorDialog::Run({}, view, {1, 1, 1}, canCopy);
    }
};

TEST_F(MirrorDialogs, MirrorAsTheViewShowsIt) {
    AddBox({2, 3, 4});
    const std::vector<Vector3f> before = GetPlaces();
    const struct {
        SimulatorView& view;
        Vector3f sideways;
        Vector3f upsideDown;
    } cases[] = {
        {top, {-2, 3, 4}, {2, 3, -4}}, {front, {-2, 3, 4}, {2, -3, 4}}, {side, {2, 3, -4}, {2, -3, 4}}};
    for (const auto& [view, sideways, upsideDown] : cases) {
        // The 0 replaces the offered position, so that mirroring just changes the sign of one
        // coordinate.
        Run(view, {Hit(Key::Up), Fill(nullptr), Fill(U"0"), Hit(Key::Enter)});
        ExpectPlaces({sideways});
        ExpectUndoTo(before);
        Run(view, {Hit(Key::Down), Fill(nullptr), Fill(U"0"), Hit(Key::Enter)});
        ExpectPlaces({upsideDown});
        ExpectUndoTo(before);
    }

    // The project remembers both choices. Without a copy, the second one stays for the next time.
    Run(front,
        {Hit(Key::Up), Fill(nullptr), Fill(nullptr), [this] { display->Type(U" "); }, Hit(Key::Enter)});
    // Mirrored at the offered 1, the x of 2 becomes 2 * 1 - 2 = 0. The space has switched on the
    // copy, so the first box stays.
    ExpectPlaces({{2, 3, 4}, {0, 3, 4}});
    ExpectUndoTo(before);
    EXPECT_TRUE(project->mirrorsSideways.Get());
    Run(front, {Hit(Key::Down), Hit(Key::Enter)}, false);
    EXPECT_EQ(project->objects.GetCount(), 1u);
    // The choice to copy survives a run in which copying isn't possible.
    EXPECT_TRUE(project->mirrorsCopy.Get());
    EXPECT_FALSE(project->mirrorsSideways.Get());
}

TEST_F(MirrorDialogs, MirrorsPlotAdjustmentsInSlightlyTurnedViews) {
    constexpr float Degree = std::numbers::pi_v<float> / 180;
    auto& adjustment = *AddBox({1, 1, 1}).FindPlotTransformation(Model::Base::PlotSpace::Top);
    // Mirroring sideways has to reverse both x and the angle, and to leave the 0.2 alone.
    const auto make = [](float x, float angle) {
        return Matrix4f::CreateRotationY(angle * Degree) * Matrix4f::CreateTranslation(x, 0, 0.2f);
    };
    const auto expect = [&](const Matrix4f& expected) {
        // The origin shows the shift, and the second point the turn as well.
        for (const Vector3f& point : {Vector3f(), Vector3f(1, 0, 0)})
            EXPECT_LT((adjustment.Get().TransformPoint(point) - expected.TransformPoint(point)).GetLength(),
                      1e-5f);
    };
    // A turn of 0.3 degrees moves a point at distance 1 by about 0.005, far more than expect
    // allows. The result still has to be the same as in the straight view.
    for (const float turn : {0.0f, 0.3f * Degree}) {
        const Matrix4f camera = top.camera->GetTransformation();
        top.camera->SetTransformation(Matrix4f::CreateRotation({0, 0, 1}, turn) * camera, false);
        adjustment.Set(make(0.5f, 10), false);
        Run(top, {Hit(Key::Up), Hit(Key::Enter)});
        expect(make(-0.5f, -10));
        // Mirrors back. Up isn't needed again, as the project remembers the direction.
        Run(top, {Hit(Key::Enter)});
        expect(make(0.5f, 10));
        // The box lies at 1, right where it is mirrored, so its own place doesn't change.
        ExpectPlaces({{1, 1, 1}});
    }
}

} // namespace
