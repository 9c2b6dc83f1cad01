/*
 * Draws bodies with contours and looks for dark pixels where a line should be. GxContours renders
 * into a white float texture and reads it back into texels, which CountDark samples on a short way
 * across a given point. The expected points come from geometry, such as the circle where sight
 * touches a ball or the pose of a bent arm, and not from stored pictures. CountDark combines the
 * texels of the last Draw with the present view, so the view must stay as it is between the two.
 */
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/TestArm.h"
#include "UI/Gx/BodyFixture.h"

#include <cmath>
#include <numbers>

using namespace UI::Gx;
using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::BodyModel;
using Model::Base::BodyModelBuilder;
using Model::Base::ViewDirection;

namespace {

constexpr float Circle = 2 * std::numbers::pi_v<float>;

/// With a radius of 1, and without any edge that is drawn. One half is the mirror image of the other, as
/// modellers make them: where they meet, -0 meets 0. At the poles, every second triangle has no area.
Ref<const BodyModel> MakeBall() {
    constexpr int Rows = 32;
    BodyModelBuilder builder;
    const auto getPoint = [](int column, int row) {
        const float up = Circle / 2 * static_cast<float>(row) / Rows;
        // There are 64 columns to a full turn, but only 0 to 32 are used. They make the half where
        // x isn't negative, and the mirrored triangles make the other.
        const float around = Circle * static_cast<float>(column) / (2 * Rows);
        // The sine of a rounded pi isn't quite 0, so radius and x are set to 0 by hand. Otherwise
        // the corners at the lower pole would lie apart, and the halves would not meet at column
        // 32.
        const float radius = row % Rows == 0 ? 0 : std::sin(up);
        return Vector3f{column % Rows == 0 ? 0 : radius * std::sin(around), std::cos(up),
                        radius * std::cos(around)};
    };
    const auto add = [&](Vector3f a, Vector3f b, Vector3f c) {
        builder.AddTriangle({{a, b, c}, {a, b, c}}, {}, 0);
        for (Vector3f* const corner : {&a, &b, &c})
            corner->x = -corner->x;
        // A mirror turns the winding round, so b and c change places to keep the same side of the
        // triangle outside.
        builder.AddTriangle({{a, c, b}, {a, c, b}}, {}, 0);
    };
    for (int row = 0; row < Rows; ++row)
        for (int column = 0; column < Rows; ++column) {
            add(getPoint(column, row), getPoint(column, row + 1), getPoint(column + 1, row + 1));
            add(getPoint(column, row), getPoint(column + 1, row + 1), getPoint(column + 1, row));
        }
    return builder.Finish();
}

class GxContours : public BodyFixture {
protected:
    static constexpr int32_t Pixels = 512; ///< of each side

    GxContours() {
        view = ViewState(configuration, {0, 0, Pixels, Pixels});
        view.style = RenderStyle::Plot;
    }

    void Draw(DrawPhase phase = DrawPhase::Opaque) {
        RenderPassDescriptor pass;
        pass.colors[0].texture = MakeTarget(TextureFormat::Rgba32F, Pixels, Pixels);
        pass.colors[0].clearColor = {1, 1, 1, 1};
        pass.depth.texture = MakeTarget(TextureFormat::Depth32F, Pixels, Pixels);
        bodies->Update();
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        {
            RenderCommandEncoder encoder(buffer, pass);
            // A time of 0 stands for a still picture. Otherwise the pose has to be there before
            // the bodies are drawn with it.
            if (animationTime != 0)
                bodies->Animate(encoder, animationTime);
            const RenderCommandEncoder::View eye{view.view, view.projection};
            encoder.SetViews({&eye, 1});
            view.phase = phase;
            bodies->Draw(encoder, view);
        }
        buffer.Commit();
        texels = Read<Texel>(pass.colors[0].texture);
    }

    /// How many pixels of a line stand side by side on the way outwards through this point.
    int CountDark(const Vector3f& point, const Vector3f& middle) const {
        const Matrix4f matrix = view.view * view.projection;
        // Both points need a place on the screen, or value() throws, and the places must differ,
        // as their distance is a divisor below. The point should also be more than 4 pixels from
        // the border, because the samples aren't clipped.
        const Vector3f place = view.WorldToScreen(matrix, point).value();
        const Vector3f start = view.WorldToScreen(matrix, middle).value();
        const float length = std::hypot(place.x - start.x, place.y - start.y);
        int count = 0;
        // Nine samples, one pixel apart. On a slant two of them can fall into the same pixel,
        // which then counts twice.
        for (float step = -4; step <= 4; ++step) {
            const auto x = static_cast<size_t>(place.x + (place.x - start.x) / length * step);
            const auto y = static_cast<size_t>(place.y + (place.y - start.y) / length * step);
            count += texels[y * Pixels + x][1] < 0.5f;
        }
        return count;
    }

    using Texel = std::array<float, 4>;
    std::vector<Texel> texels;
};

} // namespace

