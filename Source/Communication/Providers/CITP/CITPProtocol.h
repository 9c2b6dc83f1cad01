#pragma once

#include "Core/IO/Buffer.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <limits>
#include <optional>
#include <span>
#include <type_traits>
#include <vector>

/// The messages of CITP, and how they stand on the wire: all numbers little-endian.
///
/// Each is a plain record with one function that names its fields in their order. Writing and reading both
/// run it:
///
///     struct SDMX_UniverseName {
///         static constexpr MessageKind Kind{SDMX, Tag("UNam")};
///
///         uint8_t universe = 0;
///         String name;
///
///         void ListFields(auto& fields) {
///             fields(universe);
///             fields.Text(name);
///         }
///     };
namespace Communication::Providers::CITPProtocol {

using Core::Types::String;

/// Four letters as the number that they are on the wire.
consteval uint32_t Tag(const char (&text)[5]) {
    uint32_t tag = 0;
    for (int i = 3; i >= 0; --i)
        tag = tag << 8 | static_cast<uint8_t>(text[i]);
    return tag;
}

enum Layer : uint32_t {
    PINF = Tag("PINF"), ///< peers
    SDMX = Tag("SDMX"), ///< levels
    FPTC = Tag("FPTC"), ///< the patch
    FSEL = Tag("FSEL"), ///< the selection
    MSEX = Tag("MSEX"), ///< media servers
    QVEX = Tag("QVEX"), ///< shows and lasers
};

struct MessageKind {
    Layer layer;
    uint32_t code;
};

/// What every message begins with.
struct Header {
    static constexpr uint32_t Cookie = Tag("CITP");

    bool IsValid() const { return cookie == Cookie && versionMajor == 1 && versionMinor == 0; }

    uint32_t cookie = Cookie;
    uint8_t versionMajor = 1;
    uint8_t versionMinor = 0;
    uint16_t requestIndex = 0; ///< An answer has that of its request.
    uint32_t messageSize = 0;  ///< with the header
    uint16_t partCount = 1;
    uint16_t part = 0;
    uint32_t layer = 0;
};
static_assert(sizeof(Header) == 20);

class FieldWriter {
public:
    explicit FieldWriter(Core::IO::StreamWriter& writer) : writer_(writer) {}

    /// Numbers, truth values, vectors, identities, and records with a `ListFields` of their own.
    template <typename... Field>
    void operator()(Field&... fields) {
        (Write(fields), ...);
    }
    /// Of 8-bit characters.
    template <typename... Texts>
    void Text(const Texts&... texts) {
        (writer_.WriteUcs1String(texts.IsNull() ? String(U"") : texts), ...);
    }
    /// Of 16-bit characters.
    template <typename... Texts>
    void WideText(const Texts&... texts) {
        (WriteWideText(texts), ...);
    }
    /// An identity as a text of 36 characters without an end.
    void UuidText(const Core::Types::Uuid& uuid) { writer_.WriteUtf8(uuid.ToString()); }

    // Lists with their count before them, in so many bits. What it can't count is left out.

    void List8(auto& items) { WriteList<uint8_t>(items); }
    void List16(auto& items) { WriteList<uint16_t>(items); }
    void List32(auto& items) { WriteList<uint32_t>(items); }

    /// All bytes up to the end of the message.
    void Rest(const std::vector<uint8_t>& bytes) {
        writer_.Write(bytes.data(), static_cast<uint32_t>(bytes.size()));
    }

private:
    template <typename Field>
    void Write(Field& field) {
        if constexpr (requires { field.ListFields(*this); })
            field.ListFields(*this);
        else if constexpr (std::is_same_v<Field, Core::Types::Uuid>)
            writer_.WriteUuid(field);
        else
            writer_.Write<Field>(field);
    }
    void WriteWideText(const String& text);
    template <typename Count, typename Item>
    void WriteList(std::vector<Item>& items) {
        const auto count =
            static_cast<Count>(std::min<size_t>(items.size(), std::numeric_limits<Count>::max()));
        writer_.Write<Count>(count);
        for (Count i = 0; i < count; ++i)
            Write(items[i]);
    }

