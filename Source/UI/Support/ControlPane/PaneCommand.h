#pragma once

#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"
#include "UI/Support/ControlPane/FixtureWindow.h"

namespace UI::Support::ControlPane {

/// What a button of the pane does to all its fixtures.
enum class PaneCommand {
    LightOn,
    LightOff,
    Home,   ///< White, open, and still.
    HomeAll ///< The same, and straight ahead.
};

/// Lets the fixtures of a column write into the buffer.
void RequestCommand(PaneCommand command, const FixtureWindow& column,
                    Model::Base::DmxUniverseFeedbackBuffer& levels);

} // namespace UI::Support::ControlPane
