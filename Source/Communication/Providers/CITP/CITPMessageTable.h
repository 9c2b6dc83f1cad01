#pragma once

#include "Communication/Providers/CITP/CITPProtocol.h"

#include <span>

namespace Communication::Providers {

/// What an object does with the messages of one layer. Those that it takes stand in a table:
///
///     constexpr CITPMessageHandler<CITPUniverses> Handlers[] = {
///         HandleCITP<CITPUniverses, CITPProtocol::SDMX_UniverseName>, // calls universes.Handle(message)
///     };
template <typename Object>
struct CITPMessageHandler {
    uint32_t code;
    /// False when the message is damaged.
    bool (*handle)(Object& object, Core::IO::MemoryStreamReader& reader);
};

template <typename Object, typename Message>
constexpr CITPMessageHandler<Object> HandleCITP{
    Message::Kind.code, [](Object& object, Core::IO::MemoryStreamReader& reader) {
        std::optional<Message> message = CITPProtocol::Decode<Message>(reader);
        if (message)
            object.Handle(*message);
        return message.has_value();
    }};

enum class CITPOutcome { Handled, Unknown, Damaged };

/// The reader stands behind the code.
template <typename Object>
CITPOutcome DispatchCITP(std::type_identity_t<std::span<const CITPMessageHandler<Object>>> handlers,
                         Object& object, uint32_t code, Core::IO::MemoryStreamReader& reader) {
    const auto found = std::ranges::find(handlers, code, &CITPMessageHandler<Object>::code);
    if (found == handlers.end())
        return CITPOutcome::Unknown;
    return found->handle(object, reader) ? CITPOutcome::Handled : CITPOutcome::Damaged;
}

} // namespace Communication::Providers
