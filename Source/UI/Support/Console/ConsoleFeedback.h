#pragma once

#include "UI/Support/Console/ConsoleLinkHandler.h"

namespace Model::Base {
class DmxUniverseFeedbackBuffer;
}

namespace UI::Support {

/// What hand settings need of a linked console.
class ConsoleFeedback {
public:
    enum class State {
        NoConsole,
        TakesLevels, ///< The user may set what it drives: it is told, and sends the levels itself.
        DrivesItself ///< Only its own users set what it drives.
    };
    virtual State GetState() = 0;

    /// Sends what belongs to universes that the console drives, and takes it out of the buffer.
    virtual void SendDmxFeedback(Model::Base::DmxUniverseFeedbackBuffer& buffer) = 0;

    virtual void AddHandler(ConsoleLinkHandler& handler) = 0;
    virtual void RemoveHandler(ConsoleLinkHandler& handler) = 0;

protected:
    ~ConsoleFeedback() = default;
};

} // namespace UI::Support
