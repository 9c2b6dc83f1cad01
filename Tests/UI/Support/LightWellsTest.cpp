/*
 * Moves the sliders of a fixture column and checks the channel levels that come out, then sets
 * levels and checks what the sliders show. Add patches a fixture, hands it to the project and
 * builds the column anew over all fixtures in the list; AddLamp first makes a fixture from a list
 * of channels. The tests find sliders and labels by their place from top to bottom, and click them
 * with mouse events. Levels reach the sliders when the column is updated, so a test that reads
 * back has to call Update first.
 */
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "Model/Base/Optics/LightingFixtureBeams.h"
#include "Model/RealTime/TestMechanics.h"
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
    using Request = Model::RealTime::ControlRequest;

    // GetLevels reads the first universe, so there has to be one before a fixture is patched.
    LightWells() { builder.AddNamed(project.universes, Core::Types::String(U"Stage")); }
    // The column goes before the window it stands in, and both go while the project, the state and
    // the list of fixtures still exist.
    ~LightWells() override {
        column = nullptr;
        root = nullptr;
    }

    // The project takes the fixture over, so the reference stays good after the move. The list
    // isn't cleared here: a second call gives a column for both fixtures, of the kind of the newer
    // one. References to sliders of the previous column must not be kept.
    LightingFixture& Add(std::unique_ptr<LightingFixture> fixture, uint16_t address) {
        LightingFixture& added = *fixture;
        SampleFixtures::Patch(added, address);
        project.objects.AppendWithoutUndo(std::move(fixture));
        fixtures.push_back(&added);
        column = MakeRef<FixtureWindow>(*root, state, FixtureWindow::Kind(added, coordinator.fixtureFeatures),
                                        fixtures);
        // As high as it wants to be, since Find looks for widgets down to this height.
        column->SetBounds(Place(0, 0, 130, column->GetPreferredSize().y));
        return added;
    }

    /// From 0 to 1 over the whole channel, or over two.
    struct Channel {
        uint32_t type;
        uint32_t identifier = Request::EmitterLevels;
        float from = 0;
        float to = 1;
    };
    // Makes a lamp with one light source and one mode, whose channels follow each other from
    // address 1. With areFine each channel takes two addresses, so the third one lies at 5 and 6.
    // The new lamp stands alone in the column, but lamps of earlier calls stay in the project, at
    // the same address.
    LightingFixture& AddLamp(const std::vector<Channel>& channels, bool areFine = false) {
        auto lamp = LightingFixture::Create(&project, LightingFixture::FixtureTypes::Generic);
        lamp->libraryIdentifier = Core::Types::Uuid::Create();
        auto source = std::make_unique<LightingFixtureLightSource>(&project);
        source->apertures.Add({.cell = 1});
        lamp->lightSources.AppendWithoutUndo(std::move(source));
        auto controller = std::make_unique<FixtureController>(*lamp);
        auto& parameters = controller->modes.emplace_back().parameters;
        for (const auto& [type, identifier, from, to] : channels) {
            FixtureControllerParameter::Command command;
            command.type = type;
            command.identifier = identifier;
            command.first = command.last = 1;
            // The highest value of one byte, or of a coarse and a fine byte together.
            command.to = areFine ? 65535 : 255;
            command.fromValue = from;
            command.toValue = to;
            parameters.emplace_back().commands = {command};
            if (!areFine)
                continue;
            parameters.back().resolution = FixtureControllerParameter::Resolution::Coarse;
            // The index of the parameter that is appended next: with one parameter in the list,
            // the fine one gets index 1. The appending can move the parameters, which is why they
            // are reached through back() each time.
            parameters.back().fineChannel = static_cast<int16_t>(parameters.size());
            parameters.emplace_back();
        }
        controller->activeMode.Store(0);
        lamp->controllers.AppendWithoutUndo(std::move(controller));
        lamp->CompleteParts();
        fixtures.clear();
        return Add(std::move(lamp), 1);
    }

    /// From top to bottom, at this distance from the left.
    template <typename T>
    T& Find(size_t index, int x) const {
        // A widget is hit on each row of pixels that it covers, so it is taken once, when it
        // differs from the last one found. The index counts widgets of type T alone, and at()
        // throws if there are too few.
        std::vector<T*> found;
        for (int y = 0; y < column->GetHeight(); ++y)
            if (auto* const widget = dynamic_cast<T*>(column->FindAt({x, y}));
                widget && (found.empty() || found.back() != widget))
                found.push_back(widget);
        return *found.at(index);
    }
    GxUiSlider& FindSlider(size_t index) const { return Find<GxUiSlider>(index, 20); }
    std::string GetText(size_t index) const { return Find<GxUiLabel>(index, 120).text.ToStdString(); }
    // With a single fixture the low end of the range is the value itself.
    float GetValue(size_t slider) const { return FindSlider(slider).GetRange().low; }

    /// As a click on a slider without a value does: within half a pixel.
    void Set(size_t index, float value) {
        // The track leaves 2 pixels at either side: 0 is clicked at x = 2 and 1 at the width less
        // 2. The slider is cleared first, because a click on one with a value may take hold of the
        // thumb.
        GxUiSlider& slider = FindSlider(index);
        slider.Clear();
        const int width = slider.GetWidth();
        const auto x = static_cast<int>(std::lround(2 + value * static_cast<float>(width - 4)));
        slider.OnMouse(MouseKind::LeftDown, {x, 5}, {}, 0);
        slider.OnMouse(MouseKind::LeftUp, {x, 5}, {}, 0);
    }
    /// Sends what all sliders of the well show: the thumb moves by less than a level.
    void SendAgain(size_t index) {
        GxUiSlider& slider = FindSlider(index);
        // A place on the thumb, between 3 and the width less 3, so that the press takes hold of
        // it. Shift is down during the move of one pixel alone, which makes that a fine one.
        const auto x =
            static_cast<int>(static_cast<float>(slider.GetWidth() - 6) * slider.GetRange().low) + 3;
        slider.OnMouse(MouseKind::LeftDown, {x, 5}, {}, 0);
        slider.OnMouse(MouseKind::Move, {x + 1, 5}, {}, Platform::Windows::ModifierShift);
        slider.OnMouse(MouseKind::LeftUp, {x + 1, 5}, {}, 0);
    }
    void SetColor(float hue, float saturation, float intensity) {
        Set(0, hue);
        Set(1, saturation);
        Set(2, intensity);
    }
    std::vector<int> GetLevels(uint32_t address, uint32_t count) const {
        // Addresses count from 1 and the output from 0: address 7 is element 6.
        const auto output = project.universes.At(0)->GetOutput();
        return {output.begin() + address - 1, output.begin() + address - 1 + count};
    }

    const std::vector<Channel> rgb{{Request::Emitter1}, {Request::Emitter1 + 1}, {Request::Emitter1 + 2}};
    // Copies elements of rgb, which must therefore be declared before it.
    const std::vector<Channel> wrgb{{Request::Dimmer}, rgb[0], rgb[1], rgb[2]};
    const std::vector<Channel> xy{{Request::XFraction, Request::XyColor},
                                  {Request::YFraction, Request::XyColor},
                                  {Request::XyBrightness, Request::XyColor}};

    /// In so many seconds, at 60 frames a second.
    int CountFlashes(const LightingFixture& lamp, uint32_t seconds) {
        // Counts the changes from dark to lit in the first cell of the first beam. The light is
        // taken as lit before the first frame, so a lamp that simply shines gives 0.
        int count = 0;
        bool wasLit = true;
        for (uint32_t frame = 0; frame < 60 * seconds; ++frame) {
            // Steps of 16, 17 and 17 milliseconds make 50 for three frames, and exactly 1000 for
            // sixty.
            manager.Run(frame % 3 == 0 ? 16 : 17);
            LightBeam::RealTimeState state;
            lamp.GetBeams().Get()[0]->CopyRealTimeState(state);
            const bool isLit = state.parameters.cellColors[0].y > 0;
            count += isLit && !wasLit;
            wasLit = isLit;
        }
        return count;
    }

    // The order matters: the project is a reference into the builder, and the state refers to the
    // project and the coordinator. The column comes last and is destroyed first.
    Model::RealTime::TestManager manager;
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
    // Looks the label up at each call, because Add replaces the column.
    const auto getText = [&] { return GetText(4); };
    EXPECT_EQ(getText(), "O");
    // The feature reads -1 for closed and -2 for open, and a positive value is the rate of the
    // strobe. The strobe has to stay last, since the flashes are counted with it below.
    const struct {
        float position;
        const char* text;
        float read;
    } cases[] = {{0, "I", -1}, {1, "O", -2}, {0.5f, "6.0Hz", 6}};
    for (const auto& [position, text, read] : cases) {
        Set(Shutter, position);
        EXPECT_EQ(getText(), text);
        // The value of the feature is read after the manager has run.
        manager.Run(1);
        EXPECT_NEAR(*head.GetFeatureValue(Fixture::ShutterFeature, 0), read, 0.1f) << text;
        column->Update();
        EXPECT_EQ(getText(), text) << "read back";
        EXPECT_NEAR(GetValue(Shutter), position, 0.01f);
    }
    // Without the dimmer the beam would be dark and no flash could be seen. Six a second for ten
    // seconds make 60.
    builder.SetLevels(5, {255}); // Its dimmer.
    EXPECT_NEAR(CountFlashes(head, 10), 60, 1);
    // The new head is open while the first one still strobes, so the two have no common value to
    // show.
    Add(SampleFixtures::CreateMovingHead(builder), 21);
    EXPECT_EQ(getText(), "-");
    EXPECT_FALSE(FindSlider(Shutter).HasValue());
}

