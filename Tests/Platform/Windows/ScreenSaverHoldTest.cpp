/*
 * Checks that a ScreenSaverHold can be made and destroyed while the session bus, played by a
 * socket, takes connections but gives no answer.
 */
#include "Platform/Windows/ScreenSaverHold.h"

#include "TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>

#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace Platform::Windows {

TEST(ScreenSaverHold, DoesNotWaitForABusThatHangs) {
    const TemporaryFolder folder;
    const std::string path = folder / "bus";
    sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
    ASSERT_LT(path.size(), sizeof(address.sun_path));
    std::memcpy(address.sun_path, path.c_str(), path.size());
    const int bus = socket(AF_UNIX, SOCK_STREAM, 0);
    ASSERT_EQ(bind(bus, reinterpret_cast<const sockaddr*>(&address), sizeof(address)), 0);
    // Without an accept, the system still completes the connection, so the other side waits for a
    // reply.
    ASSERT_EQ(listen(bus, 1), 0);
    setenv("DBUS_SESSION_BUS_ADDRESS", ("unix:path=" + path).c_str(), 1);
    { const ScreenSaverHold hold("Test", "Full screen"); }
    unsetenv("DBUS_SESSION_BUS_ADDRESS");
    pollfd call{.fd = bus, .events = POLLIN, .revents = 0};
    // A waiting connection makes the socket readable, proof that the hold did call.
    EXPECT_EQ(poll(&call, 1, 10'000), 1);
    close(bus);
}

} // namespace Platform::Windows
