/*
 * Notes the changes of an object in two flags and turns them into what is drawn: mesh, material,
 * animator, appearance and matrix. The callbacks for changes only set the flags. Update clears
 * them, and calls UpdateLooks when the mesh or the material may be another one. GetTransformation
 * then gives the matrix that Update has stored, or computes one for the view.
 */
#include "UI/Gx/Scene/BodyRenderInstance.h"

#include "Model/Base/Project/Layer.h"
#include "Model/Base/Resources/MaterialProperty.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Wizards/Panel.h"
#include "UI/Gx/Scene/BodyRenderer.h"

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Model::Base::BoundsMode;
using Model::Base::DocumentNode;
using Model::Base::Object;
using Model::Base::PlotView;

namespace {

/// What all objects have says where one stands and whether it is seen. The rest may change its looks.
bool IsAboutLooks(uint32_t propertyId) {
    // The upper 16 bits of an id are the same for the properties of one type, so one property here
    // stands for its whole type.
    const uint32_t type = propertyId >> 16;
    return type != Object::LayerId >> 16 && type != Object::SelectedId >> 16 && type != 0;
}

} // namespace

void BodyRenderInstance::OnNodeReleased(DocumentNode&) {
    // This destroys the instance, so nothing that touches its members may follow.
    renderer_.RemoveInstance(*this);
}

void BodyRenderInstance::OnNodeChanged(DocumentNode&, uint32_t propertyId, bool) {
    hasChanged_ = true;
    hasChangedLooks_ |= IsAboutLooks(propertyId);
}

void BodyRenderInstance::OnChildChanged(DocumentNode&, uint32_t propertyId, bool) {
    hasChangedLooks_ |= IsAboutLooks(propertyId);
}

bool BodyRenderInstance::Update(MaterialCache& materials, BodyGpuDataCache& bodies) {
    // The movement is read through a pointer and sets no flag, so a part that has one is placed
    // anew each time.
    if (!hasChanged_ && !hasChangedLooks_ && !description_.movement)
        return false;
    const Object& object = GetObject();
    // Comes before Place, which needs the scale that is read here.
    if (hasChangedLooks_)
        UpdateLooks(materials, bodies);
    if (hasChanged_)
        appearance_ = {.object = &object,
                       .layer = object.layer.Get(),
                       .hidden = object.IsHidden(),
                       .marked = object.marked.Get(),
                       .selected = object.selected.Get(),
                       .highlighted = object.highlighted.Get()};
    const Matrix4f old =
        std::exchange(lit_, Place(object.GetTransformation() * object.GetRelativeTransformation()));
    // Cleared on its own line: inside the || below, a change of looks would skip it and leave it
    // set.
    const bool hasChanged = std::exchange(hasChanged_, false);
    return std::exchange(hasChangedLooks_, false) || hasChanged || old != lit_;
}

void BodyRenderInstance::UpdateLooks(MaterialCache& materials, BodyGpuDataCache& bodies) {
    const Model::Base::Body* const body = description_.body.Get();
    animator_ = nullptr;
    if (!body || !body->model.Get()) {
        body_ = nullptr;
        // The material stays as it was, so GetBody has to tell whether there is something to draw.
        return;
    }
    scale_ = body->scale.Get();
    // The material comes before the mesh because it decides whether tangents are needed.
    material_ = GetSource() ? materials.GetMaterial(*description_.material, scale_)
                            : description_.getDefaultMaterial(materials);
    const Model::Base::BodyModel& mesh = body->model.Get()->GetModel();
    body_ = bodies.RequestBody(mesh, material_->needsTangents);

    const Model::Base::Static* const item = description_.animated;
    const std::optional<uint32_t> animation = item ? item->GetPlayedAnimation() : std::nullopt;
    // Animation 0 plays too: the test asks whether there is a number, not which.
    if (animation && mesh.HasSkin())
        animator_ = std::make_unique<BodyAnimator>(mesh, *animation, item->animationSpeed.Get());
}

const Model::Base::Material* BodyRenderInstance::GetSource() const {
    return description_.material ? description_.material->material.Get() : nullptr;
}

bool BodyRenderInstance::IsSeeThrough() const {
    return material_->isSeeThrough || (description_.panel && description_.panel->GetStripGapMask());
}

// Place

Matrix4f BodyRenderInstance::Place(const Matrix4f& object) const {
    Matrix4f matrix;
    // The scale comes first and so leaves the mounting alone. At scale 0.5, with a mounting that
    // shifts by 3, a corner at 2 lands at 4, not at 2.5.
    matrix.m[0] = matrix.m[5] = matrix.m[10] = scale_;
    if (description_.mounting)
        matrix.Multiply(*description_.mounting);
    if (description_.movement)
        matrix.Multiply(*description_.movement);
    return matrix * object;
}

Matrix4f BodyRenderInstance::GetTransformation(const ViewState& view) const {
    const Object& object = GetObject();
    // The live style alone adds the relative transformation. In the others the view's own move
    // comes last, in the world.
    if (view.style == RenderStyle::Live)
        return view.scene ? Place(object.GetTransformation(view.scene) * object.GetRelativeTransformation())
                          : lit_;
    const bool isPlot = view.style == RenderStyle::Plot && view.GetPlotView() != PlotView::None;
    const Matrix4f matrix =
        isPlot ? Place(object.GetPlotTransformation(view.GetPlotView(), BoundsMode::Plot,
                                                    view.phase != DrawPhase::PlotShadow, view.scene))
               : Place(object.GetTransformation(view.scene));
    return matrix * view.GetMove(appearance_);
}

} // namespace UI::Gx
