/*
 * Stores and loads a page with its items, and announces changes of the page. Links between plots
 * take two steps: Deserialize keeps the identity of the linked plot and registers its own plot in
 * the context, and ResolveReferences looks the link up once all plots are read. Serialize and
 * Deserialize must handle the same fields in the same order under the same version tests, or the
 * reader loses its place.
 */
#include "Model/Plots/Plot.h"

#include "Core/Windows/Printer/PageSettings.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/StoredLists.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>
#include <utility>

namespace Model::Plots {

using Core::IO::BlockTree;
using Core::IO::StreamReader;
using Core::IO::StreamWriter;
using Core::Types::Uuid;
using Reading = Base::ProjectDeserializationContext;
using Writing = Base::ProjectSerializationContext;

namespace {

namespace Since {
constexpr uint32_t Identity = 240000007;
constexpr uint32_t LinkedPlot = 2023000004; // And the index.
} // namespace Since

// Writing and reading share this list, which keeps the order of the sizes the same in both. No
// version is tested here, so another field would change records of every version.
void ListSizes(const auto& fields) {
    fields(&Plot::paperSize, &Plot::topLeftMarginSize, &Plot::bottomRightMarginSize);
}

} // namespace

uint32_t Plot::GetNextZOrder() const {
    // An empty plot gives 1; items at 3 and 7 give 8.
    uint32_t highest = 0;
    for (const PlotItem* const item : items)
        highest = std::max(highest, item->zOrder.Get());
    return highest + 1;
}

void Plot::Accept(Base::ProjectVisitor& visitor) {
    visitor.VisitPlot(*this);
    items.ForEach([&visitor](PlotItem& item) { item.Accept(visitor); });
}

void Plot::PropertyChanged(uint32_t propertyId, Base::ChangeFlags flags) {
    ProjectItem::PropertyChanged(propertyId, flags);
    // The nested call goes no deeper, because PlotChanged lies outside the page range of 0x160002
    // to 0x160005. Name, index and items are outside it too and don't announce PlotChanged.
    if (propertyId == AttachmentChanged || (IsAttached() && IsPageId(propertyId)))
        PropertyChanged(PlotChanged, flags);
}

// Records

void Plot::Serialize(Writing& context, StreamWriter& writer) const {
    if (context.version >= Since::Identity)
        writer.WriteUuid(GetIdentity());
    Base::WriteProperty(writer, name);
    writer.Write<uint64_t>(0); // Two empty blocks of page settings.
    ListSizes(Base::WriteFields(context, writer, *this));
    if (context.version >= Since::LinkedPlot) {
        Base::WriteReference(writer, linkedPlot.Get());
        Base::WriteProperty(writer, index);
    }
    Base::WriteItems(context, writer, items);
}

std::unique_ptr<Plot> Plot::Deserialize(Reading& context, StreamReader& reader, Base::Project* project) {
    auto plot = std::make_unique<Plot>(project);
    if (context.version >= Since::Identity)
        plot->TakeIdentity(reader.ReadUuid());
    Base::ReadProperty(reader, plot->name);
    // Parsed and thrown away, to bring the reader to the sizes.
    Core::Windows::Printer::PageSettings().Read(context, reader);
    ListSizes(Base::ReadFields(context, reader, *plot));
    if (context.version >= Since::LinkedPlot) {
        plot->pendingLinkedPlot_ = reader.ReadUuid();
        Base::ReadProperty(reader, plot->index);
    }
    Base::ReadItems(context, reader, *plot, plot->items);
    plot = Base::CompleteRecord(context, reader, std::move(plot));
    // Only a completed plot can be the target of a link. The context gets a bare pointer, so the
    // plot must live until the references are resolved.
    if (plot)
        context.plots.emplace(plot->GetIdentity(), plot.get());
    return plot;
}

std::unique_ptr<Plot> Plot::DeserializeBlockTree(Reading& context, const BlockTree& block,
                                                 Base::Project* project) {
    if (block.GetName() != U"Plot")
        return nullptr;
    auto plot = std::make_unique<Plot>(project);
    Base::ReadProperty(context, block, U"Name", plot->name);
    Base::ReadProperty(context, block, U"PaperSize", plot->paperSize);
    Base::ReadProperty(context, block, U"TopLeftMarginSize", plot->topLeftMarginSize);
    Base::ReadProperty(context, block, U"TottomRightMarginSize", plot->bottomRightMarginSize); // As stored.
    for (const BlockTree* const child : block.GetChildren()) {
        // Appended one by one, so GetNextZOrder counts the earlier children while a later one is
        // read.
        if (std::unique_ptr<PlotItem> item = PlotItem::DeserializeBlockTree(context, *child, *plot))
            plot->items.AppendWithoutUndo(std::move(item));
    }
    return context.IsFailed() ? nullptr : std::move(plot);
}

bool Plot::ResolveReferences(const Reading& context) {
    bool areResolved = true;
    // Taken out at once, so a second call doesn't look it up again.
    const Uuid identity = std::exchange(pendingLinkedPlot_, {});
    if (!identity.IsNil()) {
        const auto found = context.plots.find(identity);
        areResolved = found != context.plots.end();
        if (areResolved)
            linkedPlot.Set(static_cast<Plot*>(found->second), false);
    }
    // There is no early return, so the remaining items are still resolved after one has failed.
    for (PlotItem* const item : items)
        areResolved &= item->ResolveReferences(context);
    return areResolved;
}

} // namespace Model::Plots