TEST_F(LightWells, ThreeFlagsMakeAColour) {
    constexpr size_t Hue = 2;
    constexpr size_t Saturation = 3;
    Add(SampleFixtures::CreateMovingHead(builder), 1);
    Set(Saturation, 1);
    // The flags take colour away: red at full saturation leaves the first one out and closes the
    // other two. Hue 0.5 is the opposite colour and gives the opposite levels, and hue 1 is red
    // again.
    EXPECT_EQ(GetLevels(7, 3), (Levels{0, 255, 255}));
    Set(Hue, 0.5f);
    EXPECT_EQ(GetLevels(7, 3), (Levels{255, 0, 0}));
    Set(Hue, 1);
    EXPECT_EQ(GetLevels(7, 3), (Levels{0, 255, 255}));
    builder.SetLevels(7, {0, 128, 0});
    column->Update();
    // Half of the second flag alone gives a magenta, 5/6 of the way around the circle, with a
    // saturation of 128 / 255.
    EXPECT_NEAR(GetValue(Hue), 1 / 3.0f + 0.5f, 1e-3f);
    EXPECT_NEAR(GetValue(Saturation), 0.5f, 0.01f);
}

TEST_F(LightWells, AnyColourBecomesTheLevelsOfTheEmitters) {
    AddLamp(rgb);
    SetColor(1 / 3.0f, 1, 1);
    EXPECT_NEAR(GetLevels(1, 3)[0], 0, 3); // A pixel is 2 levels.
    EXPECT_EQ(GetLevels(2, 1), Levels{255});
    EXPECT_NEAR(GetLevels(1, 3)[2], 0, 6);

    AddLamp(wrgb);
    SetColor(0, 0.6f, 1);
    // The saturated share is 0.6 and the rest 0.4. Raised until the larger one is full, the first
    // channel gets 0.4 / 0.6 * 255 = 170.
    EXPECT_NEAR(GetLevels(1, 4)[0], 170, 4);
    EXPECT_EQ(GetLevels(2, 3), (Levels{255, 0, 0}));

    AddLamp(xy, true);
    SetColor(0, 0, 1);
    // Joins the coarse and the fine byte: 96 and 226 make 96 * 256 + 226 = 24802.
    const auto getFine = [this](uint32_t address) {
        const Levels levels = GetLevels(address, 2);
        return levels[0] * 256 + levels[1];
    };
    EXPECT_NEAR(getFine(1), 24802, 2);
    EXPECT_NEAR(getFine(3), 26034, 2);
    SetColor(2 / 3.0f, 1, 1);
    EXPECT_EQ(getFine(5), 65535);
}

