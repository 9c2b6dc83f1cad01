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
    struct Look {
        Color face = 0;
        Color edge = 0;
        Color text = 0;
        int edgeWidth = 1; ///< in lines
    };

    intptr_t OnMessage(const Message& message) override;
    void Paint(Canvas& canvas) override;
    virtual Look ChooseLook() const;
    virtual void PaintContent(Canvas& canvas, const Rect& inside); ///< the text colour is set
    void Clicked() override { Notify(); }
    bool IsDefault() const; ///< Enter would press it

private:
    void RepaintDefault() const;
};

} // namespace Platform::Controls
