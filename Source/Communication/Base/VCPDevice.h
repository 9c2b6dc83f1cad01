#pragma once

#include "Core/EventManager.h"
#include "Core/Types/Collections/PtrList.h"
#include "Platform/SerialDevices.h"

#include <mutex>
#include <string>
#include <vector>

namespace Communication::Base {

class VCPDriver;

/// A widget on a serial port. What it sends goes to its handlers, until one of them makes the widget its own.
/// When nobody does so within 5 s, or the widget is pulled out, it ends itself.
///
/// All this needs the driver's lock, which is held while handlers are called; only `Send` and
/// `GetUnsentLength` don't.
class VCPDevice final : private Core::EventManager::TimerHandler {
public:
    class Handler {
    public:
        /// Bytes have arrived, and stand behind those that nobody has taken out yet.
        virtual void HandleDataRead(VCPDevice& device, std::vector<uint8_t>& received) = 0;
        /// The device ends after this call.
        virtual void HandleReadError(VCPDevice& device) = 0;

    protected:
        ~Handler() = default;
    };

    /// Opens it. One that can't be opened does nothing.
    VCPDevice(VCPDriver& driver, Core::EventManager& eventManager, uint8_t number,
              const Platform::SerialDevice& device);
    VCPDevice(const VCPDevice&) = delete;
    VCPDevice& operator=(const VCPDevice&) = delete;
    /// Off the event manager's thread this waits for it, so the lock must be free then.
    ~VCPDevice();

    uint8_t GetNumber() const { return number_; } ///< Its place among the driver's devices, from 0.
    const std::string& GetConnection() const { return connection_; }
    bool IsOpen() const { return port_.IsOpen(); }

    /// Once, however often it is called. A handler may add and remove any while it is called.
    void AddHandler(Handler& handler);
    /// An owner gives the device back by it.
    void RemoveHandler(Handler& handler);

    bool HasOwner() const { return owner_; }
    void SetOwner(Handler& handler);
    bool HadOwner() const { return hadOwner_; } ///< At any time.

    /// This may take 100 ms, so it is for handlers. A device that doesn't take it ends soon.
    void Write(std::span<const uint8_t> bytes);
    /// From any thread as long as the device is there. What it has no room for follows later. One that never
    /// has any ends.
    void Send(std::span<const uint8_t> bytes);
    size_t GetUnsentLength();

private:
    void OnTimer(int id) override;
    // False when the device is to end.

    bool Read();
    bool SendQueued();

    VCPDriver& driver_;
    Core::EventManager& eventManager_;
    const uint8_t number_;
    const std::string connection_;
    uint32_t openedAt_ = 0;
    Platform::SerialPort port_;
    Core::Types::Collections::PtrList<Handler> handlers_;
    const Handler* owner_ = nullptr;
    bool hadOwner_ = false;
    bool isStuck_ = false; ///< A write has failed. Each further one would take its time again.
    std::vector<uint8_t> received_;

    std::mutex unsentMutex_; ///< Guards what follows.
    std::vector<uint8_t> unsent_;
};

} // namespace Communication::Base
