#include "Platform/Windows/ScreenSaverHold.h"

#include "Platform/Threads.h"
#include "Platform/Windows/Tree.h"

#include <cstdlib>

#include <gio/gio.h>

namespace Platform::Windows {

namespace {

/// Of the user's session. Empty without one: GLib would start a bus then, which takes its time.
std::string FindBus() {
    if (const char* const address = std::getenv("DBUS_SESSION_BUS_ADDRESS"))
        return address;
    const char* const folder = std::getenv("XDG_RUNTIME_DIR");
    return folder ? "unix:path=" + std::string(folder) + "/bus" : std::string();
}

/// It holds for as long as its sender is on the bus, so nobody needs the answer.
void Hold(const std::string& address, const std::string& program, const std::string& reason,
          const std::shared_future<void>& end) {
    constexpr auto Flags = static_cast<GDBusConnectionFlags>(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                                             G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION);
    GDBusConnection* const bus =
        g_dbus_connection_new_for_address_sync(address.c_str(), Flags, nullptr, nullptr, nullptr);
    if (!bus)
        return;
    g_dbus_connection_call(bus, "org.freedesktop.ScreenSaver", "/org/freedesktop/ScreenSaver",
                           "org.freedesktop.ScreenSaver", "Inhibit",
                           g_variant_new("(ss)", program.c_str(), reason.c_str()), nullptr,
                           G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr, nullptr);
    end.wait();
    g_dbus_connection_close_sync(bus, nullptr, nullptr);
    g_object_unref(bus);
}

} // namespace

/// A bus that hangs never answers, so it has a thread of its own.
ScreenSaverHold::ScreenSaverHold(const std::string& program, const std::string& reason) {
    const std::string address = FindBus();
    if (!address.empty())
        RunDetached("ScreenSaverHold", [address, program, reason, end = end_.get_future().share()] {
            Hold(address, program, reason, end);
        });
}

void ScreenSaverHold::Renew() {
    if (GetTree().display)
        GetTree().display->ResetScreenSaver();
}

} // namespace Platform::Windows
