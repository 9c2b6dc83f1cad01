/*
 * Drives the universe view with a simulated mouse and keyboard and checks the scroll position, the
 * selection, the patches, the levels and the drawn pixels. Show chooses a mode and a universe and
 * runs frames, so that there is a picture to read. The view stands at (0, 0), so the same points
 * serve for clicks and for GetPixel. Expected places follow from the layout at 96 dpi: columns of
 * 58 pixels, rows of 40, and 16 more for a line of strips.
 */
#include "UI/Windows/Universes/UniverseView.h"

#include "Core/Clock.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Base/Universes/MediaPlayer.h"
#include "UI/Support/View/ItemDragAndDrop.h"
#include "UI/Support/View/SelectablesDragAndDrop.h"
#include "UI/Support/WidgetFixture.h"
#include "Waiting.h"

using namespace Model::Base;
using Core::Windows::DropEffect;
using Core::Windows::Controls::ScrollWindow;
using Platform::Windows::Key;
using UI::Windows::UniverseView;
using Metrics = UI::Windows::UniverseViewMetrics;

namespace {

/// 600 x 600 pixels at (0, 0), where ten channels stand in a row.
class GxUniverseView : public WidgetFixture {
protected:
    // Counts the frames that are really drawn, which shows whether the view draws without need.
    struct OpenedView : UniverseView {
        using UniverseView::UniverseView;
        void Render(bool waitForScreen) override {
            ++frames;
            UniverseView::Render(waitForScreen);
        }
        int frames = 0;
    };

    GxUniverseView() {
        // The view gets a window of its own inside a scroll window, so the one from the base
        // fixture isn't needed.
        window->Destroy();
        top.Move({0, 0}, {600, 600});
        scrollWindow = ScrollWindow::Create(top, Core::Windows::Orientation::Vertical, false);
        view = Core::Windows::Window::Create(
            std::make_unique<OpenedView>(*scrollWindow, *resources, project, coordinator), *scrollWindow, U"",
            OpenedView::Flags);
        scrollWindow->Move({0, 0}, {600, 600});
        Settle();
    }
    // The view refers to the project and the coordinator, which are destroyed after this body.
    ~GxUniverseView() override { top.Destroy(); }

    /// From a 1-based address on.
    Fixture& Add(std::unique_ptr<LightingFixture> fixture, uint16_t address) {
        SampleFixtures::Patch(*fixture, address);
        return static_cast<Fixture&>(*project.objects.Append(std::move(fixture)));
    }
    Fixture& AddWash(uint16_t address) { return Add(SampleFixtures::CreateWashLight(builder), address); }
    /// Pan and tilt have two channels each. It may take fewer than its eleven.
    Fixture& AddHead(uint16_t address, size_t channels = 11) {
        auto head = SampleFixtures::CreateMovingHead(builder);
        // With 10 instead of 11 the head fills exactly one row of the grid, and a second one can
        // follow at address 11.
        head->controllers.At(0)->modes[0].parameters.resize(channels);
        return Add(std::move(head), address);
    }
    void Show(UniverseView::Mode mode) {
        view->SetMode(mode);
        view->SetUniverse(&universe);
        Settle();
        RunFrames();
    }

    void Click(Point place, uint32_t modifiers = 0) {
        display->Click(place, modifiers);
        Settle();
    }
    void MoveTo(Point place) {
        display->PointAt(place);
        Settle();
    }
    void Drag(Point from, Point to) {
        MoveTo(from);
        display->Press();
        Settle();
        MoveTo({from.x + 10, from.y});
        MoveTo(to);
    }
    /// Of the channels above their strips, in rows that all have one.
    static Point GetCell(int channel) { return {30 + (channel - 1) % 10 * 58, 12 + (channel - 1) / 10 * 56}; }
    static Point GetStrip(int channel) { return {GetCell(channel).x, GetCell(channel).y + 34}; }

    uint32_t GetPixel(Point place) {
        std::array<uint8_t, 4> pixel{};
        EXPECT_TRUE(renderer->GetAdapter().GetDevice().GetTransfers().Read(
            *view->GetSurface()->GetColor(),
            {static_cast<uint32_t>(place.x), static_cast<uint32_t>(place.y), 1, 1}, pixel));
        // The surface stores blue first, so the first and third bytes change places.
        return Core::Types::Color::FromBytes(pixel[2], pixel[1], pixel[0], pixel[3]).value;
    }

