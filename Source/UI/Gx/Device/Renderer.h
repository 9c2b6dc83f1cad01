#pragma once

#include "Core/Destructable.h"
#include "UI/Gx/Device/CommandBuffer.h"
#include "UI/Gx/Device/Handles.h"
#include "UI/Gx/Device/ProgramNames.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace Core::Windows::Direct3D11 {
class Adapter;
}

namespace UI::Gx {

struct ProgramDescriptor {
    ProgramKind kind = ProgramKind::Vertex;
    const char* name = "";
    const char* instancedName = nullptr; ///< of a vertex program that draws many at once; may be none
    /// No list and an empty one are different: only the first names a program without variants.
    const std::vector<const char*>* defines = nullptr;
};

/// The one way to the graphics device: makes resources and runs command buffers. Whatever can't be made is
/// none.
///
/// It belongs to the main thread, except that other threads may make vertex layouts, buffers, textures and
/// materials and drop any resource, and may acquire command buffers.
class Renderer : public Core::Destructable {
public:
    Renderer();
    ~Renderer() override;

    virtual Core::Windows::Direct3D11::Adapter& GetAdapter() = 0;
    virtual bool IsFeatureLevel11_0() { return true; }
    virtual bool SupportsMultisampling(TextureFormat format, uint32_t samples) = 0;

    virtual Ref<VertexLayoutHandle> CreateVertexLayout(const VertexLayoutDescriptor& descriptor) = 0;
    virtual Ref<BufferHandle> CreateBuffer(const BufferDescriptor& descriptor,
                                           std::span<const uint8_t> bytes) = 0;
    /// `texels` fill level 0, without gaps, of as many layers as they suffice for.
    virtual Ref<TextureHandle> CreateTexture(const TextureDescriptor& descriptor,
                                             std::span<const uint8_t> texels) = 0;
    virtual Ref<ProgramHandle> CreateProgram(const ProgramDescriptor& descriptor) = 0;
    /// False where programs can't change while the program runs; the log says so.
    virtual bool ReloadShaders() = 0;
    virtual Ref<MaterialHandle> CreateMaterial(const MaterialDescriptor& descriptor) = 0;
    virtual Ref<LightListHandle> CreateLightList(const LightListDescriptor& descriptor) = 0;
    /// Stand for the buffers that the window has at any time.
    Ref<TextureHandle> CreateWindowColorTexture(std::shared_ptr<Platform::Gx::WindowSurface> window);
    Ref<TextureHandle> CreateWindowDepthTexture(std::shared_ptr<Platform::Gx::WindowSurface> window);

    /// Copies rows of a texture, one after another, and waits for them.
    virtual bool ReadTexture(const TextureHandle& texture, std::span<uint8_t> destination, uint32_t x,
                             uint32_t y, uint32_t width, uint32_t rows) = 0;
    /// The upper left part of a texture, for those who want to read it right away.
    void CopyTextureRegionAndWait(Ref<TextureHandle> source, Ref<TextureHandle> destination, uint32_t width,
                                  uint32_t height);

    virtual Ref<TimerHandle> CreateTimer() = 0;
    /// From here to EndTimer, command buffers may mark times. The timer lives until its frame has run.
    virtual bool BeginTimer(const Ref<TimerHandle>& timer) = 0;
    virtual void EndTimer(const Ref<TimerHandle>& timer) = 0;
    /// Null when there is nothing new. Waits for the device: ask a frame or two later.
    virtual const TimerResults* ReadTimer(TimerHandle& timer) = 0;

    /// Empty, and the caller's until it is committed or discarded.
    CommandBuffer& AcquireCommandBuffer();
    /// Of windows whose last frame was committed as one that can wait. Where pictures are read, that had
    /// better be done while something else is painted: so each lit frame calls this in its middle, and who
    /// draws no further frame does it himself.
    virtual void ShowWaitingPictures() = 0;

    /// Asked on the way. Once it says so nothing is made, drawn or shown any more: the programs of the first
    /// frame take seconds, and nobody waits for them while the window closes.
    std::function<bool()> isAbandoned = [] { return false; };

    /// Materials stay sharp at a slant, which takes longer.
    bool anisotropicMaterials = false;

protected:
    friend class CommandBuffer;

    virtual void Execute(CommandBuffer& buffer) = 0;

private:
    /// Makes room for more draws. Those that are there move.
    void GrowRecords(DrawListCommand::Records& records);
    /// With as many draws in them.
    void ReturnRecords(DrawListCommand::Records records, uint32_t count);
    std::unique_ptr<ConstantBlock> TakeConstantBlock();
    void ReturnConstantBlock(std::unique_ptr<ConstantBlock> block);
    void ReturnCommandBuffer(CommandBuffer& buffer);

    static constexpr size_t MaximumPooledRecords = 4096;

    std::vector<DrawListCommand::Records> fewRecords_;
    std::vector<DrawListCommand::Records> allRecords_; ///< of lists with more than a few draws
    std::vector<std::unique_ptr<ConstantBlock>> constantBlocks_;
    std::mutex lock_; ///< guards the two below
    std::vector<std::unique_ptr<CommandBuffer>> buffers_;
    std::vector<CommandBuffer*> idle_;
};

} // namespace UI::Gx
