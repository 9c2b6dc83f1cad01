#pragma once

#include "Core/IO/StreamWriter.h"

#include <deque>
#include <string>
#include <vector>

/// Makes what `Core::IO::BlockTree` reads: the program itself only reads such trees.
///
///     BlockTreeWriter model("BodyModel");
///     model.Add<uint32_t>("VertexCount", 3);
///     model.Add("Material").AddText("Name", U"Steel");
///     model.Write(writer);
class BlockTreeWriter {
public:
    explicit BlockTreeWriter(std::string name) : name_(std::move(name)) {}

    /// A child with these bytes; more can be added below it.
    BlockTreeWriter& Add(std::string name, const void* data = nullptr, size_t size = 0) {
        BlockTreeWriter& child = children_.emplace_back(std::move(name));
        const auto* bytes = static_cast<const uint8_t*>(data);
        child.bytes_.assign(bytes, bytes + size);
        return child;
    }
    /// A number, or a struct of numbers. A truth value is a number of four bytes.
    template <typename T>
    void Add(std::string name, const std::type_identity_t<T>& value) {
        static_assert(std::is_trivially_copyable_v<T> && !std::is_same_v<T, bool>);
        Add(std::move(name), &value, sizeof(T));
    }
    void AddText(std::string name, const Core::Types::String& text) {
        Add(std::move(name), text.ToUcs2().get(), (text.GetLength() + 1) * 2);
    }

    void Write(Core::IO::StreamWriter& writer) const {
        writer.Write(name_.c_str(), static_cast<uint32_t>(name_.size() + 1));
        writer.Write<uint32_t>(static_cast<uint32_t>(bytes_.size()));
        writer.Write(bytes_.data(), static_cast<uint32_t>(bytes_.size()));
        writer.Write<uint32_t>(static_cast<uint32_t>(children_.size()));
        for (const BlockTreeWriter& child : children_)
            child.Write(writer);
    }

private:
    std::string name_;
    std::vector<uint8_t> bytes_;
    std::deque<BlockTreeWriter> children_; ///< a deque: what `Add` returns stays where it is
};
