/*
 * Turns an item into bytes and back, with a context that carries the version of the format. A test
 * can pass the result of `Write` on to `Read`, with an older version in both if it likes, and both
 * check on the way whether the context has failed.
 */
#pragma once

#include "MakeBlock.h"

#include "Model/Base/Project.h"
#include "Model/Base/ProjectDeserializationContext.h"
#include "Model/Base/ProjectSerializationContext.h"

#include <gtest/gtest.h>

#include <memory>
#include <vector>

/// Writes and reads single records, as a project does.
namespace Model::Base::TestRecords {

using Bytes = std::vector<uint8_t>;

constexpr uint32_t Newest = 2024000024;

template <typename T>
Bytes Write(const T& item, uint32_t version = Newest) {
    Core::Types::Collections::ValBuffer<uint8_t> bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    ProjectSerializationContext context(version);
    item.Serialize(context, writer);
    EXPECT_FALSE(context.IsFailed());
    return {bytes.begin(), bytes.end()};
}

/// Null, and a failed context, when the bytes are no such record. The context has the version.
template <typename T>
std::unique_ptr<T> Read(ProjectDeserializationContext& context, Project* project, const Bytes& bytes) {
    // Objects are read through their base class and then cast without a check, so the bytes must
    // be those of a T. They also need a project, as the pointer is dereferenced.
    Core::IO::MemoryStreamReader reader(bytes);
    std::unique_ptr<T> item;
    if constexpr (std::is_base_of_v<Object, T>)
        item.reset(static_cast<T*>(Object::Deserialize(context, reader, *project).release()));
    else
        item = T::Deserialize(context, reader, project);
    // Null and a failed context must go together, and a record that could be read has to use up
    // all bytes.
    EXPECT_EQ(context.IsFailed(), !item);
    EXPECT_TRUE(!item || reader.GetRemaining() == 0);
    return item;
}

template <typename T>
std::unique_ptr<T> Read(Project* project, const Bytes& bytes, uint32_t version = Newest) {
    ProjectDeserializationContext context;
    context.version = version;
    return Read<T>(context, project, bytes);
}

} // namespace Model::Base::TestRecords
