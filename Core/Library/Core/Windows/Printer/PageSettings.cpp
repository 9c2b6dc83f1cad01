/*
 * Reads two blocks of bytes, each after its length, and stops at the first failure.
 */
#include "Core/Windows/Printer/PageSettings.h"

namespace Core::Windows::Printer {

constexpr uint32_t LargestBlock = 16 * 1024 * 1024;

void PageSettings::Read(IO::StreamingContext& context, IO::StreamReader& reader) {
    for (auto* const block : {&device, &more}) {
        const auto size = reader.Read<uint32_t>();
        // The length is tested before the read, so that a damaged one requests no huge buffer.
        if (size > LargestBlock || reader.ReadBuffer(*block, size) != IO::StreamReader::Result::Complete ||
            reader.IsFailed()) {
            context.SetFailure(U"");
            return;
        }
    }
}

} // namespace Core::Windows::Printer