TEST_F(GxContours, GoRoundBallsWithoutAGap) {
    const struct {
        const char* name;
        ViewDirection direction;
        Vector3f eye;
        float scale; ///< of x; the others have its amount
    } cases[] = {
        {"from the front", ViewDirection::Perspective, {0, 0, 10}, 1},
        {"from aside", ViewDirection::Perspective, {-3, 6, 4}, 1},
        {"from near", ViewDirection::Perspective, {1, 1, 2}, 0.5f},
        {"mirrored", ViewDirection::Perspective, {5, 1, 6}, -1},
        {"from above, where the pole is", ViewDirection::Top, {0, 0, 10}, 1},
        {"on a plan, large", ViewDirection::Front, {0, 0, 10}, 1.5f},
    };
    TestProp& ball = AddProp(MakeBall());
    for (const auto& [name, direction, eye, scale] : cases) {
        const float size = std::abs(scale);
        Matrix4f place;
        // Only x takes the sign, so a scale of -1 mirrors the ball and turns the winding of its
        // triangles round, while y and z keep the plain size.
        place.m[0] = scale;
        place.m[5] = place.m[10] = size;
        ball.transformation.Set(place, false);
        view.direction = direction;
        // The angle shrinks with the distance, so that a length at the target looks about equally
        // large: 18 degrees from 10 away, about 73.5 from 2.45.
        view.SetUpView({.eye = eye, .target = {}, .up = {0, 1, 0}, .fieldOfView = 60 / eye.GetLength() * 3});
        Draw();
        const bool isPerspective = direction == ViewDirection::Perspective;
        const Vector3f towards = isPerspective ? eye.GetNormalized() : view.forward * -1;
        // It doesn't matter to which side this points, as the angles below go all the way round.
        const Vector3f right = towards.Cross(view.up).GetNormalized();
        const Vector3f up = right.Cross(towards);
        // Where sight touches the ball.
        const float lift = isPerspective ? size * size / eye.GetLength() : 0;
        const float radius = std::sqrt(size * size - lift * lift);
        for (int i = 0; i < 90; ++i) {
            const float angle = Circle * static_cast<float>(i) / 90;
            const Vector3f rim = towards * lift + (right * std::cos(angle) + up * std::sin(angle)) * radius;
            const int count = CountDark(rim, {});
            // A gap would give 0, and a line that is too wide more than 3.
            EXPECT_TRUE(count >= 1 && count <= 3) << name << " " << i << ": " << count;
            // Halfway between the nearest point and the rim the surface is smooth, so a dark pixel
            // there would be an edge between triangles that wrongly counts as contour.
            EXPECT_EQ(CountDark(towards * size + (rim - towards * size) * 0.5f, {}), 0) << name << " " << i;
        }
    }
}

TEST_F(GxContours, FollowBodiesThatBend) {
    const Ref<BodyModel> arm = Model::Base::MakeArm();
    // With no edge marked, dark pixels along the arm have to come from its contour.
    for (uint8_t& flag : arm->edgeFlags)
        flag = 0;
    arm->Finish();
    auto& item = static_cast<Model::Base::Static&>(
        *project->objects.AppendWithoutUndo(std::make_unique<Model::Base::Static>(project.get())));
    item.body->model.Set(Model::Base::StoredBodyModel::Share(arm, nullptr), false);
    bodies->AddInstance({.object = &item,
                         .body = &item.body,
                         .animated = &item,
                         .getDefaultMaterial = [](MaterialCache& cache) {
                             return cache.GetColorMaterial(0xFFFFFFFF, 0, 0);
                         }});
    LookFrom({0, 0, 15});
    Model::Base::BodyRigPose pose(*arm->rig, arm->animations[0]);
    // Neither is 0, for which Draw would leave out the animation. The pose below is evaluated at
    // the same time as the picture.
    for (const float time : {0.3f, 0.6f}) {
        animationTime = time;
        Draw();
        pose.Evaluate(time);
        for (const float side : {-0.1f, 0.1f}) {
            const auto bend = [&](float y) { // It has corners only at its ends.
                // Each end is moved by its own part of the rig. Between them the side is straight,
                // so the mean of both ends lies on it.
                return (pose.TransformPoint({{2}, {1}}, {0, y, 0}) +
                        pose.TransformPoint({{4}, {1}}, {2, y, 0})) /
                       2;
            };
            // The way goes from the middle line outwards through one long side, then through the
            // other.
            EXPECT_GE(CountDark(bend(side), bend(0)), 1) << time;
        }
    }
}

/// Light goes on while a worker looks for the edges of what has just been selected.
TEST_F(GxContours, StandOutOverALitPicture) {
    TestProp& ball = AddProp(MakeBall());
    view.style = RenderStyle::Live;
    LookFrom({0, 0, 10});
    Draw(DrawPhase::Overlay);
    EXPECT_EQ(CountDark({0, 1, 0}, {}), 0);
    ball.selected.Set(true, false);
    Draw(DrawPhase::Overlay); // Without workers, the edges are there at once.
    // The picture is compared with the white it was cleared to, and not searched with CountDark,
    // so a line of a bright colour is found as well.
    EXPECT_NE(texels, std::vector<Texel>(texels.size(), Texel{1, 1, 1, 1}));
}
