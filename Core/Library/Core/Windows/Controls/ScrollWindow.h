#pragma once

#include "Core/Windows/Orientation.h"
#include "Core/Windows/Window.h"

namespace Core::Windows::Controls {

enum class ScrollPosition : uint8_t { Reset, Keep };

/// A window with one scroll bar. What is in it draws itself, moved by the position.
class ScrollWindow : public Window {
public:
    /// Lengths and positions are its own; views take pixels.
    class Content {
    public:
        virtual ~Content() = default;
        virtual void OnViewResized(const Rectangle& view) = 0; ///< the part of the window that it may use
        virtual void OnScrolled(int32_t position) = 0;
    };

    static ScrollWindow* Create(const WindowHandle& parent, Orientation orientation, bool hasBorder);

    explicit ScrollWindow(Orientation orientation) : isUpright_(orientation == Orientation::Vertical) {}

    /// Not owned; null takes it out. It is told the view at once.
    void SetContent(Content* content);
    /// Positions go from 0 to `maximum` - `page` + 1, and there is no bar when the page holds everything.
    void SetRange(int32_t maximum, uint32_t page, ScrollPosition position);
    void ScrollBy(int32_t delta);
    int32_t GetPosition() const;

    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    intptr_t DefaultProcedure(const Message& message) override;

private:
    Rectangle GetView() const;
    void Apply(const Platform::Windows::ScrollRange& range);

    bool isUpright_;
    Content* content_ = nullptr;
};

} // namespace Core::Windows::Controls
