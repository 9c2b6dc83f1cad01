/*
 * Checks the pane that controls the selected fixtures, from what its columns say to the levels
 * that leave it. The fixture opens a pane on a project with two universes; its helpers add
 * fixtures, tell the pane of each selection, and find labels, sliders and boxes by probing the
 * window at the places where columns stand. Tests then click, drag or type as a user does, and
 * read the result from a universe's output, from the lamps, or from the labels. The pane notices
 * changes made behind its back when FollowSelection, FollowLevels, UpdateWells or RefreshWells is
 * called.
 */
#include "Core/Phrases.h"
#include "Core/Windows/KeyBinding.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "Model/Base/Document/DocumentWriteTransactionLock.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Selection/Commands.h"
#include "Model/RealTime/TestMechanics.h"
#include "UI/Support/ControlPane/PaneWindow.h"
#include "UI/Support/WidgetFixture.h"
#include "UI/Support/Widgets/GxUiEditBox.h"
#include "UI/Support/Widgets/GxUiLabel.h"
#include "UI/Support/Widgets/GxUiSlider.h"

#include <set>
#include <thread>

using namespace Model::Base;
using namespace UI::Support;
using namespace UI::Support::ControlPane;
using Core::Types::MakeRef;

namespace {

using Columns = std::vector<std::string>;

/// Drives some universes, and notes what it is told.
struct TestConsole : ConsoleFeedback {
    State GetState() override { return state; }
    // Takes the driven universe out of the buffer and keeps its levels without doing anything with
    // them. What stays in the buffer is for the caller to deliver.
    void SendDmxFeedback(DmxUniverseFeedbackBuffer& buffer) override {
        for (auto& levels : buffer.TakeUniverses([this](const DmxUniverse& u) { return &u == driven; }))
            taken.push_back(std::move(levels));
    }
    void AddHandler(ConsoleLinkHandler&) override {}
    void RemoveHandler(ConsoleLinkHandler&) override {}

    State state = State::TakesLevels;
    const DmxUniverse* driven = nullptr;
    DmxUniverseFeedbackBuffer::Entries taken;
};

class GxControlPane : public WidgetFixture {
protected:
    static constexpr int OptionsWidth = 120;
    static constexpr int ColumnWidth = 130;

    GxControlPane() {
        // Labels show the keys of their phrases, so the expected texts don't depend on a language.
        Core::SetPhraseSource([](const Core::Types::String&, const Core::Types::String& key) { return key; });
        top.Move({0, 0}, {800, 600});
        window->Move({0, 0}, {800, 600});
        // Stage is universe 0 and House is universe 1 in the helpers below.
        builder.AddNamed(project.universes, Core::Types::String(U"Stage"));
        builder.AddNamed(project.universes, Core::Types::String(U"House"));
        pane->SetArea(Place(0, 0, 800, 600));
        pane->SetOpen(true);
        pane->SetHeight(600); // For all wells.
    }
    // The pane goes first, while the project and the phrases that it uses still exist.
    ~GxControlPane() override {
        pane = nullptr;
        Core::SetPhraseSource(nullptr);
    }

    /// Selected, and patched from this address on; 0 for not at all.
    template <typename T>
    T& Add(std::unique_ptr<T> fixture, uint16_t address, uint32_t universe = 0) {
        // Taken before the move, after which the pointer is empty.
        T& added = *fixture;
        // The fixture needs a controller only if it has an address, so those made without one are
        // added with 0.
        if (address) {
            SampleFixtures::Patch(added, address);
            added.controllers.At(0)->patch.universe.Store(project.universes.At(universe));
        }
        project.objects.AppendWithoutUndo(std::move(fixture));
        Select(added, true);
        return added;
    }
    LightingFixture& AddHead(uint16_t address, uint32_t universe = 0) {
        return Add(SampleFixtures::CreateMovingHead(builder), address, universe);
    }
    void Select(Fixture& fixture, bool isSelected) {
        // Setting the property doesn't tell the pane, which has to be called.
        fixture.selected.Set(isSelected, false);
        pane->FollowSelection();
    }

