/*
 * Builds a tree of blocks from a stream by recursion and then answers lookups by the name of a
 * child. The getters for plain values end in GetData, which insists on the exact size; GetString
 * checks its text itself, and GetBytes takes whatever size there is. A false result has two
 * meanings that only the context tells apart: it is given the name when the child is there but
 * unusable, and is left alone when the child is missing.
 */
#include "Core/IO/BlockTree.h"

#include "Core/Types/Color.h"

#include <cstring>
#include <string>

namespace Core::IO {

using Types::Color;
using Types::Ref;
using Types::String;
using Types::Collections::ValBuffer;

Ref<BlockTree> BlockTree::Deserialize(StreamReader& reader) {
    return Deserialize(reader, 1);
}

Ref<BlockTree> BlockTree::Deserialize(StreamReader& reader, int level) {
    constexpr int MaxLevel = 1000;
    // Each level is a call on the stack, so damaged data must not nest without bound. The root is
    // level 1.
    if (level > MaxLevel)
        return nullptr;
    const auto block = Types::MakeRef<BlockTree>(reader.ReadCString());
    // The size is an argument of ReadBuffer and so is read before the data, as the format has it.
    if (reader.ReadBuffer(block->bytes_, reader.Read<uint32_t>()) != StreamReader::Result::Complete)
        return nullptr;
    // Some readers don't show a short read in IsFailed, and a count that is missing must not pass for 0.
    uint32_t count = 0;
    if (reader.Read(&count, sizeof(count)) != sizeof(count))
        return nullptr;
    for (; count > 0; --count) {
        Ref<BlockTree> child = Deserialize(reader, level + 1);
        if (!child)
            return nullptr;
        block->children_.Add(std::move(child));
    }
    return block;
}

const BlockTree* BlockTree::FindChild(const String& name) const {
    for (const BlockTree* const child : children_) {
        if (child->name_ == name)
            return child;
    }
    return nullptr;
}

bool BlockTree::ReadChildren(StreamingContext& context, const String& name, Unstreamable& target) const {
    const BlockTree* const child = FindChild(name);
    if (!child)
        return false;
    if (target.ReadFromBlock(context, *child))
        return true;
    context.SetFailure(name);
    return false;
}

bool BlockTree::GetData(StreamingContext& context, const String& name, void* destination,
                        uint32_t size) const {
    const BlockTree* const child = FindChild(name);
    if (!child)
        return false;
    // An empty child fails whatever size is asked, so there are bytes to copy below.
    if (child->bytes_.IsEmpty() || child->bytes_.GetCount() != size) {
        context.SetFailure(name);
        return false;
    }
    std::memcpy(destination, child->bytes_.GetData(), size);
    return true;
}

bool BlockTree::GetBool(StreamingContext& context, const String& name, bool& value) const {
    // Goes through a number of its own, so that `value` changes only on success.
    uint32_t number = 0;
    if (!GetValue(context, name, number))
        return false;
    value = number != 0;
    return true;
}

bool BlockTree::GetUInt32(StreamingContext& context, const String& name, uint32_t& color) const {
    uint8_t bytes[4];
    if (!GetData(context, name, bytes, 4))
        return false;
    // The bytes 0x11, 0x22, 0x33, 0x44 become 0x44112233.
    color = Color::FromBytes(bytes[0], bytes[1], bytes[2], bytes[3]).value;
    return true;
}

bool BlockTree::GetString(StreamingContext& context, const String& name, String& value) const {
    const BlockTree* const child = FindChild(name);
    if (!child)
        return false;
    // Cleared before the check, so a malformed text leaves null here, while GetData keeps the
    // caller's value when it fails.
    value = nullptr;
    const uint32_t size = child->bytes_.GetCount();
    std::u16string text(size / 2, 0);
    if (!text.empty()) // An empty block has no bytes to point at.
        std::memcpy(text.data(), child->bytes_.GetData(), text.size() * 2);
    // The units 'A', 'B', 0 take 6 bytes and give "AB". With 5 bytes the size is odd, and with 4
    // the 0 is missing: both fail.
    if (size % 2 != 0 || text.empty() || text.back() != 0) {
        context.SetFailure(name);
        return false;
    }
    value = String::FromUcs2(text.c_str());
    return true;
}

bool BlockTree::GetBytes(StreamingContext&, const String& name, ValBuffer<uint8_t>& value) const {
    const BlockTree* const child = FindChild(name);
    if (!child)
        return false;
    // An empty child counts as a value, too, and empties the buffer.
    value = child->bytes_;
    return true;
}

} // namespace Core::IO