TEST_F(LightWells, ColoursComeBackAsTheyWereSet) {
    // The position of xy in this list is used below, where system 4 is the one with fine channels.
    const std::vector<Channel> controls[] = {rgb,
                                             wrgb,
                                             {{Request::Red, Request::RgbColor},
                                              {Request::Green, Request::RgbColor},
                                              {Request::Blue, Request::RgbColor}},
                                             {{Request::Hue, Request::HsiColor},
                                              {Request::Saturation, Request::HsiColor},
                                              {Request::HsiIntensity, Request::HsiColor}},
                                             xy};
    const std::vector<Channel> dimmers[] = {{},
                                            {{Request::CellLevel, 0}},
                                            {{Request::Intensity, 0}},
                                            {{Request::CellLevel, 0}, {Request::Intensity, 0}}};
    Core::RandomGenerator random(7);
    // From 0 to 1 in steps of 1/999, both ends included. The fixed seed gives the same numbers in
    // each run.
    const auto getRandom = [&] { return static_cast<float>(random.Next() % 1000) / 999; };
    for (size_t system = 0; system < std::size(controls); ++system)
        for (const std::vector<Channel>& dimmer : dimmers) {
            std::vector<Channel> channels = controls[system];
            channels.insert(channels.end(), dimmer.begin(), dimmer.end());
            const bool isXy = system == 4;
            AddLamp(channels, isXy);
            // Of the lamps with fine channels the two colour coordinates are compared, 4 bytes;
            // their brightness begins at address 5. The others are compared with their dimmers.
            const auto count = static_cast<uint32_t>(isXy ? 4 : channels.size());
            for (int i = 0; i < 20; ++i) {
                SetColor(getRandom(), getRandom(), getRandom());
                const Levels levels = GetLevels(1, count);
                const float intensity = GetValue(2);
                // Makes the sliders follow the levels. If that lost anything, the intensity would
                // jump here, or the levels would drift when the same colour is sent again.
                column->Update();
                EXPECT_NEAR(GetValue(2), intensity, 0.003f);
                SendAgain(2);
                const Levels again = GetLevels(1, count);
                for (uint32_t k = 0; k < count; ++k)
                    EXPECT_NEAR(again[k], levels[k], 2)
                        << "system " << system + 1 << ", " << dimmer.size() << " dimmers, channel " << k;
            }
        }
}

