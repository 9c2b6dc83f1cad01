#pragma once

#include "Core/Types/Composite/Vector2i.h"
#include "Core/Windows/WindowHandle.h"
#include "Platform/Windows/ScreenSaverHold.h"

namespace UI::Windows {

/// While it lives, a picture has the screen for itself: no screen saver comes, and the arrow hides when it
/// rests.
class QuietScreen {
public:
    static constexpr uint32_t Period = 100; ///< from one update to the next, in milliseconds

    explicit QuietScreen(const Core::Windows::WindowHandle& view);
    ~QuietScreen();
    QuietScreen(const QuietScreen&) = delete;
    QuietScreen& operator=(const QuietScreen&) = delete;

    void Update();

private:
    const Core::Windows::WindowHandle view_;
    Platform::Windows::ScreenSaverHold hold_;
    uint32_t renewedAt_; ///< in milliseconds, as what follows
    uint32_t movedAt_;
    Platform::Drawing::Point pointer_;
    bool isHidden_ = false;
};

} // namespace UI::Windows
