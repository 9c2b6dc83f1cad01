/*
 * Gives each graphics test its own debug device and fails the test if the device has recorded a
 * fault by the end. In between, a test can compile shaders and copy textures back into memory to
 * compare them with what it expects.
 */
#pragma once

#include "Platform/Gx/Device.h"

#include <gtest/gtest.h>

#include <cstring>
#include <memory>
#include <string>
#include <vector>

/// A device without a display. Whatever the test does wrong with it fails the test.
class GxFixture : public testing::Test {
protected:
    void SetUp() override {
        device = Platform::Gx::Device::Create({.debug = true});
        ASSERT_TRUE(device);
    }

    void TearDown() override {
        // TearDown also runs after the assertion in SetUp has failed, and then there is no device
        // to ask.
        if (!device)
            return;
        device->Finish();
        EXPECT_EQ(device->GetFaults(), std::vector<std::string>());
    }

    template <typename T>
    std::vector<T> Read(Platform::Gx::Texture& texture) {
        const auto& descriptor = texture.GetDescriptor();
        // Counts elements of T, not texels: 4 x 2 texels of 16 bytes make 32 floats.
        std::vector<T> values(descriptor.width * descriptor.height *
                              Platform::Gx::GetTexelSize(descriptor.format) / sizeof(T));
        const bool read = device->GetTransfers().Read(
            texture, {0, 0, descriptor.width, descriptor.height},
            {reinterpret_cast<uint8_t*>(values.data()), values.size() * sizeof(T)});
        EXPECT_TRUE(read);
        return values;
    }

    std::shared_ptr<Platform::Gx::Shader> Compile(Platform::Gx::Stage stage, const std::string& source) {
        std::string message;
        // The version line is put in front here, so the source must not bring its own.
        std::shared_ptr<Platform::Gx::Shader> shader =
            device->CreateShader(stage, "#version 450 core\n" + source, message);
        EXPECT_TRUE(shader) << message;
        return shader;
    }

    std::unique_ptr<Platform::Gx::Device> device;
};
