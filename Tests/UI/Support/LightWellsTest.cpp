#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "UI/Support/ControlPane/FixtureWindow.h"
#include "UI/Support/WidgetFixture.h"
#include "UI/Support/Widgets/GxUiLabel.h"
#include "UI/Support/Widgets/GxUiSlider.h"

using namespace Model::Base;
using namespace UI::Support;
using namespace UI::Support::ControlPane;
using Core::Types::MakeRef;

namespace {

/// One column, whose fixtures are patched one after the other.
class LightWells : public WidgetFixture {
protected:
    LightWells() { builder.AddNamed(project.universes, Core::Types::String(U"Stage")); }
    ~LightWells() override {
        column = nullptr;
        root = nullptr;
    }

    LightingFixture& Add(std::unique_ptr<LightingFixture> fixture, uint16_t address) {
        LightingFixture& added = *fixture;
        SampleFixtures::Patch(added, address);
        project.objects.AppendWithoutUndo(std::move(fixture));
        fixtures.push_back(&added);
        column = MakeRef<FixtureWindow>(*root, state, FixtureWindow::Kind(added, coordinator.fixtureFeatures),
                                        fixtures);
        column->SetBounds(Place(0, 0, 130, column->GetPreferredSize().y));
        return added;
    }

    /// From top to bottom, at this distance from the left.
    template <typename T>
    T& Find(size_t index, int x) const {
        std::vector<T*> found;
        for (int y = 0; y < column->GetHeight(); ++y)
            if (auto* const widget = dynamic_cast<T*>(column->FindAt({x, y}));
                widget && (found.empty() || found.back() != widget))
                found.push_back(widget);
        return *found.at(index);
    }
    GxUiSlider& FindSlider(size_t index) const { return Find<GxUiSlider>(index, 20); }
    std::string GetText(size_t index) const { return Find<GxUiLabel>(index, 120).text.ToStdString(); }
    float GetValue(size_t slider) const { return FindSlider(slider).GetRange().low; }

    /// As a click on a slider without a value does: within half a pixel.
    void Set(size_t index, float value) {
        GxUiSlider& slider = FindSlider(index);
        slider.Clear();
        const int width = slider.GetWidth();
        const auto x = static_cast<int>(std::lround(2 + value * static_cast<float>(width - 4)));
        slider.OnMouse(MouseKind::LeftDown, {x, 5}, {}, 0);
        slider.OnMouse(MouseKind::LeftUp, {x, 5}, {}, 0);
    }
    std::vector<int> GetLevels(uint32_t address, uint32_t count) const {
        const auto output = project.universes.At(0)->GetOutput();
        return {output.begin() + address - 1, output.begin() + address - 1 + count};
    }

    Builder builder;
    Project& project = *builder.project;
    ProjectCoordinator coordinator;
    PaneState state{project, coordinator};
    FixtureWindow::Fixtures fixtures;
    Ref<GxUiWindow> root = MakeRef<GxUiWindow>(*space);
    Ref<FixtureWindow> column;
};

using Levels = std::vector<int>;

TEST_F(LightWells, AShutterClosesStrobesAndOpens) {
    constexpr size_t Shutter = 1;
    const LightingFixture& head = Add(SampleFixtures::CreateMovingHead(builder), 1);
    const auto getText = [&] { return GetText(4); };
    EXPECT_EQ(getText(), "O");
    const struct {
        float position;
        const char* text;
        float read;
    } cases[] = {{0, "I", -1}, {1, "O", -2}, {0.5f, "6.0Hz", 6}};
    for (const auto& [position, text, read] : cases) {
        Set(Shutter, position);
        EXPECT_EQ(getText(), text);
        manager.RunFrame();
        EXPECT_NEAR(*head.GetFeatureValue(Fixture::ShutterFeature, 0), read, 0.1f) << text;
        column->Update();
        EXPECT_EQ(getText(), text) << "read back";
        EXPECT_NEAR(GetValue(Shutter), position, 0.01f);
    }
    Add(SampleFixtures::CreateMovingHead(builder), 21);
    EXPECT_EQ(getText(), "-");
    EXPECT_FALSE(FindSlider(Shutter).HasValue());
}

TEST_F(LightWells, ThreeFlagsMakeAColour) {
    constexpr size_t Hue = 2;
    constexpr size_t Saturation = 3;
    Add(SampleFixtures::CreateMovingHead(builder), 1);
    Set(Saturation, 1);
    EXPECT_EQ(GetLevels(7, 3), (Levels{0, 255, 255}));
    Set(Hue, 0.5f);
    EXPECT_EQ(GetLevels(7, 3), (Levels{255, 0, 0}));
    Set(Hue, 1);
    EXPECT_EQ(GetLevels(7, 3), (Levels{0, 255, 255}));
    builder.SetLevels(7, {0, 128, 0});
    column->Update();
    EXPECT_NEAR(GetValue(Hue), 1 / 3.0f + 0.5f, 1e-3f);
    EXPECT_NEAR(GetValue(Saturation), 0.5f, 0.01f);
}

} // namespace
