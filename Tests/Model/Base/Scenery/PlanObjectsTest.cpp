// Symbols, snappers and report items: what plans and reports need besides scenery.

#include "ExpectNear.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Base/Scenery/Snapper.h"
#include "Model/Base/Scenery/Symbol.h"
#include "Model/Base/TestObject.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {
namespace {

using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Vector3f;
using Styles = Symbol::CoordinateStyles;

// Every test gets a project from the fixture. The helpers put objects into it, and the project
// owns them, so the returned references hold only as long as the objects stay there.
class PlanObjectsTest : public RecordTest {
protected:
    template <typename T>
    T& Add() {
        // The cast cannot miss, because the object appended here was made as a T in the same
        // expression.
        return static_cast<T&>(*project->objects.Append(std::make_unique<T>(project.get())));
    }
    /// Half a metre to the right, and one up.
    Symbol& AddSymbol() {
        PlotSymbol::Shape line{1, {}};
        line.outline.Add({0, 0});
        line.outline.Add({0.5f, 1});
        auto drawing = std::make_unique<PlotSymbol>(project.get());
        // With the number switched off in the drawing, the label has to carry the unit itself.
        // LabelsOfSymbolsStandBesideThem relies on this start and switches it on later.
        drawing->fixtureShowInstrumentNumber.Store(false);
        drawing->SetShapes({line});
        auto& symbol = Add<Symbol>();
        symbol.plotSymbol.Set(std::move(drawing), false);
        // The expected texts end in "m", so the unit is fixed here and not left to a default.
        symbol.coordinateUnit.Set(MeasurementUnits::Metres, false);
        return symbol;
    }
};

TEST_F(PlanObjectsTest, SymbolsSayWhereTheyAre) {
    const struct {
        Styles style;
        Vector3f place;
        const char32_t* text;
    } cases[] = {
        {Styles::XYZ, {1, 2, 3}, U"X 1m Y 2m Z 3m"},
        {Styles::XZ, {1, 2, 3}, U"X 1m Z3m"},
        {Styles::StageSides, {-2.5f, 0, 1}, U"SR 2.5m DS 1m"},
        {Styles::HouseSides, {-2.5f, 0, 1}, U"HL 2.5m DS 1m"},
        {Styles::StageSides, {0, 0, -1}, U"SL 0m US 1m"},
        {Styles::HouseSides, {2, 0, 0}, U"HR 2m DS 0m"},
        {Styles::XY, {1, 2, 3}, U"X 1m Y2m"},
        {Styles::YZ, {1, 2, 3}, U"Y 2m Z 3m"},
        {Styles::Z, {1, 2, -3}, U"Z -3m"},
        {Styles{9}, {1, 2, 3}, U"X 1m Y 2m Z 3m"},
    };
    Symbol& symbol = AddSymbol();
    for (const auto& [style, place, text] : cases) {
        symbol.coordinateStyle.Set(style, false);
        symbol.SetTransformation(At(place.x, place.y, place.z), false);
        EXPECT_EQ(symbol.GetCoordinateText(), String::FromUtf32(text));
    }
}

// The outline ends at (0.5, 1), and the symbol's scale of 2 makes that (1, 2). From the top, up on
// paper runs along -z, in the section right runs along -z. Without a view the symbol lies flat as
// from the top, but unscaled: (0.5, 0, -1). The turn of 1 radian must not show in any row.
TEST_F(PlanObjectsTest, SymbolsFaceEachView) {
    Symbol& symbol = AddSymbol();
    symbol.SetTransformation(Core::Types::Composite::Matrix4f::CreateRotationY(1) * At(10, 20, 30), false);
    symbol.scale.Set(2, false);
    Plots::PlotStyle style(project.get());
    style.scaleFactor.Store(3);
    const struct {
        PlotView view;
        BoundsMode mode;
        Vector3f end;
    } cases[] = {
        {PlotView::Top, BoundsMode::World, {1, 0, -2}},
        {PlotView::Front, BoundsMode::World, {1, 2, 0}},
        {PlotView::Section, BoundsMode::World, {0, 2, -1}},
        {PlotView::None, BoundsMode::World, {0.5f, 0, -1}},
        {PlotView::Front, BoundsMode::Plot, {3, 6, 0}},
    };
    for (const auto& [view, mode, end] : cases) {
        // Built from two corners in any order, so an end with negative parts still gives a proper
        // minimum and maximum.
        Extent expected;
        expected.Include(10, 20, 30);
        expected.Include(Vector3f{10, 20, 30} + end);
        // The style goes along in every row, yet its factor counts only in Plot mode: (1, 2)
        // becomes (3, 6) there and stays as it is in World mode.
        const Extent bounds = symbol.GetBounds({.view = view, .mode = mode, .style = &style});
        ExpectNear(bounds.minimum, expected.minimum);
        ExpectNear(bounds.maximum, expected.maximum);
    }
}

TEST_F(PlanObjectsTest, LabelsOfSymbolsStandBesideThem) {
    Symbol& symbol = AddSymbol();
    const SymbolAnnotation& label = *symbol.label.Get();
    // Measures anew on each call, so that it sees the changes made to the symbol in between.
    const auto getBounds = [&] { return label.GetLabelBounds({}, {}); };
    // With neither unit nor text there is nothing to write: the text is null, not just empty, and
    // the bounds are invalid.
    EXPECT_TRUE(label.GetText().IsNull());
    EXPECT_FALSE(getBounds().valid);
    symbol.unit.Set(U"7", false);
    symbol.labelText.Set(U"spare", false);
    EXPECT_EQ(label.GetText(), U"7, spare");
    // Once the drawing shows the number, the label leaves it out, so "7, spare" shrinks to "spare"
    // and the number is not written twice.
    symbol.plotSymbol->fixtureShowInstrumentNumber.Set(true, false);
    EXPECT_EQ(label.GetText(), U"spare");
    constexpr float TextHeight = 0.086f;
    EXPECT_NEAR(getBounds().maximum.y, 1.46f * TextHeight, 1e-6f);
    symbol.showCoordinate.Set(true, false);
    // The coordinate adds a second line: twice 1.46 plus a gap of 0.45 makes 3.37 text heights,
    // about 0.29.
    EXPECT_NEAR(getBounds().maximum.y, (2 * 1.46f + 0.45f) * TextHeight, 1e-6f);
    EXPECT_NEAR(getBounds().maximum.x, (0.8f * 0.23f + 0.4f) * TextHeight, 1e-6f);

    Plots::PlotStyle style(project.get());
    style.scaleFactor.Store(3);
    symbol.plotSymbol->scale.Set(-1, false);
    // The outline reaches 1 up. A mirroring scale of -1 and a style factor of 3 still give +3, so
    // the label does not change sides with the sign.
    EXPECT_EQ(label.GetAnchorOffset(&style).y, 3);
}

TEST_F(PlanObjectsTest, RingsLieFlat) {
    auto& ring = Add<Snapper>();
    // A new snapper is not a ring yet and therefore has no ring points.
    EXPECT_TRUE(ring.GetRingPoints().empty());
    ring.snapperType = Snapper::SnapperType::Ring;
    ring.sections.Set(4, false);
    const std::vector<Vector3f> points = ring.GetRingPoints();
    // Four sections need five points, because the first is repeated at the end to close the ring.
    // It starts at -z and goes on by way of +x.
    ASSERT_EQ(points.size(), 5u);
    const Vector3f expected[] = {{0, 0, -1}, {1, 0, 0}, {0, 0, 1}, {-1, 0, 0}, {0, 0, -1}};
    for (size_t i = 0; i < 5; ++i)
        ExpectNear(points[i], expected[i]);
    const Extent bounds = ring.GetBounds({});
    // The ring is thickened by 0.043 in height only; along x and z the bounds end at the radius of
    // 1.
    ExpectNear(bounds.minimum, {-1, -0.043f, -1});
    ExpectNear(bounds.maximum, {1, 0.043f, 1});
    // Counts of zero or less give no points at all, and huge ones stop at 10,000 sections, which
    // with the closing point makes 10,001.
    for (const auto& [sections, count] : {std::pair(0, 0u), {-1, 0u}, {2'000'000'000, 10'001u}}) {
        ring.sections.Set(sections, false);
        EXPECT_EQ(ring.GetRingPoints().size(), count);
    }
    ring.radius.Set(INFINITY, false);
    EXPECT_TRUE(ring.GetRingPoints().empty());
    // The key without a match text is pinned to a constant, so a change in how it is computed
    // shows up here. Any text such as "Chair" must lead to another key.
    EXPECT_EQ(ring.GetMatchKey(), 0x8039E954u);
    ring.match.Set(U"Chair", false);
    EXPECT_NE(ring.GetMatchKey(), 0x8039E954u);
}

TEST_F(PlanObjectsTest, LinesLieBetweenTheirHandles) {
    auto& line = Add<Snapper>();
    // The handle is moved while the snapper is not a line yet. The place is kept, but the handle
    // has no valid bounds until the type changes.
    line.secondHandle->SetTransformation(At(2, 0, 0), false);
    EXPECT_FALSE(line.secondHandle->GetBounds({}).valid);
    line.snapperType = Snapper::SnapperType::Line;
    EXPECT_EQ(line.GetBounds({}), (Extent{{0, 0, 0}, {2, 0, 0}, true}));
    // The line's own bounds have no thickness, whereas its handle reaches 0.043 around its centre:
    // 2 + 0.043.
    EXPECT_NEAR(line.secondHandle->GetBounds({}).maximum.x, 2.043f, 1e-6f);
    const auto clone = line.Clone(*project);
    EXPECT_EQ(static_cast<const Snapper&>(*clone).secondHandle->GetPosition().x, 2);
}

TEST_F(PlanObjectsTest, ReportItemsTakeUpChannels) {
    DmxUniverse& universe = *project->universes.Append(std::make_unique<DmxUniverse>(project.get()));
    auto& item = Add<ReportItem>();
    item.patch.universe.Set(&universe, false);
    // Stands in for another object patched to the same universe. It hears of changes there through
    // its own patch property and counts the announcements that the users of the universe have
    // changed.
    struct Observer : TestObject {
        Observer(Project* owner, DmxUniverse& followed) : TestObject(owner) {
            patch.universe.Set(&followed, false);
        }
        void ReferencedItemPropertyChanged(DocumentNode& node, uint32_t id, ChangeFlags flags) override {
            TestObject::ReferencedItemPropertyChanged(node, id, flags);
            announcements += id == DmxUniverse::PatchUsersChanged;
        }
        UniversePatchProperty patch{this, 0x7B0002};
        int announcements = 0;
    };
    const auto& observer =
        static_cast<Observer&>(*project->objects.Append(std::make_unique<Observer>(project.get(), universe)));
    EXPECT_EQ(item.GetModeIdentifier(), Uuid("3cfd4212-2d4a-579f-b951-cd574e28ff96"));
    item.channelCount.Set(2, false);
    // Exactly one announcement for one change of the count; the observer's own patching adds none.
    EXPECT_EQ(observer.announcements, 1);
    // The identifier depends on the channel count, so it differs from the one before, and both
    // values are pinned.
    EXPECT_EQ(item.GetModeIdentifier(), Uuid("84e7a0c4-9fb0-5218-b787-7b9e9a36e7d6"));
    // A negative count takes no channels, and a huge one is cut to the 512 of a universe.
    for (const auto& [count, channels] : {std::pair(-1, 0u), {2'000'000'000, 512u}}) {
        item.channelCount.Set(count, false);
        EXPECT_EQ(item.GetChannels().size(), channels);
    }
    item.multiplier.Set(3, false);
    item.weight.Set(2.5f, false);
    // The weight is that of all pieces: 3 * 2.5.
    EXPECT_EQ(item.GetWeight(), 7.5f);
    item.section.Set(ReportItem::Sections::Third, false);
    // A record of version 2023000006 does not keep the section, so Third comes back as First.
    EXPECT_EQ(Read<ReportItem>(Write<Object>(item, 2023000006), 2023000006)->section.Get(),
              ReportItem::Sections::First);
}

// Pins the length of records, so a field added, dropped or resized is noticed. A ring takes 12
// bytes more than a new snapper, so the length depends on the type.
TEST_F(PlanObjectsTest, RecordsHaveTheirSize) {
    EXPECT_EQ(Write<Object>(Symbol(project.get())).size(), 630u);
    EXPECT_EQ(Write<Object>(ReportItem(project.get())).size(), 379u);
    Snapper snapper(project.get());
    EXPECT_EQ(Write<Object>(snapper).size(), 473u);
    snapper.snapperType = Snapper::SnapperType::Ring;
    EXPECT_EQ(Write<Object>(snapper).size(), 485u);
}

} // namespace
} // namespace Model::Base
