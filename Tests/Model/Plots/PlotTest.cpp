/*
 * Tests plot pages and their items: the byte records, reading of older streams and block trees,
 * the counting in symbol keys, and how items announce changes, copy, take hits and move. The cases
 * share one plot owned by the project; Add puts items on it and Get fetches an item as the type
 * the case expects. Format cases go through Write and Read, or fill a BlockTreeWriter for
 * ReadBlock. Sizes, defaults and converted values are spelled out as literals, so a changed format
 * or conversion fails here.
 */
#include "Model/Plots/Plot.h"

#include "Core/Phrases.h"
#include "ExpectNear.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/TestFixture.h"
#include "Model/Plots/PlotFrame.h"
#include "Model/Plots/PlotImage.h"
#include "Model/Plots/PlotLayerKey.h"
#include "Model/Plots/PlotReferenceGrid.h"
#include "Model/Plots/PlotReport.h"
#include "Model/Plots/PlotSymbolKey.h"
#include "Model/Plots/PlotText.h"
#include "Model/Plots/PlotView.h"

#include <chrono>
#include <cstring>
#include <functional>

namespace Model::Plots {
namespace {

using namespace Base;
using Core::Types::Color;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Area = PlotItem::Area;

/// Counts what its items announce.
class ObservedPlot : public Plot {
public:
    using Plot::Plot;

    // Plot handles the change first; then the comparison itself is added, 1 for ItemChanged and 0
    // for another property.
    void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) override {
        Plot::ChildItemPropertyChanged(child, propertyId, flags);
        changes += propertyId == PlotItem::ItemChanged;
    }

    int changes = 0;
};

class PlotTest : public RecordTest {
protected:
    // The z order is stored before the item joins the list. Ownership passes to the plot, so the
    // returned reference is good only while the plot keeps the item.
    template <typename T>
    T& Add() {
        auto item = std::make_unique<T>(project.get());
        item->zOrder.Store(plot.GetNextZOrder());
        return static_cast<T&>(*plot.items.Append(std::move(item)));
    }
    template <typename T>
    T& Get(const Plot& page, uint32_t index) {
        // A cast to a reference throws std::bad_cast for an item of another type, so each use also
        // checks the kind at that index.
        return dynamic_cast<T&>(*page.items.At(index));
    }

