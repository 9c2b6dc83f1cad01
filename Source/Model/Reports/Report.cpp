/*
 * Reads and writes the records of reports, and announces changes of their content. The two field
 * lists serve both directions, so that reading and writing keep to one order; the identity of the
 * layers lies between them. Records from before the tables take another path, on which `OldReport`
 * creates the tables from the old settings.
 */
#include "Model/Reports/Report.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/StoredLists.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Reports/OldReport.h"

#include <utility>

namespace Model::Reports {

using Core::IO::BlockTree;
using Core::IO::StreamReader;
using Core::IO::StreamWriter;
using Reading = Base::ProjectDeserializationContext;
using Writing = Base::ProjectSerializationContext;

namespace {

namespace Since {
// From here on an old record holds just its identity; from `Tables` on, it holds all that the base
// class stores.
constexpr uint32_t Identity = 2019001000;
constexpr uint32_t Tables = 2020000003; // And custom properties.
constexpr uint32_t Option = 2020000005;
constexpr uint32_t Sizes = 2023000001;
constexpr uint32_t Index = 2023000004;
} // namespace Since

// The order of these calls is the layout of the record. A new field needs its own version, or
// older records would be read out of step.
void ListTexts(const auto& fields) {
    fields(&Report::name);
    fields.Since(Since::Sizes, &Report::paperSize, &Report::topLeftMarginSize,
                 &Report::bottomRightMarginSize);
    fields(&Report::generalText);
}

void ListNumbers(const auto& fields) {
    fields.Since(Since::Option, &Report::option);
    fields.Since(Since::Index, &Report::index);
}

} // namespace

void Report::PropertyChanged(uint32_t propertyId, Base::ChangeFlags flags) {
    ProjectItem::PropertyChanged(propertyId, flags);
    // The call below enters this method again, but `ContentChanged` is outside the content range,
    // so it ends there. The index is outside too: changing it announces nothing more.
    if (IsAttached() && IsContentId(propertyId))
        PropertyChanged(ContentChanged, flags);
}

void Report::ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, Base::ChangeFlags flags) {
    ProjectItem::ChildItemPropertyChanged(child, propertyId, flags);
    const bool isOfTable = ReportTable::IsContentId(propertyId);
    // Changes within columns and sorting columns reach the report here as well, but just titles
    // and flags count.
    if (IsAttached() &&
        (isOfTable || propertyId == ReportColumn::TitleId || propertyId == ReportSortingColumn::FlagsId))
        PropertyChanged(ContentChanged, flags);
}

bool Report::CanSerialize(const Writing& context) const {
    return context.version >= Since::Tables;
}

void Report::Serialize(Writing& context, StreamWriter& writer) const {
    const auto fields = Base::WriteFields(context, writer, *this);
    // Written without asking for the version, as `CanSerialize` rules out those before the tables.
    SerializeItem(writer);
    ListTexts(fields);
    Base::WriteReference(writer, layers.Get());
    ListNumbers(fields);
    Base::WriteItems(context, writer, tables);
}

void Report::DeserializeBase(Reading& context, StreamReader& reader) {
    const auto fields = Base::ReadFields(context, reader, *this);
    // The oldest records have no identity at all, and the report keeps the one it was created
    // with.
    if (context.version >= Since::Tables)
        DeserializeItem(context, reader);
    else if (context.version >= Since::Identity)
        TakeIdentity(reader.ReadUuid());
    ListTexts(fields);
    // The reference is looked up at once, so the project's filter sets have to be read before its
    // reports.
    layers.Store(GetProject()->filterSets.Find(reader.ReadUuid()));
    ListNumbers(fields);
}

std::unique_ptr<Report> Report::Deserialize(Reading& context, StreamReader& reader, Base::Project* project) {
    auto report = std::make_unique<Report>(project);
    if (context.version >= Since::Tables) {
        report->DeserializeBase(context, reader);
        Base::ReadItems(context, reader, *project, report->tables);
    } else {
        // Old records have the kind in front of the common part and its settings behind it, so it
        // is kept until the common part is read.
        const auto kind = reader.Read<OldReport::Kind>();
        report->DeserializeBase(context, reader);
        OldReport::ReadTables(context, reader, kind, *report);
    }
    report = Base::CompleteRecord(context, reader, std::move(report));
    // Completing the record can return null. The context gets a plain pointer, while the caller
    // owns the report.
    if (report)
        context.reports.emplace(report->GetIdentity(), report.get());
    return report;
}

std::unique_ptr<Report> Report::DeserializeBlockTree(Reading& context, const BlockTree& block,
                                                     Base::Project* project) {
    auto report = std::make_unique<Report>(project);
    // Comes first because it also tells whether the block is a report at all.
    if (!OldReport::ReadTables(context, block, *report))
        return nullptr;
    Base::ReadProperty(context, block, U"Name", report->name);
    Base::ReadProperty(context, block, U"GeneralText", report->generalText);
    Core::Types::Uuid identity;
    block.GetUuid(context, U"Layers", identity);
    report->layers.Store(project->filterSets.Find(identity));
    // The reads above report errors through the context only, so one check at the end covers them
    // and discards a half-read report.
    return context.IsFailed() ? nullptr : std::move(report);
}

} // namespace Model::Reports
