/*
 * Checks how a measure turns the places of its handles into label texts, label anchors and bounds,
 * and how it survives copying and storage. The tests on labels build a measure in the fixture's
 * project with Add, change its fields and read the result straight back, so the value follows from
 * the handles at that moment. The later ones falsify counts inside a written record, read an older
 * block tree and run the marking visitor over the whole project.
 */
#include "Model/Base/Scenery/Measure.h"

#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Marking/SetVisitor.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/TestObject.h"

#include <algorithm>
#include <chrono>
#include <cstring>

namespace Model::Base {
namespace {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Vector3f;
using MeasureType = Measure::MeasureType;
using Place = MeasureAnnotation::Place;

class MeasureTest : public RecordTest {
protected:
    // A new Measure already has handles and labels, so the loop adds only what the points still
    // need, one Segment label with each handle: three points end with three handles and two
    // labels. With fewer points than handles the rest would stay where they are. The project owns
    // the measure.
    Measure& Add(MeasureType type, std::initializer_list<Vector3f> points) {
        auto& measure =
            static_cast<Measure&>(*project->objects.Append(std::make_unique<Measure>(project.get(), type)));
        while (measure.handles.GetCount() < points.size()) {
            measure.handles.Append(std::make_unique<MeasureHandle>(measure));
            measure.labels.Append(measure.CreateLabel(Place::Segment));
        }
        uint32_t index = 0;
        for (const auto& [x, y, z] : points)
            measure.handles.At(index++)->SetTransformation(At(x, y, z), false);
        measure.measurementUnit.Set(MeasurementUnits::Metres, false);
        return measure;
    }
    static std::vector<std::string> GetTexts(const Measure& measure) {
        std::vector<std::string> texts;
        for (const MeasureAnnotation* const label : measure.labels)
            texts.push_back(label->GetText().ToStdString());
        return texts;
    }
    using Texts = std::vector<std::string>;
};

TEST_F(MeasureTest, LabelsSayWhatIsMeasured) {
    const std::initializer_list<Vector3f> corner{{0, 0, 0}, {3, 0, 0}, {3, 4, 0}};
    Measure& distance = Add(MeasureType::Distance, corner);
    EXPECT_EQ(GetTexts(distance), Texts({"3m", "4m"}));
    // Each label now adds the segments before its own: 3, then 3 + 4 = 7.
    distance.cumulative.Set(true, false);
    distance.unit.Set(U"A", false);
    EXPECT_EQ(GetTexts(distance), Texts({"A 3m", "A 7m"}));
    // Three handles make two segments, so this third label has no pair of handles to measure
    // between.
    distance.labels.Append(distance.CreateLabel(Place::Segment)); // Of a damaged file.
    EXPECT_TRUE(distance.labels.GetLast()->GetText().IsNull());
    EXPECT_FALSE(distance.labels.GetLast()->GetBounds({PlotView::Top, BoundsMode::Plot}).valid);

    Measure& cable = Add(MeasureType::Cable, corner);
    // Every label of a cable shows the whole length, not its own segment: 3 + 4 + 1.5 = 8.5, which
    // a rounding of 1 turns into 9. Zero switches rounding off. With 0.1f, which has no exact
    // binary form, 7 must not slip to 7.1. The last values set here stay on the cable for the
    // texts below.
    const auto getTexts = [&cable](float extra, float rounding) {
        cable.cableExtra.Set(extra, false);
        cable.cableRounding.Set(rounding, false);
        return GetTexts(cable);
    };
    EXPECT_EQ(getTexts(1.5f, 1), Texts({"9m", "9m"}));
    EXPECT_EQ(getTexts(1.5f, 0), Texts({"8.5m", "8.5m"}));
    EXPECT_EQ(getTexts(0, 0.1f), Texts({"7m", "7m"})) << "already a multiple";
    cable.cableType.Set(U"16 A", false);
    cable.unit.Set(U"C1", false);
    EXPECT_EQ(GetTexts(cable)[0], "C1, 16 A, 7m");
    cable.showCableType.Set(false, false);
    EXPECT_EQ(GetTexts(cable)[0], "C1, 7m");

    // The angle is taken at the measure's own position, here the origin, between the directions to
    // the two handles, along x and along z.
    Measure& angle = Add(MeasureType::Angle, {{2, 0, 0}, {0, 0, 5}});
    EXPECT_EQ(GetTexts(angle), Texts({"90°"}));
}

TEST_F(MeasureTest, LabelsFollowTheHandles) {
    Measure& measure = Add(MeasureType::Distance, {{0, 0, 0}, {4, 0, 2}});
    const auto getAnchor = [](const Measure& owner, PlotView view) {
        return owner.labels.At(0)->GetLabelPlane(view).GetTranslation();
    };
    EXPECT_EQ(getAnchor(measure, PlotView::Top), Vector3f({2, 0, 1}));
    // A distance is anchored midway between its handles, and these keep their places when the
    // measure itself moves.
    measure.SetTransformation(At(1, 1, 1), false);
    EXPECT_EQ(getAnchor(measure, PlotView::Top), Vector3f({2, 0, 1}));
    EXPECT_EQ(measure.GetBounds({}), (Extent{{0, 0, 0}, {4, 0, 2}, true}));
    // For an angle the measure's own position is the vertex, so the label moves to (1, 1, 1) and
    // the bounds grow to 1 in y.
    measure.measureType = MeasureType::Angle;
    EXPECT_EQ(getAnchor(measure, PlotView::Top), Vector3f({1, 1, 1}));
    EXPECT_EQ(measure.GetBounds({}), (Extent{{0, 0, 0}, {4, 1, 2}, true}));
}

TEST_F(MeasureTest, PartsFollowTheMeasure) {
    Measure& measure = Add(MeasureType::Cable, {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}});
    Layer& layer = *project->layers.Append(std::make_unique<Layer>(project.get()));
    measure.layer.Set(&layer, true);
    EXPECT_EQ(measure.handles.At(2)->layer.Get(), &layer);

