#pragma once

#include "Core/LanguageTag.h"
#include "Core/Windows/Window.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Support/Primitives/PrimitiveFont.h"
#include "UI/Support/Widgets/GxUiStyle.h"

#include <functional>
#include <vector>

namespace UI::Support {

using Core::Types::Ref;
using Core::Types::Composite::Rectangle;
using Core::Types::Composite::Vector2i;
using MouseKind = Core::Windows::Window::MouseKind;

class GxUiWindow;

/// What widgets draw with.
struct GxUiRenderContext {
    PrimitiveBuffer& buffer;
    PrimitiveFont& font;
    PrimitiveFont& boldFont;
    Gx::RenderResources& resources;
    const Core::Imaging::Image& alphaRamp; ///< 256 pixels of white, from clear to opaque
    const Core::Imaging::Image& hueRamp;   ///< 256 colours from red to red
};

/// All widgets that lie in one graphics view. The window hands its input on to them, and asks for their
/// primitives when it draws. Positions are in its client area.
///
/// Any handler may drop widgets, all of them, or the space. Until it returns, the widget that it belongs to
/// and those above it live on.
class GxUiSpace : public Core::ReferenceCounted {
public:
    /// `invalidate` asks the window for a new frame.
    GxUiSpace(const Core::Windows::WindowHandle& window, Gx::RenderResources& resources,
              std::function<void()> invalidate);

    // From the window. True: a widget has taken the event.

    bool HandleMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers);
    bool HandleKeyEvent(uint32_t keyCode, bool pressed, uint32_t modifiers);
    bool HandleCharacter(char32_t character, uint32_t modifiers);
    /// Something else gets the release of the held button: a menu, a message box, or a drag that the widget
    /// itself has begun.
    void LoseMouse();
    void HandlePointerLeft();
    /// For a target of this size. Each widget that lies in the space itself begins a new layer.
    void RenderWindows(PrimitiveBuffer& buffer, Vector2i size);
    /// Before the window goes: nobody is asked for frames any more.
    void Close() { invalidate_ = nullptr; }

    // For widgets

    void Invalidate() const;
    /// The deepest visible widget there, or null.
    GxUiWindow* FindWindowAt(Vector2i point) const;
    /// For a widget that shows something else from now on: what is dragged or typed in it ends there.
    void EndInputIn(const GxUiWindow& window);
    /// A button that was pressed in it is still down.
    bool IsHeld(const GxUiWindow& window) const;
    /// Null: none. Tells the old one and then the new one.
    void SetFocus(GxUiWindow* window);
    GxUiWindow* GetFocus() const { return focus_; }

    const Core::Windows::WindowHandle& GetWindow() const { return window_; }
    Gx::RenderResources& GetResources() const { return resources_; }
    const Core::LanguageTag& GetLanguage() const { return language_; } ///< of the user

    /// Pixels for one at 96 DPI.
    float GetScale() const { return static_cast<float>(window_.GetDpi()) / 96; }
    /// From 96 DPI to whole pixels.
    int32_t Scale(int32_t length) const;
    int32_t GetLineWidth() const { return Scale(1); } ///< of frames and carets

    GxUiStyle style;

private:
    friend class GxUiWindow;

    enum class Button : uint8_t { None, Left, Middle, Right };

    static constexpr Vector2i Outside{-1'000'000, -1'000'000};

    bool PressButton(Button button, MouseKind kind, Vector2i point, uint32_t modifiers);
    bool ReleaseButton(Button button, MouseKind kind, Vector2i point, uint32_t modifiers);
    bool Move(Vector2i point, uint32_t modifiers);
    /// Asks the widget there and then those above it, until one takes the event.
    bool Offer(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers, uint32_t style);
    static bool Deliver(GxUiWindow& window, MouseKind kind, Vector2i point, Vector2f wheel,
                        uint32_t modifiers);
    template <typename Function>
    bool OfferToWindows(Function function);
    void Forget(GxUiWindow& window);

    const Core::Windows::WindowHandle window_;
    Gx::RenderResources& resources_;
    std::function<void()> invalidate_;
    Ref<PrimitiveFont> font_;
    Ref<PrimitiveFont> boldFont_;
    Ref<Core::Imaging::Image> alphaRamp_;
    Ref<Core::Imaging::Image> hueRamp_;
    Core::LanguageTag language_;

    std::vector<GxUiWindow*> windows_; ///< without a parent; later ones lie above
    Vector2i mousePosition_ = Outside; ///< a held button leaves it where it was pressed
    Button grabButton_ = Button::None;
    GxUiWindow* grabWindow_ = nullptr; ///< may be gone while its button is still held
    GxUiWindow* focus_ = nullptr;
};

} // namespace UI::Support
