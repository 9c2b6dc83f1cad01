/*
 * Provides a fixture for tests that serialize one record at a time, outside a complete project
 * file. Write turns an item into bytes for a chosen version, Read turns them back, and ReadBlock
 * takes a block tree instead. Both ways of reading replace the kept context, so a test must look
 * at it before the next read.
 */
#pragma once

#include "MakeBlock.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectStream.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

#include <gtest/gtest.h>

#include <memory>
#include <vector>

namespace Model::Base {

/// Writes and reads single records, as a project does, and keeps the context.
class RecordTest : public testing::Test {
protected:
    using Bytes = std::vector<uint8_t>;

    static constexpr uint32_t Newest = ProjectStream::NewestVersion;

    template <typename T>
    static Bytes Write(const T& item, uint32_t version = Newest) {
        Core::Types::Collections::ValBuffer<uint8_t> bytes;
        Core::IO::MemoryStreamWriter writer(bytes);
        ProjectSerializationContext writing(version);
        item.Serialize(writing, writer);
        EXPECT_FALSE(writing.IsFailed());
        return {bytes.begin(), bytes.end()};
    }
    /// Null, and a failed context, when the bytes are no such record.
    template <typename T>
    std::unique_ptr<T> Read(const Bytes& bytes, uint32_t version = Newest) {
        context = std::make_unique<ProjectDeserializationContext>();
        // A single record does not say which version it was written for, so the caller must pass
        // the one given to Write.
        context->version = version;
        Core::IO::MemoryStreamReader reader(bytes);
        std::unique_ptr<T> item;
        // Object::Deserialize returns the base type and the cast is unchecked, so the bytes must
        // really hold a T.
        if constexpr (std::is_base_of_v<Object, T>)
            item.reset(static_cast<T*>(Object::Deserialize(*context, reader, *project).release()));
        else
            item = T::Deserialize(*context, reader, project.get());
        // A missing item and a failed context must go together, and a successful read must use up
        // every byte.
        EXPECT_EQ(context->IsFailed(), !item);
        EXPECT_TRUE(!item || reader.GetRemaining() == 0);
        return item;
    }
    template <typename T>
    auto ReadBlock(const BlockTreeWriter& tree) {
        context = std::make_unique<ProjectDeserializationContext>();
        // Objects take the project by reference and return the base type; other records take a
        // pointer and return their own type.
        if constexpr (std::is_base_of_v<Object, T>)
            return std::unique_ptr<T>(
                static_cast<T*>(T::DeserializeBlockTree(*context, *MakeBlock(tree), *project).release()));
        else
            return T::DeserializeBlockTree(*context, *MakeBlock(tree), project.get());
    }
    // Tries every shorter length: of a 20-byte record, the first 0 to 19 bytes must be refused and
    // all 20 accepted. The context left behind is that of the successful read.
    template <typename T>
    void ExpectOnlyWholeRecords(const T& item) {
        const Bytes bytes = Write(item);
        for (size_t size = 0; size < bytes.size(); ++size)
            EXPECT_FALSE(Read<T>({bytes.begin(), bytes.begin() + static_cast<ptrdiff_t>(size)})) << size;
        EXPECT_TRUE(Read<T>(bytes));
    }

    const std::unique_ptr<Project> project = Project::Create();
    std::unique_ptr<ProjectDeserializationContext> context; ///< Of the last record.
};

} // namespace Model::Base
