/*
 * Turns the light in the main target into the final picture by a chain of full-screen passes.
 * Render first stores the used sizes, which the later steps read, and then runs them in a fixed
 * order, since each reads what an earlier one has written. Glare is added to the main target
 * itself, so the measured luminance and the exposure include it. Two adaptation targets trade
 * places from one measurement to the next, which carries the exposure over from picture to
 * picture.
 */
#include "UI/Gx/Frame/PostProcessing.h"

#include "Core/Types/ColorMatrix.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Frame/FullScreenDraw.h"
#include "UI/Gx/Frame/ToneScale.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

#include <algorithm>
#include <cmath>

namespace UI::Gx {

using Core::Types::XyColor;
using Core::Types::Composite::Vector3f;

namespace {

/// What "PostExposureFS" reads.
struct ExposureBlock {
    float exposure;
    int32_t isAutomatic;
    int32_t output;
    float hueClamp;
    Matrix4f whiteBalance;
    float minimumLogX, minimumLogY, minimumY, minimumSlope;
    float middleLogX;
    float maximumLogX, maximumLogY, maximumY, maximumSlope;
    // Fills up to 128 bytes, so that the array after it starts at a multiple of 16, with 16 bytes
    // for each element.
    float unused[3];
    struct {
        float low, high, unused[2];
    } coefficients[6];
};
// 16 bytes before the matrix, 64 for it, 48 for the curve with its padding and 6 x 16 for the
// coefficients make 224. A change of the fields has to be made in the shader too.
static_assert(sizeof(ExposureBlock) == 224);

/// What "FxaaFS" reads.
struct EdgeBlock {
    float white;
    int32_t steps;
    int32_t singleSteps;
    float softness;
    uint32_t lastColumn, lastRow;
    uint32_t unused[2] = {};
};

/// From the white of this temperature to that of a display, for ACEScg.
Matrix4f GetWhiteBalance(float kelvin) {
    const auto getWhite = [](float temperature) {
        const XyColor white = XyColor::FromColorTemperature(temperature);
        return Core::Types::XyyColor(white.x, white.y, 1).ToXyz();
    };
    // Both whites have the luminance 1, so they differ only in tint. For 6504 they are equal, and
    // colours stay as they are.
    const Core::Types::ColorMatrix adaptation =
        Core::Types::CreateBradfordAdaptation(getWhite(kelvin), getWhite(6504));
    Matrix4f matrix;
    // The matrix is found by sending each primary through the whole chain: AP1 to XYZ, adaptation,
    // and back. The result for red becomes row 0, that for green row 1, that for blue row 2.
    for (int i = 0; i < 3; ++i) {
        const Vector3f primary{i == 0 ? 1.0f : 0, i == 1 ? 1.0f : 0, i == 2 ? 1.0f : 0};
        const Vector3f adapted =
            Core::Types::ConvertXyzToAp1(adaptation.Transform(Core::Types::ConvertAp1ToXyz(primary)));
        matrix.m[4 * i] = adapted.x;
        matrix.m[4 * i + 1] = adapted.y;
        matrix.m[4 * i + 2] = adapted.z;
    }
    return matrix;
}

/// The film curve that shows middle grey with the luminance that the view wants.
ToneScale GetFilmCurve(const ViewState& view) {
    // The curve without a shift is inverted to find the light that it shows with the wanted
    // luminance. Its distance from 0.18 is then given in stops: 0.36 yields 1, 0.18 yields 0 and
    // 0.09 yields -1.
    const float grey = InverseToneScale(view.middleLuminance, ToneScale(view.peakLuminance, 0));
    return {view.peakLuminance, std::log2(grey / 0.18f)};
}

// The logarithms of the curve's points are taken here once, not for each pixel. They need points
// above 0.
ExposureBlock GetExposure(const ViewState& view, const CameraViewParameters& camera) {
    const ToneScale curve = GetFilmCurve(view);
    ExposureBlock block{.exposure = camera.exposure,
                        .isAutomatic = camera.automaticExposure,
                        .output = view.output,
                        .hueClamp = camera.hueClamp,
                        .whiteBalance = GetWhiteBalance(camera.whiteBalance),
                        .minimumLogX = std::log10(curve.minimum.x),
                        .minimumLogY = std::log10(curve.minimum.y),
                        .minimumY = curve.minimum.y,
                        .minimumSlope = curve.minimum.slope,
                        .middleLogX = std::log10(curve.middle.x),
                        .maximumLogX = std::log10(curve.maximum.x),
                        .maximumLogY = std::log10(curve.maximum.y),
                        .maximumY = curve.maximum.y,
                        .maximumSlope = curve.maximum.slope,
                        .unused = {},
                        .coefficients = {}};
    for (size_t i = 0; i < std::size(block.coefficients); ++i)
        block.coefficients[i] = {curve.lowCoefficients[i], curve.highCoefficients[i], {}};
    return block;
}

// Remainders are dropped: a width of 1918 divided by 4 gives 479.
PostProcessing::Size Divide(const PostProcessing::Size& size, uint32_t divisor) {
    return {size.width / divisor, size.height / divisor};
}

} // namespace

void PostProcessing::Render(CommandBuffer& buffer, const ViewState& view, const CameraViewParameters& camera,
                            const Size& used, float seconds, const Ref<TextureHandle>& output,
                            const Size& silhouettes) {
    used_ = used;
    silhouettes_ = silhouettes;
    // This has to come first, as it changes the light that the next steps measure and expose. A
    // bloom of 1 gives the strength 0.25.
    if (camera.bloom > 0)
        RenderGlare(buffer, view, camera.bloom * 0.25f);
    // With a fixed exposure the stored luminance grows stale. Forgetting it lets a later automatic
    // exposure start afresh instead of gliding from an old value.
    if (camera.automaticExposure)
        MeasureLuminance(buffer, seconds);
    else
        ForgetAdaptation();
    ApplyExposure(buffer, view, camera);
    if (HasFinerSilhouettes())
        RefineSilhouettes(buffer);
    ApplyAntialiasing(buffer, view, output);
}

// Glare

/// In a quarter and in an eighth of the size. Both pictures lie side by side in one target, so that they are
/// blurred in the same passes.
void PostProcessing::RenderGlare(CommandBuffer& buffer, const ViewState& view, float strength) {
    const Ref<TextureHandle>& glare = targets_[Target::Glare];
    // Glare is left out when its target doesn't exist.
    if (!glare)
        return;
    constexpr uint32_t Margin = RenderTargets::GlareMargin;
    // Taken from the full frame, not from the used part, so the second picture keeps its place
    // when the used size changes. The first one is at most a quarter of the frame wide, which
    // leaves at least one margin between them.
    const uint32_t secondLeft = targets_.GetFrameSize().width / 4 + 2 * Margin;
    const Size quarter = Divide(used_, 4);
    const auto height = static_cast<float>(view.pixels.height);
    const struct {
        uint32_t left, top;
        float strength;
        uint32_t unused = 0;
    } first{Margin, Margin, strength};
    DrawFullScreen(buffer, resources_,
                   {.target = glare,
                    .program = resources_.programs.postBloomDownscaleFS,
                    .textures = {targets_[Target::Main]},
                    .size = quarter,
                    .left = Margin,
                    .top = Margin},
                   first);
    // The radii follow the height of the view, not the used size. BlurGlare limits them to 10: a
    // height of 300 gives 7 and 6 after truncation, one of 1080 gives 10 for both.
    const GlarePicture pictures[] = {{Margin, quarter, height * 0.025f},
                                     {secondLeft, Divide(quarter, 2), height * 0.0225f}};
    // The order matters: the first pass goes from Glare to GlareProcessing and creates the second
    // picture, the second pass brings both back to Glare, where the last draw expects them.
    BlurGlare(buffer, pictures, false);
    BlurGlare(buffer, pictures, true);

    // The size of the first picture, its corner, and the corner of the second. The last two values
    // stay 0.
    const float block[8] = {static_cast<float>(quarter.width),
                            static_cast<float>(quarter.height),
                            Margin,
                            Margin,
                            static_cast<float>(secondLeft),
                            Margin};
    DrawFullScreen(buffer, resources_,
                   {.target = targets_[Target::Main],
                    .program = resources_.programs.glareFS,
                    .textures = {glare},
                    .size = used_,
                    .adds = true},
                   block);
}

/// The first direction makes the second picture out of the first.
void PostProcessing::BlurGlare(CommandBuffer& buffer, std::span<const GlarePicture, 2> pictures,
                               bool vertical) {
    const RenderPrograms& programs = resources_.programs;
    RenderPassDescriptor pass;
    pass.colors[0].texture = targets_[vertical ? Target::Glare : Target::GlareProcessing];
    // Old contents aren't needed, but whatever lies outside the two scissor rectangles is
    // undefined after the pass.
    pass.colors[0].loadAction = LoadAction::DontCare;
    RenderCommandEncoder encoder(buffer, pass);
    encoder.state.vertexProgram = programs.screenspaceVS;
    encoder.state.textures = {targets_[vertical ? Target::GlareProcessing : Target::Glare]};
    for (const auto& [left, size, radius] : pictures) {
        constexpr uint32_t Margin = RenderTargets::GlareMargin;
        // Only the first picture starts at the margin, so its left edge is enough to tell them
        // apart.
        const bool isSecond = left != Margin;
        // The first and last texel of the picture, both included: from 100 on, a width of 480 ends
        // at 579. Then comes the corner of the first picture, from which the second is made.
        const uint32_t part[8] = {left,   Margin, left + size.width - 1, Margin + size.height - 1,
                                  Margin, Margin};
        encoder.SetGaussianBlurParameters(size.width, size.height, vertical,
                                          static_cast<uint32_t>(std::min(radius, 10.0f)));
        encoder.state.fragmentParametersB = encoder.AddParameters(part, sizeof(part));
        encoder.state.fragmentProgram =
            isSecond && !vertical ? programs.glareBlurHalveFS : programs.glareBlurFS;
        // The triangle covers more than one picture, so the scissor keeps each draw from
        // overwriting the other's part.
        encoder.state.scissor = {true, static_cast<int32_t>(left), Margin, static_cast<int32_t>(size.width),
                                 static_cast<int32_t>(size.height)};
        encoder.Draw(Primitive::TriangleList, 3, 0);
    }
}

// Exposure

void PostProcessing::MeasureLuminance(CommandBuffer& buffer, float seconds) {
    const RenderPrograms& programs = resources_.programs;
    DrawFullScreen(buffer, resources_,
                   {.target = targets_[Target::LuminanceCells],
                    .program = programs.luminanceInitialFS,
                    .textures = {targets_[Target::Main]}},
                   used_);
    DrawFullScreen(buffer, resources_,
                   {.target = targets_[Target::LuminanceParts],
                    .program = programs.luminanceDownscaleFS,
                    .textures = {targets_[Target::LuminanceCells]}});
    // The latest result becomes the previous one, and the older target is free to be written.
    // Without the swap, the pass would read the target that it draws to.
    std::swap(adaptation_, previousAdaptation_);
    // The exchange returns the old flag, so isFirst is 1 only for the first measurement after the
    // adaptation was forgotten, when the previous target has nothing to follow.
    const struct {
        float seconds;
        int32_t isFirst;
        int32_t unused[2] = {};
    } time{seconds, !std::exchange(isAdapted_, true)};
    DrawFullScreen(buffer, resources_,
                   {.target = targets_[adaptation_],
                    .program = programs.luminanceFinalFS,
                    .textures = {targets_[Target::LuminanceParts], targets_[previousAdaptation_]}},
                   time);
}

void PostProcessing::ApplyExposure(CommandBuffer& buffer, const ViewState& view,
                                   const CameraViewParameters& camera) {
    const RenderPrograms& programs = resources_.programs;
    // With finer silhouettes the result goes to FxaaOutput, where RefineSilhouettes reads it.
    // Otherwise it goes to FxaaInput, which ApplyAntialiasing reads directly.
    const bool isFiner = HasFinerSilhouettes();
    DrawFullScreen(buffer, resources_,
                   {.target = targets_[isFiner ? Target::FxaaOutput : Target::FxaaInput],
                    .program = isFiner ? programs.postExposureWithDepthFS : programs.postExposureFS,
                    .textures = {targets_[Target::Main], targets_[adaptation_], targets_[Target::Depth]},
                    .size = used_},
                   GetExposure(view, camera));
}

// Edges and size

/// With light in few lines, the texels of both sides stay apart.
void PostProcessing::RefineSilhouettes(CommandBuffer& buffer) {
    // Faces are marked before the upsampling and painted after it, because they go over the fine
    // picture that it writes.
    if (screenFaces_.IsAnySeen())
        screenFaces_.Mark(buffer, used_);
    const auto width = static_cast<float>(used_.width);
    const auto height = static_cast<float>(used_.height);
    // Two factors that lead from the fine picture to the used part, then the size of that part:
    // 960 used columns for 1920 fine ones give 0.5. The silhouettes mustn't be empty, which Render
    // has checked by their width.
    const std::array source{width / static_cast<float>(silhouettes_.width),
                            height / static_cast<float>(silhouettes_.height), width, height};
    DrawFullScreen(buffer, resources_,
                   {.target = targets_[Target::FinePicture],
                    .program = resources_.programs.silhouetteUpsamplingFS,
                    .textures = {targets_[Target::FxaaOutput], targets_[Target::SilhouetteDepth]},
                    .size = silhouettes_,
                    .writesCodes = true},
                   source);
    if (screenFaces_.IsAnySeen())
        screenFaces_.Paint(buffer, source);
}

void PostProcessing::ApplyAntialiasing(CommandBuffer& buffer, const ViewState& view,
                                       const Ref<TextureHandle>& output) {
    const RenderPrograms& programs = resources_.programs;
    const bool isFiner = HasFinerSilhouettes();
    const Size& drawn = isFiner ? silhouettes_ : used_;
    const Target smooth = isFiner ? Target::SmoothFinePicture : Target::FxaaOutput;
    // If the drawn part fills the frame and the frame has its native size, smoothing can write
    // straight to the output, which saves the pass of Enlarge.
    const bool isNative = drawn == targets_.GetFrameSize() && targets_.IsNativeSize();
    const uint32_t lastColumn = drawn.width - 1;
    const uint32_t lastRow = drawn.height - 1;
    // White is 1, except in HDR without finer silhouettes, where it is the brightness of the view.
    // The fine picture gets more steps and less softness.
    const EdgeBlock block =
        isFiner ? EdgeBlock{1, 28, 28, 0.5f, lastColumn, lastRow}
                : EdgeBlock{view.hdr ? view.brightness : 1, 10, 4, 0.75f, lastColumn, lastRow};
    DrawFullScreen(buffer, resources_,
                   {.target = isNative ? output : targets_[smooth],
                    .program = programs.fxaaFS,
                    .textures = {targets_[isFiner ? Target::FinePicture : Target::FxaaInput]},
                    .size = drawn,
                    .writesCodes = isFiner,
                    .vertexProgram = programs.fxaaVS},
                   block);
    if (!isNative)
        Enlarge(buffer, smooth, drawn, output);
}

/// The codes of colours are enlarged as they are, which saves a software renderer from decoding them.
void PostProcessing::Enlarge(CommandBuffer& buffer, Target source, const Size& used,
                             const Ref<TextureHandle>& output) {
    const Size full = targets_.GetFrameSize();
    const auto width = static_cast<float>(full.width);
    const auto height = static_cast<float>(full.height);
    const auto usedWidth = static_cast<float>(used.width);
    const auto usedHeight = static_cast<float>(used.height);
    // The used share of the source, then the farthest place to read. For 960 of 1920 columns that
    // is 959.45 / 1920, just before the centre of the last used texel at 959.5, so that bilinear
    // filtering doesn't mix in the unused texel beside it.
    const float part[4] = {usedWidth / width, usedHeight / height, (usedWidth - 0.55f) / width,
                           (usedHeight - 0.55f) / height};
    const RenderPrograms& programs = resources_.programs;
    // Even a fully used source comes here when the frame doesn't have its native size.
    DrawFullScreen(buffer, resources_,
                   {.target = output,
                    .program = used == full ? programs.bilinearInterpolationFS : programs.bilinearScalingFS,
                    .textures = {targets_[source]},
                    .writesCodes = HasFinerSilhouettes()},
                   part);
}

} // namespace UI::Gx