    /// What the columns say, each from top to bottom.
    Columns GetColumns() const {
        Columns columns;
        const Rectangle place = pane->GetBounds();
        // The options take the first 120 pixels, and a column counts if at least its left half is
        // in the pane. Two points are probed in each row, one for names at the left and one for
        // values at the right.
        for (int left = OptionsWidth; left + ColumnWidth / 2 < place.right; left += ColumnWidth) {
            std::string& text = columns.emplace_back();
            std::set<const GxUiWindow*> seen;
            for (int y = place.top; y <= place.bottom; y += 4)
                for (const int x : {left + 30, left + ColumnWidth - 8}) {
                    const auto* const label = dynamic_cast<const GxUiLabel*>(space->FindWindowAt({x, y}));
                    // A label is higher than the step of 4 pixels and is met more than once, so
                    // the set lets it count only the first time.
                    if (label && seen.insert(label).second)
                        text += (text.empty() ? "" : "|") + label->text.ToStdString();
                }
        }
        return columns;
    }
    /// The same without the wells.
    Columns GetHeaders() const {
        Columns columns = GetColumns();
        // Needs a dimmer in the column: without one, find returns npos and erase throws.
        for (std::string& text : columns)
            text.erase(text.find("|Dimmer"));
        return columns;
    }
    /// The first one, or the first one below a text.
    GxUiSlider* FindSlider(const char* text = nullptr) const {
        // Without a text the search is below it from the start, and the first slider counts.
        bool isBelow = !text;
        for (int y = pane->GetBounds().top; y <= pane->GetBounds().bottom; ++y) {
            GxUiWindow* const found = space->FindWindowAt({OptionsWidth + 20, y});
            if (const auto* const label = dynamic_cast<GxUiLabel*>(found))
                isBelow = isBelow || label->text.ToStdString() == text;
            if (auto* const slider = dynamic_cast<GxUiSlider*>(found); slider && isBelow)
                return slider;
        }
        return nullptr;
    }
    /// Shows a picture, which it can shift to the side.
    LightingFixture& AddScreen(LightingFixtureLightSource::Kind kind) {
        auto made = LightingFixture::Create(&project, LightingFixture::FixtureTypes::Generic);
        auto light = std::make_unique<LightingFixtureLightSource>(&project);
        light->kind = kind;
        // One cell, and a shift to the side only; the missing vertical shift is what leaves the
        // last value in the projector's column empty.
        light->apertures.Add({.cell = 1});
        auto optics = std::make_unique<LightingFixtureOptics>(&project);
        optics->largestHorizontalShift = 0.5f;
        light->optics.AppendWithoutUndo(std::move(optics));
        // Without an active entry the optics above would be in the list but not in use.
        light->activeOptics.Store(0);
        made->lightSources.AppendWithoutUndo(std::move(light));
        return Add(std::move(made), 0);
    }
    /// The boxes of a column, from top to bottom.
    std::vector<GxUiEditBox*> FindEditBoxes() const {
        std::vector<GxUiEditBox*> boxes;
        for (int y = pane->GetBounds().top; y <= pane->GetBounds().bottom; ++y) {
            GxUiWindow* const found = space->FindWindowAt({OptionsWidth + ColumnWidth - 10, y});
            // The same box is met at many heights, one after the other, so comparing with the last
            // one is enough.
            if (auto* const box = dynamic_cast<GxUiEditBox*>(found);
                box && (boxes.empty() || boxes.back() != box))
                boxes.push_back(box);
        }
        return boxes;
    }
    /// What the box says afterwards.
    std::string Enter(size_t index, const Core::Types::String& text) {
        GxUiEditBox& box = *FindEditBoxes().at(index);
        space->SetFocus(&box);
        box.SetText(text);
        box.OnKey(Core::Windows::KeyCode::Enter, true, 0);
        // Looked up again, so that it reads what the pane shows now, even if another box has taken
        // the place.
        return FindEditBoxes().at(index)->GetText().ToStdString();
    }
    /// Of a value, or the lower one of a range.
    static Point GetThumb(const GxUiSlider& slider) {
        const Rectangle place = slider.GetScreenRect();
        // The thumb is 6 pixels wide, so its left edge travels over the width less 6, and 3 more
        // lead to its middle. In a slider of 120 pixels, a value of 0.5 puts it at 57 + 3 = 60.
        const auto left = static_cast<int>(static_cast<float>(place.GetWidth() - 6) * slider.GetRange().low);
        return {place.left + left + 3, place.top + place.GetHeight() / 2};
    }
    Point GetThumb() const { return GetThumb(*FindSlider()); }
    void DragFrom(Point place, Point way, uint32_t modifiers = 0) {
        PressAt(place);
        // The way is counted from where the pointer is after the press, which need not be the
        // place that was pressed.
        const auto pointer = Platform::Windows::GetPointer();
        const auto client = window->ToClient({pointer.x, pointer.y});
        PointAt({client.x + way.x, client.y + way.y}, modifiers);
        Release();
    }
    void Drag(int way) { DragFrom(GetThumb(), {way, 0}); }
    /// Of a wheel or of blades.
    Rectangle FindPicture() const {
        for (int y = pane->GetBounds().top; y <= pane->GetBounds().bottom; ++y) {
            const GxUiWindow* const found = space->FindWindowAt({OptionsWidth + ColumnWidth / 2, y});
            // A wheel or a set of blades is known by its height of 120 and by being narrower than
            // the column. The rectangle is empty if there is none.
            if (found && found->GetWidth() < ColumnWidth && found->GetHeight() == 120)
                return found->GetScreenRect();
        }
        return {};
    }
    // Addresses count from 1, the output from 0.
    int GetLevel(uint32_t universe, uint32_t address) const {
        return project.universes.At(universe)->GetOutput()[address - 1];
    }

