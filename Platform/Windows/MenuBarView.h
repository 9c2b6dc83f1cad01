#pragma once

#include "Platform/Controls/Control.h"
#include "Platform/Windows/MenuView.h"

namespace Platform::Windows {

/// The bar of a top-level. It breaks into lines where the window is narrow.
class MenuBarView : public Controls::Control, public MenuView {
public:
    using MenuView::MenuView;

    Handle GetWindow() const override { return Window(); }
    std::vector<Rect> Places() const override { return PlacesIn(GetClientSize(Window()).width); }
    void Select(int index) override;

protected:
    intptr_t OnMessage(const Message& message) override;
    void Paint(Drawing::Canvas& canvas) override;

private:
    std::vector<Rect> PlacesIn(int width) const;
    int RowHeight() const;
    void Hover(int index);
    bool TakeKey(Key key);
    /// Until something is chosen, or nothing. -1: by a key, which may open no menu yet.
    void Run(int opened, Key key = Key::None);

    int hovered_ = -1;
    bool isRunning_ = false;
};

} // namespace Platform::Windows
