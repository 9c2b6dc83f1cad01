#pragma once

#include "Communication/Base/VCPDevice.h"
#include "Communication/Providers/CITP/CITPProtocol.h"
#include "Core/Networking/TCPSocket.h"

#include <mutex>

namespace Communication::Providers {

/// This end of a conversation, over the network or through a widget on USB. Whole messages go in and out.
class CITPConnection : public Core::Networking::TCPSocket::Handler, public Base::VCPDevice::Handler {
public:
    /// From any thread. Nothing happens when the conversation is over.
    template <typename Message>
    void Send(Message message, uint16_t requestIndex = 0) {
        SendBytes(CITPProtocol::Encode(std::move(message), requestIndex));
    }
    /// The answer to a message with this index. A peer that asks and never reads gets no more of them.
    template <typename Message>
    void Answer(uint16_t requestIndex, Message message) {
        if (!IsFlooded())
            Send(std::move(message), requestIndex);
    }

    /// For a handler of messages: those that come after the present ones are handled on this thread. On USB
    /// nothing changes.
    void MoveTo(Core::EventManager& manager) { nextThread_ = &manager; }

    void OnReceive(Core::Networking::TCPSocket& socket, Core::IO::Buffer& received) final;
    void HandleDataRead(Base::VCPDevice& device, std::vector<uint8_t>& received) final;

protected:
    // One of the two.

    void Open(std::unique_ptr<Core::Networking::TCPSocket> socket);
    /// With the lock of the device's driver.
    void Open(Base::VCPDevice& device);
    /// Nothing comes or goes any more. For a device, with the lock of its driver.
    void Close();

    /// So much waits for the peer that it gets no answers.
    bool IsFlooded();

    virtual void HandleCITPMessage(std::span<const uint8_t> message) = 0;
    /// When all that have arrived together are done.
    virtual void HandleMessagesEnd() = 0;

private:
    void SendBytes(const Core::IO::Buffer& bytes);
    /// Returns how many bytes are done with.
    size_t HandleStream(std::span<const uint8_t> stream);

    Core::EventManager* nextThread_ = nullptr;

    std::mutex mutex_; ///< Held while others use the socket or the device.
    bool isOpen_ = false;
    std::unique_ptr<Core::Networking::TCPSocket> socket_;
    Base::VCPDevice* device_ = nullptr;
};

} // namespace Communication::Providers
