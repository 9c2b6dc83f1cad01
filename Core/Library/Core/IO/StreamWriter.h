#pragma once

#include "Core/Destructable.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

#include <cstdint>
#include <type_traits>

namespace Core::IO {

/// Where all bytes and texts go: files, memory, and writers stacked on writers. One thread at a time.
///
/// Failure is sticky: a failed writer drops what it gets. So write everything, call `Finish`, and then ask
/// `IsFailed`. No destructor writes anything.
class StreamWriter : public Destructable {
public:
    /// Bytes accepted so far.
    virtual uint32_t GetPosition() const = 0;
    virtual bool IsFailed() const = 0;

    virtual void Write(const void* data, uint32_t size) = 0;
    /// Pushes what is buffered towards the sink.
    virtual void Flush() = 0;
    /// Completes the format. Nothing may be written afterwards.
    virtual void Finish() = 0;

    /// A number, little-endian, a struct of numbers, or a truth value as one byte. The type is always spelled
    /// out, for it decides the layout: `writer.Write<uint32_t>(count)`.
    template <typename T>
    void Write(const std::type_identity_t<T>& value) {
        static_assert(std::is_trivially_copyable_v<T> && !std::is_pointer_v<T>);
        static_assert(!std::is_same_v<T, Types::Uuid>, "use WriteUuid");
        Write(&value, sizeof(T));
    }

    /// u32 0 for the null String, else the count of UTF-8 bytes plus 1, and the bytes.
    void WriteString(const Types::String& text);
    /// The bytes alone; nothing for the null String.
    void WriteUtf8(const Types::String& text);
    /// 8-bit characters and a 0; what they can't hold becomes a blank. Nothing for the null String.
    void WriteUcs1String(const Types::String& text);
    void WriteUuid(const Types::Uuid& uuid) { Write(uuid.bytes.data(), 16); }
    void WriteVector3f(const Types::Composite::Vector3f& vector) {
        Write<Types::Composite::Vector3f>(vector);
    }

    /// u32 size in bytes, and the elements: what `ReadBuffer` of the streaming context reads.
    template <typename T>
    void WriteBuffer(const Types::Collections::ValBuffer<T>& buffer) {
        static_assert(std::is_trivially_copyable_v<T>);
        const uint32_t size = buffer.GetCount() * static_cast<uint32_t>(sizeof(T));
        Write<uint32_t>(size);
        Write(buffer.GetData(), size);
    }
};

} // namespace Core::IO
