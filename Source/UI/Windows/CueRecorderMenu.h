#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Communication::Base {
class CommunicationManager;
}

namespace UI::Windows {

/// Lets the user choose a console that records what the stage shows, or clears its recorder.
/// No button opens it, for the strip of a view has none to record with.
class CueRecorderMenu {
public:
    using Vector2i = Core::Types::Composite::Vector2i;

    /// At a place of the screen. Asks for what the console wants to know of the cue.
    static void Run(const Core::Windows::WindowHandle& owner, Vector2i place,
                    Communication::Base::CommunicationManager& manager);
};

} // namespace UI::Windows
