#include "Communication/Providers/CITP/CITPProtocol.h"

#include <cstddef>
#include <cstring>

namespace Communication::Providers::CITPProtocol {

using Core::IO::Buffer;
using Core::Types::Uuid;

void FieldWriter::WriteWideText(const String& text) {
    if (const auto units = text.ToUcs2())
        writer_.Write(units.get(), text.GetLength() * 2);
    writer_.Write<uint16_t>(0);
}

void FieldReader::UuidText(Uuid& uuid) {
    char text[36] = {};
    reader_.Read(text, sizeof text);
    uuid = Uuid::FromString(String::FromLatin1(text, sizeof text));
}

Buffer CompleteMessage(const Core::IO::MemoryStreamWriter& writer, Buffer bytes) {
    if (writer.IsFailed())
        return {};
    const uint32_t size = bytes.GetLength();
    std::memcpy(bytes.GetData() + offsetof(Header, messageSize), &size, sizeof size);
    return bytes;
}

} // namespace Communication::Providers::CITPProtocol
