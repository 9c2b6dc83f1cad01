#pragma once

#include "Communication/Providers/CITP/CITPProtocol.h"

#include <span>

namespace Communication::Providers {

/// A message that has arrived. The reader stands behind its code.
struct CITPRequest {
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

/// A function that answers also gets the index of the request.
template <typename Object, typename Message>
constexpr CITPMessageHandler<Object> HandleCITP{
    Message::Kind.code, [](Object& object, const CITPRequest& request) {
        std::optional<Message> message = CITPProtocol::Decode<Message>(request.reader);
        if constexpr (requires { object.Handle(*message, request.index); }) {
            if (message)
                object.Handle(*message, request.index);
        } else if (message) {
            object.Handle(*message);
        }
        return message.has_value();
    }};

/// For a message that only has to be whole.
template <typename Object, typename Message>
constexpr CITPMessageHandler<Object> CheckCITP{
    Message::Kind.code, [](Object&, const CITPRequest& request) {
        return CITPProtocol::Decode<Message>(request.reader).has_value();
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
