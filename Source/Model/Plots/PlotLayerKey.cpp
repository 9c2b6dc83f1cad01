/*
 * Puts the shared title and text pieces of a legend around the layer set and the colour flag, and
 * hands the item to its own visitor method. Reading has to follow the order of writing, as the
 * record has nothing to tell its fields apart.
 */
#include "Model/Plots/PlotLayerKey.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Plots {

void PlotLayerKey::Accept(Base::ProjectVisitor& visitor) {
    visitor.VisitPlotLayerKey(*this);
}

void PlotLayerKey::SerializeContent(Writing& context, StreamWriter& writer) const {
    SerializeTitle(context, writer);
    Base::WriteReference(writer, layerSet.Get());
    Base::WriteProperty(writer, showSolidColor);
    SerializeText(context, writer);
}

void PlotLayerKey::DeserializeContent(Reading& context, StreamReader& reader) {
    DeserializeTitle(context, reader);
    // Needs the filter sets in the project already, as the identity isn't kept for a later lookup.
    layerSet.Store(GetProject()->filterSets.Find(reader.ReadUuid()));
    Base::ReadProperty(reader, showSolidColor);
    DeserializeText(context, reader);
}

void PlotLayerKey::DeserializeContent(Reading& context, const BlockTree& block) {
    PlotKey::DeserializeContent(context, block);
    Base::ReadProperty(context, block, U"ShowSolidColor", showSolidColor);
}

void PlotLayerKey::CopyContent(const PlotItem& source) {
    PlotKey::CopyContent(source);
    showSolidColor.Store(static_cast<const PlotLayerKey&>(source).showSolidColor.Get());
}

} // namespace Model::Plots
