/*
 * Declares the renderer that creates resources on the graphics device and runs recorded command
 * buffers on it. The Create methods give out reference-counted handles, and Execute takes a
 * CommandBuffer whose kinds of command each have a Run overload. For draw lists there are helpers
 * at three levels: the whole list, a run of its records, and a single record. Target, viewport,
 * views and the last material are members that outlive a single command, so what one command
 * leaves there is visible to the next, and their order matters.
 */
#pragma once

#include "Core/Windows/Direct3D11/Adapter.h"
#include "UI/Gx/Device/PictureLevels.h"
#include "UI/Gx/Device/Renderer.h"

#include <array>
#include <memory>

namespace UI::Gx {

/// The renderer on the program's graphics device, which is OpenGL; the name is the one that logs know.
class D3D11Renderer : public Renderer {
public:
    // Takes over the adapter, which must not be null, because GetAdapter dereferences it without a
    // test.
    explicit D3D11Renderer(std::unique_ptr<Core::Windows::Direct3D11::Adapter> adapter);

    Core::Windows::Direct3D11::Adapter& GetAdapter() override { return *adapter_; }
    bool SupportsMultisampling(TextureFormat format, uint32_t samples) override;

    Ref<VertexLayoutHandle> CreateVertexLayout(const VertexLayoutDescriptor& descriptor) override;
    Ref<BufferHandle> CreateBuffer(const BufferDescriptor& descriptor,
                                   std::span<const uint8_t> bytes) override;
    Ref<TextureHandle> CreateTexture(const TextureDescriptor& descriptor,
                                     std::span<const uint8_t> texels) override;
    Ref<ProgramHandle> CreateProgram(const ProgramDescriptor& descriptor) override;
    bool ReloadShaders() override;
    Ref<MaterialHandle> CreateMaterial(const MaterialDescriptor& descriptor) override;
    Ref<LightListHandle> CreateLightList(const LightListDescriptor& descriptor) override;

    bool ReadTexture(const TextureHandle& texture, std::span<uint8_t> destination, uint32_t x, uint32_t y,
                     uint32_t width, uint32_t rows) override;

    Ref<TimerHandle> CreateTimer() override;
    bool BeginTimer(const Ref<TimerHandle>& timer) override;
    void EndTimer(const Ref<TimerHandle>& timer) override;
    const TimerResults* ReadTimer(TimerHandle& timer) override;

    void ShowWaitingPictures() override;

protected:
    void Execute(CommandBuffer& buffer) override;

private:
    /// What all draws of a list share, one for each view: vcb0 and fcb0.
    struct ViewBlock {
        // Four matrices of 64 bytes fill the first 256 bytes of the block.
        Matrix4f view;
        Matrix4f projection;
        Matrix4f inverseProjection;
        Matrix4f inverseViewProjection;
        // Three floats and the one after them fill 16 bytes, so the camera doesn't straddle a
        // 16-byte boundary of the uniform block.
        std::array<float, 3> camera;
        float one;
        float near;
        float far;
        std::array<float, 2> viewport;         ///< pixels
        std::array<float, 2> viewportToTarget; ///< the part of the target that the viewport covers
        uint32_t frame;
        uint32_t unused;
    };
    // 256 bytes of matrices and 48 of other fields make 304, a multiple of 16. A field added here
    // must keep that, and the shaders' block must change with it.
    static_assert(sizeof(ViewBlock) == 304);

    void CreateSamplers();
    std::unique_ptr<Platform::Gx::Shader> CreateShader(Platform::Gx::Stage stage, const char* name,
                                                       const std::vector<const char*>* defines);

    void Run(SetOutputCommand& command);
    void Run(SetViewportCommand& command);
    void Run(DrawListCommand& command);
    void Run(SetBufferDataCommand& command);
    void Run(SetTextureDataCommand& command);
    void WriteLevels(Platform::Gx::Texture& texture, const Core::Imaging::Image& image);
    void Run(CopyTextureCommand& command);
    void Run(CopyTextureRegionCommand& command);
    void Run(GenerateMipmapsCommand& command);
    void Run(FlushCommand& command);
    void Run(InsertTimestampCommand& command);
    void EndPass();
    void ReportFailure();
    // The member pointer selects which method of the window does the showing, so both ways can
    // share this code.
    void Show(Platform::Gx::WindowSurface& window, bool (Platform::Gx::WindowSurface::*show)());

    /// The records of a list in the order of drawing.
    using Order = std::span<DrawRecord* const>;

    // Fills the blocks that the draws of the list share, so it has to come before them.
    void SetViews(const DrawListCommand& list);
    void DrawRuns(const DrawListCommand& list, Order order);
    void DrawInstanced(const DrawListCommand& list, Order run);
    void DrawSingle(const DrawListCommand& list, DrawRecord& record);
    bool Apply(const DrawRecord& record, bool instanced);
    void ApplyMaterial(const Ref<MaterialHandle>& material);

    // Declared first, so it is destroyed last: the samplers and handles below are released while
    // the adapter still exists.
    std::unique_ptr<Core::Windows::Direct3D11::Adapter> adapter_;
    Platform::Gx::Device& device_;
    Platform::Gx::DrawContext& draws_;
    std::array<std::unique_ptr<Platform::Gx::Sampler>, 7> samplers_;
    std::unique_ptr<Platform::Gx::Sampler> smoothMaterials_;
    std::unique_ptr<Platform::Gx::Sampler> slantedMaterials_;
    std::unique_ptr<Platform::Gx::Sampler> sharpMaterials_;

    // Neither pointer owns anything; each is only good while the command buffer is being run.
    const CommandBuffer* buffer_ = nullptr;      ///< the running one
    const RenderPassDescriptor* pass_ = nullptr; ///< the open one, inside its command
    PictureLevels pictureLevels_;
    Platform::Gx::PassSize target_;
    Platform::Gx::PassSize viewport_;
    std::array<ViewBlock, 6> views_;
    // Holding the reference keeps the material alive, so a new one can't appear at the same
    // address.
    Ref<MaterialHandle> material_; ///< of the last draw
    Ref<TimerHandle> timer_;
    uint32_t frame_ = 0;
    // Weak, so that waiting doesn't keep a closed window alive; each pointer has to be locked and
    // tested before use.
    std::vector<std::weak_ptr<Platform::Gx::WindowSurface>> waiting_; ///< Their pictures aren't shown yet.
};

} // namespace UI::Gx
