/*
 * Writes one project for a range of file versions and reads each result back, to show that the
 * reader follows the writer through every listed format. Properties that a version cannot hold
 * must come back with a fixed fallback instead of failing the read. No file is involved: the bytes
 * stay in memory between Write and Read.
 */
#include "Model/Base/ProjectStream.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Model/Base/Project.h"
#include "Model/Base/ProjectSerializationContext.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using Core::Types::String;
using Bytes = Core::Types::Collections::ValBuffer<uint8_t>;

/// Between them they meet each gate of the layers around the pieces.
constexpr uint32_t Versions[] = {220000000,  240000016,  2019000003, 2019002000, 2022000001, 2023000013,
                                 2023000014, 2024000001, 2024000002, 2024000003, 2024000023, 2024000024};

Bytes Write(const Project& project, uint32_t version) {
    Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    ProjectSerializationContext context(version);
    ProjectStream::Serialize(project, context, writer);
    EXPECT_FALSE(context.IsFailed());
    return bytes;
}

// Null when the bytes cannot be read; the error then tells why. The version is not passed in, so
// it has to come from the bytes.
std::unique_ptr<Project> Read(const Bytes& bytes, ProjectError& error) {
    Core::IO::MemoryStreamReader reader(bytes.GetData(), bytes.GetCount());
    ProjectDeserializationContext context;
    return ProjectStream::Deserialize(context, reader, error);
}

TEST(ProjectStreamTest, EveryVersionReadsWhatWasWrittenForIt) {
    const auto project = Project::Create();
    project->projectName.Store(U"Demo");
    project->text5.Store(U"");
    project->transformOffset.Store({1, 2, 3});
    project->sequentialChannelGap.Store(7);
    project->mediaHeight.Store(720);
    project->flag2.Store(true);
    for (const uint32_t version : Versions) {
        ProjectError error;
        const auto copy = Read(Write(*project, version), error);
        ASSERT_TRUE(copy) << version << " " << error.detail.ToUtf8();
        EXPECT_EQ(copy->projectName.Get(), U"Demo");
        // The limits show what older versions lose. At 220000000, text5 comes back null,
        // mediaHeight is 1080 instead of 720 and flag2 is false; at 240000016 the height is kept,
        // but the other two are still lost.
        EXPECT_EQ(copy->text5.Get().IsNull(), version < 2021000002);
        EXPECT_EQ(copy->transformOffset.Get().y, 2);
        EXPECT_EQ(copy->sequentialChannelGap.Get(), 7);
        EXPECT_EQ(copy->mediaHeight.Get(), version < 240000004 ? 1080 : 720);
        EXPECT_EQ(copy->flag2.Get(), version >= 2021000006);
    }
}

} // namespace
} // namespace Model::Base
