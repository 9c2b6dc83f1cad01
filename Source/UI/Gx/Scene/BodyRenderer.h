#pragma once

#include "Core/Types/Composite/Frustum.h"
#include "Core/Types/Composite/SphereBlock.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Scene/BodyGpuData.h"
#include "UI/Gx/Scene/BodyPrograms.h"
#include "UI/Gx/Scene/BodyRenderInstance.h"
#include "UI/Gx/Scene/ContourRenderer.h"
#include "UI/Gx/Scene/GlassRenderer.h"
#include "UI/Gx/Scene/MaterialCache.h"
#include "UI/Gx/Scene/PanelRenderer.h"

#include <limits>
#include <memory>
#include <span>
#include <vector>

namespace Model::Base {
class FilterSet;
}

namespace UI::Gx {

class LightSources;
class RenderResources;

/// Draws the bodies of a project: everything solid in it.
///
/// Frames are prepared and recorded on the main thread, under the document's read lock. So no object comes,
/// goes or changes meanwhile.
class BodyRenderer {
public:
    /// No depth is less.
    static constexpr float Nearest = std::numeric_limits<float>::lowest();

    BodyRenderer(RenderResources& resources, MaterialCache& materials);
    /// Objects that are still there lose all of their extensions.
    ~BodyRenderer();
    BodyRenderer(const BodyRenderer&) = delete;
    BodyRenderer& operator=(const BodyRenderer&) = delete;

    /// Hangs a new instance on the object, which keeps it until it leaves the document.
    void AddInstance(BodyRenderInstanceDescription description);
    void RemoveInstance(const BodyRenderInstance& instance);

    /// Takes over what has changed. Before anything is drawn. False when no shadow can have changed.
    bool Update();
    /// Moves what has an animation. False when everything has kept its shape.
    bool Animate(RenderCommandEncoder& encoder, double seconds);
    /// Brings the pictures of new materials to the device, and what live ones show now. Bodies aren't drawn
    /// with light before their pictures are there.
    void Upload(RenderCommandEncoder& encoder);

    /// What the phase of the view asks for. Stencil settings in the encoder's state count, too.
    void Draw(RenderCommandEncoder& encoder, const ViewState& view);
    /// What light passes through, from far to near, over the lit picture of the rest. The view is in the
    /// phase `Transparent`.
    void DrawForwardShaded(RenderCommandEncoder& encoder, const ViewState& view,
                           const GlassSurroundings& surroundings);
    /// How far away the first of them is, from 0 to 1; less than that when there is none.
    float FindFarthestPane(const ViewState& view);

    // Shadows. What is mounted on a lamp, and what it is mounted on, casts none into its light.

    /// Lists what stands in the light of the lamp, a cone or a sphere. The list holds until `Update` returns
    /// true. Returns another number when the shadows are others. Any thread may ask while nothing changes.
    template <typename Light>
    uint32_t FindShadowCasters(const Light& light, const Model::Base::Object& lamp,
                               std::vector<uint32_t>& casters) const;
    /// Into one view of the lamp or into the six of a cube at once. For cubes, the encoder has the fragment
    /// program; the map has so many texels on each side.
    void DrawShadowCasters(RenderCommandEncoder& encoder, std::span<const uint32_t> casters,
                           std::span<const RenderCommandEncoder::View> views, uint32_t mapSize);
    /// With a set, only what it shows casts shadows. Also to be called when its contents have changed.
    void SetLayerSet(const Model::Base::FilterSet* set) {
        layerSet_ = set;
        hasChanged_ = true;
    }

    /// The lux on all focus planes. The view is in the phase `Heatmap`.
    void DrawHeatmap(RenderCommandEncoder& encoder, const ViewState& view, const LightSources& lights);

    bool IsEmpty() const { return instances_.empty(); }
    /// The faces of LED panels that are there, with their materials.
    std::vector<const BodyRenderInstance*> GetPanels() const;
    /// Whether there is anything for the phase `ShiningGBuffer`.
    bool HasShiningBodies() const;
    bool HasSeeThroughBodies() const;
    bool HasFrostedBodies() const;
    /// Of the silhouettes that were drawn last: each puts the unit square onto a screen or an LED panel.
    const std::vector<Core::Types::Composite::Matrix4f>& GetScreenFaces() const { return screenFaces_; }

private:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    /// A body that casts shadows, and a sphere in the world around it.
    struct ShadowCaster {
        const BodyRenderInstance* instance;
        Core::Types::Composite::Sphere bounds;
        uint32_t hash; ///< of its mesh and its place
    };

    void CollectShadowCasters();
    void CollectVisible(const ViewState& view);
    const BodyPrograms::Surface& GetSurfacePrograms(const BodyRenderInstance& instance);
    void DrawGBuffer(RenderCommandEncoder& encoder, const ViewState& view);
    void DrawSilhouettes(RenderCommandEncoder& encoder, const ViewState& view);
    void DrawPanels(RenderCommandEncoder& encoder, const ViewState& view);
    void DrawPanelLight(RenderCommandEncoder& encoder, const ViewState& view, const VisibleBody& visible);
    void DrawGlassDepth(RenderCommandEncoder& encoder, const ViewState& view);
    void DrawDrawing(RenderCommandEncoder& encoder, const ViewState& view);
    void DrawSelection(RenderCommandEncoder& encoder, const ViewState& view);
    void DrawForPicking(RenderCommandEncoder& encoder, const ViewState& view);

    // One body, as the encoder's state says

    void DrawFaces(RenderCommandEncoder& encoder, const ViewState& view, const BodyRenderInstance& instance,
                   const LabelStyle& label) const;
    void DrawLines(RenderCommandEncoder& encoder, const BodyRenderInstance& instance,
                   const BodyPrograms::ByJoints& programs, Primitive primitive) const;
    void DrawContour(RenderCommandEncoder& encoder, const VisibleBody& visible,
                     const BodyPrograms::ByJoints& programs, Primitive primitive) const;

    Renderer& renderer_;
    MaterialCache& materials_;
    BodyPrograms programs_;
    PanelRenderer panels_;
    GlassRenderer glass_;
    ContourRenderer contours_;
    BodyGpuDataCache bodies_;
    const Ref<VertexLayoutHandle> lineLayout_; ///< both ends of a line, and their joints
    std::vector<std::unique_ptr<BodyRenderInstance>> instances_;
    std::vector<VisibleBody> visible_; ///< of the phase at work
    std::vector<Matrix4f> screenFaces_;
    std::vector<ShadowCaster> casters_;
    std::vector<Core::Types::Composite::SphereBlock> casterBounds_; ///< once more, in the same order
    const Model::Base::FilterSet* layerSet_ = nullptr;
    bool hasChanged_ = true; ///< Bodies were removed, or others cast shadows.
};

} // namespace UI::Gx
