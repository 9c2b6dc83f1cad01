#pragma once

#include "Platform/Controls/Control.h"

namespace Platform::Controls {

/// A text from the top left, wrapped at the width and at line breaks, cut at the bottom. The pointer goes
/// through it.
class Label : public Control {
public:
    static Handle Create(Handle parent, std::string text, bool alignRight = false);
    explicit Label(bool alignRight) : alignRight_(alignRight) {}

protected:
    void Paint(Canvas& canvas) override;

private:
    bool alignRight_;
};

} // namespace Platform::Controls
