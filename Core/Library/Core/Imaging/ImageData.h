#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/IO/StreamingContext.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Ref.h"
#include "Core/Types/Uuid.h"

#include <cstdint>
#include <span>

namespace Core::Imaging {

/// Whether the alpha channel of a picture means something. Without it, decoders put the picture on white.
enum class Alpha : uint8_t { Opaque, Present };

/// The identity of encoded bytes: the same file decoded with the same flag is the same picture everywhere.
Types::Uuid CreateContentId(std::span<const uint8_t> bytes, Alpha alpha);

/// A picture as its file holds it (PNG, JPEG or OpenEXR), and the record that a project stores of it:
///
///   u32 schema, 1 | id: 16 bytes | u8 alpha | u32 size | bytes ...
class ImageData : public ReferenceCounted {
public:
    using Bytes = Types::Collections::ValBuffer<uint8_t>;

    ImageData(const Types::Uuid& id, Bytes bytes, Alpha alpha)
        : id_(id), bytes_(std::move(bytes)), alpha_(alpha) {}

    /// With the identity of its content.
    static Types::Ref<ImageData> Create(Bytes bytes, Alpha alpha);
    /// The whole file; null when it is empty or can't be read.
    static Types::Ref<ImageData> LoadFromFile(const Types::String& path, Alpha alpha = Alpha::Opaque);

    [[nodiscard]] bool Serialize(IO::StreamWriter& writer) const;
    /// Null when the record is cut short or of another schema; the context then knows why.
    static Types::Ref<ImageData> Deserialize(IO::StreamingContext& context, IO::StreamReader& reader);

    const Types::Uuid& GetId() const { return id_; }
    const Bytes& GetBytes() const { return bytes_; }
    Alpha GetAlpha() const { return alpha_; }

private:
    Types::Uuid id_;
    Bytes bytes_;
    Alpha alpha_;
};

} // namespace Core::Imaging
