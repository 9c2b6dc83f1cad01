#pragma once

#include "Platform/Windows/Display.h"

#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>

namespace Platform::Windows {

/// A display without a screen: it keeps the pixels of its surfaces and takes posted input. It also does what
/// a desktop does: it gives the focus, maximises, and stacks windows.
class MemoryDisplay : public Display {
public:
    explicit MemoryDisplay(int dpi = 96, Size screen = {1920, 1080});

    // What a user does. Places are on the screen; the topmost surface there gets the input.
    void PointAt(Point pointer, uint32_t modifiers = 0);
    void Press(Button button = Button::Left, uint32_t modifiers = 0);
    void Release(Button button = Button::Left, uint32_t modifiers = 0);
    void Click(Point pointer, uint32_t modifiers = 0);
    void Turn(int wheel);
    void Press(Key key, uint32_t modifiers = 0, std::u32string characters = {}, bool repeated = false);
    void Release(Key key, uint32_t modifiers = 0);
    void Type(std::u32string_view text); ///< each character with its key, pressed and released
    void Close(Surface surface);
    void LeaveProgram(); ///< another program takes the desktop's focus
    void SetDpi(int dpi);
    void PostInput(Input input); ///< from any thread

    bool holdsPointer = false; ///< as on Wayland

    /// The screen with all shown surfaces.
    std::vector<uint32_t> Screen() const;
    Size ScreenSize() const { return screen_; }
    uint32_t PixelAt(Point place) const; ///< of the screen, without alpha
    const SurfaceState* State(Surface surface) const;
    Cursor CursorAt(Surface surface) const;

    Surface Create(const SurfaceRequest& request) override;
    void Destroy(Surface surface) override;
    void Apply(Surface surface, const SurfaceState& state) override;
    void Present(Surface surface, const Pixels& pixels, const Region& changed) override;
    void Raise(Surface surface, bool activate) override;
    bool HasLostFocus() override { return hasLostFocus_; }
    bool WaitForInput(Input& input, int milliseconds) override;
    void Wake() override;
    Point Pointer() override { return pointer_; }
    Surface SurfaceAt(Point position) override;
    void MovePointer(Point position) override;
    void GrabPointer(Surface surface, bool grab) override;
    bool HoldPointer(Surface, Surface) override { return holdsPointer; }
    void ReleasePointer() override {}
    void SetCursor(Surface surface, const Cursor& cursor) override;
    std::vector<Monitor> Monitors() override;
    int Dpi() override { return dpi_; }
    std::string ReadClipboard() override { return clipboard_; }
    void WriteClipboard(std::string text) override { clipboard_ = std::move(text); }
    NativeView Native(Surface) override { return {}; }

private:
    struct Image {
        SurfaceRequest request;
        SurfaceState state;
        Cursor cursor;
        std::vector<uint32_t> pixels;
        Size size;
    };

    Input MakeInput(Input::Kind kind, uint32_t modifiers) const;
    void Activate(Surface surface);
    void ActivateTopmost();
    void ChangeState(Surface surface, Image& image, const SurfaceState& state);

    int dpi_;
    Size screen_;
    std::map<Surface, Image> images_;
    std::vector<Surface> stack_; ///< from back to front
    Surface last_ = 0;
    Surface active_ = 0;
    bool hasLostFocus_ = false;
    Surface grab_ = 0;
    Point pointer_;
    int jumps_ = 0;
    uint32_t time_ = 0;
    std::string clipboard_;

    std::mutex mutex_; ///< guards what follows
    std::condition_variable arrived_;
    std::deque<Input> inputs_;
    bool woken_ = false;
};

} // namespace Platform::Windows
