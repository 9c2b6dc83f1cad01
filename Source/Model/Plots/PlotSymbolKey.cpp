/*
 * Groups fixtures by symbol and layer colours and keeps one row for each group. When the layer set
 * changes, Refresh sends a SymbolCounter through the project, sorts the groups it found, builds a
 * row from each and then swaps the whole list. Option and custom text move over from a former row
 * that says the same. The rest stores, reads and copies the rows; display options are renumbered
 * on the way, because their numbering depends on the version.
 */
#include "Model/Plots/PlotSymbolKey.h"

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/StoredLists.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>
#include <functional>
#include <set>
#include <utility>

namespace Model::Plots {

using Base::Fixture;
using Base::PlotSymbol;
using Core::IO::BlockTree;
using Core::IO::StreamReader;
using Core::IO::StreamWriter;
using Core::Types::Color;
using Core::Types::String;
using SymbolConfiguration = PlotSymbolKey::SymbolConfiguration;
using Reading = Base::ProjectDeserializationContext;
using Writing = Base::ProjectSerializationContext;

namespace {

namespace Since {
constexpr uint32_t Count = 230000017;          // And one more display option, which became the first.
constexpr uint32_t DisplayOptions = 240000013; // All that there are. Until then, only those from 3 on.
} // namespace Since

// Clone, Serialize and Deserialize share this list and the next, so a field added here is copied,
// written and read at the same place.
void ListColors(const auto& fields) {
    fields(&SymbolConfiguration::outlineColor, &SymbolConfiguration::solidColor);
}

void ListTexts(const auto& fields) {
    fields.Since(Since::Count, &SymbolConfiguration::count);
    fields(&SymbolConfiguration::namesText, &SymbolConfiguration::customText);
}

// Before Count the numbers were one lower: 3 is written as 2, while 0 and 1 both become 0. From
// Count up to DisplayOptions, lower options are raised, so that 1 is written as 3.
int32_t GetStoredOption(int32_t option, uint32_t version) {
    if (version < Since::Count)
        return std::max(option, 1) - 1;
    return version < Since::DisplayOptions ? std::max(option, 3) : option;
}

// The way back from GetStoredOption: before Count, a stored 2 is option 3. What was merged in
// writing stays merged, so an option 0 written for such a version returns as 1.
int32_t GetOption(uint32_t storedOption, uint32_t version) {
    return static_cast<int32_t>(version < Since::Count ? storedOption + 1 : storedOption);
}

/// Fixtures with one symbol on layers of one look.
struct SymbolUse {
    // Borrowed from the first fixture of the group. Refresh clones it, so the pointer need not
    // outlive the count.
    const PlotSymbol* symbol = nullptr;
    Color outline;
    Color solid;
    uint32_t count = 0;
    std::set<String> names;

    // The set has already sorted the names and dropped duplicates: fixtures named Wash, Spot and
    // Spot give "Spot, Wash". An empty name that comes first leaves the text empty, so no comma
    // follows it.
    String JoinNames() const {
        String text = U"";
        for (const String& name : names)
            text.Append(text.IsNullOrEmpty() ? name : U", " + name);
        return text;
    }
};

/// Of everything in the layer set, or in the project without one.
class SymbolCounter : public Base::ProjectVisitor {
public:
    explicit SymbolCounter(const Base::FilterSet* layerSet) : layerSet_(layerSet) { scope = Scope::Nothing; }

    void VisitFixture(Fixture& fixture) override {
        const PlotSymbol* const symbol = fixture.plotSymbol.Get();
        if (!symbol || (layerSet_ && !fixture.IsInFilterSet(*layerSet_)))
            return;
        const Base::Layer* const layer = fixture.layer.Get();
        // Without a layer, a fixture gets the same colours that a new row has by default. It
        // therefore joins the group of any layer with just these colours.
        SymbolUse& use = FindUse(*symbol, layer ? layer->paperColor.Get() : Color(0xFF000000),
                                 layer ? layer->paperSolidColor.Get() : Color(0xFFFFFFFF));
        ++use.count;
        use.names.insert(fixture.name.Get());
    }

