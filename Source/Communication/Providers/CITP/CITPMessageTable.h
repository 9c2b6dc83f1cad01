#pragma once

#include "Communication/Providers/CITP/CITPProtocol.h"

#include <span>

namespace Communication::Providers {

/// A message that has arrived. The reader stands behind its code.
struct CITPRequest {
    /// Nothing when it is cut, or only a part of a message.
    static std::optional<CITPRequest> Read(Core::IO::MemoryStreamReader& reader) {
        const auto header = reader.Read<CITPProtocol::Header>();
        uint16_t version = 0;
        if (header.layer == CITPProtocol::MSEX) {
            version = reader.Read<uint8_t>();
            version = static_cast<uint16_t>(version << 8 | reader.Read<uint8_t>());
        }
        const auto code = reader.Read<uint32_t>();
        if (reader.IsFailed() || !header.IsValid() || header.partCount != 1)
            return std::nullopt;
        return CITPRequest{header.messageSize, header.layer, version, code, header.requestIndex, reader};
    }

    /// For messages of one version, of that alone.
    template <typename Message>
    bool Is() const {
        if (layer != Message::Kind.layer || code != Message::Kind.code)
            return false;
        if constexpr (Message::Kind.layer == CITPProtocol::MSEX)
            return version == Message::version;
        return true;
    }

    uint32_t size;
    uint32_t layer;
    uint16_t version; ///< of the layer MSEX
    uint32_t code;
    uint16_t index; ///< An answer gets the same.
    Core::IO::MemoryStreamReader& reader;
};

/// What an object does with the messages of one layer. Those that it takes stand in a table:
///
///     constexpr CITPMessageHandler<CITPUniverses> Handlers[] = {
///         HandleCITP<CITPUniverses, CITPProtocol::SDMX_UniverseName>, // calls universes.Handle(message)
///     };
template <typename Object>
struct CITPMessageHandler {
    uint32_t code;
    /// False when the message is damaged.
    bool (*handle)(Object& object, const CITPRequest& request);
};

/// A function that answers also gets the index of the request. Messages of several versions know theirs.
template <typename Object, typename Message>
constexpr CITPMessageHandler<Object> HandleCITP{
    Message::Kind.code, [](Object& object, const CITPRequest& request) {
        std::optional<Message> message = CITPProtocol::Decode<Message>(request.reader);
        if constexpr (requires { message->version = request.version; }) {
            if (message)
                message->version = request.version;
        }
        if constexpr (requires { object.Handle(*message, request.index); }) {
            if (message)
                object.Handle(*message, request.index);
        } else if (message) {
            object.Handle(*message);
        }
        return message.has_value();
    }};

enum class CITPOutcome { Handled, Unknown, Damaged };

template <typename Object>
CITPOutcome DispatchCITP(std::type_identity_t<std::span<const CITPMessageHandler<Object>>> handlers,
                         Object& object, const CITPRequest& request) {
    const auto found = std::ranges::find(handlers, request.code, &CITPMessageHandler<Object>::code);
    if (found == handlers.end())
        return CITPOutcome::Unknown;
    return found->handle(object, request) ? CITPOutcome::Handled : CITPOutcome::Damaged;
}

} // namespace Communication::Providers
