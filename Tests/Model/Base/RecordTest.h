#pragma once

#include "TestRecords.h"

#include <gtest/gtest.h>

#include <memory>

namespace Model::Base {

/// Reads single records into a project, and keeps the context.
class RecordTest : public testing::Test {
protected:
    using Bytes = TestRecords::Bytes;

    static constexpr uint32_t Newest = TestRecords::Newest;

    template <typename T>
    static Bytes Write(const T& item, uint32_t version = Newest) {
        return TestRecords::Write(item, version);
    }
    template <typename T>
    std::unique_ptr<T> Read(const Bytes& bytes, uint32_t version = Newest) {
        context = std::make_unique<ProjectDeserializationContext>();
        context->version = version;
        return TestRecords::Read<T>(*context, project.get(), bytes);
    }
    template <typename T>
    std::unique_ptr<T> ReadBlock(const BlockTreeWriter& tree) {
        context = std::make_unique<ProjectDeserializationContext>();
        return T::DeserializeBlockTree(*context, *MakeBlock(tree), project.get());
    }

    const std::unique_ptr<Project> project = Project::Create();
    std::unique_ptr<ProjectDeserializationContext> context; ///< Of the last record.
};

} // namespace Model::Base
