#pragma once

#include "AsBytes.h"
#include "Core/Resource.h"
#include "Packer/Pack.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <string>

/// An asset pack with the items of a test: the program's, as long as it lives.
class TestPack {
public:
    /// Contents by name.
    explicit TestPack(const std::map<std::string, std::string>& items) {
        const TemporaryFolder folder;
        for (const auto& [name, content] : items) {
            std::filesystem::create_directories(std::filesystem::path(folder / name).parent_path());
            folder.Write(name, content);
        }
        pack_ = MakePack({folder.GetPath()});
        EXPECT_TRUE(Core::Resource::Initialize(AsBytes(pack_)));
    }
    ~TestPack() { Core::Resource::Shutdown(); }
    TestPack(const TestPack&) = delete;
    TestPack& operator=(const TestPack&) = delete;

private:
    std::string pack_;
};
