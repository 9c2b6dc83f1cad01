#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamingContext.h"
#include "Core/Types/Collections/RefList.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector3f.h"

#include <cstring>
#include <type_traits>

namespace Core::IO {

/// A tree of named blocks of bytes: older projects and the built-in models are stored as one.
///
///   name | 0 | u32 size | data ... | u32 count of children | children ...
///
/// Names are 8-bit text. Readers look up the children of a block by name. The getters take the first child of
/// that name and return whether they got a value; without one the caller's value stays as it is. A missing
/// child is no failure; one of the wrong size is, and the context keeps its name.
class BlockTree : public ReferenceCounted {
public:
    /// What reads itself from a block of its own.
    class Unstreamable {
    public:
        virtual bool ReadFromBlock(StreamingContext& context, const BlockTree& block) = 0;

    protected:
        ~Unstreamable() = default;
    };

    explicit BlockTree(Types::String name) : name_(std::move(name)) {}

    /// Reads one block with all below it; null when it is cut short, damaged, or nested deeper than 1,000
    /// levels.
    static Types::Ref<BlockTree> Deserialize(StreamReader& reader);

    const Types::String& GetName() const { return name_; }
    const Types::Collections::ValBuffer<uint8_t>& GetBytes() const { return bytes_; }
    const Types::Collections::RefList<BlockTree>& GetChildren() const { return children_; }
    /// The first one of exactly this name, or null.
    const BlockTree* FindChild(const Types::String& name) const;

    /// Lets the target read the child. When it can't, that is the context's failure.
    bool ReadChildren(StreamingContext& context, const Types::String& name, Unstreamable& target) const;

    /// For a child of exactly this size.
    bool GetData(StreamingContext& context, const Types::String& name, void* destination,
                 uint32_t size) const;
    /// The same for a value that is stored as it stands in memory.
    template <typename T>
    bool GetValue(StreamingContext& context, const Types::String& name, T& value) const {
        static_assert(std::is_trivially_copyable_v<T> && !std::is_same_v<T, bool>);
        return GetData(context, name, &value, sizeof(T));
    }

    bool GetUInt8(StreamingContext& context, const Types::String& name, uint8_t& value) const {
        return GetValue(context, name, value);
    }
    bool GetInt32(StreamingContext& context, const Types::String& name, int32_t& value) const {
        return GetValue(context, name, value);
    }
    /// Four bytes; any but 0 is true.
    bool GetBool(StreamingContext& context, const Types::String& name, bool& value) const;
    /// A colour stored as red, green, blue, alpha: becomes 0xAARRGGBB. Other numbers are read with
    /// `GetValue`.
    bool GetUInt32(StreamingContext& context, const Types::String& name, uint32_t& color) const;
    bool GetUInt64(StreamingContext& context, const Types::String& name, uint64_t& value) const {
        return GetValue(context, name, value);
    }
    bool GetVector3f(StreamingContext& context, const Types::String& name,
                     Types::Composite::Vector3f& value) const {
        return GetValue(context, name, value);
    }
    bool GetColor(StreamingContext& context, const Types::String& name,
                  Types::Composite::Vector3f& value) const {
        return GetValue(context, name, value);
    }
    bool GetMatrix4f(StreamingContext& context, const Types::String& name,
                     Types::Composite::Matrix4f& value) const {
        return GetValue(context, name, value);
    }
    bool GetUuid(StreamingContext& context, const Types::String& name, Types::Uuid& value) const {
        return GetData(context, name, value.bytes.data(), 16);
    }
    /// 16-bit text with a 0 at its end. A child without one leaves the null String.
    bool GetString(StreamingContext& context, const Types::String& name, Types::String& value) const;

    /// Replace the buffer by a child of any size.
    bool GetBytes(StreamingContext& context, const Types::String& name,
                  Types::Collections::ValBuffer<uint8_t>& value) const;
    /// Whole values as they stand in memory; a remainder is dropped.
    template <typename T>
    bool GetArray(StreamingContext&, const Types::String& name,
                  Types::Collections::ValBuffer<T>& value) const {
        static_assert(std::is_trivially_copyable_v<T>);
        const BlockTree* const child = FindChild(name);
        if (!child)
            return false;
        value.SetCount(child->bytes_.GetCount() / sizeof(T));
        if (!value.IsEmpty())
            std::memcpy(value.GetData(), child->bytes_.GetData(), value.GetCount() * sizeof(T));
        return true;
    }

private:
    static Types::Ref<BlockTree> Deserialize(StreamReader& reader, int level);

    Types::String name_;
    Types::Collections::ValBuffer<uint8_t> bytes_;
    Types::Collections::RefList<BlockTree> children_;
};

} // namespace Core::IO
