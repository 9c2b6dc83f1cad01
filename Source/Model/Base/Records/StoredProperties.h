#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/IO/StreamingContext.h"
#include "Core/Types/Color.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"

#include <memory>
#include <type_traits>

/// What the records of projects are made of.
namespace Model::Base {

class ImageStore;
class ProjectDeserializationContext;
class ProjectSerializationContext;

/// u8 red, green, blue, alpha
inline Core::Types::Color ReadColor(Core::IO::StreamReader& reader) {
    uint8_t bytes[4] = {};
    reader.Read(bytes, sizeof(bytes));
    return Core::Types::Color::FromBytes(bytes[0], bytes[1], bytes[2], bytes[3]);
}

inline void WriteColor(Core::IO::StreamWriter& writer, Core::Types::Color color) {
    const uint8_t bytes[] = {color.GetRed(), color.GetGreen(), color.GetBlue(), color.GetAlpha()};
    writer.Write(bytes, sizeof(bytes));
}

/// Of a node that the record refers to; nil for none.
inline void WriteReference(Core::IO::StreamWriter& writer, const DocumentNode* node) {
    writer.WriteUuid(node ? node->GetIdentity() : Core::Types::Uuid());
}

// A picture that may be null, in either class of handle: u8 0, or u8 1 and its record.

template <typename Picture>
Core::Types::Ref<Picture> ReadPicture(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                      ImageStore* store) {
    return reader.Read<bool>() ? Picture::Deserialize(context, reader, store) : nullptr;
}

template <typename Picture>
void WritePicture(ProjectSerializationContext& context, Core::IO::StreamWriter& writer,
                  const Core::Types::Ref<Picture>& picture) {
    writer.Write<bool>(!!picture);
    if (picture)
        picture->Serialize(context, writer);
}

template <typename T>
void ReadProperty(Core::IO::StreamReader& reader, DocumentProperty<T>& property) {
    if constexpr (std::is_same_v<T, Core::Types::String>)
        property.Store(reader.ReadString());
    else if constexpr (std::is_same_v<T, Core::Types::Color>)
        property.Store(ReadColor(reader));
    else
        property.Store(reader.Read<T>());
}

template <typename T>
void WriteProperty(Core::IO::StreamWriter& writer, const DocumentProperty<T>& property) {
    if constexpr (std::is_same_v<T, Core::Types::String>)
        writer.WriteString(property.Get());
    else if constexpr (std::is_same_v<T, Core::Types::Color>)
        WriteColor(writer, property.Get());
    else
        writer.Write<T>(property.Get());
}

/// Several in a row. They are stored without a notice, for nobody knows the new node yet.
template <typename... T>
void ReadProperties(Core::IO::StreamReader& reader, DocumentProperty<T>&... properties) {
    (ReadProperty(reader, properties), ...);
}

template <typename... T>
void WriteProperties(Core::IO::StreamWriter& writer, const DocumentProperty<T>&... properties) {
    (WriteProperty(writer, properties), ...);
}

/// The last step of a reader: null, and a failed context, when anything was wrong with the record.
template <typename T>
std::unique_ptr<T> CompleteRecord(Core::IO::StreamingContext& context, const Core::IO::StreamReader& reader,
                                  std::unique_ptr<T> item) {
    if (reader.IsFailed())
        context.SetFailure({});
    return context.IsFailed() ? nullptr : std::move(item);
}

} // namespace Model::Base