    measure.cableType.Set(U"CEE", false);
    const auto clone = measure.Clone(*project);
    auto& copy = static_cast<Measure&>(*clone);
    EXPECT_EQ(copy.handles.GetCount(), 3);
    EXPECT_EQ(copy.handles.At(2)->GetPosition().x, 2);
    EXPECT_EQ(copy.labels.GetCount(), 2);
    EXPECT_EQ(copy.cableType.Get(), U"CEE");
    // The source has only the two handles of a new Distance, so the third one has to go. The cable
    // type stays, although the source has none set.
    copy.CopyFrom(Measure(project.get(), MeasureType::Distance), Object::CopyContent);
    EXPECT_EQ(copy.handles.GetCount(), 2);
    EXPECT_EQ(copy.cableType.Get(), U"CEE");
}

TEST_F(MeasureTest, RecordsAreBounded) {
    const Measure measure(project.get(), MeasureType::Distance);
    const Bytes record = Write<Object>(measure);
    EXPECT_EQ(record.size(), 1110u);
    EXPECT_TRUE(Read<Measure>(record));
    EXPECT_EQ(Read<Measure>(Write<Object>(measure, 2022000011), 2022000011)->handles.GetCount(), 2);

    const auto start = std::chrono::steady_clock::now();
    // Each call damages a fresh copy, so a failure comes from this one count alone.
    const auto expectFails = [&](size_t place, uint32_t count) {
        Bytes damaged = record;
        std::memcpy(&damaged[place], &count, sizeof count);
        EXPECT_FALSE(Read<Measure>(damaged)) << place;
    };
    // The count 2 as a little-endian integer, followed by the last bytes of 1.0f: together they
    // find the handle count without a fixed offset.
    constexpr uint8_t TwoHandles[] = {2, 0, 0, 0, 0, 0, 0x80, 0x3F}; // And the first number of a matrix.
    const auto handles =
        std::search(record.begin(), record.end(), std::begin(TwoHandles), std::end(TwoHandles));
    const auto handleCount = static_cast<size_t>(handles - record.begin());
    constexpr size_t LabelSize = 197;
    expectFails(handleCount, 4'000'000'000);
    expectFails(handleCount, 1);
    // The label count is found from the end: 1110 - 3 * 197 - 4 = 515, just before the last three
    // labels.
    expectFails(record.size() - 3 * LabelSize - 4, 4'000'000'000);
    // A count of four billion has to be refused early, not worked through until the record runs
    // out.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
}

TEST_F(MeasureTest, ReadsOldBlocks) {
    BlockTreeWriter tree("Measure");
    tree.Add<uint32_t>("Type", 30);
    const std::unique_ptr<Measure> measure = ReadBlock<Measure>(tree);
    ASSERT_TRUE(measure);
    EXPECT_EQ(measure->measureType, MeasureType::Angle);
    EXPECT_FALSE(ReadBlock<Measure>(BlockTreeWriter("Truss")));
}

TEST_F(MeasureTest, MarksLeaveOutSpecialKinds) {
    Measure& measure = Add(MeasureType::Distance, {{}, {}});
    Object& camera = *project->objects.Append(Camera::CreateDefault(project.get()));
    Marking::SetVisitor(true, true).VisitProject(*project);
    EXPECT_TRUE(camera.marked.Get());
    // The camera is still marked from the first pass, so this shows that the visitor clears what
    // it leaves out.
    Marking::SetVisitor(true, false).VisitProject(*project);
    EXPECT_FALSE(camera.marked.Get());
    EXPECT_TRUE(measure.handles.At(1)->marked.Get());
}

} // namespace
} // namespace Model::Base
