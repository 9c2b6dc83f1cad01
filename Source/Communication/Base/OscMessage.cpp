/*
 * Cuts a stream of bytes into OSC messages and frames messages for sending. Decode recognizes the
 * framing from the first bytes and leaves it in the caller's variable, which later calls and
 * Encode use. It then takes packets off the front until Read accepts one; an incomplete packet
 * waits in the buffer for more bytes. Encode can't send before the framing is known.
 */
#include "Communication/Base/OscMessage.h"

#include <algorithm>
#include <bit>
#include <string>
#include <string_view>

namespace Communication::Base {

using Core::Types::String;

namespace {

/// A peer that announces more, or never ends a packet, speaks something else.
constexpr size_t LargestPacket = 1 << 20;

// The special bytes of SLIP. END closes a packet; inside one, END and ESCAPE are each replaced by
// ESCAPE and a code.
constexpr char End = '\xC0';
constexpr char Escape = '\xDB';
constexpr char EscapedEnd = '\xDC';
constexpr char EscapedEscape = '\xDD';

/// Texts and bytes fill whole groups of four.
constexpr size_t RoundUp(size_t size) {
    // 4 stays 4, 5 becomes 8.
    return (size + 3) / 4 * 4;
}

/// Numbers are big-endian. What lies behind the end reads as 0.
class OscReader {
public:
    // Keeps a view only, so the bytes must outlive the reader.
    explicit OscReader(std::string_view bytes) : bytes_(bytes) {}

    uint32_t ReadInt32() {
        uint32_t value = 0;
        // With just 01 02 left, this gives 0x01020000.
        for (size_t i = 0; i < 4; ++i)
            value = value << 8 | (i < bytes_.size() ? static_cast<uint8_t>(bytes_[i]) : 0U);
        Skip(4);
        return value;
    }
    float ReadFloat32() { return std::bit_cast<float>(ReadInt32()); }
    std::string_view ReadString() {
        // Without a 0, the text is all that is left. The 0 counts towards the group: "abc" takes 4
        // bytes, "abcd" 8.
        const std::string_view text = bytes_.substr(0, bytes_.find('\0'));
        Skip(RoundUp(text.size() + 1));
        return text;
    }
    void Skip(size_t count) { bytes_.remove_prefix(std::min(count, bytes_.size())); }

private:
    std::string_view bytes_;
};

class OscWriter {
public:
    void WriteInt32(uint32_t value) {
        for (int shift = 24; shift >= 0; shift -= 8)
            bytes += static_cast<char>(value >> shift);
    }
    void WriteFloat32(float value) { WriteInt32(std::bit_cast<uint32_t>(value)); }
    void WriteString(const String& text) {
        for (const char32_t character : text.GetView())
            bytes += character < 255 ? static_cast<char>(character) : ' ';
        // Adds at least one 0. It rounds the size of everything written so far, which works
        // because each write leaves a multiple of four.
        bytes.resize(RoundUp(bytes.size() + 1));
    }