    Builder builder;
    Project& project = *builder.project;
    DmxUniverse& universe = builder.AddNamed(project.universes, Core::Types::String(U"Stage"));
    UI::Support::ProjectCoordinator coordinator;
    ScrollWindow* scrollWindow = nullptr;
    OpenedView* view = nullptr;
};

TEST_F(GxUniverseView, Scrolls) {
    // No universe is shown yet, so there is nothing to scroll.
    scrollWindow->ScrollBy(500);
    EXPECT_EQ(scrollWindow->GetPosition(), 0);
    Show(UniverseView::Mode::Channels);
    scrollWindow->ScrollBy(500);
    EXPECT_EQ(scrollWindow->GetPosition(), 500);
    scrollWindow->Move({0, 0}, {600, 550});
    // The new strip makes the first row higher. Neither this nor the smaller window may move the
    // position.
    AddWash(1);
    Settle();
    EXPECT_EQ(scrollWindow->GetPosition(), 500);
    // Setting a mode goes back to the top, even when it is the mode already shown.
    view->SetMode(UniverseView::Mode::Channels);
    EXPECT_EQ(scrollWindow->GetPosition(), 0);
    view->SetFocus();
    MoveTo({50, 50});
    display->Turn(-120);
    Settle();
    // One notch of the wheel moves by one row without strips.
    EXPECT_EQ(scrollWindow->GetPosition(), 40);

    // A card of twelve channels is 265 pixels high.
    auto& item = builder.AddObject<ReportItem>();
    item.channelCount.Set(12, false);
    item.patch.universe.Set(&universe, false);
    scrollWindow->Move({0, 0}, {600, 100});
    Show(UniverseView::Mode::Fixtures);
    scrollWindow->ScrollBy(10'000);
    // The content is 273 pixels high and the window 100, which leaves 173; the expected end is one
    // more.
    EXPECT_EQ(scrollWindow->GetPosition(), 4 + 265 + 4 - 100 + 1);
}

TEST_F(GxUniverseView, DrawsOnlyWhatIsNew) {
    AddWash(1);
    Show(UniverseView::Mode::Fixtures);
    // Lets the frames that follow the opening pass, so that the count taken next stays the same
    // until a level changes.
    RunFrames(100);
    const int before = view->frames;
    const Point intensity{80, 50};
    EXPECT_EQ(GetPixel(intensity), Metrics::CellColor);
    universe.SetChannelLevel(0, 255);
    RunFrames(100);
    // A hundred frames are run, but the one change may cost only one drawing.
    EXPECT_EQ(view->frames, before + 1);
    EXPECT_EQ(GetPixel(intensity), Metrics::UnselectedLightColor);
}

TEST_F(GxUniverseView, SelectsWhatIsClicked) {
    // The second and third lamps share an address and hence a strip or a card, so they are
    // selected and released together.
    Fixture* const lamps[] = {&AddWash(1), &AddWash(5), &AddWash(5)};
    const auto getSelected = [&] {
        std::string text;
        for (const Fixture* const lamp : lamps)
            text += lamp->IsSelected() ? '1' : '0';
        return text;
    };
    using enum UniverseView::Mode;
    const struct {
        UniverseView::Mode mode;
        Point first, second;
    } cases[] = {{Channels, GetStrip(1), GetStrip(6)}, {Fixtures, {90, 13}, {280, 13}}};
    for (const auto& [mode, first, second] : cases) {
        Show(mode);
        Click(first);
        EXPECT_EQ(getSelected(), "100");
        Click(second, Platform::Windows::ModifierCtrl);
        EXPECT_EQ(getSelected(), "111");
        Click(first); // It is selected already, and could have been dragged.
        EXPECT_EQ(getSelected(), "111");
        Click(second, Platform::Windows::ModifierCtrl);
        EXPECT_EQ(getSelected(), "100");
        RunFrames();
        EXPECT_EQ(GetPixel({first.x, first.y - 6}), Metrics::SelectedColor);
        EXPECT_EQ(GetPixel({second.x, second.y - 6}), Metrics::UnselectedColor);
        // Without Ctrl, a click on something unselected replaces the selection. The second mode
        // starts from this "011".
        Click(second);
        EXPECT_EQ(getSelected(), "011");
    }
}

TEST_F(GxUniverseView, PatchesWhatIsDragged) {
    Fixture& first = AddHead(1, 10);
    Fixture& second = AddHead(11, 10);
    const auto getPatch = [&] {
        return (first.FormatPatches(true) + U" " + second.FormatPatches(true)).ToStdString();
    };
    Show(UniverseView::Mode::Channels);
    const std::string before = getPatch();
    Click(GetStrip(1));
    Click(GetStrip(11), Platform::Windows::ModifierCtrl);

    // Two rows with strips and eight without lie above it, and ten rows of ten channels make 100.
    const Point target{30, 4 + 2 * 56 + 8 * 40 + 8}; // Channel 101
    // The second head is the one grabbed, but both are selected: the first goes to the target and
    // the second follows it at 101 + 10 = 111.
    Drag(GetStrip(12), target);
    // The release brings up a question, so the answer has to be prepared before it.
    Play({[&] { display->Press(Key::Enter); }});
    display->Release();
    Settle();
    // This is the counter of the base fixture, not that of the view. It equals the number of steps
    // given to the latest Play, 1 here and 2 below.
    EXPECT_EQ(frames, 1u);
    EXPECT_EQ(getPatch(), "Stage.101 Stage.111");
    // Both heads go back in a single step.
    project.GetUndo().Undo();
    EXPECT_EQ(getPatch(), before);
    Settle();

    // A single item isn't asked about.
    auto& player = builder.AddNamed(project.mediaPlayers, Core::Types::String(U"Player"));
    UI::Support::ItemDragAndDrop item(UI::Support::ItemDragAndDrop::Patchable, player);
    // The first head is already on channel 1, so the player can't go there.
    EXPECT_EQ(view->OnDragHover(item, {GetStrip(1).x, GetStrip(1).y}, 0), DropEffect::Refuse);
    EXPECT_EQ(view->OnDragHover(item, {target.x, target.y}, 0), DropEffect::Accept);
    view->OnDrop(item, {target.x, target.y}, 0);
    EXPECT_EQ(player.patch.FormatPatch().ToStdString(), "Stage.101");

    // There is no room for the second one, and the user gives up.
    scrollWindow->ScrollBy(10'000);
    Core::Windows::DragAndDrop other(1);
    // At the end of the scroll range the row of 501 to 510 is the last but one, and the fifth
    // column is 505. Only eight channels are left from there, while the two heads need twenty.
    const Point last{4 + 4 * 58 + 20, 600 - 2 * 40 + 8}; // Channel 505
    EXPECT_EQ(view->OnDragHover(other, {last.x, last.y}, 0), DropEffect::RefuseOnce);
    // Made while both heads are selected, and therefore before the first one leaves the selection.
    UI::Support::SelectablesDragAndDrop drag(project, 2, false);
    first.selected.Set(false, false); // Consoles select, too: what is in the hand stays there.
    EXPECT_EQ(view->OnDragHover(drag, {last.x, last.y}, 0), DropEffect::Accept);
    Play({[&] { display->Press(Key::Enter); }, [&] { display->Press(Key::Escape); }});
    view->OnDrop(drag, {last.x, last.y}, 0);
    view->OnDragLeave();
    Settle();
    first.selected.Set(true, false);
    EXPECT_EQ(frames, 2u);
    EXPECT_EQ(getPatch(), before);
    scrollWindow->ScrollBy(-10'000);
    // Both heads are selected again, so this click changes nothing, and the next one with Ctrl
    // takes out the second.
    Click(GetStrip(1));
    Click(GetStrip(11), Platform::Windows::ModifierCtrl);
    EXPECT_TRUE(first.IsSelected());
    EXPECT_FALSE(second.IsSelected());
}

TEST_F(GxUniverseView, SetsLevelsByHand) {
    AddHead(1);
    AddWash(511);
    // In 16 bits this becomes 0, below the first address. Together with 511 and 65535 it shows
    // that devices reaching outside the universe don't disturb the view.
    AddWash(static_cast<uint16_t>(65536)); // From a damaged project.
    AddWash(65535);
    Show(UniverseView::Mode::Fixtures);
    const auto dragPan = [&](int distance) {
        MoveTo({29, 51});
        display->Press();
        Settle();
        // Read again after the press, as the distance counts from where the pointer is then.
        const Point pointer = Platform::Windows::GetPointer();
        MoveTo({pointer.x + distance, pointer.y});
        display->Release();
        Settle();
        RunFrames();
        return DmxUniverse::GetPair(universe.GetOutput(), 0);
    };
    const auto getThumb = [&] {
        // Takes the pointer off the slider before its picture is read.
        MoveTo({500, 500});
        RunFrames();
        // Goes right from the slider's left part until the colour is no longer that of the empty
        // cell. 140 means that no thumb was found.
        int x = 29;
        while (x < 140 && GetPixel({x, 43}) == Metrics::CellColor)
            ++x;
        return x;
    };
    // Taken before the drag, so the 900 ms below include the drag itself.
    const uint32_t time = Core::GetMilliseconds();
    EXPECT_EQ(dragPan(112), 0x8000);
    EXPECT_EQ(getThumb(), 82);
    // What comes from outside moves it, but not under the user's hand.
    EXPECT_TRUE(HappensSoon([&] {
        // Part of the condition, so the level is set again each time the condition is tested.
        universe.SetChannelLevel(0, 255);
        return getThumb() == 137;
    }));
    EXPECT_GE(Core::GetMilliseconds() - time, 900u);

    // The flag is set before the handlers are told, so a handler that reads it finds the new
    // state.
    coordinator.isSnapshotActive = true;
    for (auto* const handler : coordinator.handlers)
        handler->HandleSnapshotPlaybackChanged(true);
    Settle();
    // Pan was 0x8000 with a fine byte of 0, so clearing the coarse channel makes the pair 0. The
    // drag must leave it there while a snapshot is active.
    universe.SetChannelLevel(0, 0);
    EXPECT_EQ(dragPan(112), 0);
}

} // namespace
