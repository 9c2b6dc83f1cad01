#pragma once

#include "Core/Destructable.h"
#include "Core/IO/StreamReader.h"
#include "Core/Types/String.h"

namespace Core::IO {

/// What the readers or writers of one document share. It keeps the first failure.
class StreamingContext : public Destructable {
public:
    /// The message says what failed: "Image deserialisation.", or the name of a block. It may be null.
    void SetFailure(const Types::String& message) {
        if (failed_)
            return;
        failed_ = true;
        message_ = message;
    }
    bool IsFailed() const { return failed_; }
    const Types::String& GetMessage() const { return message_; }

    /// Replaces the buffer by what the stream holds: u32 size in bytes, and the elements. Does nothing when
    /// the context or the reader has failed already.
    template <typename T>
    void ReadBuffer(StreamReader& reader, Types::Collections::ValBuffer<T>& buffer) {
        if (failed_ || reader.IsFailed())
            return;
        if (reader.ReadBuffer(buffer, reader.Read<uint32_t>()) == StreamReader::Result::NoMemory)
            SetFailure(U"ValBuffer memory allocation.");
    }

private:
    bool failed_ = false;
    Types::String message_;
};

} // namespace Core::IO
