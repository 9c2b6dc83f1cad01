#pragma once

#include "UI/Gx/Scene/InstanceList.h"
#include "UI/Gx/Scene/LabelPainter.h"
#include "UI/Gx/Scene/PlanScenery.h"

namespace Model::Base {
class Annotation;
}

namespace UI::Gx {

/// Draws the labels of a project in its plots.
class AnnotationRenderer {
public:
    explicit AnnotationRenderer(RenderResources& resources);
    ~AnnotationRenderer();

    /// Unless it is there already. It goes when the label leaves the document.
    void AddInstance(Model::Base::Annotation& annotation);
    /// Styles say what labels show.
    void OnStyleChanged() { ++styleVersion_; }
    /// For the phases of plots, and for picking.
    void Draw(RenderCommandEncoder& encoder, const ViewState& view);

private:
    class Instance;

    void CollectScenery(const ViewState& view);
    /// Of a label that is anchored there: over what plots draw of its object.
    static PlanScenery::Range GetDepths(Instance& instance, float anchor, const ViewState& view);
    /// How far a label comes forward from its anchor.
    float GetLift(Instance& instance, const Core::Types::Composite::Extent& bounds,
                  const Core::Types::Composite::Vector3f& anchor, const ViewState& view);
    void DrawInstance(Instance& instance, const ViewState& view);
    /// The lines between the boxes, and the one to the object.
    void DrawJoints(const Model::Base::LabelDrawing& drawing, const Matrix4f& original,
                    const Matrix4f& plane);

    LabelPainter painter_;
    InstanceList<Instance> instances_;
    PlanScenery scenery_;
    bool hasScenery_ = false; ///< of the phase at work
    uint32_t styleVersion_ = 0;
};

} // namespace UI::Gx
