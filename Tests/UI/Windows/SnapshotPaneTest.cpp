/*
 * Opens a snapshot pane in a window and checks, by clicks, wheel turns and pixel colours, what
 * plays and which tile is marked. Open fills the project before it creates the pane. Click sends
 * the mouse to a tile, settles and reads the name of the playing snapshot from the playback, while
 * notices gathers a plus or a minus for what the coordinator reports. Tiles stand in order of
 * their names, with 2 before 10, and the one behind the last snapshot, External, ends the
 * playback.
 */
#include "UI/Windows/SnapshotPane.h"

#include "Core/Windows/WindowFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Support/Console/ProjectCoordinator.h"
#include "UI/Support/Console/SnapshotPlayback.h"

using namespace UI;
using Core::Types::String;
using Model::Base::Snapshot;
using Platform::Drawing::Point;

namespace {

/// In a window of 500 x 127 pixels at (0, 0): four tiles and a part of the next one.
class SnapshotPaneTest : public Core::Windows::WindowFixture, private Support::ProjectCoordinatorHandler {
protected:
    SnapshotPaneTest() { coordinator.handlers.AddUnowned(this); }
    // Members are destroyed after this body, so the windows go while the project and the playback
    // that the pane refers to still exist.
    ~SnapshotPaneTest() override { top.Destroy(); }

    void Open(std::initializer_list<const char*> names) {
        using namespace Core::Windows;
        for (const char* const name : names) {
            auto snapshot = std::make_unique<Snapshot>(project.get());
            snapshot->name.Store(String::FromLatin1(name));
            project->snapshots.AppendWithoutUndo(std::move(snapshot));
        }
        top = *Window::Create(std::make_unique<Window>(), {}, U"", WindowFlags::NoDpiScaling, 0, 0, 500, 127);
        pane = Window::Create(std::make_unique<Windows::SnapshotPane>(*project, playback), top, U"",
                              Windows::SnapshotPane::Flags, 0, 0, 500, 127);
        top.Show();
        Settle();
    }
    void HandleSnapshotPlaybackChanged(bool isActive) override { notices += isActive ? '+' : '-'; }

    // Empty when nothing plays, which is why the tests give their snapshots names.
    std::string GetPlaying() const {
        const Snapshot* const snapshot = playback.GetSnapshot();
        return snapshot ? snapshot->name.Get().ToStdString() : "";
    }
    static Point GetPlace(int tile) { return {tile * 120 + 60, 60}; }
    std::string Click(int tile) {
        display->Click(GetPlace(tile));
        Settle();
        return GetPlaying();
    }
    /// Of the card's lower edge.
    uint32_t GetColor(int tile) const { return display->PixelAt({tile * 120 + 60, 110}); }

    const std::unique_ptr<Model::Base::Project> project = Model::Base::Project::Create();
    Support::ProjectCoordinator coordinator;
    // Its time function returns 1 at every call, so time stands still.
    Model::RealTime::RealTimeManager clock{[] { return 1u; }};
    // Must stay below the project, the coordinator and the clock, which it takes when it is built.
    Support::SnapshotPlayback playback{*project, coordinator, clock};
    Core::Windows::WindowHandle top;
    Windows::SnapshotPane* pane = nullptr;
    std::string notices;
};

TEST_F(SnapshotPaneTest, PlaysWhatIsClicked) {
    namespace Theme = Core::Windows::Theme;
    Open({"Scene 10", "Scene 2", "Intro"});
    pane->PlayFirst();
    EXPECT_EQ(GetPlaying(), "Intro");
    Settle();
    // PlayFirst leaves the pane without focus. After a click, the playing tile has the Highlight
    // colour instead.
    EXPECT_EQ(GetColor(0), Theme::SelectionWithoutFocus);
    EXPECT_EQ(Click(1), "Scene 2");
    EXPECT_EQ(GetColor(0), Theme::Window);
    EXPECT_EQ(GetColor(1), Theme::Highlight);
    EXPECT_EQ(Click(2), "Scene 10");
    EXPECT_EQ(notices, "+++");
    Click(2);
    EXPECT_EQ(notices, "+++") << "It plays already.";
    EXPECT_EQ(Click(3), "") << "External";
    EXPECT_FALSE(coordinator.isSnapshotActive);
    Click(3);
    EXPECT_EQ(notices, "+++-");

    const auto drag = [this](Point from, Point to) {
        display->PointAt(from);
        display->Press();
        display->PointAt(to);
        display->Release();
        Settle();
        return GetPlaying();
    };
    // Nothing plays before this. The press on Intro doesn't start it: what counts is the tile
    // under the pointer at the release.
    EXPECT_EQ(drag(GetPlace(0), GetPlace(1)), "Scene 2");
    EXPECT_EQ(drag(GetPlace(0), {60, 500}), "Scene 2") << "beside the strip";
    EXPECT_EQ(GetColor(1), Theme::Highlight);
}

// Six snapshots and External make seven tiles of 120 pixels. The window shows 500 of the 840, so
// the strip moves by 340 at most.
TEST_F(SnapshotPaneTest, ScrollsToTheLastTileAndNotBeyond) {
    Open({"1", "2", "3", "4", "5", "6"}); // The last tile ends at 840.
    EXPECT_EQ(Click(0), "1");
    display->Turn(-120);
    Settle();
    EXPECT_EQ(Click(0), "2");
    for (int i = 0; i < 5; ++i)
        display->Turn(-120);
    Settle();
    // 15 + 340 = 355 is in the third tile, from 240 to 360.
    display->Click({15, 60}); // 340 to the right
    Settle();
    EXPECT_EQ(GetPlaying(), "3");
    // 399 + 340 = 739 is in the seventh tile, External, which begins at 720.
    display->Click({499 - 100, 60});
    Settle();
    EXPECT_EQ(GetPlaying(), "");
}

TEST_F(SnapshotPaneTest, ForgetsARemovedSnapshot) {
    Open({"1", "2"});
    pane->PlayFirst();
    project->snapshots.RemoveAtWithoutUndo(0);
    playback.Step();
    EXPECT_EQ(notices, "+-");
    // The tiles keep their places here: the first still stands for the removed snapshot and plays
    // nothing, the second still plays "2".
    EXPECT_EQ(Click(0), "");
    EXPECT_EQ(Click(1), "2");
}

} // namespace
