/*
 * Finds USB serial ports through the folders that the kernel keeps for them, and talks to one port
 * through a descriptor that doesn't block. The search reads small text files for the node, the
 * vendor and the product, and keeps the ports that this user may read and write. A SerialPort owns
 * its descriptor between Open and Close. Write repeats WriteSome and waits with poll while the
 * port takes nothing.
 */
#include "Platform/SerialDevices.h"

#include "Platform/Clock.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <fstream>

#include <fcntl.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <termios.h>
#include <unistd.h>

namespace Platform {

namespace {

constexpr char PortsFolder[] = "/sys/bus/usb-serial/devices";
constexpr char FtdiVendor[] = "0403";
constexpr uint64_t LongestWrite = 100; ///< ms

// A file that can't be read gives an empty line: a missing vendor then fails the comparison, and a
// missing product name stays empty.
std::string ReadLine(const std::filesystem::path& path) {
    std::string line;
    std::ifstream file(path);
    std::getline(file, line);
    return line;
}

/// The node that the system has made for a port; empty when there is none.
std::string GetNode(const std::filesystem::path& port) {
    constexpr std::string_view Key = "DEVNAME=";
    // For a port folder "ttyUSB0" this is "tty/ttyUSB0/uevent" inside it, and its line
    // "DEVNAME=ttyUSB0" becomes "/dev/ttyUSB0".
    std::ifstream file(port / "tty" / port.filename() / "uevent");
    for (std::string line; std::getline(file, line);) {
        if (line.starts_with(Key))
            return "/dev/" + line.substr(Key.size());
    }
    return {};
}

/// 8 data bits, no parity, 1 stop bit, and no byte means anything to the system.
bool MakeRaw(int file) {
    termios settings{};
    if (tcgetattr(file, &settings) != 0)
        return false;
    cfmakeraw(&settings);
    // cfmakeraw leaves the stop bits and the hardware handshake as it finds them, so they are
    // cleared here. CLOCAL ignores the modem lines, and CREAD turns the receiver on.
    settings.c_cflag &= ~static_cast<tcflag_t>(CSTOPB | CRTSCTS);
    settings.c_cflag |= CLOCAL | CREAD;
    return tcsetattr(file, TCSANOW, &settings) == 0;
}

} // namespace

std::vector<SerialDevice> GetSerialDevices() {
    std::error_code error;
    std::vector<std::filesystem::path> ports;
    // A missing folder sets the error, and the list stays empty.
    for (std::filesystem::directory_iterator entry(PortsFolder, error), end; !error && entry != end;
         entry.increment(error))
        ports.push_back(entry->path());
    // A folder has no order of its own. The names compare as text, so "ttyUSB10" comes before
    // "ttyUSB2".
    std::ranges::sort(ports);

    std::vector<SerialDevice> devices;
    for (const std::filesystem::path& link : ports) {
        // ".../(USB device)/(its interface)/ttyUSB0"
        const std::filesystem::path port = canonical(link, error);
        // The port may have been unplugged since the folder was listed.
        if (error)
            continue;
        const std::filesystem::path device = port.parent_path().parent_path();
        const std::string node = GetNode(port);
        // A port without a node has an empty path here, which access refuses, so it is left out
        // too.
        if (ReadLine(device / "idVendor") == FtdiVendor && access(node.c_str(), R_OK | W_OK) == 0)
            devices.push_back(
                {node, device.string() + " " + ReadLine(device / "devnum"), ReadLine(device / "product")});
    }
    return devices;
}

bool SerialPort::Open(const std::string& path) {
    Close();
    file_ = open(path.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
    if (file_ < 0)
        return false;
    // The flush comes last, so that bytes received under the old settings are dropped as well.
    const bool isReady = ioctl(file_, TIOCEXCL) == 0 && MakeRaw(file_) && tcflush(file_, TCIOFLUSH) == 0;
    if (!isReady)
        Close();
    return isReady;
}

void SerialPort::Close() {
    if (IsOpen())
        close(file_);
    file_ = -1;
}

std::optional<size_t> SerialPort::Read(std::span<uint8_t> room) {
    // A read alone can't tell a device that is gone from one that is silent.
    pollfd state{file_, POLLIN, 0};
    int waiting = 0;
    if (poll(&state, 1, 0) < 0 || (state.revents & (POLLHUP | POLLERR | POLLNVAL)) ||
        ioctl(file_, FIONREAD, &waiting) != 0)
        return std::nullopt;
    if (waiting <= 0)
        return 0;
    const ssize_t count = read(file_, room.data(), std::min(room.size(), static_cast<size_t>(waiting)));
    if (count >= 0)
        return static_cast<size_t>(count);
    return errno == EAGAIN || errno == EINTR ? std::optional<size_t>(0) : std::nullopt;
}

std::optional<size_t> SerialPort::WriteSome(std::span<const uint8_t> bytes) {
    const ssize_t count = write(file_, bytes.data(), bytes.size());
    if (count >= 0)
        return static_cast<size_t>(count);
    return errno == EAGAIN || errno == EINTR ? std::optional<size_t>(0) : std::nullopt;
}

bool SerialPort::Write(std::span<const uint8_t> bytes) {
    // The time counts from the start of the call, not from each piece, and is looked at when a
    // write took nothing.
    const uint64_t end = Milliseconds() + LongestWrite;
    while (!bytes.empty()) {
        const std::optional<size_t> count = WriteSome(bytes);
        if (!count)
            return false;
        if (*count > 0) {
            bytes = bytes.subspan(*count);
            continue;
        }
        const uint64_t now = Milliseconds();
        if (now >= end)
            return false;
        pollfd state{file_, POLLOUT, 0};
        poll(&state, 1, static_cast<int>(end - now));
    }
    return true;
}

} // namespace Platform