    std::string bytes;
};

String ToText(std::string_view bytes) {
    return String::FromLatin1(bytes.data(), static_cast<int32_t>(bytes.size()));
}

/// Nothing when it is no message, when nobody wants it, or when it has arguments that we don't know.
std::optional<OscMessage> Read(std::string_view packet, const OscMessage::Filter& isWanted) {
    OscReader reader(packet);
    const std::string_view address = reader.ReadString();
    if (!address.starts_with('/'))
        return std::nullopt;
    OscMessage message{ToText(address), {}};
    // Asked before the arguments are read, so unwanted messages cost little.
    if (!isWanted(message.address))
        return std::nullopt;
    std::string_view types = reader.ReadString();
    types.remove_prefix(std::min<size_t>(types.size(), 1)); // The comma.
    for (const char type : types) {
        OscArgument& argument = message.arguments.emplace_back(OscArgument{.type = type});
        switch (type) {
        case 'T':
        // These have no bytes of their own; the type is the value.
        case 'F':
            break;
        case 'b':
            // The content is dropped, but the argument stays in the list, so those after it keep
            // their places.
            reader.Skip(RoundUp(reader.ReadInt32()));
            break;
        case 'f':
            argument.number = reader.ReadFloat32();
            break;
        case 'i':
            argument.integer = static_cast<int32_t>(reader.ReadInt32());
            break;
        case 's':
            argument.text = ToText(reader.ReadString());
            break;
        default:
            // The size of an unknown argument is unknown too, so nothing behind it could be found.
            return std::nullopt;
        }
    }
    return message;
}

std::string Write(const OscMessage& message) {
    OscWriter writer;
    writer.WriteString(message.address);
    std::u32string types = U",";
    for (const OscArgument& argument : message.arguments)
        types += static_cast<char32_t>(argument.type);
    writer.WriteString(String::FromUtf32(types.c_str()));
    for (const OscArgument& argument : message.arguments) {
        if (argument.type == 'i')
            writer.WriteInt32(static_cast<uint32_t>(argument.integer));
        else if (argument.type == 'f')
            writer.WriteFloat32(argument.number);
        else if (argument.type == 's')
            writer.WriteString(argument.text);
    }
    return std::move(writer.bytes);
}

/// A size begins with a 0, or has one behind its first byte; an address has neither.
OscFraming Recognize(std::string_view bytes) {
    if (bytes.size() < 4)
        return OscFraming::Unknown;
    const auto isText = [](char byte) { return static_cast<uint8_t>(byte) >= ' '; };
    if (bytes[0] == '\0')
        return OscFraming::BigEndianSize;
    // C0 2F 00 00 is the size 12224, not a packet: its third byte is no text.
    if (bytes[0] == End)
        return bytes[1] == '/' && isText(bytes[2]) ? OscFraming::Slip : OscFraming::LittleEndianSize;
    if (bytes[0] != '/')
        return OscFraming::LittleEndianSize;
    // An address without an END before it, or a size of 47 and more.
    if (bytes[3] != '\0')
        return OscFraming::Slip;
    if (!isText(bytes[1]))
        return OscFraming::LittleEndianSize;
    if (bytes.size() < 5)
        return OscFraming::Unknown;
    // "/a" with two zeros is also the size 24879, so the next byte decides: a comma begins the
    // types, while '/' or '#' begins a packet behind its size.
    switch (bytes[4]) {
    case ',':
    case End:
    case '\0':
        return OscFraming::Slip;
    case '/':
    case '#':
        return OscFraming::LittleEndianSize;
    default:
        return OscFraming::Unusable;
    }
}

/// A wrong escape gives 0, which also ends a text.
std::string Unescape(std::string_view bytes) {
    std::string packet;
    for (size_t i = 0; i < bytes.size(); ++i) {
        if (bytes[i] != Escape) {
            packet += bytes[i];
            continue;
        }
        // Steps over the code as well; an escape at the very end counts as a wrong one.
        const char code = ++i < bytes.size() ? bytes[i] : '\0';
        packet += code == EscapedEnd ? End : code == EscapedEscape ? Escape : '\0';
    }
    return packet;
}

std::string AddEscapes(std::string_view packet) {
    std::string bytes;
    for (const char byte : packet) {
        if (byte == End)
            bytes += {Escape, EscapedEnd};
        else if (byte == Escape)
            bytes += {Escape, EscapedEscape};
        else
            bytes += byte;
    }
    return bytes;
}

uint32_t InOrderOf(OscFraming framing, uint32_t bigEndian) {
    // Swapping twice changes nothing, so this serves for reading and for writing. The bytes 10 00
    // 00 00 read as 0x10000000 and become 16.
    return framing == OscFraming::BigEndianSize ? bigEndian : __builtin_bswap32(bigEndian);
}

/// Takes the next packet out of its frame and off the front of the bytes; nothing when it isn't complete.
std::optional<std::string> TakePacket(OscFraming& framing, std::string_view& bytes) {
    const bool isSlip = framing == OscFraming::Slip;
    if (!isSlip && bytes.size() < 4)
        return std::nullopt;
    const size_t start = isSlip ? 0 : 4;
    // Without an END, the size is all there is; the end then lies one byte beyond, and the packet
    // counts as incomplete.
    const size_t size =
        isSlip ? std::min(bytes.find(End), bytes.size()) : InOrderOf(framing, OscReader(bytes).ReadInt32());
    // Also stops a SLIP packet that grows without an END.
    if (size > LargestPacket) {
        framing = OscFraming::Unusable;
        return std::nullopt;
    }
    const size_t end = start + size + (isSlip ? 1 : 0);
    if (bytes.size() < end)
        return std::nullopt;
    const std::string_view content = bytes.substr(start, size);
    // Moves only the caller's view; the buffer is untouched, so the content can still be copied.
    bytes.remove_prefix(end);
    return isSlip ? Unescape(content) : std::string(content);
}

} // namespace

std::optional<OscMessage> OscMessage::Decode(OscFraming& framing, Core::IO::Buffer& received,
                                             const Filter& isWanted) {
    std::string_view bytes(reinterpret_cast<const char*>(received.GetData()), received.GetLength());
    if (framing == OscFraming::Unknown)
        framing = Recognize(bytes);
    std::optional<OscMessage> message;
    // Passes over packets that Read refuses, among them the empty one before a leading END. It
    // stops at the first message, so the caller must call again for those behind it.
    while (!message && framing != OscFraming::Unknown && framing != OscFraming::Unusable) {
        const std::optional<std::string> packet = TakePacket(framing, bytes);
        if (!packet)
            break;
        message = Read(*packet, isWanted);
    }
    // Nothing more can be read from this peer, so its bytes mustn't pile up.
    if (framing == OscFraming::Unusable)
        received.Clear();
    else
        received.RemoveFront(received.GetLength() - static_cast<uint32_t>(bytes.size()));
    return message;
}

bool OscMessage::Encode(OscFraming framing, Core::IO::Buffer& output) const {
    if (framing == OscFraming::Unknown || framing == OscFraming::Unusable)
        return false;
    const std::string packet = Write(*this);
    std::string bytes;
    if (framing == OscFraming::Slip) {
        // The END in front closes whatever came before, and lets Recognize tell the framing by its
        // first two bytes.
        bytes = End + AddEscapes(packet) + End;
    } else {
        OscWriter size;
        // The size counts the packet alone, without its own four bytes.
        size.WriteInt32(InOrderOf(framing, static_cast<uint32_t>(packet.size())));
        bytes = size.bytes + packet;
    }
    return output.Append(bytes.data(), static_cast<uint32_t>(bytes.size()));
}

} // namespace Communication::Base
