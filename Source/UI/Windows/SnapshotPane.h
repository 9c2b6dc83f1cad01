#pragma once

#include "Core/Windows/Window.h"

namespace Model::Base {
class Project;
}
namespace UI::Support {
class SnapshotPlayback;
}

namespace UI::Windows {

/// A strip of tiles, one for each snapshot: a click plays it. The last tile, "External", gives the lights
/// back to the console. The tile of what plays is highlighted.
class SnapshotPane : public Core::Windows::Window {
public:
    static constexpr uint32_t Flags = Core::Windows::WindowFlags::Child | Core::Windows::WindowFlags::Plain |
                                      Core::Windows::WindowFlags::WindowBackground;
    static constexpr int32_t Height = 127; ///< at 96 DPI

    /// Both outlive the pane. Snapshots that are added later get no tile.
    SnapshotPane(const Model::Base::Project& project, Support::SnapshotPlayback& playback)
        : project_(project), playback_(playback) {}

    void PlayFirst();

    bool OnCreate(Event& event) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;

private:
    class Tiles;

    const Model::Base::Project& project_;
    Support::SnapshotPlayback& playback_;
    Core::Windows::WindowHandle scrollWindow_;
    Tiles* tiles_ = nullptr;
};

} // namespace UI::Windows