    std::vector<SymbolUse> uses;

private:
    // Symbols are compared by library identity and not by address, so separate symbol objects can
    // share a group. The reference points into the vector and holds until the next group is added;
    // VisitFixture is done with it by then.
    SymbolUse& FindUse(const PlotSymbol& symbol, Color outline, Color solid) {
        const auto found = std::ranges::find_if(uses, [&](const SymbolUse& use) {
            return use.symbol->libraryIdentity == symbol.libraryIdentity && use.outline == outline &&
                   use.solid == solid;
        });
        return found == uses.end() ? uses.emplace_back(SymbolUse{&symbol, outline, solid, 0, {}}) : *found;
    }

    const Base::FilterSet* const layerSet_;
};

} // namespace

void PlotSymbolKey::Accept(Base::ProjectVisitor& visitor) {
    visitor.VisitPlotSymbolKey(*this);
    // Relies on each row having a symbol, as the pointer is followed without a check.
    configurations.ForEach(
        [&visitor](SymbolConfiguration& row) { visitor.VisitPlotSymbol(*row.symbol.Get()); });
}

// The rows are rebuilt before the base class hears of the change, so whatever it sets off already
// finds the new rows.
void PlotSymbolKey::PropertyChanged(uint32_t propertyId, Base::ChangeFlags flags) {
    // Undo and redo bring the rows back by steps of their own.
    if (IsAttached() && propertyId == layerSet.GetId() && flags.recorded)
        Refresh();
    PlotKey::PropertyChanged(propertyId, flags);
}

void PlotSymbolKey::ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId,
                                             Base::ChangeFlags flags) {
    PlotKey::ChildItemPropertyChanged(child, propertyId, flags);
    // IsRowId leaves out the symbol and the count, so changes to these two are not passed on as a
    // change of the key.
    if (IsAttached() && SymbolConfiguration::IsRowId(propertyId))
        PropertyChanged(ItemChanged, flags);
}

void PlotSymbolKey::Refresh() {
    Base::Project& project = *GetProject();
    SymbolCounter counter(layerSet.Get());
    project.Accept(counter);
    // Largest group first. The sort is stable, so groups of equal size stay in the order in which
    // the visitor met them.
    std::ranges::stable_sort(counter.uses, std::greater(), &SymbolUse::count);

    std::vector<std::unique_ptr<SymbolConfiguration>> rows;
    for (const SymbolUse& use : counter.uses) {
        auto row = std::make_unique<SymbolConfiguration>(&project, use.symbol->Clone(&project));
        row->outlineColor.Store(use.outline);
        row->solidColor.Store(use.solid);
        row->count.Store(use.count);
        row->namesText.Store(use.JoinNames());
        // The new row must have its colours and names by now, since IsAbout compares them. If
        // another layer set turns "Spot, Wash" into "Spot", no former row matches, and option and
        // custom text start from their defaults.
        const SymbolConfiguration* const former = configurations.FindIf(
            [&row](const SymbolConfiguration& configuration) { return configuration.IsAbout(*row); });
        if (former)
            Base::CopyFields(*former, *row)(&SymbolConfiguration::displayOption,
                                            &SymbolConfiguration::customText);
        rows.push_back(std::move(row));
    }
    // Former rows may go only now, after the loop above has looked up what to keep from them.
    // Removal and appending here are the recorded kind, unlike AppendWithoutUndo in reading and
    // copying.
    while (!configurations.IsEmpty())
        configurations.RemoveAt(configurations.GetCount() - 1);
    for (auto& row : rows)
        configurations.Append(std::move(row));
}

// Records

void PlotSymbolKey::SerializeContent(Writing& context, StreamWriter& writer) const {
    Base::WriteReference(writer, layerSet.Get());
    Base::WriteItems(context, writer, configurations);
    SerializeTitle(context, writer);
    SerializeText(context, writer);
}

void PlotSymbolKey::DeserializeContent(Reading& context, StreamReader& reader) {
    // The record holds just the identity, so the layer sets must already be in the project when a
    // key is read.
    layerSet.Store(GetProject()->filterSets.Find(reader.ReadUuid()));
    Base::ReadItems(context, reader, *GetProject(), configurations);
    DeserializeTitle(context, reader);
    DeserializeText(context, reader);
}

