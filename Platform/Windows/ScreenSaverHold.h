#pragma once

#include <future>
#include <string>

namespace Platform::Windows {

/// While it lives, the desktop neither dims nor locks the screen. Without a desktop that could, it does
/// nothing.
class ScreenSaverHold {
public:
    /// The desktop may show both to the user.
    ScreenSaverHold(const std::string& program, const std::string& reason);

    /// Every few seconds: simple screen savers only know how long nobody has moved the mouse.
    void Renew();

private:
    std::promise<void> end_; ///< kept by its own end
};

} // namespace Platform::Windows
