/*
 * Keeps the textures of a view in step with what is drawn. Each set of targets remembers the size
 * and facts it was made for, and is released and made anew as a whole when a frame asks for
 * others. New view targets drop those of the frame, and new frame targets drop those for
 * transparency, whose size is read from the frame. So the frame's targets have to be ensured
 * before those for transparency. Sizes, formats and conditions come from one table, which a single
 * loop works through.
 */
#include "UI/Gx/Frame/RenderTargets.h"

#include "Core/Log.h"
#include "Core/Windows/Direct3D11/Adapter.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Frame/DealtPicture.h"
#include "UI/Gx/View/PictureSize.h"
#include "UI/Gx/View/ViewState.h"

#include <algorithm>

namespace UI::Gx {

namespace {

constexpr uint32_t Samples = 4;
constexpr uint32_t Dealt = 0;

RenderTargets::Size GetDealtSize(const RenderTargets::Size& frame) {
    return DealtPicture::GetTextureSize({frame.width / 2, frame.height / 2});
}

} // namespace

/// Of a texture: the usual one, or another where a fact holds.
struct RenderTargets::Format {
    TextureFormat usual;
    TextureFormat special = TextureFormat::None;
    Fact when = Always;
};

struct RenderTargets::Row {
    Target target;
    Set set;
    const char* name;
    Format format;
    uint32_t divisor = 1;    ///< of the set's size; 0: for haze that is dealt to tiles,
    Size size = {};          ///< unless it has its own
    uint32_t needs = Always; ///< Without these facts there is no such target.
    uint32_t flags = TextureFlags::ShaderReadable | TextureFlags::Target;
    bool holdsGlare = false; ///< with room for a second picture of half the size beside the first
};

std::span<const RenderTargets::Row> RenderTargets::GetRows() {
    using enum TextureFormat;
    constexpr Format Light{Rgba16F}; // Rg11B10F makes greys yellow: drivers may cut where they should round
    constexpr Format Picture{Rgba8Srgb, Rgba16F, Hdr};
    // Static, because the returned span points into the table after the call has ended.
    static constexpr Row rows[] = {
        {Target::NativeDepth, Set::View, "Native Depth Buffer", {Depth32F}},
        {Target::Ids, Set::View, "ID Buffer", {R32UI}},
        {Target::MsaaDepth, Set::View, "MSAA Depth", {Depth32F}, 1, {}, Multisampled},
        {Target::MsaaColor, Set::View, "MSAA Color", {Bgra8Srgb, Rgba16F, Hdr}, 1, {}, Multisampled},

        {Target::BaseColor, Set::Frame, "GBuffer0 (Base Color)", {Rg11B10F}},
        {Target::Normals, Set::Frame, "GBuffer1 (Normals)", {Rg11B10F}},
        {Target::Surface, Set::Frame, "GBuffer2 (Met Rough/Fluor Occ Flags)", {Rgba8}},
        {Target::Emissive, Set::Frame, "GBuffer3 (Emissive)", {Rg11B10F}},
        {Target::Main, Set::Frame, "Main Live Output", Light},
        {Target::Reflections, Set::Frame, "Reflections", {Rgba16F}, 1, {}, ReflectionPlanes},
        {Target::MirrorDepth, Set::Frame, "Mirror Depth", {Depth32F}, 1, {}, ReflectionPlanes},
        {Target::Depth, Set::Frame, "Live Depth Buffer", {Depth32F}},
        {Target::SilhouetteDepth, Set::Frame, "Silhouette Depth", {Depth32F}, 1, {}, FinerSilhouettes},
        {Target::FinePicture, Set::Frame, "Fine Picture", {Bgra8}, 1, {}, FinerSilhouettes},
        {Target::SmoothFinePicture, Set::Frame, "Smooth Fine Picture", {Bgra8}, 1, {}, FinerSilhouettes},
        {Target::HalfDepth, Set::Frame, "Half Resolution Depth", {Depth32F}, 2},
        {Target::BlurredOpaque, Set::Frame, "Blurred Opaque", Light, 4},
        {Target::HalfColor, Set::Frame, "Half Resolution Color", Light, 2},
        {Target::HalfColor2, Set::Frame, "Half Resolution Color 2", Light, 2},
        {.target = Target::Glare,
         .set = Set::Frame,
         .name = "Glare",
         .format = Light,
         .divisor = 4,
         .holdsGlare = true},
        {.target = Target::GlareProcessing,
         .set = Set::Frame,
         .name = "Glare Processing",
         .format = Light,
         .divisor = 4,
         .holdsGlare = true},
        {Target::FxaaInput, Set::Frame, "FXAA Input Buffer", Picture},
        {Target::FxaaOutput, Set::Frame, "FXAA Output Buffer", {Rgba16F}}, // enlarged faster than sRGB
        {Target::Ssao, Set::Frame, "SSAO Buffer", {R8}, 2},
        {Target::SsaoSurfaces, Set::Frame, "SSAO Surfaces", {Rgba16F}, 2},
        {Target::SsaoProcessing, Set::Frame, "SSAO Processing Buffer", {Rgba16F}, 2},
        {Target::LuminanceCells, Set::Frame, "Luminance Cells", {R16F}, 1, {512, 8}},
        {Target::LuminanceParts, Set::Frame, "Luminance Parts", {R16F}, 1, {64, 1}},
        {Target::HazeSamples, Set::Frame, "Haze Samples", Light, Dealt},
        {Target::HazeSamples2, Set::Frame, "Haze Samples 2", Light, Dealt},

        {Target::VolumetricFull, Set::Transparency, "Volumetric Full Res 2", Light, 1, {}, FullVolumetrics},
        {Target::TransparentDepth,
         Set::Transparency,
         "Transparent Depth 1/1",
         {Depth32F},
         1,
         {},
         FullVolumetrics},
        {Target::HalfTransparentDepth, Set::Transparency, "Transparent Depth 1/2", {Depth32F}, 2},

        {Target::ActiveIds,
         Set::Fixed,
         "Active IDs Buffer",
         {R8UI},
         1,
         {ActiveIdsWidth, 2 * ActiveIdsWidth},
         Always,
         TextureFlags::UnorderedAccess},
        {Target::Adaptation, Set::Fixed, "Luminance Adaptation", {R16F}, 1, {1, 1}},
        {Target::Adaptation2, Set::Fixed, "Luminance Adaptation 2", {R16F}, 1, {1, 1}},
    };
    return rows;
}

// Multisampling counts as supported only where colour and depth both allow four samples. The
// formats asked for are those of the MSAA rows in the table: a format changed there has to change
// here.
RenderTargets::RenderTargets(Renderer& renderer)
    : renderer_(renderer),
      supportsMultisampling_(renderer.SupportsMultisampling(TextureFormat::Bgra8Srgb, Samples) &&
                             renderer.SupportsMultisampling(TextureFormat::Depth32F, Samples)),
      supportsHdrMultisampling_(renderer.SupportsMultisampling(TextureFormat::Rgba16F, Samples) &&
                                renderer.SupportsMultisampling(TextureFormat::Depth32F, Samples)) {
    const Core::Types::String source = U"UI::Gx::ViewportRenderer::Create";
    if (!supportsMultisampling_)
        Core::Log(Core::LogLevel::Warning, source, U"SDR MSAA not supported");
    if (!supportsHdrMultisampling_)
        Core::Log(Core::LogLevel::Warning, source, U"HDR MSAA not supported");
}

// Sizes

namespace {

/// Enlarges small views, so that their edges come out finer.
RenderTargets::Size Enlarge(RenderTargets::Size size, int quality) {
    // The tests look at the enlarged height. At quality 3, 720 lines become 960; 900 would become
    // 1200 by a third, which is too many, so they grow by a quarter to 1125; 1200 stay as they
    // are, because a quarter more makes 1500.
    const RenderTargets::Size byThird{size.width + size.width / 3, size.height + size.height / 3};
    const RenderTargets::Size byQuarter{size.width + size.width / 4, size.height + size.height / 4};
    if (quality == 3)
        return byThird.height < 1080 ? byThird : byQuarter.height < 1440 ? byQuarter : size;
    if (quality == 4)
        return byThird.height < 1440 ? byThird : byQuarter.height < 2160 ? byQuarter : size;
    return size;
}

uint32_t GetMinimumHeight(int quality) {
    switch (quality) {
    case 0:
        return 480;
    case 1:
        return 540;
    case 4:
        return 900;
    default:
        return 720;
    }
}

/// The width follows.
void SetHeight(RenderTargets::Size& size, uint32_t height) {
    // The product can exceed 32 bits, hence the wider type. The width comes first, since it is
    // computed from the old height, which must not be 0; `GetPixelSize` starts with at least 1.
    size.width = static_cast<uint32_t>(uint64_t{size.width} * height / size.height);
    size.height = height;
}

RenderTargets::Size GetPixelSize(const ViewState& view) {
    return {static_cast<uint32_t>(std::max(view.pixels.width, 1)),
            static_cast<uint32_t>(std::max(view.pixels.height, 1))};
}

} // namespace

// Each step can overrule the one before: enlarging, the cap of `MostLines`, the minimum for the
// quality, and last the limit from the options, which may go below that minimum. A view of 200 x
// 100 at quality 2 gets 1440 x 720 before rounding.
RenderTargets::Size RenderTargets::ComputeFrameSize(const ViewState& view) {
    constexpr uint32_t MaximumWidth = 4096;
    Size size = Enlarge(GetPixelSize(view), view.options.quality);
    if (size.height > MostLines)
        SetHeight(size, MostLines);
    const uint32_t minimum = GetMinimumHeight(view.options.quality);
    if (size.height < minimum) {
        SetHeight(size, minimum);
        // Very wide views would get huge when raised to the minimum, so their width is capped and
        // the height shrinks with it. At quality 2, 1000 x 100 becomes 7200 x 720 and then 4096 x
        // 409.
        if (size.width > MaximumWidth)
            size = {MaximumWidth, minimum * MaximumWidth / size.width};
    }
    const auto limit = static_cast<uint32_t>(std::max(view.options.resolutionLimit, 0));
    if (!view.options.adaptive && limit != 0 && limit < size.height)
        SetHeight(size, limit);
    // Division can leave 0 on the short side: 1 x 2000 limited to 540 lines has a width of 0.
    return {RoundUpSide(std::max(size.width, 1u)), RoundUpSide(std::max(size.height, 1u))};
}

// Making

namespace {

void Clear(CommandBuffer& buffer, const Ref<TextureHandle>& texture) {
    RenderPassDescriptor pass;
    if (Platform::Gx::IsDepthFormat(texture->GetDescriptor().format))
        pass.depth.texture = texture;
    else
        pass.colors[0].texture = texture;
    RenderCommandEncoder(buffer, pass);
}

} // namespace

void RenderTargets::EnsurePickTargets(CommandBuffer& buffer, const ViewState& view) {
    // Pictures with a high range are shown as they are, and so are those that are scaled down afterwards.
    const bool canMultisample = view.hdr ? supportsHdrMultisampling_ : supportsMultisampling_;
    const bool isMultisampled =
        canMultisample && view.output != ViewState::HighRangeDisplay && view.pixelScale < 1.95f;
    // The frame's targets go even if their own size would stay the same. Releasing also forgets
    // their purpose, so the next `EnsureFrameTargets` makes them anew.
    if (Make(buffer, Set::View,
             {GetPixelSize(view), (isMultisampled ? Multisampled : 0u) | (view.hdr ? Hdr : 0u)}))
        Release(Set::Frame);
}

void RenderTargets::EnsureFrameTargets(CommandBuffer& buffer, const ViewState& view,
                                       bool hasReflectionPlanes) {
    // Has to come first: it may release the frame's set, which would throw away targets just made.
    EnsurePickTargets(buffer, view);
    if (Make(buffer, Set::Frame,
             {ComputeFrameSize(view), (view.hdr ? Hdr : 0u) | (hasReflectionPlanes ? ReflectionPlanes : 0u) |
                                          (view.options.adaptive ? FinerSilhouettes : 0u)}))
        Release(Set::Transparency);
}

void RenderTargets::EnsureTransparencyTargets(CommandBuffer& buffer, const ViewState& view,
                                              bool fullVolumetrics) {
    // Without panes the textures are let go. Otherwise `GetFrameSize` gives the size that the
    // frame's targets were last made for.
    if (!view.hasPanes)
        Release(Set::Transparency);
    else
        Make(buffer, Set::Transparency, {GetFrameSize(), fullVolumetrics ? FullVolumetrics : 0u});
}

void RenderTargets::EnsureFixedTargets(CommandBuffer& buffer) {
    // Each row of this set has its own size, so 1 x 1 is never used as one. It only differs from
    // the empty purpose, so that the first call makes the targets and later ones find them in
    // place.
    Make(buffer, Set::Fixed, {{1, 1}});
}

bool RenderTargets::Make(CommandBuffer& buffer, Set set, const Purpose& purpose) {
    Purpose& made = purposes_[static_cast<size_t>(set)];
    if (made == purpose)
        return false;
    Release(set);
    // Only after `Release`, which empties the purpose that `made` refers to. It is stored even if
    // the device then refuses a texture, so that isn't tried again in each frame.
    made = purpose;
    for (const Row& row : GetRows()) {
        // All needed facts have to be there, and `Always`, being 0, needs none. With `Hdr` and
        // `FinerSilhouettes` the facts are 18, and 18 & 16 gives 16: the fine pictures are made.
        if (row.set != set || (row.needs & purpose.facts) != row.needs)
            continue;
        // A size of its own wins over the divisor, and `Dealt` is caught before it could lead to a
        // division by 0.
        Size size = row.size.width != 0 ? row.size
                    : row.divisor == Dealt
                        ? GetDealtSize(purpose.size)
                        : Size{purpose.size.width / row.divisor, purpose.size.height / row.divisor};
        // The second picture adds half the width, each of the two has a margin to its left, and
        // one margin lies above both. From a frame of 1920 x 1080, 480 x 270 becomes 784 x 302.
        if (row.holdsGlare)
            size = {size.width + size.width / 2 + 2 * GlareMargin, size.height + GlareMargin};
        const bool isSpecial = purpose.facts & row.format.when;
        Ref<TextureHandle>& texture = Get(row.target);
        texture = renderer_.CreateTexture({.flags = row.flags,
                                           .format = isSpecial ? row.format.special : row.format.usual,
                                           .width = size.width,
                                           .height = size.height,
                                           .samples = row.needs & Multisampled ? Samples : 1,
                                           .name = row.name},
                                          {});
        // A refused texture stays null. `ActiveIds` is made without the `Target` flag, so it isn't
        // cleared here.
        if (texture && row.flags & TextureFlags::Target)
            Clear(buffer, texture);
    }
    return true;
}

void RenderTargets::Release(Set set) {
    purposes_[static_cast<size_t>(set)] = {};
    for (const Row& row : GetRows())
        if (row.set == set)
            Get(row.target) = nullptr;
}

} // namespace UI::Gx
