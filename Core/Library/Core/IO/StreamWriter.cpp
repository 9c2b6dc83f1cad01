#include "Core/IO/StreamWriter.h"

namespace Core::IO {

using Types::String;

void StreamWriter::WriteString(const String& text) {
    uint32_t size = 0; // With the 0 at its end: the count that the stream wants.
    const OwnedBuffer<char> bytes = text.ToUtf8(&size);
    Write<uint32_t>(size);
    if (size > 1)
        Write(bytes.get(), size - 1);
}

void StreamWriter::WriteUtf8(const String& text) {
    uint32_t size = 0;
    const OwnedBuffer<char> bytes = text.ToUtf8(&size);
    if (size > 1)
        Write(bytes.get(), size - 1);
}

void StreamWriter::WriteUcs1String(const String& text) {
    if (const OwnedBuffer<char> bytes = text.ToUcs1())
        Write(bytes.get(), text.GetLength() + 1);
}

} // namespace Core::IO
