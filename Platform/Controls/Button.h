#pragma once

#include "Platform/Controls/Control.h"

namespace Platform::Controls {

/// What can be pressed with the left button, by Space and by program.
class Button : public Control {
protected:
    intptr_t OnMessage(const Message& message) override;
    bool IsDown() const { return IsPressed() || spaceHeld_; } ///< and looks like it
    Color FaceColor() const;                                  ///< of an ordinary one that is enabled

private:
    bool spaceHeld_ = false;
};

} // namespace Platform::Controls