    Core::IO::StreamWriter& writer_;
};

/// The same for reading. When the message ends too early, the reader fails.
class FieldReader {
public:
    explicit FieldReader(Core::IO::MemoryStreamReader& reader) : reader_(reader) {}

    template <typename... Field>
    void operator()(Field&... fields) {
        (Read(fields), ...);
    }
    template <typename... Texts>
    void Text(Texts&... texts) {
        ((texts = reader_.ReadCString()), ...);
    }
    template <typename... Texts>
    void WideText(Texts&... texts) {
        ((texts = reader_.ReadWideCString()), ...);
    }
    /// Nil when the text is no identity.
    void UuidText(Core::Types::Uuid& uuid);

    void List8(auto& items) { ReadList<uint8_t>(items); }
    void List16(auto& items) { ReadList<uint16_t>(items); }
    void List32(auto& items) { ReadList<uint32_t>(items); }

    void Rest(std::vector<uint8_t>& bytes) { ReadNumbers(bytes, reader_.GetRemaining()); }

private:
    template <typename Field>
    void Read(Field& field) {
        if constexpr (requires { field.ListFields(*this); })
            field.ListFields(*this);
        else if constexpr (std::is_same_v<Field, Core::Types::Uuid>)
            field = reader_.ReadUuid();
        else
            field = reader_.Read<Field>();
    }
    template <typename Count, typename Item>
    void ReadList(std::vector<Item>& items) {
        const Count count = reader_.Read<Count>();
        if constexpr (std::is_arithmetic_v<Item>) {
            ReadNumbers(items, count);
        } else {
            for (Count i = 0; i < count && !reader_.IsFailed(); ++i)
                Read(items.emplace_back());
        }
    }
    template <typename Number>
    void ReadNumbers(std::vector<Number>& numbers, uint32_t count) {
        if (count > reader_.GetRemaining() / sizeof(Number)) {
            reader_.Fail();
            return;
        }
        numbers.resize(count);
        reader_.Read(numbers.data(), count * static_cast<uint32_t>(sizeof(Number)));
    }

    Core::IO::MemoryStreamReader& reader_;
};

/// The last step: empty when there was no memory.
Core::IO::Buffer CompleteMessage(const Core::IO::MemoryStreamWriter& writer, Core::IO::Buffer bytes);

/// The whole message; empty when there is no memory for it.
template <typename Message>
Core::IO::Buffer Encode(Message message, uint16_t requestIndex = 0) {
    Core::IO::Buffer bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    writer.Write<Header>({.requestIndex = requestIndex, .layer = Message::Kind.layer});
    if constexpr (Message::Kind.layer == MSEX) {
        writer.Write<uint8_t>(message.version >> 8);
        writer.Write<uint8_t>(message.version & 0xFF);
    }
    writer.Write<uint32_t>(Message::Kind.code);
    if constexpr (Message::Kind.layer == FPTC)
        writer.Write<uint32_t>(0); // A hint that nobody needs.
    FieldWriter fields(writer);
    message.ListFields(fields);
    return CompleteMessage(writer, std::move(bytes));
}

/// The fields, from a reader that stands behind the code. Nothing when the message is cut.
template <typename Message>
std::optional<Message> Decode(Core::IO::MemoryStreamReader& reader) {
    Message message;
    FieldReader fields(reader);
    message.ListFields(fields);
    return reader.IsFailed() ? std::nullopt : std::optional(std::move(message));
}

/// Where the first header stands that is as wanted. What comes before is no message. When fewer bytes than a
/// header follow, it may still come.
size_t FindHeader(std::span<const uint8_t> stream, bool (*isWanted)(const Header& header));

/// Hands out each whole message, and returns how many bytes are done with. The others wait for their rest.
size_t SplitStream(std::span<const uint8_t> stream,
                   const std::function<void(std::span<const uint8_t> message)>& handle);

/// Pictures and laser frames are numbered, and some are overtaken on their way. One that is further behind
/// the newest comes from a sender that counts anew.
constexpr bool IsLate(uint32_t number, uint32_t newest) {
    return newest - number <= 16;
}

/// A received text as it can stand in lists, keys and logs: in one line, and not too long.
String CleanText(const String& text);

} // namespace Communication::Providers::CITPProtocol
