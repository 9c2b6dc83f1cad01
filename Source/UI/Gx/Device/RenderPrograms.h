/*
 * Asks a ShaderProgramCache for a fixed list of vertex and fragment programs and notes whether all
 * of them could be made. The base class is built first, so its reference to the cache and its flag
 * are ready when the member initialisers of RenderPrograms call Get one after another. When they
 * have run, IsComplete tells RenderResources::Create whether to go on.
 */
#pragma once

#include "UI/Gx/Device/ShaderProgramCache.h"

namespace UI::Gx {

/// Makes programs by name and remembers whether one failed.
class ProgramTable {
public:
    // While the members are still being made, this speaks only for the programs asked for so far.
    bool IsComplete() const { return complete_; }

protected:
    explicit ProgramTable(ShaderProgramCache& cache) : cache_(cache) {}

    /// Names of vertex programs end in "VS", those of fragment programs in "FS".
    Ref<ProgramHandle> Get(const char* name, const char* define = nullptr);

private:
    // Only a reference, so the cache must be built before the table. RenderResources sees to that
    // by declaring programCache ahead of programs.
    ShaderProgramCache& cache_;
    // Get only ever turns this to false, so a later success can't hide an earlier failure.
    bool complete_ = true;
};

/// The programs that are made at start-up. Whoever is the first to draw with one adds its line.
struct RenderPrograms : ProgramTable {
    explicit RenderPrograms(ShaderProgramCache& cache) : ProgramTable(cache) {}

    // Without a define the descriptor gets a null list, which asks for a program that has no
    // variants.
    const Ref<ProgramHandle> screenspaceVS = Get("ScreenspaceVS");
    const Ref<ProgramHandle> pointInterpolationFS = Get("PointInterpolationFS");
    const Ref<ProgramHandle> bilinearInterpolationFS = Get("BilinearInterpolationFS");
    const Ref<ProgramHandle> bilinearDepthInterpolationFS = Get("BilinearDepthInterpolationFS");
    const Ref<ProgramHandle> bilinearScalingFS = Get("BilinearScalingFS");
    const Ref<ProgramHandle> gaussianBlurFP16ClampFS = Get("GaussianBlurFP16ClampFS");
    const Ref<ProgramHandle> gaussianBlurRGBAFS = Get("GaussianBlurRGBAFS");
    const Ref<ProgramHandle> depthBufferDownsamplingPointFS = Get("DepthBufferDownsamplingPointFS");

    // This and the next are two variants of one name. The hash of the define keeps them apart in
    // the cache, and the define must be one that the program was built with.
    const Ref<ProgramHandle> volumetricBlurFS = Get("VolumetricBlurFS", "NO_TRANSP");
    const Ref<ProgramHandle> volumetricBlurWithPanesFS = Get("VolumetricBlurFS", "TRANSP");
    const Ref<ProgramHandle> bilateralUpsamplingFS = Get("BilateralUpsamplingFS");
    const Ref<ProgramHandle> silhouetteUpsamplingFS = Get("SilhouetteUpsamplingFS");
    // Here the variants are vertex programs: the kind follows from the name alone and the define
    // has no part in it.
    const Ref<ProgramHandle> screenFaceVS = Get("ScreenFaceVS", "EXACT");
    const Ref<ProgramHandle> screenFaceBeyondVS = Get("ScreenFaceVS", "BEYOND");
    const Ref<ProgramHandle> markScreenFaceFS = Get("MarkScreenFaceFS");
    const Ref<ProgramHandle> screenFaceFS = Get("ScreenFaceFS");

    const Ref<ProgramHandle> ssaoFS = Get("SSAOFS");
    const Ref<ProgramHandle> ssaoProcessingFS = Get("SSAOProcessingFS");
    const Ref<ProgramHandle> basicVS = Get("BasicVS");
    const Ref<ProgramHandle> mirrorPictureFS = Get("MirrorPictureFS");
    const Ref<ProgramHandle> deferredAmbientShadingSSAOFS = Get("DeferredAmbientShadingSSAOFS");

    const Ref<ProgramHandle> postBloomDownscaleFS = Get("PostBloomDownscaleFS");
    const Ref<ProgramHandle> glareBlurFS = Get("GlareBlurFS", "KEEP_SIZE");
    const Ref<ProgramHandle> glareBlurHalveFS = Get("GlareBlurFS", "HALVE");
    const Ref<ProgramHandle> glareFS = Get("GlareFS");
    const Ref<ProgramHandle> luminanceInitialFS = Get("LuminanceInitialFS");
    const Ref<ProgramHandle> luminanceDownscaleFS = Get("LuminanceDownscaleFS");
    const Ref<ProgramHandle> luminanceFinalFS = Get("LuminanceFinalFS");
    const Ref<ProgramHandle> postExposureFS = Get("PostExposureFS", "WITH_BRIGHTNESS");
    const Ref<ProgramHandle> postExposureWithDepthFS = Get("PostExposureFS", "WITH_DEPTH");
    const Ref<ProgramHandle> hdrOutputFS = Get("HDROutputFS");
    const Ref<ProgramHandle> heatmapProcessingFS = Get("HeatmapProcessingFS");
    const Ref<ProgramHandle> fxaaVS = Get("FxaaVS");
    const Ref<ProgramHandle> fxaaFS = Get("FxaaFS");

    const Ref<ProgramHandle> viewportSelectionVS = Get("ViewportSelectionVS", "DONT_USE_JOINTS_0");
    const Ref<ProgramHandle> viewportSelectionJointsVS = Get("ViewportSelectionVS", "USE_JOINTS_0");
    const Ref<ProgramHandle> viewportSelectionFS = Get("ViewportSelectionFS");
    const Ref<ProgramHandle> viewportMultiSelectionFS = Get("ViewportMultiSelectionFS");

    const Ref<ProgramHandle> uiColorVS = Get("UIColorVS");
    const Ref<ProgramHandle> uiColorFS = Get("UIColorFS");
    const Ref<ProgramHandle> uiTextureVS = Get("UITextureVS");
    const Ref<ProgramHandle> uiTextureFS = Get("UITextureFS");
};

} // namespace UI::Gx
