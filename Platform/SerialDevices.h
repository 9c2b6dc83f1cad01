#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Platform {

/// A widget on USB with a chip of FTDI, which the system shows as a serial port.
struct SerialDevice {
    std::string path;       ///< "/dev/ttyUSB0"
    std::string connection; ///< Where it is plugged in, with a number that is new each time.
    std::string product;    ///< "DMX USB PRO"
};

/// By the names of their ports. Those that this user may not open (yet) are left out.
std::vector<SerialDevice> GetSerialDevices();

/// An open port. Nobody else can open it meanwhile.
class SerialPort {
public:
    SerialPort() = default;
    SerialPort(const SerialPort&) = delete;
    SerialPort& operator=(const SerialPort&) = delete;
    ~SerialPort() { Close(); }

    /// Everything that waits in either direction is dropped.
    [[nodiscard]] bool Open(const std::string& path);
    void Close();
    bool IsOpen() const { return file_ >= 0; }

    /// Reads what waits, as far as there is room; 0 when nothing does. Nothing when the device is gone.
    [[nodiscard]] std::optional<size_t> Read(std::span<uint8_t> room);
    /// As much as there is room for at once. Nothing when the device is gone.
    [[nodiscard]] std::optional<size_t> WriteSome(std::span<const uint8_t> bytes);
    /// All of it, which may take 100 ms, or failure.
    [[nodiscard]] bool Write(std::span<const uint8_t> bytes);

private:
    int file_ = -1;
};

} // namespace Platform
