/*
 * Links an item to a report and passes on the report's changes. Loading only notes the report's
 * identity; ResolveReferences makes the link and must be called once the reports have been read. A
 * copy finds its report at once, in the project it belongs to.
 */
#include "Model/Plots/PlotReport.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Plots {

namespace {

void ListFields(const auto& fields) {
    fields(&PlotReport::reportOption, &PlotReport::textSize, &PlotReport::padding);
}

} // namespace

void PlotReport::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                               Base::ChangeFlags flags) {
    PlotItem::ReferencedItemPropertyChanged(referencedNode, propertyId, flags);
    // ContentChanged has an id of this class, so IsSeen lets it bring on ItemChanged as well.
    if (IsAttached())
        PropertyChanged(ContentChanged, flags);
}

bool PlotReport::ResolveReferences(const Reading& context) {
    // Either the record named no report or an earlier call has already made the link.
    if (pendingReport_.IsNil())
        return true;
    const auto found = context.reports.find(pendingReport_);
    if (found == context.reports.end())
        return false;
    report.Set(static_cast<Reports::Report*>(found->second), false);
    pendingReport_ = {};
    return true;
}

void PlotReport::SerializeContent(Writing& context, Core::IO::StreamWriter& writer) const {
    Base::WriteReference(writer, report.Get());
    ListFields(Base::WriteFields(context, writer, *this));
}

void PlotReport::DeserializeContent(Reading& context, Core::IO::StreamReader& reader) {
    pendingReport_ = reader.ReadUuid();
    ListFields(Base::ReadFields(context, reader, *this));
}

void PlotReport::CopyContent(const PlotItem& source) {
    const auto& item = static_cast<const PlotReport&>(source);
    report.Store(FindCounterpart(item.report.Get(), GetProject()->reports));
    ListFields(Base::CopyFields(item, *this));
}

} // namespace Model::Plots
