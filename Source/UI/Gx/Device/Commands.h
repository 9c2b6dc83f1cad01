#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Platform/Gx/Serial.h"
#include "UI/Gx/Device/Handles.h"
#include "UI/Gx/Device/LightListHandle.h"
#include "UI/Gx/Device/RenderPassDescriptor.h"

#include <array>
#include <cstdint>
#include <memory>
#include <variant>
#include <vector>

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;

/// A parameter block for the shaders, inside the command buffer.
struct ConstantBinding {
    const void* data = nullptr;
    uint32_t size = 0;
    uint64_t serial = 0; ///< a new one for each block; 0 is none
};

/// Vertices of a single draw, from memory. They don't change once they are recorded.
struct VertexData : Core::ReferenceCounted {
    static constexpr size_t MaximumSize = 3 * 1024 * 1024;

    std::vector<uint8_t> bytes;
    const uint64_t serial = Platform::Gx::NewSerial();
};

/// One draw, with everything that it uses.
struct DrawRecord : PipelineState {
    Ref<VertexLayoutHandle> vertexLayout;
    std::array<Ref<BufferHandle>, 3> vertexBuffers;
    std::array<uint32_t, 3> vertexOffsets{};
    Ref<VertexData> vertexData; ///< in place of the first vertex buffer
    Ref<BufferHandle> indexBuffer;

    Ref<ProgramHandle> vertexProgram;
    Ref<ProgramHandle> fragmentProgram;
    ConstantBinding vertexParametersA; ///< vertex constant slots 3 and 4
    ConstantBinding vertexParametersB;
    ConstantBinding fragmentParametersA; ///< fragment constant slots 3 and 4
    ConstantBinding fragmentParametersB;
    ConstantBinding fragmentGlobalParameters; ///< fragment constant slot 5

    Ref<TextureHandle> vertexTexture;           ///< vertex texture slot 6: a texture,
    Ref<BufferHandle> vertexTexels;             ///< or a buffer that shaders can read
    std::array<Ref<TextureHandle>, 8> textures; ///< fragment texture slots 6 to 13
    Ref<MaterialHandle> material;
    Matrix4f modelMatrix;

    Primitive primitive = Primitive::TriangleList;
    IndexFormat indexFormat = IndexFormat::UInt16;
    uint32_t vertexCount = 0;
    uint32_t firstVertex = 0; ///< added to each index
    uint32_t indexCount = 0;  ///< 0: not indexed
    uint32_t firstIndex = 0;

    // Set when the draw is recorded.
    std::array<uint8_t, 16> perDrawData{}; ///< as many of the bytes as the list says
    bool hasInlineData = false;            ///< it can't share an instanced draw
    bool executed = false;
    uint64_t sortKey = 0;

    /// Lets go of all resources. The rest stays: the next draw that is recorded here replaces it.
    void Release() {
        vertexLayout = nullptr;
        vertexBuffers = {};
        vertexData = nullptr;
        indexBuffer = nullptr;
        vertexProgram = nullptr;
        fragmentProgram = nullptr;
        vertexTexture = nullptr;
        vertexTexels = nullptr;
        textures = {};
        material = nullptr;
    }
};

struct SetOutputCommand {
    RenderPassDescriptor descriptor;
};

struct SetViewportCommand {
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;
};

/// Draws that share their views and lights.
struct DrawListCommand {
    static constexpr uint32_t Capacity = 512;
    /// Memory for draws: none, for a few, or for as many as the list may have. Most have one or two.
    using Records = std::vector<DrawRecord>;

    struct View {
        Matrix4f inverseView;
        Matrix4f view;
        Matrix4f projection;
        Matrix4f inverseProjection;
        Matrix4f inverseViewProjection;
        float near = 0;
        float far = 0;
    };

    Ref<LightListHandle> lights; ///< may be none
    Records records;
    uint32_t count = 0;
    bool sort = false;        ///< by material and vertex buffers
    bool instancing = false;  ///< equal neighbours become one draw
    uint32_t perDrawSize = 0; ///< bytes of data that each draw brings along, at most 16
    uint32_t viewCount = 1;
    std::array<View, 6> views;
};

struct SetBufferDataCommand {
    Ref<BufferHandle> buffer;
    size_t offset = 0; ///< in the data of the command buffer
    size_t size = 0;
};

/// Pictures of another size or format change nothing.
struct SetTextureDataCommand {
    Ref<TextureHandle> texture;
    Ref<const Core::Imaging::Image> image;
};

struct CopyTextureCommand {
    Ref<TextureHandle> source;
    Ref<TextureHandle> destination;
};

struct CopyTextureRegionCommand {
    Ref<TextureHandle> source;
    Ref<TextureHandle> destination;
    Platform::Gx::Region region;
    uint32_t x = 0;
    uint32_t y = 0;
};

struct GenerateMipmapsCommand {
    Ref<TextureHandle> texture;
    uint32_t layer = 0;
};

/// Hands everything so far to the device.
struct FlushCommand {};

struct InsertTimestampCommand {
    uint32_t index = 0; ///< 0 to 7
};

using Command = std::variant<SetOutputCommand, SetViewportCommand, DrawListCommand, SetBufferDataCommand,
                             SetTextureDataCommand, CopyTextureCommand, CopyTextureRegionCommand,
                             GenerateMipmapsCommand, FlushCommand, InsertTimestampCommand>;

} // namespace UI::Gx
