/*
 * Builds the compound reads on the primitives of the base class: text is decoded straight from the
 * source's memory where Take offers it, and otherwise from a copy.
 */
#include "Core/IO/StreamReader.h"

namespace Core::IO {

using Types::String;

Types::Uuid StreamReader::ReadUuid() {
    Types::Uuid uuid;
    uuid.bytes = Read<decltype(uuid.bytes)>();
    return uuid;
}

String StreamReader::ReadString() {
    const auto count = Read<uint32_t>();
    if (count == 0)
        return {};
    if (count == 1)
        return U"";
    const uint32_t size = count - 1;
    if (const void* const bytes = Take(size)) {
        const std::string_view text(static_cast<const char*>(bytes), size);
        return recentStrings_ ? recentStrings_->FromUtf8(text) : String::FromUtf8(text);
    }
    // ReadBuffer compares the size with what remains, so a false count fails the reader.
    Types::Collections::ValBuffer<char> text;
    if (ReadBuffer(text, size) != Result::Complete)
        return {};
    return String::FromUtf8({text.GetData(), size});
}

} // namespace Core::IO
