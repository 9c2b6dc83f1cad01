#pragma once

#include "Platform/Gx/Buffer.h"
#include "Platform/Gx/Program.h"
#include "Platform/Gx/RingBuffer.h"
#include "Platform/Gx/Sampler.h"
#include "Platform/Gx/Shader.h"
#include "Platform/Gx/Texture.h"
#include "Platform/Gx/Types.h"

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>

namespace Platform::Gx {

struct DrawArguments {
    Primitive primitive = Primitive::TriangleList;
    uint32_t vertexCount = 0;
    uint32_t firstVertex = 0; ///< added to each index
    uint32_t indexCount = 0;  ///< 0: not indexed
    uint32_t firstIndex = 0;
    uint32_t instances = 1;
};

/// What the next draw uses. It remembers what the device has and passes on only differences, all compared by
/// value. Whatever a program asks for and nobody set reads as zeros.
class DrawContext {
public:
    /// Hears of things that only a mistake of ours brings about.
    using Report = std::function<void(const std::string&)>;

    DrawContext(RingBuffer& ring, Report report);
    ~DrawContext();
    DrawContext(const DrawContext&) = delete;
    DrawContext& operator=(const DrawContext&) = delete;

    /// Without a fragment stage only depth and stencil are drawn. False when the pair doesn't link; the first
    /// time, `message` says why.
    bool SetPrograms(const Shader* vertex, const Shader* fragment, std::string* message = nullptr);
    void SetState(const PipelineState& state);

    /// None: the program makes its vertices from their numbers.
    void SetVertexFormat(const VertexFormat* format);
    void SetVertexStream(uint32_t stream, const Buffer* buffer, uint32_t offset);
    /// Stream 0 from memory. The same serial means the same bytes. They stay the caller's, until after the
    /// draw.
    void SetVertexData(const void* data, uint32_t size, uint64_t serial);
    void SetIndexBuffer(const Buffer* buffer, IndexFormat format);
    /// Memory for the matrices of the instances, 64 bytes each, and for `dataSize` bytes of data each, which
    /// the program reads from vertex texture slot 22. To be filled before the draw.
    std::pair<uint8_t*, uint8_t*> SetInstances(uint32_t count, uint32_t dataSize);

    /// A uniform block from memory. The same serial means the same bytes; 0 means none. They stay the
    /// caller's, until after the draw.
    void SetConstants(Stage stage, uint32_t slot, const void* data, uint32_t size, uint64_t serial);
    void SetConstants(Stage stage, uint32_t slot, const Buffer* buffer);
    void SetTexture(Stage stage, uint32_t slot, const Texture* texture);
    void SetTexture(Stage stage, uint32_t slot, const Buffer* buffer);
    void SetSampler(uint32_t slot, const Sampler* sampler);

    void Draw(const DrawArguments& arguments);

    /// Draws that reached the graphics library.
    uint64_t CountDraws() const { return draws_; }

private:
    friend class Device;
    friend class SurfacePresenter;

    struct Readable {
        uint32_t name = 0;
        uint32_t target = 0;
    };
    struct Constants {
        const void* data = nullptr;
        uint32_t size = 0;
        uint64_t serial = 0;
        uint32_t buffer = 0;
    };
    struct Copy {
        uint64_t serial = 0;
        RingBuffer::Range range;
    };
    struct BufferRange {
        uint32_t buffer = 0;
        uint32_t offset = 0;
        uint32_t size = 0; ///< or the stride of a vertex stream

        bool operator==(const BufferRange&) const = default;
    };
    struct Unit {
        uint32_t texture = 0;
        uint32_t sampler = 0;
    };

    static constexpr uint32_t Slots = 32;
    static constexpr uint32_t InstanceDataSlot = 22;
    static constexpr uint32_t InstanceStream = 4;

    /// A new pass: `attached` are the textures that it draws into.
    void BeginPass(std::array<uint32_t, ColorTargets + 1> attached, bool canDraw);
    /// Clears obey scissor and write masks.
    void PrepareClear(const Scissor& part = {});
    void Forget(ObjectKind kind, uint32_t name);

    void CreateVertexArray();
    void ApplyBlend(const std::array<BlendState, ColorTargets>& blend);
    void ApplyScissor(const Scissor& scissor);
    void ApplyDepth(const PipelineState& state);
    void ApplyStencil(const PipelineState& state);
    void ApplyRasterizer(const PipelineState& state);
    void ApplyVertexFormat();
    void ApplyVertexStreams();
    void ApplyConstants();
    BufferRange FindConstants(const Program::Block& block);
    void ApplyTextures();
    uint32_t FindTexture(const Program::Texture& input);
    uint32_t GetZeroTexture(uint32_t type);

    RingBuffer& ring_;
    Report report_;
    uint32_t vertexArray_ = 0;
    uint32_t zeroBuffer_ = 0;
    uint32_t nearestSampler_ = 0;
    uint32_t instanceData_ = 0; ///< the data of the instances as texels
    std::map<uint32_t, uint32_t> zeroTextures_;

    std::map<std::pair<uint32_t, uint32_t>, std::unique_ptr<Program>>
        programs_; ///< by the names of the stages
    std::pair<uint32_t, uint32_t> stages_;
    Program* program_ = nullptr;
    bool canDraw_ = false;
    std::array<uint32_t, ColorTargets + 1> attached_{};

    // What the next draw wants.
    VertexFormat format_;
    std::array<BufferRange, VertexStreams> streams_;
    std::array<Constants, 2 * Program::StageBlocks> constants_;
    std::array<std::array<Readable, Slots>, 2> textures_;
    std::array<uint32_t, Slots> samplers_{};
    IndexFormat indexFormat_ = IndexFormat::UInt32;

    // What the device has.
    PipelineState state_;
    std::array<VertexFormat::Element, VertexAttributes> elements_;
    std::array<BufferRange, VertexStreams> boundStreams_;
    uint32_t boundIndices_ = 0;
    std::array<BufferRange, 2 * Program::StageBlocks> boundConstants_;
    std::array<Unit, Slots> units_;
    std::array<Copy, 2 * Program::StageBlocks> copies_;
    Copy vertexCopy_;
    uint64_t draws_ = 0;
};

} // namespace Platform::Gx
