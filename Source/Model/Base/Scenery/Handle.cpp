/*
 * Stores a point as its matrix and its scene states, with no kind in front. Deserialize fills a
 * handle that exists already, so the owner creates it first and reads its handles in the order in
 * which it wrote them.
 */
#include "Model/Base/Scenery/Handle.h"

#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/SceneState.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using Core::Types::Composite::Matrix4f;

Handle::Handle(Kind kind, const Object& owner)
    : Object(kind, OnPlots::Fixed, owner.GetProject(), TypeValue::Handle) {}

float Handle::GetMarkerSize(const Plots::PlotStyle* style) {
    return style ? style->trussTextSize.Get() : Plots::PlotStyle::DefaultTextSize;
}

void Handle::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    const bool hasStates = context.version >= SceneState::FirstVersion;
    // A version without scene states gets the result of GetTransformation instead of the stored
    // matrix.
    writer.Write<Matrix4f>(hasStates ? transformation.Get() : GetTransformation());
    sceneStates.Serialize(context, writer);
}

void Handle::Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
    auto place = reader.Read<Matrix4f>();
    // Goes before Store, so the handle does not take the matrix just as it was read.
    RepairTransformation(place);
    transformation.Store(place);
    sceneStates.Deserialize(context, reader);
}

} // namespace Model::Base
