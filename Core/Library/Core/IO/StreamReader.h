#pragma once

#include "Core/Destructable.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/RecentStrings.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <memory>
#include <type_traits>

namespace Core::IO {

/// Where all bytes and texts come from: files, memory, and readers stacked on readers. One thread at a time.
///
/// Failure is sticky: once a reader has failed, it delivers nothing more. So read a whole record, and ask
/// `IsFailed` at its end:
///
///     const auto count = reader.Read<uint32_t>();
///     const String name = reader.ReadString();
///     if (reader.IsFailed())
///         return nullptr;
class StreamReader : public Destructable {
public:
    /// What `GetRemaining` answers when the source can't tell: as many bytes or more.
    static constexpr uint32_t Unknown = 0xFFFFFFFF;

    virtual uint32_t GetPosition() const = 0;
    virtual uint32_t GetRemaining() = 0;
    virtual bool IsFailed() const = 0;
    /// For callers who find that what they read makes no sense.
    virtual void Fail() = 0;

    /// To the offset, or by the offset. A place that can't be reached fails the reader, and it stays where it
    /// is.
    virtual void Seek(int32_t offset, bool absolute) = 0;

    /// Exactly so many bytes, or failure. Returns how many were copied.
    virtual uint32_t Read(void* destination, uint32_t size) = 0;
    /// Fewer only at the end of the data, which is no failure.
    virtual uint32_t ReadSome(void* destination, uint32_t size) = 0;

    /// A number as the stream holds it, little-endian, a struct of such numbers, or a truth value of one
    /// byte. 0 when the reader fails. Use nothing else for counts and sizes.
    template <typename T>
    T Read();

    Types::Uuid ReadUuid();

    /// What `StreamWriter::WriteString` writes: u32 0 for the null String, else the count of UTF-8 bytes plus
    /// 1, and the bytes.
    Types::String ReadString();
    /// From now on, `ReadString` lets equal texts share their memory.
    void ShareStrings() { recentStrings_ = std::make_unique<Types::RecentStrings>(); }

    // Texts that end in a 0: of bytes, of 16-bit units, or in UTF-8.

    virtual Types::String ReadCString() = 0;
    virtual Types::String ReadWideCString() = 0;
    virtual Types::String ReadUtf8CString() = 0;

    // Lines, which end at LF, CR, or both, without that end. The null String says that no line is left.

    virtual Types::String ReadLine() = 0;
    virtual Types::String ReadWideLine() = 0;
    virtual Types::String ReadUtf8Line() = 0;
    virtual Types::String ReadUtf16Line() = 0;

    enum class Result { Complete, Incomplete, NoMemory };

    /// Replaces the buffer by the next `size` bytes as whole elements; a remainder is read and dropped. The
    /// size may come from the stream itself: memory grows with the bytes that arrive. On failure the buffer
    /// is empty.
    template <typename T>
    Result ReadBuffer(Types::Collections::ValBuffer<T>& buffer, uint32_t size);

protected:
    /// The next bytes where they stand in memory, and the position moves past them; null when they don't.
    virtual const void* Take(uint32_t size) = 0;

private:
    template <typename T>
    Result ReadElements(Types::Collections::ValBuffer<T>& buffer, uint32_t size);

    std::unique_ptr<Types::RecentStrings> recentStrings_; ///< Null for most readers.
};

static_assert(std::endian::native == std::endian::little,
              "numbers are read and written as they stand in memory");

template <typename T>
T StreamReader::Read() {
    static_assert(std::is_trivially_copyable_v<T> && !std::is_pointer_v<T>);
    static_assert(!std::is_same_v<T, Types::Uuid>, "use ReadUuid");
    if constexpr (std::is_same_v<T, bool>) {
        return Read<uint8_t>() != 0;
    } else {
        T value{};
        if (const void* const bytes = Take(sizeof(T))) {
            std::memcpy(&value, bytes, sizeof(T)); // Nearly always.
            return value;
        }
        return Read(&value, sizeof(T)) == sizeof(T) ? value : T{};
    }
}

template <typename T>
StreamReader::Result StreamReader::ReadBuffer(Types::Collections::ValBuffer<T>& buffer, uint32_t size) {
    buffer.Clear();
    const Result result = ReadElements(buffer, size);
    if (result != Result::Complete) {
        buffer.Release();
        Fail();
    }
    return result;
}

template <typename T>
StreamReader::Result StreamReader::ReadElements(Types::Collections::ValBuffer<T>& buffer, uint32_t size) {
    static_assert(std::is_trivially_copyable_v<T>);
    const uint32_t remaining = GetRemaining();
    if (size > remaining || size > buffer.MaxCapacity)
        return Result::Incomplete;
    constexpr uint32_t MaxStep = std::max<uint32_t>(1, 1024 * 1024 / sizeof(T));
    const uint32_t count = size / sizeof(T);
    while (buffer.GetCount() < count) {
        const uint32_t done = buffer.GetCount();
        const uint32_t step = std::min(count - done, remaining == Unknown ? MaxStep : count);
        const uint64_t capacity = std::max<uint64_t>(done + step, uint64_t{2} * buffer.GetCapacity());
        if (!buffer.TryReserve(static_cast<uint32_t>(std::min<uint64_t>(capacity, count))))
            return Result::NoMemory;
        buffer.SetCount(done + step);
        if (Read(buffer.GetData() + done, step * sizeof(T)) != step * sizeof(T))
            return Result::Incomplete;
    }
    uint8_t rest[sizeof(T)];
    return Read(rest, size % sizeof(T)) == size % sizeof(T) ? Result::Complete : Result::Incomplete;
}

} // namespace Core::IO
