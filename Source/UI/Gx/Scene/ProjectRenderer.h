#pragma once

#include "Model/Base/Document/DocumentNodeExtension.h"
#include "Model/RealTime/RealTimeRenderer.h"
#include "UI/Gx/Device/TextureCache.h"
#include "UI/Gx/Lighting/EnvironmentLighting.h"
#include "UI/Gx/Lighting/FillLightingRenderer.h"
#include "UI/Gx/Lighting/LightSources.h"
#include "UI/Gx/Plans/AnnotationRenderer.h"
#include "UI/Gx/Plans/PlotSymbolRenderer.h"
#include "UI/Gx/Scene/BillboardRenderer.h"
#include "UI/Gx/Scene/BodyRenderer.h"
#include "UI/Gx/Scene/JetRenderer.h"
#include "UI/Gx/Scene/MaterialCache.h"
#include "UI/Gx/View/PrimitiveRenderer.h"
#include "UI/Support/Primitives/PrimitiveBuffer.h"

#include <atomic>

namespace Model::Base {
class Project;
class ReflectionPlane;
class Smoke;
} // namespace Model::Base

namespace UI::Gx {

/// Draws the objects of one project, in all of its views. It hangs on the project, and goes with it.
///
/// Who prepares or draws holds the document's read lock and the frame lock of the render resources, on the
/// main thread.
class ProjectRenderer final : public Model::Base::DocumentNodeExtension,
                              public Model::RealTime::RealTimeRenderer {
public:
    /// The one of the project. Who asks first makes it. The resources must outlive the project.
    static ProjectRenderer& Get(Model::Base::Project& project, RenderResources& resources);

    struct Preparation {
        bool hasLight = false;         ///< What only light needs waits for the first view with light.
        bool limitsShadowMaps = false; ///< Each kind of lamp has a single layer, for stills in tiles.
        bool leavesShadowMaps = false; ///< The lights' `FinishShadowMaps` must follow.
    };
    /// Once a frame for all views together: hangs on new objects what draws them, and takes over what has
    /// changed. Without a command buffer, as for picking, nothing is sent to the device.
    void Prepare(CommandBuffer* buffer, const Preparation& wanted);
    /// Before `Prepare`, for a view with light.
    void SetShadowTechnique(ShadowTechnique technique, uint32_t samples);
    /// What the phase of the view asks for. The encoder may lose its views with what is drawn last: the phase
    /// `Billboards`, and those for picking.
    void Draw(RenderCommandEncoder& encoder, const ViewState& view);
    /// For each view with light, before its phase `Emissive`. `ambient` is the luminance that ambient light
    /// gives to what is white.
    void PrepareJets(CommandBuffer& buffer, const ViewState& view,
                     const Core::Types::Composite::Vector3f& ambient) {
        jets_.Prepare(buffer, view, {lights_, environment_, ambient});
    }
    /// Those behind all glass come with the phase `Emissive`. The others wait for this, which draws what is
    /// farther away than a pane.
    void DrawJets(RenderCommandEncoder& encoder, const ViewState& view, float depth) {
        jets_.Draw(encoder, view, depth);
    }
    /// Of orthographic views: below everything, but on plots over it, as if it were printed on the paper. The
    /// encoder has no view yet, or has lost it.
    void DrawGrid(RenderCommandEncoder& encoder, const ViewState& view);

    /// For each view with light, once in a frame. Says which part of all pixels that are drawn with light it
    /// has.
    double ShareDevice(uint64_t pixels);

    BodyRenderer& GetBodies() { return bodies_; }
    const EnvironmentLighting& GetEnvironment() const { return environment_; }
    LightSources& GetLights() { return lights_; }
    const PlotSymbolRenderer& GetPlotSymbols() const { return symbols_; }
    const FillLightingRenderer& GetFillLighting() const { return fillLighting_; }
    const Model::Base::Project& GetProject() const { return project_; }
    /// Shadows and lamps follow this one in all views; null for none.
    const Model::Base::FilterSet* GetActiveLayerSet() const { return activeLayerSet_; }
    /// All volumes of haze, dense or not.
    std::span<const Model::Base::Smoke* const> GetHazeVolumes() const { return hazeVolumes_; }
    std::span<const Model::Base::ReflectionPlane* const> GetReflectionPlanes() const {
        return reflectionPlanes_;
    }

    /// From here on, the next `Prepare` takes over again what has changed.
    void BeginRealTimeFrame(bool isAdvancing) override;
    void EndRealTimeFrame() override;

    // For the document

    void OnNodeReleased(Model::Base::DocumentNode& node) override;
    void OnNodeChanged(Model::Base::DocumentNode&, uint32_t, bool) override {}
    void OnChildChanged(Model::Base::DocumentNode& child, uint32_t propertyId, bool byUndo) override;
    void OnReferencedNodeChanged(Model::Base::DocumentNode&, uint32_t, Model::Base::ChangeFlags) override {}

private:
    class SynchronizationVisitor;

    ProjectRenderer(Model::Base::Project& project, RenderResources& resources);
    ~ProjectRenderer();

    void Synchronize();
    void DrawFarthestJets(RenderCommandEncoder& encoder, const ViewState& view);
    /// Shadows and lamps follow the filter set of the first live view that has one.
    void ChooseLayersForLight();

    Model::Base::Project& project_;
    RenderResources& resources_;
    std::atomic<bool> hasNewObjects_ = true; ///< or has lost some
    std::vector<const Model::Base::Smoke*> hazeVolumes_;
    std::vector<const Model::Base::ReflectionPlane*> reflectionPlanes_;
    const Model::Base::FilterSet* activeLayerSet_ = nullptr;

    /// What is done in this frame.
    struct Progress {
        bool isUpdated = false;
        bool isAnimated = false;
        bool isUploaded = false;
        bool isLit = false;
    } progress_;
    uint64_t litPixels_ = 0;     ///< of the views that have drawn in this frame,
    uint64_t lastLitPixels_ = 0; ///< and in the one before

    TextureCache textures_; ///< of materials and lamps
    MaterialCache materials_;
    BodyRenderer bodies_;
    EnvironmentLighting environment_;
    LightSources lights_;
    FillLightingRenderer fillLighting_;
    bool haveShadowsChanged_ = true; ///< since the lights were brought up to date
    Support::PrimitiveBuffer gridLines_{true};
    PrimitiveRenderer gridRenderer_;
    JetRenderer jets_;
    BillboardRenderer billboards_;
    PlotSymbolRenderer symbols_;
    AnnotationRenderer annotations_;
};

} // namespace UI::Gx
