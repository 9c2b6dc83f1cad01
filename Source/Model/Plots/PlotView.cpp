/*
 * Stores, reads and copies a view on a plot, and reports changes to what it shows. A view owns its
 * camera but merely refers to its layer set, scene and style: records hold their identities, which
 * are looked up in the project on reading, so these items must be there first. Changes to the
 * camera's transformation or to the style arrive by two different callbacks and both leave as
 * ItemChanged. Blocks from before styles existed carry switches instead, for which
 * PlotStyle::Convert finds or makes a style.
 */
#include "Model/Plots/PlotView.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Plots/StoredTextSize.h"

namespace Model::Plots {

using Base::Camera;
using Core::IO::BlockTree;
using Core::Types::Uuid;
using Reading = Base::ProjectDeserializationContext;

namespace {

namespace Since {
constexpr uint32_t Scene = 2024000011;
} // namespace Since

constexpr uint32_t FirstTreeWithStyles = 200000000;

// Shared by writing, reading and copying. Its order is part of the stored record.
void ListGrid(const auto& fields) {
    fields(&PlotView::type, &PlotView::grid, &PlotView::gridWidth, &PlotView::gridHeight,
           &PlotView::showScale);
}

// A switch that the block lacks stays on, as OldFlags starts with all of them true.
PlotStyle::OldFlags ReadOldFlags(Reading& context, const BlockTree& block) {
    PlotStyle::OldFlags flags;
    block.GetBool(context, U"ShowSymbolFocus", flags.focus);
    block.GetBool(context, U"ShowSymbolSlotFrames", flags.slotFrames);
    block.GetBool(context, U"ShowSymbolOptics", flags.optics);
    block.GetBool(context, U"ShowSymbolUnit", flags.unit);
    block.GetBool(context, U"ShowSymbolWattage", flags.wattage);
    block.GetBool(context, U"ShowSymbolChannel", flags.channel);
    block.GetBool(context, U"ShowSymbolPatch", flags.patch);
    block.GetBool(context, U"ShowSymbolCircuit", flags.circuit);
    return flags;
}

} // namespace

// The camera is there from the start, so writing and copying can use it without a check, and
// reading replaces it only when a stored one was found.
PlotView::PlotView(Base::Project* project) : PlotItem(project, Base::TypeValue::PlotView, Kind::View) {
    camera.Store(Camera::CreateDefault(project));
}

void PlotView::Accept(Base::ProjectVisitor& visitor) {
    visitor.VisitPlotView(*this);
}

void PlotView::ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, Base::ChangeFlags flags) {
    PlotItem::ChildItemPropertyChanged(child, propertyId, flags);
    // Other properties of the camera, and other children, do not count as a change of the view.
    if (IsAttached() && &child == camera.Get() && propertyId == Camera::TransformationId)
        PropertyChanged(ItemChanged, flags);
}

void PlotView::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                             Base::ChangeFlags flags) {
    PlotItem::ReferencedItemPropertyChanged(referencedNode, propertyId, flags);
    // The style announces StyleChanged for whatever is drawn, so its single properties need no
    // check here. Renaming a style does not reach this point.
    if (IsAttached() && propertyId == PlotStyle::StyleChanged)
        PropertyChanged(ItemChanged, flags);
}

void PlotView::SerializeContent(Writing& context, StreamWriter& writer) const {
    Base::WriteProperty(writer, title);
    StoredTextSize::Write(context, writer, titleSize);
    ListGrid(Base::WriteFields(context, writer, *this));
    StoredTextSize::Write(context, writer, scaleSize);
    Base::WriteReference(writer, layerSet.Get());
    // Must agree with the check in DeserializeContent. An identity written for an older version
    // would be taken for that of the style, and all that follows would be shifted.
    if (context.version >= Since::Scene)
        Base::WriteReference(writer, scene.Get());
    Base::WriteReference(writer, plotStyle.Get());
    camera->Serialize(context, writer);
}

void PlotView::DeserializeContent(Reading& context, StreamReader& reader) {
    Base::Project& project = *GetProject();
    Base::ReadProperty(reader, title);
    StoredTextSize::Read(context, reader, titleSize);
    ListGrid(Base::ReadFields(context, reader, *this));
    StoredTextSize::Read(context, reader, scaleSize);
    layerSet.Store(project.filterSets.Find(reader.ReadUuid()));
    if (context.version >= Since::Scene)
        scene.Store(project.scenes.Find(reader.ReadUuid()));
    plotStyle.Store(project.plotStyles.Find(reader.ReadUuid()));
    // With no camera from the record, the default one from the constructor stays.
    if (std::unique_ptr<Camera> stored = Camera::DeserializeOfView(context, reader, project))
        camera.Store(std::move(stored));
}

void PlotView::DeserializeContent(Reading& context, const BlockTree& block) {
    Base::Project& project = *GetProject();
    Uuid layerSetIdentity, plotStyleIdentity;
    Base::ReadProperty(context, block, U"Title", title);
    StoredTextSize::Read(context, block, U"TitleSize", 11, titleSize);
    Base::ReadProperty(context, block, U"Type", type);
    Base::ReadProperty(context, block, U"Grid", grid);
    Base::ReadProperty(context, block, U"GridWidth", gridWidth);
    Base::ReadProperty(context, block, U"GridHeight", gridHeight);
    Base::ReadProperty(context, block, U"ShowScale", showScale);
    StoredTextSize::Read(context, block, U"ScaleSize", 8, scaleSize);
    block.GetUuid(context, U"LayerSet", layerSetIdentity);
    layerSet.Store(project.filterSets.Find(layerSetIdentity));
    block.GetUuid(context, U"PlotStyle", plotStyleIdentity);
    // Old trees take the first branch, which may add a style to the project while the view is
    // being read. Views with the same switches end up with the same style.
    plotStyle.Store(context.version < FirstTreeWithStyles
                        ? &PlotStyle::Convert(project, ReadOldFlags(context, block))
                        : project.plotStyles.Find(plotStyleIdentity));
    // Children that are no camera yield null. Of several cameras, the last one stays.
    for (const BlockTree* const child : block.GetChildren()) {
        if (std::unique_ptr<Camera> stored = Camera::DeserializeBlockTree(context, *child, project))
            camera.Store(std::move(stored));
    }
}

// The source may belong to another project, so its layer set, scene and style can't be taken over
// as pointers; FindCounterpart looks for the matching items in the lists of this project.
void PlotView::CopyContent(const PlotItem& source) {
    const auto& view = static_cast<const PlotView&>(source);
    const Base::Project& project = *GetProject();
    const auto fields = Base::CopyFields(view, *this);
    fields(&PlotView::title, &PlotView::titleSize, &PlotView::scaleSize);
    ListGrid(fields);
    layerSet.Store(FindCounterpart(view.layerSet.Get(), project.filterSets));
    scene.Store(FindCounterpart(view.scene.Get(), project.scenes));
    plotStyle.Store(FindCounterpart(view.plotStyle.Get(), project.plotStyles));
    // Copies into the camera that this view already owns instead of replacing it, so pointers to
    // that camera stay valid.
    camera->CopyFrom(*view.camera.Get(), Camera::CopyContent | Camera::CopyState);
}

} // namespace Model::Plots
