#pragma once

#include "Core/Destructable.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamingContext.h"
#include "Core/Types/Collections/ValBuffer.h"

#include <cstdint>

namespace Core::Windows::Printer {

/// What plots of older projects hold of their printer. Nothing prints with it.
///
///   u32 length | device ... | u32 length | more ...
class PageSettings : public Destructable {
public:
    /// A length of more than 16 MiB, or than the stream has, fails the context.
    void Read(IO::StreamingContext& context, IO::StreamReader& reader);

    Types::Collections::ValBuffer<uint8_t> device;
    Types::Collections::ValBuffer<uint8_t> more;
};

} // namespace Core::Windows::Printer
