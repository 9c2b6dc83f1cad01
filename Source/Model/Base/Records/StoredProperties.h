#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/IO/StreamingContext.h"
#include "Core/Types/Color.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Document/DocumentProperty.h"

#include <memory>
#include <type_traits>
#include <utility>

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
T ReadValue(Core::IO::StreamReader& reader) {
    if constexpr (std::is_same_v<T, Core::Types::String>)
        return reader.ReadString();
    else if constexpr (std::is_same_v<T, Core::Types::Uuid>)
        return reader.ReadUuid();
    else if constexpr (std::is_same_v<T, Core::Types::Color>)
        return ReadColor(reader);
    else
        return reader.Read<T>();
}

template <typename T>
void WriteValue(Core::IO::StreamWriter& writer, const T& value) {
    if constexpr (std::is_same_v<T, Core::Types::String>)
        writer.WriteString(value);
    else if constexpr (std::is_same_v<T, Core::Types::Uuid>)
        writer.WriteUuid(value);
    else if constexpr (std::is_same_v<T, Core::Types::Color>)
        WriteColor(writer, value);
    else
        writer.Write<T>(value);
}

template <typename T>
void ReadProperty(Core::IO::StreamReader& reader, DocumentProperty<T>& property) {
    property.Store(ReadValue<T>(reader));
}

template <typename T>
void WriteProperty(Core::IO::StreamWriter& writer, const DocumentProperty<T>& property) {
    WriteValue(writer, property.Get());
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

/// The fields of a record, listed once for all that is done with each of them. They may be properties or
/// plain members:
///
///     void ListFields(const auto& fields) {
///         fields(&Layer::name, &Layer::screenColor);
///         fields.Since(Since::SecondColor, &Layer::paperSecondColor);
///     }
///
///     ListFields(WriteFields(context, writer, *this));
///     ListFields(ReadFields(context, reader, *layer));
///     ListFields(CopyFields(*this, *clone));
///
/// Pictures are kept by the store of the item's project. Where versions differ in more than that, a record
/// has two functions.
template <typename Function>
class StoredFields {
public:
    StoredFields(uint32_t version, Function function) : version_(version), function_(function) {}

    template <typename... Field>
    void operator()(Field... fields) const {
        (function_(fields), ...);
    }
    template <typename... Field>
    void Since(uint32_t first, Field... fields) const {
        if (version_ >= first)
            (*this)(fields...);
    }
    template <typename... Field>
    void Before(uint32_t first, Field... fields) const {
        if (version_ < first)
            (*this)(fields...);
    }

private:
    const uint32_t version_;
    const Function function_;
};

/// For whatever else is done with each field.
template <typename Function>
StoredFields<Function> EachField(Function function) {
    return {UINT32_MAX, function};
}

// What these functions do with a field

template <typename Field>
decltype(auto) GetFieldValue(const Field& field) {
    if constexpr (requires { field.Get(); })
        return field.Get();
    else
        return (field);
}

template <typename Field, typename T>
void StoreFieldValue(Field& field, T&& value) {
    if constexpr (requires { field.Get(); })
        field.Store(std::forward<T>(value));
    else
        field = std::forward<T>(value);
}

/// Of a handle.
template <typename Handle>
using PictureOf = std::remove_pointer_t<decltype(std::declval<Handle>().Get())>;

template <typename T>
concept StoredPicture = requires(const T& handle, ImageStore* store) {
    PictureOf<T>::MoveToStore(handle, store);
};

/// Of the item's project; null without one.
template <typename Item>
ImageStore* GetImageStore(const Item& item) {
    return item.GetProject() ? item.GetProject()->imageStore.Get() : nullptr;
}

template <typename Item>
auto ReadFields(auto& context, Core::IO::StreamReader& reader, Item& item) {
    return StoredFields(context.version, [&](auto field) {
        using T = std::remove_cvref_t<decltype(GetFieldValue(item.*field))>;
        if constexpr (StoredPicture<T>)
            StoreFieldValue(item.*field, ReadPicture<PictureOf<T>>(context, reader, GetImageStore(item)));
        else if constexpr (requires { T::Deserialize(context, reader); })
            StoreFieldValue(item.*field, T::Deserialize(context, reader));
        else
            StoreFieldValue(item.*field, ReadValue<T>(reader));
    });
}

template <typename Item>
auto WriteFields(auto& context, Core::IO::StreamWriter& writer, const Item& item) {
    return StoredFields(context.version, [&](auto field) {
        const auto& value = GetFieldValue(item.*field);
        if constexpr (StoredPicture<std::remove_cvref_t<decltype(value)>>)
            WritePicture(context, writer, value);
        else if constexpr (requires { value.Serialize(context, writer); })
            value.Serialize(context, writer);
        else
            WriteValue(writer, value);
    });
}

template <typename Item>
auto CopyFields(const Item& source, Item& target) {
    return EachField([&](auto field) {
        const auto& value = GetFieldValue(source.*field);
        if constexpr (StoredPicture<std::remove_cvref_t<decltype(value)>>)
            StoreFieldValue(target.*field,
                            PictureOf<decltype(value)>::MoveToStore(value, GetImageStore(target)));
        else
            StoreFieldValue(target.*field, value);
    });
}

/// For properties of a node that others know: they hear of it. Nothing is undone.
template <typename Item>
auto SetFields(const Item& source, Item& target) {
    return EachField([&](auto field) { (target.*field).Set((source.*field).Get(), false); });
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
