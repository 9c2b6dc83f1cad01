#pragma once

#include "Platform/Gx/Buffer.h"
#include "Platform/Gx/DrawContext.h"
#include "Platform/Gx/Pass.h"
#include "Platform/Gx/Sampler.h"
#include "Platform/Gx/Shader.h"
#include "Platform/Gx/Texture.h"
#include "Platform/Gx/Transfers.h"
#include "Platform/Gx/Types.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

struct _XDisplay;

namespace Platform::Gx {

class Context;
class Framebuffers;

struct DeviceInfo {
    std::string renderer;
    std::string version;
    bool software = false;             ///< the processor draws
    bool layerFromVertexStage = false; ///< vertex shaders may choose the layer of the target
    uint32_t visual = 0;               ///< what windows to draw into are made with; 0 when they may have any
};

struct DeviceLimit {
    const char* name;
    int64_t needed;
    int64_t actual;
    bool suffices;
};

enum class DeviceFailure {
    None,
    Lost, ///< the device was reset: nothing works any more
    OutOfMemory,
};

/// The graphics device: OpenGL 4.5 through EGL, on a card or on the processor, with or without a display. Row
/// 0 is the top of every texture and target, and depth runs from 0 to 1.
///
/// It belongs to the thread that made it. Only CreateBuffer and CreateTexture may be called from others, and
/// objects may be dropped anywhere; what the library has to do for them happens at the next RunBacklog.
class Device {
public:
    struct Options {
        /// The window system's own connection. Without one the device draws off-screen only.
        _XDisplay* display = nullptr;
        /// Keeps the messages of wrong calls (GetFaults). Slow; for tests.
        bool debug = false;
    };

    /// Where the graphics card has no OpenGL 4.5, or one that can't do what the program needs, the processor
    /// draws. None when it can't either.
    static std::unique_ptr<Device> Create(const Options& options);
    ~Device();
    Device(const Device&) = delete;
    Device& operator=(const Device&) = delete;

    const DeviceInfo& GetInfo() const { return info_; }
    /// The connection that it was made with, or null.
    _XDisplay* GetDisplay() const { return display_; }
    std::vector<DeviceLimit> GetLimits() const;
    bool SupportsSamples(Format format, uint32_t samples) const;

    /// None for a descriptor that makes no sense, and when the device refuses.
    std::shared_ptr<Buffer> CreateBuffer(const BufferDescriptor& descriptor,
                                         std::span<const uint8_t> bytes = {});
    /// `texels` fill level 0, without gaps, of as many layers as they suffice for.
    std::shared_ptr<Texture> CreateTexture(TextureDescriptor descriptor,
                                           std::span<const uint8_t> texels = {});
    /// The same texels as another format of the same size.
    std::shared_ptr<Texture> CreateView(Texture& texture, Format format);
    std::unique_ptr<Sampler> CreateSampler(const SamplerDescriptor& descriptor);
    /// The source is complete, with its version line. `message` gets the compiler's words.
    std::unique_ptr<Shader> CreateShader(Stage stage, const std::string& source, std::string& message);
    /// Makes and deletes what other threads have asked for.
    void RunBacklog();

    /// Clears, and sends the draws that follow there. The viewport is the whole target. Returns the target's
    /// size; with nothing to draw into it is 0, and draws do nothing.
    PassSize BeginPass(const Pass& pass);
    void SetViewport(float x, float y, float width, float height);
    DrawContext& GetDraws() { return *draws_; }
    Transfers& GetTransfers();

    /// Hands everything to the device without waiting.
    void Flush();
    /// Waits until everything has been drawn.
    void Finish();
    /// What went wrong since the last question.
    DeviceFailure TakeFailure();
    /// Calls that were wrong by themselves. Empty unless the device was made for tests.
    const std::vector<std::string>& GetFaults() const { return faults_; }

private:
    friend class Timestamps;
    friend class SurfacePresenter;

    Device();
    bool Initialize(const Options& options);
    void ListenForFaults();
    void DeleteObject(ObjectKind kind, uint32_t name);
    void MakeBuffer(Buffer& buffer, std::span<const uint8_t> bytes);
    void MakeTexture(Texture& texture, std::span<const uint8_t> texels);
    ObjectName MakeView(const Texture& texture, uint32_t target, Format format, uint32_t firstLayer,
                        uint32_t layers);
    uint32_t GetFramebuffer(const Pass& pass);
    uint32_t GetCube(Texture& texture, uint32_t cube);
    void LimitPassesAhead();
    void WriteCodes(bool writesCodes);
    void Clear(const Pass& pass, uint32_t framebuffer);
    void BindImages(const Pass& pass);
    void FinishImages();

    _XDisplay* display_ = nullptr;
    DeviceInfo info_;
    std::unique_ptr<Context> context_;
    std::shared_ptr<Backlog> backlog_;
    std::unique_ptr<RingBuffer> ring_;
    std::unique_ptr<DrawContext> draws_;
    std::unique_ptr<Framebuffers> framebuffers_;
    std::unique_ptr<Transfers> transfers_;
    bool imagesBound_ = false;
    bool writesCodes_ = false;
    std::array<void*, 3> passesAhead_{}; ///< on software drivers: a fence behind each of the last passes
    uint32_t nextPass_ = 0;
    std::vector<std::string> faults_;
};

} // namespace Platform::Gx
