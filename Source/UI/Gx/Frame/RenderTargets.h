#pragma once

#include "UI/Gx/Device/Handles.h"

#include <array>
#include <cstdint>
#include <span>

namespace UI::Gx {

class CommandBuffer;
class Renderer;
struct ViewState;

/// The textures that a view is drawn with, besides the one that holds the finished picture. What each is like
/// stands in one table, in the source file.
enum class Target : uint32_t {
    // Of the view's size

    NativeDepth,
    Ids, ///< of the objects in front, for picking
    MsaaDepth,
    MsaaColor,

    // Of the frame's size, or a half, a quarter and so on of it

    BaseColor,
    Normals,
    Surface, ///< metallic, roughness, occlusion, flags
    Emissive,
    Main,        ///< all light together
    Reflections, ///< what mirrors show,
    MirrorDepth, ///< and where they are
    Depth,
    SilhouetteDepth, ///< in more lines than the light, where that has few
    FinePicture,     ///< that has them: its codes for a display
    SmoothFinePicture,
    HalfDepth,
    BlurredOpaque,
    HalfColor,
    HalfColor2,
    Glare, ///< in a quarter of the size, and beside it in an eighth
    GlareProcessing,
    FxaaInput,
    FxaaOutput,
    Ssao,
    SsaoSurfaces, ///< and what its blur has to know of them
    SsaoProcessing,
    LuminanceCells, ///< 64 x 64, in another order
    LuminanceParts, ///< 64 of them joined
    HazeSamples,    ///< dealt pictures in half and in quarter size, see DealtPicture.h
    HazeSamples2,

    // Of the frame's size, for things that light passes through

    VolumetricFull,
    TransparentDepth,
    HalfTransparentDepth,

    // Of fixed size. They stay as long as the view.

    ActiveIds, ///< which objects lie in a rectangle, and which outside
    Adaptation,
    Adaptation2,

    Count
};

/// Makes the textures of a view when a frame first needs them, and anew when the view changes.
class RenderTargets {
public:
    struct Size {
        uint32_t width = 0;
        uint32_t height = 0;

        friend bool operator==(const Size&, const Size&) = default;
    };

    explicit RenderTargets(Renderer& renderer);

    /// How large pictures with light are drawn at most, before they are scaled to the view.
    static Size ComputeFrameSize(const ViewState& view);
    /// Rows of `ActiveIds`. Its upper half is for what is inside, the lower half for what is outside.
    static constexpr uint32_t ActiveIdsWidth = 512;
    /// Left of each picture in `Glare`, and above them. Software renderers give each thread a square of 64 x
    /// 64 texels: so small pictures lie in more of them.
    static constexpr uint32_t GlareMargin = 32;

    // Each makes what is missing or doesn't suit the view any more, and has the command buffer clear it.

    void EnsurePickTargets(CommandBuffer& buffer, const ViewState& view);
    /// Those for picking, too.
    void EnsureFrameTargets(CommandBuffer& buffer, const ViewState& view, bool hasReflectionPlanes);
    /// After those of the frame; none for a view without panes. Volumes of light in full resolution need
    /// more of them.
    void EnsureTransparencyTargets(CommandBuffer& buffer, const ViewState& view, bool fullVolumetrics);
    void EnsureFixedTargets(CommandBuffer& buffer);

    /// None when the device refused it, or when this view has no use for it. Passes draw nothing there.
    const Ref<TextureHandle>& operator[](Target target) const {
        return textures_[static_cast<size_t>(target)];
    }

    bool IsMultisampled() const { return GetPurpose(Set::View).facts & Multisampled; }
    /// Of the targets that `EnsureFrameTargets` has made.
    Size GetFrameSize() const { return GetPurpose(Set::Frame).size; }
    /// The frame is as large as the view.
    bool IsNativeSize() const { return GetFrameSize() == GetPurpose(Set::View).size; }

private:
    /// What decides over formats, and over whether there is a target at all.
    enum Fact : uint32_t {
        Always = 0,
        Multisampled = 1,
        Hdr = 2,
        ReflectionPlanes = 4,
        FullVolumetrics = 8,
        FinerSilhouettes = 16,
    };
    /// Targets that come and go together.
    enum class Set { View, Frame, Transparency, Fixed };
    struct Format;
    struct Row;

    /// What the targets of a set were made for.
    struct Purpose {
        Size size;
        uint32_t facts = 0;

        friend bool operator==(const Purpose&, const Purpose&) = default;
    };

    static std::span<const Row> GetRows();
    /// False: they suit the purpose already.
    bool Make(CommandBuffer& buffer, Set set, const Purpose& purpose);
    void Release(Set set);
    Ref<TextureHandle>& Get(Target target) { return textures_[static_cast<size_t>(target)]; }
    const Purpose& GetPurpose(Set set) const { return purposes_[static_cast<size_t>(set)]; }

    Renderer& renderer_;
    const bool supportsMultisampling_;
    const bool supportsHdrMultisampling_;
    std::array<Ref<TextureHandle>, static_cast<size_t>(Target::Count)> textures_;
    std::array<Purpose, 4> purposes_; ///< of the sets
};

} // namespace UI::Gx
