#pragma once

#include <memory>
#include <string>

using GDBusConnection = struct _GDBusConnection;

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
    struct Closer {
        void operator()(GDBusConnection* bus) const;
    };

    std::unique_ptr<GDBusConnection, Closer> bus_;
};

} // namespace Platform::Windows