void PlotSymbolKey::DeserializeContent(Reading& context, const BlockTree& block) {
    PlotKey::DeserializeContent(context, block);
    // Children of other kinds yield null and are passed over.
    for (const BlockTree* const child : block.GetChildren()) {
        if (auto row = SymbolConfiguration::DeserializeBlockTree(context, *child, GetProject()))
            configurations.AppendWithoutUndo(std::move(row));
    }
}

// Adds to the rows that are there, so the key that receives the copy should have none yet. Cloning
// for GetProject() ties the rows to this key's project, which may differ from that of the source.
void PlotSymbolKey::CopyContent(const PlotItem& source) {
    PlotKey::CopyContent(source);
    for (const SymbolConfiguration* const row : static_cast<const PlotSymbolKey&>(source).configurations)
        configurations.AppendWithoutUndo(row->Clone(GetProject()));
}

// Rows

SymbolConfiguration::SymbolConfiguration(Base::Project* project, std::unique_ptr<PlotSymbol> ownSymbol)
    : ProjectItem(project, Base::TypeValue::PlotSymbolKeyRow) {
    // The row owns its symbol. Clone, IsAbout and Serialize follow the pointer without a check, so
    // null must not be passed in.
    symbol.Store(std::move(ownSymbol));
}

std::unique_ptr<SymbolConfiguration> SymbolConfiguration::Clone(Base::Project* target) const {
    auto clone = std::make_unique<SymbolConfiguration>(target, symbol->Clone(target));
    const auto fields = Base::CopyFields(*this, *clone);
    ListColors(fields);
    fields(&SymbolConfiguration::displayOption);
    ListTexts(fields);
    return clone;
}

bool SymbolConfiguration::IsAbout(const SymbolConfiguration& other) const {
    return symbol->libraryIdentity == other.symbol->libraryIdentity &&
           namesText.Get() == other.namesText.Get() && outlineColor.Get() == other.outlineColor.Get() &&
           solidColor.Get() == other.solidColor.Get();
}

void SymbolConfiguration::Serialize(Writing& context, StreamWriter& writer) const {
    const auto fields = Base::WriteFields(context, writer, *this);
    // The symbol comes first because Deserialize needs it to construct the row, before there is
    // anything to read the other fields into.
    symbol->Serialize(context, writer);
    ListColors(fields);
    writer.Write<int32_t>(GetStoredOption(displayOption.Get(), context.version));
    ListTexts(fields);
}

std::unique_ptr<SymbolConfiguration> SymbolConfiguration::Deserialize(Reading& context, StreamReader& reader,
                                                                      Base::Project* project) {
    auto row =
        std::make_unique<SymbolConfiguration>(project, PlotSymbol::Deserialize(context, reader, project));
    const auto fields = Base::ReadFields(context, reader, *row);
    ListColors(fields);
    row->displayOption.Store(GetOption(reader.Read<uint32_t>(), context.version));
    ListTexts(fields);
    return Base::CompleteRecord(context, reader, std::move(row));
}

std::unique_ptr<SymbolConfiguration>
SymbolConfiguration::DeserializeBlockTree(Reading& context, const BlockTree& block, Base::Project* project) {
    if (block.GetName() != U"PlotSymbolConfiguration")
        return nullptr;
    // If several children are symbols, the last one is kept.
    std::unique_ptr<PlotSymbol> ownSymbol;
    for (const BlockTree* const child : block.GetChildren()) {
        if (auto found = PlotSymbol::DeserializeBlockTree(context, *child, project))
            ownSymbol = std::move(found);
    }
    if (!ownSymbol)
        return nullptr;
    auto row = std::make_unique<SymbolConfiguration>(project, std::move(ownSymbol));
    Base::ReadProperty(context, block, U"OutlineColor", row->outlineColor);
    Base::ReadProperty(context, block, U"SolidColor", row->solidColor);
    uint32_t option = 0;
    // Converted only if the block has the value. Otherwise the initial 0 would become option 1 in
    // versions before Count, instead of leaving the default.
    if (block.GetValue(context, U"DisplayOption", option))
        row->displayOption.Store(GetOption(option, context.version));
    Base::ReadProperty(context, block, U"NamesText", row->namesText);
    Base::ReadProperty(context, block, U"CustomText", row->customText);
    return context.IsFailed() ? nullptr : std::move(row);
}

} // namespace Model::Plots
