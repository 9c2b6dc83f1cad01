/*
 * Cuts a byte stream into whole CITP messages, and does those steps of encoding and decoding that
 * need no template. SplitStream lets FindHeader look for the next plausible header, hands out the
 * message and steps over it by the size in that header. Bytes that it doesn't count as done must
 * be offered again with more behind them.
 */
#include "Communication/Providers/CITP/CITPProtocol.h"

#include <cstddef>
#include <cstring>
#include <string_view>

namespace Communication::Providers::CITPProtocol {

using Core::IO::Buffer;
using Core::Types::Uuid;

namespace {

constexpr uint32_t LargestMessage = 4'000'000;
constexpr uint32_t LongestText = 255;

bool HasPossibleSize(const Header& header) {
    // The lower bound makes SplitStream move on with each message; the upper one limits how much
    // it waits for.
    return header.messageSize >= sizeof(Header) && header.messageSize <= LargestMessage;
}

Header GetHeader(std::span<const uint8_t> bytes) {
    Header header;
    // Copied, because a header can start at any byte and so may not be aligned.
    std::memcpy(&header, bytes.data(), sizeof header);
    return header;
}

} // namespace

void FieldWriter::WriteWideText(const String& text) {
    // Without units only the closing zero is written, so the next field still starts where a
    // reader expects it.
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
    // Known only now; Encode has left 0 in its place.
    const uint32_t size = bytes.GetLength();
    std::memcpy(bytes.GetData() + offsetof(Header, messageSize), &size, sizeof size);
    return bytes;
}

size_t FindHeader(std::span<const uint8_t> stream, bool (*isWanted)(const Header& header)) {
    constexpr std::string_view Cookie = "CITP";
    const std::string_view text(reinterpret_cast<const char*>(stream.data()), stream.size());
    size_t place = 0;
    while ((place = text.find(Cookie, place)) != text.npos) {
        if (stream.size() - place < sizeof(Header) || isWanted(GetHeader(stream.subspan(place))))
            return place;
        place += Cookie.size();
    }
    // Of 10 bytes without a cookie 7 are done with, and the last 3 could be "CIT".
    return stream.size() - std::min(stream.size(), Cookie.size() - 1); // It may have begun.
}

size_t SplitStream(std::span<const uint8_t> stream,
                   const std::function<void(std::span<const uint8_t> message)>& handle) {
    size_t place = 0;
    for (;;) {
        place += FindHeader(stream.subspan(place), HasPossibleSize);
        if (stream.size() - place < sizeof(Header))
            return place;
        const Header header = GetHeader(stream.subspan(place));
        if (stream.size() - place < header.messageSize)
            return place;
        if (header.IsValid())
            handle(stream.subspan(place, header.messageSize));
        place += header.messageSize;
    }
}

String CleanText(const String& text) {
    const String shortened = text.GetLength() > LongestText ? text.Substring(0, LongestText) : text;
    return shortened.Transform([](char32_t character) {
        const bool isControl = character < U' ' || (character >= 0x7F && character < 0xA0);
        return isControl ? U' ' : character;
    });
}

} // namespace Communication::Providers::CITPProtocol
