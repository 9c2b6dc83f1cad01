#pragma once

#include "Platform/Controls/Button.h"

namespace Platform::Controls {

/// Notifies its parent when it is clicked: with the left button, by Space, and by Enter in a dialog. The
/// button that Enter would press looks like the default one: the one that has the focus, else the one with
/// id 1.
class PushButton : public Button {
public:
    static Handle Create(Handle parent, std::string caption, uint32_t id);

protected:
    intptr_t OnMessage(const Message& message) override;
    void Paint(Canvas& canvas) override;
    virtual void PaintContent(Canvas& canvas, const Rect& inside); ///< the text colour is set
    void Clicked() override { Notify(); }

private:
    bool IsDefault() const;
    void RepaintDefault() const;
};

} // namespace Platform::Controls
