#pragma once

#include "UI/Gx/Scene/LabelPainter.h"
#include "UI/Gx/Scene/PlanScenery.h"
#include "UI/Gx/View/InstanceList.h"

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

    void DrawInstance(Instance& instance, const ViewState& view);
    /// The lines between the boxes, and the one to the object.
    void DrawJoints(const Model::Base::LabelDrawing& drawing, const Matrix4f& original,
                    const Matrix4f& plane);

    LabelPainter painter_;
    InstanceList<Instance> instances_;
    PlanScenery scenery_;
    uint32_t styleVersion_ = 0;
};

} // namespace UI::Gx
