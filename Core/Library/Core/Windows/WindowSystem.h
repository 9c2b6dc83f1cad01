#pragma once

#include "Platform/Windows/Message.h"

#include <memory>
#include <optional>

namespace Core::Windows {

/// The windows of the process, from the first to the last. Everything here is for the main thread.
class WindowSystem {
public:
    /// Also with null, where there is no display: then message boxes write to the error stream, and no
    /// window can be made. Takes the fonts from the asset pack, when it is indexed.
    ///
    /// From now on a main thread that waits for another one runs the calls which that one makes
    /// (`WindowHandle::Call`).
    explicit WindowSystem(std::unique_ptr<Platform::Windows::Display> display);
    WindowSystem(const WindowSystem&) = delete;
    WindowSystem& operator=(const WindowSystem&) = delete;
    ~WindowSystem(); ///< destroys all windows
};

/// Ends the main loop with this exit code. Loops of dialogs, menus and message boxes end first.
using Platform::Windows::PostQuit;

/// One pass of the main loop: all messages, then the frame handler. Gives the exit code when it shall end.
std::optional<int> RunMainLoopStep();

/// Calls the frame handler, as each step of a paced loop does.
void RunFrame();

} // namespace Core::Windows
