#pragma once

#include "UI/Gx/Plans/LabelPainter.h"
#include "UI/Gx/Plans/PlanScenery.h"
#include "UI/Gx/View/InstanceList.h"

#include <optional>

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
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using LabelDrawing = Model::Base::LabelDrawing;

    class Instance;

    /// From the planes of a drawing into the world.
    struct Place {
        Matrix4f object; ///< where the line to the label begins
        Matrix4f plane;  ///< of the boxes, which the user may have moved
    };

    void DrawInstance(Instance& instance, const ViewState& view);
    /// Nothing for a label that isn't seen: outside the picture, or too little of its object is there.
    std::optional<Place> FindPlace(const ObjectAppearance& label, const LabelDrawing& drawing,
                                   const ViewState& view) const;
    /// The lines between the boxes, and the one to the object.
    void DrawJoints(const LabelDrawing& drawing, const Place& place);

    LabelPainter painter_;
    InstanceList<Instance> instances_;
    PlanScenery scenery_;
    uint32_t styleVersion_ = 0;
};

} // namespace UI::Gx