    // The pane is declared last, since it refers to the space, the project, the coordinator and
    // the camera.
    Model::RealTime::TestManager manager;
    Builder builder;
    Project& project = *builder.project;
    Camera& camera = *builder.AddView({0, 0, 10}, {}).camera.Get();
    TestConsole console;
    ProjectCoordinator coordinator;
    Ref<PaneWindow> pane = MakeRef<PaneWindow>(*space, project, coordinator, camera);
};

TEST_F(GxControlPane, HasAColumnForEachKindOfFixtures) {
    EXPECT_EQ(GetHeaders(), Columns());
    LightingFixture& head = AddHead(17);
    AddHead(1).channel.Set(3, false);
    head.channel.Set(12, false);
    // The channels were set after the pane had learnt of the heads, so it has to be told. The text
    // lists channels and addresses in ascending order, not in that of adding.
    pane->UpdateWells();
    EXPECT_EQ(GetHeaders(), (Columns{"Moving head|Channels 3, 12|Stage.1, Stage.17"}));

    const Point byType{14, pane->GetBounds().top + 40};
    ClickAt(byType);
    // Ungrouped, the columns follow the project, where the head at 17 comes first.
    EXPECT_EQ(GetHeaders(), (Columns{"Moving head|Channel 12|Stage.17", "Moving head|Channel 3|Stage.1"}));
    ClickAt(byType);
    EXPECT_EQ(GetHeaders().size(), 1u);

    // Heads with different pictures on their wheels can't share a well, so they are no longer of
    // one kind.
    head.wheels.At(0)->frameList->SetIdentity(Core::Types::Uuid::Create()); // Other gobos.
    pane->FollowSelection();
    EXPECT_EQ(GetHeaders().size(), 2u);
    Select(head, false);
    EXPECT_EQ(GetHeaders(), (Columns{"Moving head|Channel 3|Stage.1"}));
}

TEST_F(GxControlPane, WithoutGroupingTheColumnsStandInTheOrderOfTheFixtures) {
    AddHead(1);
    AddHead(21);
    Add(SampleFixtures::CreateSphere(builder, 0.4f), 41);
    // Grouped by type, the two heads share a column.
    EXPECT_EQ(GetHeaders().size(), 2u);
    ClickAt({14, pane->GetBounds().top + 40}); // By Type
    EXPECT_EQ(GetHeaders(),
              (Columns{"Moving head|-|Stage.1", "Moving head|-|Stage.21", "Glowing sphere|-|Stage.41"}));
}

TEST_F(GxControlPane, DeletedFixturesLeaveIt) {
    // A deleted fixture at first lives on in the undo history; clearing that destroys it. In both
    // cases the pane has to let go of it, and in the second it must not touch it any more.
    for (const bool isDestroyed : {false, true}) {
        AddHead(1);
        EXPECT_EQ(GetHeaders().size(), 1u);
        Selection::Delete(project);
        if (isDestroyed)
            project.GetUndo().Clear();
        pane->UpdateWells();
        pane->FollowLevels();
        EXPECT_EQ(GetHeaders(), Columns());
    }
}

TEST_F(GxControlPane, WellsStandInTheOrderOfTheLight) {
    // High enough for the wells of a fixture that has nearly everything, as GetColumns sees only
    // what is in sight.
    pane->SetArea(Place(0, 0, 800, 2000));
    pane->SetHeight(2000);
    Add(SampleFixtures::CreateAllRounder(builder, LightingFixtureLightSource::Kind::Panel), 1);
    EXPECT_EQ(GetColumns(),
              Columns{"All-rounder|-|Stage.1|Blinder|0%|Dimmer|0%|Shutter|O|Light|-|Light|-|Light|-|Gobos|"
                      "Colour wheel|Colour|-|CTO|0%|CTB|0%|PanTilt|Pan|-270\u00B0|Tilt|-135\u00B0|"
                      "FramingShutters|Rotation|-45\u00B0|Iris|0%|FilamentAngle|0\u00B0|GoboRotation|0\u00B0|"
                      "Zoom|MediaSegment|Focus|0%|Light Frost|0%|Soft Frost|0%"});
}

TEST_F(GxControlPane, ASliderSetsLevelsAndFollowsThoseThatArrive) {
    Add(SampleFixtures::CreateSphere(builder, 0.4f), 81);
    // The thumb can travel 114 pixels. At half the speed, 114 pixels of the pointer move it by 57,
    // which is half of 255.
    Drag(114); // Half the way of the thumb, at half the speed.
    EXPECT_NEAR(GetLevel(0, 81), 127.5, 3);
    const std::string half = GetColumns()[0];

    // Channel 80 counted from 0 is the address 81, the sphere's dimmer.
    project.universes.At(0)->SetChannelLevel(80, 255);
    pane->FollowLevels();
    EXPECT_EQ(GetColumns()[0], half) << "the user is at work";
    // The pane leaves the slider alone for about a second after the user's last step, and then
    // follows the levels again.
    std::this_thread::sleep_for(std::chrono::milliseconds(1010));
    pane->FollowLevels();
    EXPECT_TRUE(GetColumns()[0].ends_with("|100%")) << GetColumns()[0];
}

TEST_F(GxControlPane, AClickPutsAFrameOfAWheelIntoTheBeam) {
    AddHead(1);
    AddHead(21);
    const Rectangle wheel = FindPicture();
    const Point middle{(wheel.left + wheel.right) / 2, (wheel.top + wheel.bottom) / 2};
    // The four frames lie a quarter turn apart, clockwise from the top, at the levels 0, 85, 170
    // and 255. Clicks in the centre and near the rim, beside the frames, change nothing. The
    // wheels of both heads, on the addresses 11 and 31, have to move together.
    const std::pair<Point, int> clicks[] = {{{35, 0}, 85},   {{0, 35}, 170},   {{0, 0}, 170},
                                            {{-35, 0}, 255}, {{20, -55}, 255}, {{0, -35}, 0}};
    for (const auto& [place, level] : clicks) {
        ClickAt({middle.x + place.x, middle.y + place.y});
        EXPECT_EQ(std::pair(GetLevel(0, 11), GetLevel(0, 31)), std::pair(level, level)) << place.x;
    }
}

TEST_F(GxControlPane, AProjectorsPictureIsPlacedByHand) {
    LightingFixture& projector = AddScreen(LightingFixtureLightSource::Kind::Video);
    const std::string column = GetColumns().at(0);
    EXPECT_TRUE(column.ends_with("Scale|Horizontal|100%|Vertical|100%|Keystone|Horizontal|0%|Vertical|0%|"
                                 "Shift|Horizontal|0%|Vertical|"))
        << column;
    // The value is a part of the picture's width, shown as a percentage, so -0.25 reads -25%.
    projector.RequestFeature(Fixture::MediaShiftXFeature, 0, -0.25f, false, nullptr);
    pane->UpdateWells();
    EXPECT_TRUE(GetColumns().at(0).ends_with("Shift|Horizontal|-25%|Vertical|")) << GetColumns().at(0);
}

TEST_F(GxControlPane, APartOfThePictureIsChosenInADialog) {
    using Key = Platform::Windows::Key;
    using Values = std::vector<float>;
    const auto getSegment = [](const LightingFixture& panel) {
        Values values;
        for (uint32_t feature = Fixture::MediaOffsetXFeature; feature <= Fixture::MediaScaleYFeature;
             ++feature)
            values.push_back(*panel.GetFeatureValue(feature, 0));
        return values;
    };
    /// The size of the segment, which begins where it ends.
    const auto choose = [&](std::u32string_view width, std::u32string_view height,
                            std::function<void()> meanwhile) {
        // The press opens the dialog, so the steps have to be handed to Play, which runs them
        // while it is open. The first step is what happens meanwhile, the second fills in the
        // fields and confirms.
        PressAt({OptionsWidth + ColumnWidth / 2, pane->GetBounds().top + 130});
        Play({std::move(meanwhile), [&] {
                  for (const std::u32string_view text :
                       std::vector<std::u32string_view>{U"1920", U"1000", width, height, width, height}) {
                      TypeInstead(text);
                      display->Press(Key::Tab);
                  }
                  display->Press(Key::Enter);
              }});
        Release();
        EXPECT_EQ(frames, 2u);
    };
    LightingFixture& panel = AddScreen(LightingFixtureLightSource::Kind::Panel);
    EXPECT_TRUE(GetColumns().at(0).ends_with("|MediaSegment")) << GetColumns().at(0);
    choose(U"960", U"500", [] {});
    // A segment of 960 by 500 in 1920 by 1000 is enlarged by 1920 / 960 = 2, and shifted by its
    // place in units of its own size, -960 / 960 = -1.
    EXPECT_EQ(getSegment(panel), (Values{-1, -1, 2, 2}));
    EXPECT_EQ(project.mediaHeight.Get(), 1000);

    LightingFixture* other = nullptr;
    // While the dialog is open, the selection goes over to another panel. The answer belongs to
    // neither of them: the first keeps its segment, and the new one still shows the whole picture,
    // {0, 0, 1, 1}.
    choose(U"480", U"250", [&] {
        Select(panel, false);
        other = &AddScreen(LightingFixtureLightSource::Kind::Panel);
    });
    EXPECT_EQ(getSegment(panel), (Values{-1, -1, 2, 2}));
    EXPECT_EQ(getSegment(*other), (Values{0, 0, 1, 1}));
    // The same if nothing is selected any more when the dialog closes.
    choose(U"480", U"250", [&] { Select(*other, false); });
    EXPECT_EQ(getSegment(*other), (Values{0, 0, 1, 1}));
}

TEST_F(GxControlPane, PlacesAndAnglesAreTypedWithTheirUnits) {
    auto made = SampleFixtures::CreateMotion(builder, MotionFixture::MotionType::Travel);
    // One axis that runs forwards, one backwards and one that can't move, which is what the three
    // boxes are to tell apart.
    made->xRange.Store(4);
    made->yRange.Store(-2);
    made->zRange.Store(0);
    MotionFixture& hoist = Add(std::move(made), 0);
    EXPECT_EQ(FindEditBoxes().size(), 3u);
    EXPECT_EQ(Enter(0, U"1m+50cm"), "1.5m");
    // The range of -2 runs from 2 to 0, so 0.5 lies 1.5 along the way. That is why the feature
    // ends at -1.5 below, while the box says 500mm.
    EXPECT_EQ(Enter(1, U"0.5"), "500mm") << "its way leads back to 0";
    EXPECT_EQ(Enter(1, U"1/0"), "1/0") << "it waits for a better one";
    // Leaving the box gives up the text that couldn't be read and brings back the last good value.
    space->SetFocus(nullptr);
    EXPECT_EQ(FindEditBoxes().at(1)->GetText(), U"500mm");
    EXPECT_EQ(Enter(2, U"1"), "-") << "there is no way to go";
    // The mechanics need time to get there; until then the features tell where they are, not where
    // they are going.
    manager.Run(5000);
    EXPECT_NEAR(*hoist.GetFeatureValue(Fixture::MotionXFeature, 0), 1.5f, 1e-4f);
    EXPECT_NEAR(*hoist.GetFeatureValue(Fixture::MotionYFeature, 0), -1.5f, 1e-4f);
}

TEST_F(GxControlPane, ARevolveTurnsToTheTypedAngle) {
    for (const float range : {180.0f, -180.0f}) {
        auto made = SampleFixtures::CreateMotion(builder, MotionFixture::MotionType::Rotation);
        made->rotationOrigin.Store(-range / 2);
        made->rotationRange.Store(range);
        MotionFixture& revolve = Add(std::move(made), 0);
        EXPECT_EQ(Enter(0, U"45"), "45\u00B0");
        manager.Run(5000);
        // The feature counts from the origin, at half the range to the other side. Forwards that
        // is -90, and 45 is 135 away from it; backwards it is 90, and the way is -45.
        EXPECT_NEAR(*revolve.GetFeatureValue(Fixture::MotionRotationFeature, 0), 45 + range / 2, 1e-2f);
        // Otherwise the next round would find this one's box first.
        Select(revolve, false);
    }
}

TEST_F(GxControlPane, ABeamHasTheTypedAngle) {
    // Without an address there are no levels, so the head itself has to keep the angle.
    LightingFixture& head = AddHead(0);
    EXPECT_EQ(Enter(0, U"30"), "30.0\u00B0");
    EXPECT_NEAR(*head.GetFeatureValue(Fixture::ZoomAngleFeature, 0), 30, 0.1f);
}

TEST_F(GxControlPane, TheConsoleTakesWhatItDrives) {
    coordinator.console = &console;
    console.driven = project.universes.At(0);
    // Both heads have the address 1, one in the universe that the console drives and one in the
    // other, so a single drag has to be split between them.
    AddHead(1, 0);
    AddHead(1, 1);
    Drag(1000);
    EXPECT_EQ(GetLevel(0, 5), 0);
    EXPECT_EQ(GetLevel(1, 5), 255);
    ASSERT_EQ(console.taken.size(), 1u);
    // The dimmer is on the address 5, which is index 4. Nothing else may be marked as changed, or
    // the console would take over levels that nobody has set.
    EXPECT_EQ(console.taken[0]->levels[4], 255);
    EXPECT_EQ(console.taken[0]->changed.count(), 1u);

    // It doesn't do it, so no level changes. A hand that rests doesn't lose the slider.
    const auto getDimmer = [&] { return FindSlider()->HasValue() ? FindSlider()->GetRange().low : -1; };
    PressAt(GetThumb());
    std::this_thread::sleep_for(std::chrono::milliseconds(1010));
    pane->FollowLevels();
    EXPECT_EQ(getDimmer(), 1);
    Release();
    pane->FollowLevels();
    // The head in the console's universe is still at 0 and the other at 1, so there is no common
    // value once the slider is let go.
    EXPECT_EQ(getDimmer(), -1) << "the lamps differ";

    GxUiEditBox* const zoom = FindEditBoxes().at(0);
    const auto clickZoom = [&] {
        const Rectangle place = zoom->GetScreenRect();
        ClickAt({place.left + 5, place.top + 5});
        return space->GetFocus() == zoom;
    };
    EXPECT_TRUE(clickZoom());
    console.state = ConsoleFeedback::State::DrivesItself;
    pane->RefreshWells();
    // A console that drives itself takes no levels, so the wells are disabled, and a box that had
    // the focus loses it.
    EXPECT_FALSE(FindSlider()->isEnabled || space->GetFocus() || clickZoom());
    // Without a universe no lamp is driven by the console, so the user gets the wells back
    // whatever its state is.
    for (Object* const object : project.objects)
        static_cast<Fixture*>(object)->controllers.At(0)->patch.universe.Set(nullptr, false);
    pane->RefreshWells();
    EXPECT_TRUE(FindSlider()->isEnabled);
}

TEST_F(GxControlPane, AnotherSelectionEndsWhatTheUserDoes) {
    LightingFixture& head = AddHead(1);
    LightingFixture& other = AddHead(21);
    // The slider locks the pointer during a drag, so the lock tells whether it is still held.
    const auto isHeld = [&] { return Platform::Windows::GetPointerLock(window->GetHandle()).locked; };
    Select(other, false);
    PressAt(GetThumb());
    EXPECT_TRUE(isHeld());
    // Set without telling the pane, which thus sees both changes at once: the same column, but
    // with another head in it. Going on with the drag would move a lamp that the user hasn't
    // grabbed.
    head.selected.Set(false, false);
    Select(other, true); // The column stays, for the other one.
    EXPECT_FALSE(isHeld());
    Release();
    PressAt(GetThumb());
    EXPECT_TRUE(isHeld());
    space->SetFocus(FindEditBoxes().at(0));
    // Being told of an unchanged selection must not interrupt the user.
    pane->FollowSelection();
    EXPECT_TRUE(space->GetFocus()) << "it is still the same one";
    // A second head in the column is another selection as well, so typing ends.
    Select(head, true);
    EXPECT_FALSE(space->GetFocus());
    Select(head, false);
    PressAt(GetThumb());
    Select(other, false);
    EXPECT_FALSE(isHeld());
    Release();
    EXPECT_EQ(FindSlider(), nullptr);
}

TEST_F(GxControlPane, CommandsSetAllFixtures) {
    LightingFixture& patched = AddHead(1);
    // Without an address, so the commands have to work through the lamp itself as well as through
    // levels.
    LightingFixture& unpatched = AddHead(0);
    const auto getLights = [&] {
        return std::pair(*patched.GetFeatureValue(Fixture::DimmerFeature, 0),
                         *unpatched.GetFeatureValue(Fixture::DimmerFeature, 0));
    };
    pane->ApplyCommand(PaneCommand::LightOn);
    EXPECT_EQ(getLights(), std::pair(1.0f, 1.0f));
    pane->ApplyCommand(PaneCommand::LightOff);
    EXPECT_EQ(getLights(), std::pair(0.0f, 0.0f));
    auto flame = std::make_unique<EffectFixture>(&project, EffectFixture::EffectKind::Fire);
    EffectFixture& jet = Add(std::move(flame), 0);
    jet.RequestFeature(Fixture::EffectOutputFeature, 0, 1, false, nullptr);

    // All 11 channels of the patched head are moved away from home, so that each one that a
    // command leaves alone can be told.
    for (uint32_t channel = 0; channel < 11; ++channel)
        project.universes.At(0)->SetChannelLevel(channel, 200);
    pane->ApplyCommand(PaneCommand::Home);
    // Home turns off the effect but leaves pan where it is; only HomeAll moves the axes.
    EXPECT_EQ(GetLevel(0, 1), 200);
    EXPECT_EQ(jet.GetFeatureValue(Fixture::EffectOutputFeature, 0), 0);
    pane->ApplyCommand(PaneCommand::HomeAll);
    for (const uint32_t axis : {1, 3})
        EXPECT_NEAR(GetLevel(0, axis) * 256 + GetLevel(0, axis + 1), 32767.5, 1);
    const int home[] = {255, 0, 0, 0, 0, 127, 0}; // Dimmer, shutter, colours, zoom, gobo
    // The shutter, at i = 1, is open over a span of levels, so anything up to 31 is accepted
    // there.
    for (uint32_t i = 0; i < 7; ++i)
        EXPECT_NEAR(GetLevel(0, 5 + i), home[i], i == 1 ? 31 : 1) << i;
}

TEST_F(GxControlPane, ARangeIsSpreadFromOneEndOfTheRigToTheOther) {
    using Core::Types::Composite::Matrix4f;
    FixtureWindow::Fixtures heads;
    // The heads stand on a curve, so that their depth would give another order than their place
    // from left to right: -3, -2.9, 0 and 2 are the numbers 1, 3, 2 and 0.
    for (const float x : {2.0f, -3.0f, 0.0f, -2.9f}) {
        heads.push_back(&AddHead(0));
        heads.back()->SetTransformation(Matrix4f::CreateTranslation(x, 5, x * x / 4), false);
    }
    const PaneState state{project, coordinator};
    const auto getOrder = [&] {
        const FixtureWindow::Kind kind(*heads[0], coordinator.fixtureFeatures);
        return MakeRef<FixtureWindow>(*pane, state, kind, heads)->GetFanningFixtureIndexes();
    };
    EXPECT_EQ(getOrder(), (std::vector<uint32_t>{1, 3, 2, 0}));
    for (Fixture* const head : heads)
        head->SetTransformation({}, false);
    // Where all stand in one place no end can be told, and they keep the order in which they were
    // given.
    EXPECT_EQ(getOrder(), (std::vector<uint32_t>{0, 1, 2, 3}));
}

/// Four blades by their insertion and angle, or by both ends, and what turns them all.
TEST_F(GxControlPane, BladesAreDraggedIntoTheBeam) {
    using Request = Model::RealTime::ControlRequest;
    // Makes a lamp of nine channels: two for each of the four blades, then the rotation. From its
    // address on, the odd ones are of the first type and the even ones of the second. An angle of
    // 0 means that the second type isn't an angle but an end, which runs from 0 to 1.
    const auto add = [&](uint16_t address, std::pair<uint32_t, uint32_t> types, float largestAngle) {
        auto lamp = LightingFixture::Create(&project, LightingFixture::FixtureTypes::Generic);
        lamp->definition.framingShutters = types.first == Request::BladeEndB
                                               ? Model::Base::LightingFixtureDefinition::ShuttersByEnds
                                               : Model::Base::LightingFixtureDefinition::ShuttersByInsertion;
        auto controller = std::make_unique<FixtureController>(*lamp);
        FixtureControllerMode& mode = controller->modes.emplace_back();
        mode.identity = Core::Types::Uuid::Create();
        const auto addChannel = [&](uint32_t type, uint16_t blade, float from, float to) {
            FixtureControllerParameter::Command& command =
                mode.parameters.emplace_back().commands.emplace_back();
            command.type = type;
            command.first = command.last = blade;
            command.to = 255;
            command.fromValue = from;
            command.toValue = to;
        };
        for (uint16_t blade = 1; blade <= 4; ++blade) {
            addChannel(types.first, blade, 0, 1);
            addChannel(types.second, blade, largestAngle ? -largestAngle : 0,
                       largestAngle ? largestAngle : 1);
        }
        addChannel(Request::FramingRotation, 0, -90, 90);
        controller->activeMode.Store(0);
        lamp->controllers.AppendWithoutUndo(std::move(controller));
        // Comes after the mode and its controller are in place, as it works on what the lamp has
        // by then.
        lamp->CompleteParts();
        return &Add(std::move(lamp), address);
    };
    // The handle is how far above the centre of the picture the top blade is grabbed. It is 49 for
    // a blade that is out and 21 for one that is fully in, so a tenth of the way moves it by 2.8,
    // to about 46.
    const auto dragTop = [&](int handle, Point way, uint32_t modifiers = 0) {
        const Rectangle place = FindPicture();
        DragFrom({(place.left + place.right) / 2, (place.top + place.bottom) / 2 - handle}, way, modifiers);
    };

    // Blades out and angles level: the even addresses and the rotation at 9 are at 128, the middle
    // of their ranges.
    for (uint32_t channel = 0; channel < 9; ++channel)
        project.universes.At(0)->SetChannelLevel(channel, channel % 2 || channel == 8 ? 128 : 0);
    LightingFixture* const profile = add(1, {Request::BladeInsertion, Request::BladeAngle}, 30);
    pane->UpdateWells();
    EXPECT_NE(GetColumns()[0].find("|FramingShutters|Rotation|0\u00B0"), std::string::npos)
        << GetColumns()[0];
    // With Shift the blade goes a tenth as far: 80 pixels, which otherwise push it all the way in,
    // give 25.5.
    dragTop(49, {0, 80}, Platform::Windows::ModifierShift);
    EXPECT_NEAR(GetLevel(0, 1), 25.5, 1);
    dragTop(46, {0, 80});
    EXPECT_EQ(GetLevel(0, 1), 255);
    dragTop(21, {300, 0});
    EXPECT_EQ(GetLevel(0, 2), 255) << "as far as it turns";
    // The other three blades and the rotation have to stay as they were.
    for (uint32_t channel = 3; channel <= 9; ++channel)
        EXPECT_NEAR(GetLevel(0, channel), channel % 2 && channel < 9 ? 0 : 128, 1) << channel;
    DragFrom(GetThumb(*FindSlider("Rotation")), {1000, 0});
    EXPECT_EQ(GetLevel(0, 9), 255);
    // Only one picture may be left, as FindPicture takes the first.
    Select(*profile, false);

    add(21, {Request::BladeEndB, Request::BladeEndA}, 0);
    dragTop(49, {300, 80});
    // The drag goes inwards and sideways at once. Fully in, both ends are at their limit, so the
    // sideways part has no effect.
    EXPECT_EQ(GetLevel(0, 21), 255) << "in the middle there is no room to turn";
    EXPECT_EQ(GetLevel(0, 22), 255);
    // 40 pixels are half of the way, so both ends come out to 127.5, and the handle is then at 35,
    // halfway between 49 and 21.
    dragTop(21, {0, -40});
    EXPECT_NEAR(GetLevel(0, 21), 127.5, 1);
    EXPECT_NEAR(GetLevel(0, 22), 127.5, 1);
    // At half the insertion there is the most room: one end goes all the way out and the other all
    // the way in, and their mean stays the same.
    dragTop(35, {300, 0});
    EXPECT_NEAR(GetLevel(0, 21), 0, 1);
    EXPECT_NEAR(GetLevel(0, 22), 255, 1);
}

TEST_F(GxControlPane, PanIsFannedOutOverTheRig) {
    const float places[] = {3, -3, 0};
    for (uint16_t i = 0; i < 3; ++i) {
        const auto place = Core::Types::Composite::Matrix4f::CreateTranslation(places[i], 5, 0);
        AddHead(static_cast<uint16_t>(1 + 20 * i)).SetTransformation(place, false);
        // Sets the coarse channel of pan; 128 * 256 / 65535 is 0.5, the middle, which reads as 0
        // degrees.
        project.universes.At(0)->SetChannelLevel(20u * i, 128);
    }
    pane->UpdateWells();
    const auto getPan = [&](uint32_t head) {
        return static_cast<float>(GetLevel(0, 20 * head + 1) * 256 + GetLevel(0, 20 * head + 2)) / 65535;
    };
    GxUiSlider& pan = *FindSlider("Pan");
    EXPECT_NE(GetColumns()[0].find("|Pan|0\u00B0|Tilt|-135\u00B0"), std::string::npos) << GetColumns()[0];
    // With Ctrl the drag opens a range instead of moving the value.
    DragFrom(GetThumb(pan), {40, 0}, Platform::Windows::ModifierCtrl);
    const SliderRange range = pan.GetRange();
    EXPECT_GT(range.high - range.low, 0.2f);
    // The heads get their share by where they stand, not by their order: number 1 at x = -3 gets
    // the low end, number 2 in the middle the mean, and number 0 at x = 3 the high end.
    EXPECT_NEAR(getPan(1), range.low, 1e-4f);
    EXPECT_NEAR(getPan(2), (range.low + range.high) / 2, 1e-4f);
    EXPECT_NEAR(getPan(0), range.high, 1e-4f);
    EXPECT_NE(GetColumns()[0].find("|Pan|-|Tilt|"), std::string::npos) << GetColumns()[0];

    // The slider now has two thumbs, and GetThumb gives the lower one. Its end moves, the upper
    // one stays, and the head between them is set anew.
    DragFrom(GetThumb(pan), {-60, 0});
    EXPECT_LT(getPan(1), range.low - 0.1f);
    EXPECT_NEAR(getPan(2), (getPan(1) + range.high) / 2, 1e-4f) << "in proportion";
    EXPECT_NEAR(getPan(0), range.high, 1e-4f);
}

/// Intensity, red, green, blue.
TEST_F(GxControlPane, TheLightKeepsItsColour) {
    Add(SampleFixtures::CreateWashLight(builder), 1);
    const auto getLevels = [&] {
        return std::vector{GetLevel(0, 1), GetLevel(0, 2), GetLevel(0, 3), GetLevel(0, 4)};
    };
    // Four different levels, so that a channel that is overwritten or mixed up with another shows.
    for (uint32_t channel = 0; channel < 4; ++channel)
        project.universes.At(0)->SetChannelLevel(channel, static_cast<uint8_t>(50 + channel));
    pane->ApplyCommand(PaneCommand::LightOff);
    // Only the intensity changes. Turning off the colours as well would lose the mixture that
    // LightOn is to bring back.
    EXPECT_EQ(getLevels(), (std::vector{0, 51, 52, 53}));
    pane->ApplyCommand(PaneCommand::LightOn);
    EXPECT_EQ(getLevels(), (std::vector{255, 51, 52, 53}));
    pane->ApplyCommand(PaneCommand::Home);
    EXPECT_EQ(getLevels(), (std::vector{255, 255, 255, 255}));
}

/// Each cell is asked for what it can do, and no other one.
TEST_F(GxControlPane, LightOnOpensEveryShutter) {
    using Request = Model::RealTime::ControlRequest;
    auto lamp = LightingFixture::Create(&project, LightingFixture::FixtureTypes::Generic);
    auto source = std::make_unique<LightingFixtureLightSource>(&project);
    auto controller = std::make_unique<FixtureController>(*lamp);
    FixtureControllerMode& mode = controller->modes.emplace_back();
    lamp->definition.cellCount = 4;
    for (uint16_t cell = 1; cell <= 4; ++cell) {
        source->apertures.Add({.cell = cell});
        FixtureControllerParameter::Command open;
        // Cell 3 opens by another kind of command than the rest, so a single request for all cells
        // would miss some of them.
        open.type = cell == 3 ? Request::StrobeOpen : Request::Shutter;
        open.identifier = cell == 3 ? 0u : uint32_t{Request::OpenShutter};
        open.first = open.last = cell;
        open.from = static_cast<uint16_t>(200 + cell);
        open.to = 255;
        // One parameter for each cell, hence one channel: patched at 11, cell 4 is on the address
        // 14 and is open from 204 on.
        mode.parameters.emplace_back().commands = {open};
    }
    lamp->lightSources.AppendWithoutUndo(std::move(source));
    controller->activeMode.Store(0);
    lamp->controllers.AppendWithoutUndo(std::move(controller));
    lamp->CompleteParts();
    Add(std::move(lamp), 11);
    pane->ApplyCommand(PaneCommand::LightOn);
    for (uint32_t cell = 1; cell <= 4; ++cell)
        EXPECT_GE(GetLevel(0, 10 + cell), 200) << cell;
}

/// Nothing is squeezed: the transparency, at the bottom, comes into sight.
TEST_F(GxControlPane, OptionsScrollInALowView) {
    pane->SetArea(Place(0, 0, 800, 200));
    const auto findSlider = [this] {
        // Probes 12 pixels above the lower edge, where the last option stands once the list has
        // been scrolled to its end.
        return dynamic_cast<GxUiSlider*>(space->FindWindowAt({20, pane->GetBounds().bottom - 12}));
    };
    EXPECT_EQ(findSlider(), nullptr);
    space->HandleMouse(MouseKind::Wheel, {20, 100}, {0, -100}, 0);
    ASSERT_TRUE(findSlider());
    EXPECT_EQ(findSlider()->GetHeight(), 17);
}

} // namespace
