/*
 * Composes the label of a truss from the truss's current properties and places it at the middle of
 * the mesh on plots. The text isn't kept here: when a property that it shows changes, the
 * annotation only announces that the text and its look on plots are new.
 */
#include "Model/Base/Trusses/TrussAnnotation.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using Core::Types::String;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;

TrussAnnotation::TrussAnnotation(Truss& annotated)
    : UnitAnnotation(TypeValue::TrussAnnotation, annotated,
                     {.index = 1, .size = 1.5f, .horizontalMargin = 0.11f, .verticalMargin = 0.23f}),
      truss_(annotated) {}

String TrussAnnotation::GetText() const {
    String text;
    // Empty parts leave no stray separator, and the first part gets none. Unit 7 at location 7
    // with the label text Front gives "7, Front", as an equal location isn't repeated.
    const auto add = [&text](const String& part, const String& separator = U", ") {
        if (!part.IsNullOrEmpty())
            text = text.IsNullOrEmpty() ? part : text + separator + part;
    };
    add(truss_.unit.Get());
    if (truss_.location.Get() != truss_.unit.Get())
        add(truss_.location.Get());
    add(truss_.labelText.Get());
    if (truss_.showPartName.Get()) {
        // A space joins the part to the short name only if both exist. Without a short name, the
        // part follows something else and needs the comma.
        const bool hasBoth = !truss_.shortName.Get().IsNullOrEmpty() && !truss_.part.Get().IsNullOrEmpty();
        add(truss_.shortName.Get());
        add(truss_.part.Get(), hasBoth ? String(U" ") : String(U", "));
    }
    if (truss_.showDimensions.Get())
        add(truss_.GetDimensionText());
    const Extent bounds = truss_.showHeight.Get() ? truss_.GetBounds({}) : Extent();
    // Without valid bounds there is no lowest point, so the height is left out.
    if (bounds.valid)
        add(U"@" + FormatLength(bounds.minimum.y, truss_.measurementPrecision.Get(),
                                truss_.measurementUnit.Get()),
            U" ");
    return text;
}

bool TrussAnnotation::IsInStyle(const Plots::PlotStyle& style) const {
    return style.trussAnnotations.Get();
}

Matrix4f TrussAnnotation::GetPlotPlacement(PlotView view, const Scene* scene) const {
    const Matrix4f placement = UnitAnnotation::GetPlotPlacement(view, scene);
    const StoredBodyModel* const mesh = truss_.body->model.Get().Get();
    if (!mesh)
        return placement;
    // The centre is turned with the truss but not moved, because it is an offset to the placement
    // from the base class.
    return placement * Matrix4f::CreateTranslation(
                           truss_.GetTransformation(scene).TransformDirection(mesh->GetModel().centrePoint));
}

void TrussAnnotation::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                                    ChangeFlags flags) {
    UnitAnnotation::ReferencedItemPropertyChanged(referencedNode, propertyId, flags);
    const bool isInText = propertyId == Truss::PartId || propertyId == Truss::ShortNameId ||
                          Truss::IsLabelId(propertyId) || propertyId == UnitId || propertyId == LocationId;
    // The base class has already had its turn, so this ends only the label's own announcements.
    if (!IsAttached() || &referencedNode != &truss_ || !isInText)
        return;
    PropertyChanged(PlotAppearanceChanged, flags);
    PropertyChanged(TextChanged, flags);
}

} // namespace Model::Base