    // The base class has set up the project before this initializer runs. The project owns the
    // plot; the cast restores the type just appended.
    ObservedPlot& plot =
        static_cast<ObservedPlot&>(*project->plots.Append(std::make_unique<ObservedPlot>(project.get())));
};

TEST_F(PlotTest, RecordsAreThese) {
    PlotFrame frame(project.get());
    frame.position.Store({0.01f, 0.01f});
    frame.size.Store({0.1f, 0.05f});
    // All 44 bytes of a frame, the same 44 that NoCountIsBelieved counts back from the end of a
    // page.
    const Bytes expected = {6,    0,    0,    0,    0x0A, 0xD7, 0x23, 0x3C, 0x0A, 0xD7, 0x23,
                            0x3C, 0xCD, 0xCC, 0xCC, 0x3D, 0xCD, 0xCC, 0x4C, 0x3D, 1,    0,
                            0,    0,    0,    0,    0x80, 0x3F, 0,    0,    0,    0,    0,
                            0,    0,    0,    0xFF, 0xFF, 0xFF, 0,    0,    0,    0,    0};
    EXPECT_EQ(Write(frame), expected);
    EXPECT_EQ(Write(plot).size(), 76u);
    EXPECT_EQ(Write(PlotView(project.get())).size(), 533u);
    EXPECT_EQ(Write(PlotImage(project.get())).size(), 50u);
    EXPECT_EQ(Write(PlotText(project.get())).size(), 68u);
    EXPECT_EQ(Write(PlotLayerKey(project.get())).size(), 81u);
    EXPECT_EQ(Write(PlotSymbolKey(project.get())).size(), 84u);
    EXPECT_EQ(Write(PlotReport(project.get())).size(), 69u);
    EXPECT_EQ(Write(PlotReferenceGrid(project.get())).size(), 52u);
}

TEST_F(PlotTest, NoCountIsBelieved) {
    Add<PlotFrame>();
    // An empty page takes 76 bytes and the frame 44, so this record has 120, with the item count
    // at 72 and the frame's kind at 76.
    const Bytes record = Write(plot);
    const auto start = std::chrono::steady_clock::now();
    const size_t places[] = {
        20,                     // The page settings
        24,                     // and their second half,
        record.size() - 44 - 4, // the items,
        record.size() - 44,     // and the kind of one.
    };
    for (const size_t place : places) {
        Bytes damaged = record;
        // As an unsigned number the four bytes are 4294967295, far more entries than the record
        // can hold.
        std::memset(&damaged[place], 0xFF, 4);
        EXPECT_FALSE(Read<Plot>(damaged)) << place;
    }
    // One limit for all four reads: a reader that loops over the claimed count before it gives up
    // may return the right answer too late.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
}

TEST_F(PlotTest, OldVersionsAreCompleted) {
    auto& text = Add<PlotText>();
    text.text.Store(U"#Notes\nNo smoking");
    text.border.Store(0.4f);
    text.foregroundColor.Store(0x00102030);
    Add<PlotImage>().border.Store(3);
    Add<PlotFrame>();
    Add<PlotReferenceGrid>();

    const auto old = Read<Plot>(Write(plot, 2021000000), 2021000000);
    ASSERT_TRUE(old);
    // Four items were added, but only the text and the image exist in this version; the frame and
    // the reference grid are left out.
    ASSERT_EQ(old->items.GetCount(), 2);
    const auto& oldText = Get<PlotText>(*old, 0);
    EXPECT_EQ(oldText.text.Get(), U"#Notes\nNo smoking");
    EXPECT_EQ(oldText.titleSize.Get(), 14);
    EXPECT_EQ(oldText.lineSpacing.Get(), 1);
    EXPECT_EQ(oldText.border.Get(), 1);
    // No border colour was set above; the reader takes the foreground colour for it.
    EXPECT_EQ(oldText.borderColor.Get(), Color(0x00102030));
    EXPECT_EQ(Get<PlotImage>(*old, 1).padding.Get(), 0.5f);
    EXPECT_EQ(Read<Plot>(Write(plot, 2021000004), 2021000004)->items.GetCount(), 3);
}

TEST_F(PlotTest, OldTitleBlocksBecomeTexts) {
    // A key without a phrase comes back as itself, hence the title HeaderDocumentName at the end.
    // Phrases enter the texts during reading, so the source can be reset before the comparisons.
    Core::SetPhraseSource([](const String&, const String& key) {
        return key == U"ProjectName" ? String(U"Project name") : key;
    });
    constexpr Vector2f Position{0.1f, 0.2f};
    constexpr Vector2f Size{0.2f, 0.04f};
    BlockTreeWriter page("Plot");
    page.Add<Vector2f>("TottomRightMarginSize", {0.02f, 0.03f});
    page.Add("Unknown");
    BlockTreeWriter& block = page.Add("PlotHeader");
    block.Add<Vector2f>("Position", Position);
    block.Add<Vector2f>("Size", Size);
    block.AddText("LargeDescription", U"large");
    block.AddText("Description", U"Spring tour");
    block.AddText("DocumentName", U"Plan");
    const auto keyed = ReadBlock<Plot>(page);
    ASSERT_TRUE(keyed);
    EXPECT_EQ(keyed->bottomRightMarginSize.Get(), (Vector2f{0.02f, 0.03f}));

    // The same in a stream: it has kind 1.
    const Bytes empty = Write(plot, 240000016);
    Core::Types::Collections::ValBuffer<uint8_t> bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    // The last four bytes of an empty page are its item count, 0; they are left off so that the
    // next write can put 1 there.
    writer.Write(empty.data(), static_cast<uint32_t>(empty.size() - 4));
    writer.Write<uint32_t>(1);
    writer.Write<uint32_t>(1);
    writer.Write<Vector2f>(Position);
    writer.Write<Vector2f>(Size);
    writer.Write<uint32_t>(1);
    writer.Write<uint8_t>(1);
    writer.Write<uint32_t>(0);
    writer.Write<uint32_t>(0xFFFFFF);
    writer.WriteString(U"Plan");
    writer.WriteString(U"Spring tour");
    const auto streamed = Read<Plot>({bytes.begin(), bytes.end()}, 240000016);
    Core::SetPhraseSource(nullptr);
    ASSERT_TRUE(streamed);

    for (const Plot* const page : {keyed.get(), streamed.get()}) {
        ASSERT_EQ(page->items.GetCount(), 9);
        const auto& name = Get<PlotText>(*page, 0);
        EXPECT_EQ(name.text.Get(), U"#Project name\r\n$(ProjectName)");
        EXPECT_EQ(name.position.Get(), Position);
        // Text and title stand three to one: 18.82 / 3 is about 6.27.
        EXPECT_NEAR(name.textSize.Get(), 18.82f, 0.01f);
        EXPECT_NEAR(name.titleSize.Get(), 6.27f, 0.01f);
        EXPECT_EQ(name.backgroundColor.Get(), Color(0xFFFFFF));
        const auto& description = Get<PlotText>(*page, 6);
        EXPECT_EQ(description.text.Get(), U"Spring tour");
        // The block spans x 0.1 to 0.3. The description starts 0.004 right of the middle at 0.2
        // and is 0.096 wide, so it ends at the right edge; its height 0.03 is three quarters of
        // 0.04.
        EXPECT_NEAR(description.position.Get().x, 0.204f, 1e-6f);
        EXPECT_NEAR(description.size.Get().x, 0.096f, 1e-6f);
        EXPECT_NEAR(description.size.Get().y, 0.03f, 1e-6f);
        EXPECT_EQ(Get<PlotText>(*page, 8).text.Get(), U"#HeaderDocumentName\r\nPlan");
    }
}

TEST_F(PlotTest, OldItemsAreRead) {
    // The set must be in the project before the page is read, because the layer key stores just
    // the 16 bytes of its identity.
    auto& set = *project->filterSets.Append(std::make_unique<FilterSet>(project.get()));
    BlockTreeWriter page("Plot");
    BlockTreeWriter& text = page.Add("PlotText");
    text.AddText("Title", U"Notes");
    text.Add<float>("TitleSize", 10);
    text.AddText("Text", U"A");
    text.Add<uint32_t>("Border", 0);
    // The old switch belongs to the view, the new one to a plot style. The reader gives the view a
    // style with the patch off and the focus still on.
    page.Add("PlotView").Add<uint32_t>("ShowSymbolPatch", 0);
    page.Add("PlotLayerKey").Add("LayerSet", set.GetIdentity().bytes.data(), 16);
    BlockTreeWriter& key = page.Add("PlotSymbolKey");
    key.Add("PlotSymbolConfiguration").Add<uint32_t>("SymbolType", 7); // Of a library.
    BlockTreeWriter& row = key.Add("PlotSymbolConfiguration");
    row.Add("PlotSymbol").AddText("Name", U"Fresnel");
    row.Add<uint32_t>("DisplayOption", 2);
    const auto read = ReadBlock<Plot>(page);
    ASSERT_TRUE(read);
    ASSERT_EQ(read->items.GetCount(), 4);

    EXPECT_EQ(Get<PlotText>(*read, 0).text.Get(), U"#Notes\nA");
    EXPECT_EQ(Get<PlotText>(*read, 0).titleSize.Get(), 13);
    EXPECT_EQ(Get<PlotText>(*read, 0).padding.Get(), 5.5f);
    EXPECT_EQ(Get<PlotText>(*read, 0).border.Get(), 0);
    ASSERT_TRUE(Get<PlotView>(*read, 1).plotStyle.Get());
    EXPECT_FALSE(Get<PlotView>(*read, 1).plotStyle.Get()->lightingFixturePatch.Get());
    EXPECT_TRUE(Get<PlotView>(*read, 1).plotStyle.Get()->lightingFixtureFocus.Get());
    EXPECT_EQ(Get<PlotView>(*read, 1).zOrder.Get(), 2);
    EXPECT_EQ(Get<PlotLayerKey>(*read, 2).layerSet.Get(), &set);
    EXPECT_EQ(Get<PlotLayerKey>(*read, 2).padding.Get(), 4);
    const auto& rows = Get<PlotSymbolKey>(*read, 3).configurations;
    // Two configurations were written; the one with symbol type 7 is dropped, so the other lands
    // at index 0.
    ASSERT_EQ(rows.GetCount(), 1);
    EXPECT_EQ(rows.At(0)->symbol->name.Get(), U"Fresnel");
    EXPECT_EQ(rows.At(0)->displayOption.Get(), 3);
}

TEST_F(PlotTest, SymbolsAreCounted) {
    Layer& layer = *project->layers.Append(std::make_unique<Layer>(project.get()));
    layer.paperColor.Set(0x00FF0000, false);
    FilterSet& set = *project->filterSets.Append(std::make_unique<FilterSet>(project.get()));
    set.AddLayer(layer, false);
    const PlotSymbol symbol(project.get());
    // Each fixture gets its own clone of the symbol, so the key can share a row between them only
    // by comparing content, not addresses.
    const auto addFixture = [&](const String& name, Layer* itsLayer) {
        auto fixture = std::make_unique<TestFixture>(project.get());
        fixture->name.Store(name);
        fixture->layer.Set(itsLayer, false);
        fixture->plotSymbol.Store(symbol.Clone(project.get()));
        project->objects.Append(std::move(fixture));
    };
    for (const String& name : {String(U"A"), String(U"B"), String(U"A")})
        addFixture(name, &layer);
    // C has the same symbol on a layer outside the set. It shows up only once the key has no set,
    // and then in its own row.
    addFixture(U"C", project->layers.Append(std::make_unique<Layer>(project.get())));
    auto& key = Add<PlotSymbolKey>();
    const auto getRows = [&key] {
        std::vector<std::pair<String, uint32_t>> rows;
        for (const auto* const row : key.configurations)
            rows.emplace_back(row->namesText.Get(), row->count.Get());
        return rows;
    };
    const std::vector<std::pair<String, uint32_t>> inSet = {{U"A, B", 3}};
    const std::vector<std::pair<String, uint32_t>> all = {{U"A, B", 3}, {U"C", 1}};

    key.layerSet.Set(&set, true);
    EXPECT_EQ(getRows(), inSet);
    EXPECT_EQ(key.configurations.At(0)->outlineColor.Get(), Color(0x00FF0000));
    key.configurations.At(0)->customText.Set(U"From the store", false);

    // Removing the set also clears the key's reference to it, and the key then covers every layer.
    // A single Undo must bring back the same set object, the reference and the rows.
    project->filterSets.RemoveAt(0);
    EXPECT_EQ(getRows(), all);
    EXPECT_EQ(key.configurations.At(0)->customText.Get(), U"From the store");
    // The second round undoes once more, now from a state that Redo has produced.
    for (int i = 0; i < 2; ++i) {
        project->GetUndo().Undo();
        EXPECT_EQ(getRows(), inSet);
        EXPECT_EQ(key.layerSet.Get(), &set);
        if (i == 0) {
            project->GetUndo().Redo();
            EXPECT_EQ(getRows(), all);
            EXPECT_FALSE(key.layerSet.Get());
        }
    }
    while (project->GetUndo().CanUndo())
        project->GetUndo().Undo();
    while (project->GetUndo().CanRedo())
        project->GetUndo().Redo();
}

TEST_F(PlotTest, EditsOfSymbolsReachTheKeys) {
    auto& key = Add<PlotSymbolKey>();
    auto fixture = std::make_unique<TestFixture>(project.get());
    fixture->plotSymbol.Store(std::make_unique<PlotSymbol>(project.get()));
    // Taken before the move: only the pointer to the fixture moves, so the symbol stays where it
    // is and the reference holds.
    PlotSymbol& symbol = *fixture->plotSymbol.Get();
    project->objects.Append(std::move(fixture));
    key.layerSet.Set(nullptr, true);
    symbol.scale.Set(2, true);
    EXPECT_EQ(key.configurations.At(0)->symbol->scale.Get(), 2);
}

TEST_F(PlotTest, ItemsSayWhenTheyLookDifferent) {
    auto& view = Add<PlotView>();
    auto& item = Add<PlotReport>();
    PlotStyle& style = *project->plotStyles.Append(std::make_unique<PlotStyle>(project.get()));
    Reports::Report& report = *project->reports.Append(std::make_unique<Reports::Report>(project.get()));
    view.plotStyle.Set(&style, false);
    item.report.Set(&report, false);
    // Changes to the shared style and report must reach the items that refer to them, while
    // selecting an item or changing the camera's exposure must stay silent.
    const struct {
        std::function<void()> change;
        bool isSeen;
    } cases[] = {
        {[&] {
             view.position.Set({1, 1}, false);
         },
         true},
        {[&] { view.title.Set(U"Plan", false); }, true},
        {[&] { view.selected.Set(true, false); }, false},
        {[&] { view.camera->SetTransformation(Matrix4f::CreateTranslation(1, 0, 0), false); }, true},
        {[&] { view.camera->exposure.Set(1, false); }, false},
        {[&] { style.scaleFactor.Set(2, false); }, true},
        {[&] { report.name.Set(U"Lamps", false); }, true},
    };
    for (const auto& [change, isSeen] : cases) {
        plot.changes = 0;
        change();
        EXPECT_EQ(plot.changes > 0, isSeen) << &change - &cases[0].change;
    }
}

TEST_F(PlotTest, CopiesReferToTheirOwnProject) {
    const auto other = Project::Create();
    auto& view = Add<PlotView>();
    Add<PlotImage>().padding.Store(7);
    FilterSet& set = *project->filterSets.Append(std::make_unique<FilterSet>(project.get()));
    view.layerSet.Set(&set, false);
    view.scaleSize.Store(12);
    view.camera->SetTransformation(Matrix4f::CreateTranslation(1, 2, 3), false);
    FilterSet& counterpart = *other->filterSets.Append(std::make_unique<FilterSet>(other.get()));
    // The equal identity is how the copy finds its set in the other project.
    counterpart.SetIdentity(set.GetIdentity());

    Plot& target = *other->plots.Append(std::make_unique<Plot>(other.get()));
    for (const PlotItem* const item : plot.items)
        target.items.Append(item->Clone(target));
    const auto& copy = Get<PlotView>(target, 0);
    EXPECT_EQ(copy.layerSet.Get(), &counterpart);
    EXPECT_EQ(copy.scaleSize.Get(), 12);
    EXPECT_EQ(copy.camera->GetTransformation().GetTranslation().z, 3);
    EXPECT_EQ(Get<PlotImage>(target, 1).padding.Get(), 7);
    EXPECT_EQ(target.items.At(1)->zOrder.Get(), 2);
    EXPECT_EQ(static_cast<const PlotView&>(*view.Clone(plot)).layerSet.Get(), &set);
}

TEST_F(PlotTest, ItemsAreHitWhereTheyAreDrawn) {
    constexpr float Border = 10 * PlotItem::Point;
    const auto place = [](PlotItem& item) -> PlotItem& {
        item.position.Set({0.1f, 0.1f}, false);
        item.size.Set({0.1f, 0.1f}, false);
        item.border.Set(10, false);
        return item;
    };
    const PlotItem& text = place(Add<PlotText>());
    const PlotItem& frame = place(Add<PlotFrame>());
    const PlotItem& grid = place(Add<PlotReferenceGrid>());
    // In its middle only the text is hit. On the left a query ending 0.6 of a border outside
    // misses all three items, one ending 0.4 outside hits them all. On the right the text reaches
    // further, past 0.9 of a border.
    const struct {
        Area query;
        // If set, the query must enclose the item: reaching 0.9 of a border past the right edge is
        // too little for all three, reaching 0.21 is enough.
        bool contained;
        bool text, frame, grid;
    } cases[] = {
        {{{0.14f, 0.14f}, {0.16f, 0.16f}}, false, true, false, false},
        {{{0.104f, 0.14f}, {0.105f, 0.16f}}, false, true, false, true},
        {{{0.09f, 0.14f}, {0.1f - 0.6f * Border, 0.16f}}, false, false, false, false},
        {{{0.09f, 0.14f}, {0.1f - 0.4f * Border, 0.16f}}, false, true, true, true},
        {{{0.2f + 0.9f * Border, 0.14f}, {0.3f, 0.16f}}, false, true, false, false},
        {{{0.09f, 0.09f}, {0.21f, 0.21f}}, true, true, true, true},
        {{{0.09f, 0.09f}, {0.2f + 0.9f * Border, 0.21f}}, true, false, false, false},
    };
    for (const auto& [query, contained, textHit, frameHit, gridHit] : cases) {
        EXPECT_EQ(text.HitTest(query, contained), textHit) << query.minimum.x;
        EXPECT_EQ(frame.HitTest(query, contained), frameHit) << query.minimum.x;
        EXPECT_EQ(grid.HitTest(query, contained), gridHit) << query.minimum.x;
    }
    EXPECT_FALSE(text.GetContentRectangle());
    EXPECT_NEAR(grid.GetContentRectangle()->minimum.x, 0.1f + 21 * PlotItem::Point, 1e-6f);
    EXPECT_NEAR(grid.GetContentRectangle()->maximum.y, 0.2f - 21 * PlotItem::Point, 1e-6f);
    EXPECT_NEAR(grid.GetMaximumCornerRadius(), 21 * PlotItem::Point, 1e-6f);
    EXPECT_NEAR(text.GetMaximumCornerRadius(), 0.0499f, 1e-6f);
}

TEST_F(PlotTest, ItemsAreMovedAndStretched) {
    auto& item = Add<PlotText>();
    item.position.Store({0.1f, 0.2f});
    item.size.Store({0.3f, 0.1f});
    project->GetUndo().Clear();
    // The default matrix changes nothing, and such a call must not leave a step in the history
    // cleared above.
    item.ApplyTransformation({}, true);
    EXPECT_FALSE(project->GetUndo().CanUndo());
    // Doubles x, then shifts it by 1 from the last row: the position becomes 0.1 * 2 + 1 = 1.2.
    // The size takes only the factor, 0.3 * 2 = 0.6.
    item.ApplyTransformation({{2, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 1, 0, 0, 1}}, true);
    EXPECT_EQ(item.position.Get(), (Vector2f{1.2f, 0.2f}));
    EXPECT_EQ(item.size.Get(), (Vector2f{0.6f, 0.1f}));
    EXPECT_TRUE(project->GetUndo().CanUndo());
}

} // namespace
} // namespace Model::Plots