TEST_F(LightWells, ADarkLightKeepsItsColour) {
    AddLamp(rgb);
    SetColor(2 / 3.0f, 1, 1);
    const Levels blue = GetLevels(1, 3);
    Set(2, 0);
    EXPECT_EQ(GetLevels(1, 3), (Levels{0, 0, 0}));
    // Three zeros tell no colour, so the hue and the saturation must outlast this reading of the
    // levels.
    column->Update();
    Set(2, 1);
    EXPECT_EQ(GetLevels(1, 3), blue);
}

TEST_F(LightWells, FromWhiteAnyColourIsChosen) {
    // Takes the index of the hue slider; the saturation slider is the next one. The levels of
    // white tell no hue, yet after the update the slider has to show the chosen one. The second
    // hue starts from the result of the first.
    const auto test = [this](size_t hue) {
        Set(hue + 1, 0);
        for (const float wanted : {2 / 3.0f, 0.1f}) {
            Set(hue, wanted);
            column->Update();
            EXPECT_NEAR(GetValue(hue), wanted, 0.01f);
        }
    };
    for (const std::vector<Channel>& channels : {rgb, wrgb, xy}) {
        AddLamp(channels);
        test(0);
    }
    // Add keeps the list, unlike AddLamp, so the last lamp would otherwise share the column with
    // the head.
    fixtures.clear();
    Add(SampleFixtures::CreateMovingHead(builder), 1);
    test(2);
}

TEST_F(LightWells, WhiteLightHasATemperature) {
    // The channel runs from 2700 to 6500 instead of from 0 to 1, so the top of the first slider is
    // level 255.
    AddLamp({{Request::ColorTemperature, Request::TemperatureColor, 2700, 6500}, {Request::Intensity, 0}});
    Set(0, 1);
    Set(1, 0.5f);
    EXPECT_EQ(GetLevels(1, 1), Levels{255});
    EXPECT_NEAR(GetLevels(2, 1)[0], 128, 2);
    builder.SetLevels(1, {0, 255});
    column->Update();
    EXPECT_EQ(std::pair(GetValue(0), GetValue(1)), std::pair(0.0f, 1.0f));
}

TEST_F(LightWells, OtherEmittersAreSetOneByOne) {
    AddLamp({{Request::Dimmer}, {Request::Emitter1 + 3}, {Request::Intensity, 0}});
    // Three different levels show whether moving one slider touches its neighbours. Without the
    // three emitters of rgb there is no colour to mix, and the second slider sets the second
    // channel alone.
    builder.SetLevels(1, {10, 20, 30});
    column->Update();
    Set(1, 1);
    EXPECT_EQ(GetLevels(1, 3), (Levels{10, 255, 30}));
}

} // namespace
