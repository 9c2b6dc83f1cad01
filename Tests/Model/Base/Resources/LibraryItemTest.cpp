/*
 * Checks the parts of a project that come from a library: filters, gobos, the frame lists that
 * hold them, and plot symbols. The fixture builds filled samples, and the tests write and read
 * these in many versions of the record, cut them short and read the older block format. A second
 * group puts copies with the same identity into a project, edits one and expects the others to
 * follow, also through undo. The rest checks derived values such as prism facets, combined colours
 * and the place of a symbol on the plan.
 */
#include "Core/Imaging/Image.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/RecordTest.h"
#include "Model/Base/Resources/FrameList.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Model/Base/TestObject.h"

#include <gtest/gtest.h>

#include <vector>

namespace Model::Base {
namespace {

using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

// All samples belong to the project of the base class, and their images live in its store. A
// record that only names an image can therefore be resolved when it is read back.
class LibraryItemTest : public RecordTest {
protected:
    ImageStoredImage::Handle MakeImage() {
        return ImageStoredImage::Create(Core::Imaging::Image::Create(Uuid::Create(), 2, 2,
                                                                     Core::Imaging::Alpha::Opaque,
                                                                     Core::Imaging::PixelFormat::Bgra8),
                                        project->imageStore.Get());
    }
    std::unique_ptr<Filter> MakeFilter(const String& name) {
        auto filter = std::make_unique<Filter>(project.get());
        filter->libraryOrigin = {Uuid::Create(), 3, 2, 2};
        filter->make.Store(U"Maker");
        filter->code.Store(U"106");
        filter->name.Store(name);
        filter->partNumber.Store(U"7");
        // Null on purpose: it has to come back as null and not as an empty text.
        filter->origin.Store(nullptr);
        // One of the colours that the test of the filter colour shows to survive the way through
        // sRGB bytes unchanged.
        filter->color.Store(FilterColor::FromSrgb(0xFFC86432));
        filter->horizontalFrost.Store(0.25f);
        filter->verticalFrost.Store(0.5f);
        return filter;
    }
    std::unique_ptr<Gobo> MakeGobo(uint32_t type) {
        auto gobo = std::make_unique<Gobo>(project.get());
        gobo->libraryOrigin = {Uuid::Create(), 3, 1, 1};
        gobo->name.Store(U"Leaves");
        gobo->type.Store(type);
        gobo->image.Store(MakeImage());
        gobo->factor.Store(0.5f);
        // Types above 1 get the facets that belong to them, while type 1 has an empty profile.
        gobo->profile.Store(type > 1 ? Gobo::CreateProfile(type) : Gobo::Profile());
        gobo->tags.Store(U"nature");
        return gobo;
    }
    // With neither filter nor gobo this is an open frame.
    std::unique_ptr<FrameList::Frame> MakeFrame(std::unique_ptr<Filter> filter,
                                                std::unique_ptr<Gobo> gobo = nullptr) {
        auto frame = std::make_unique<FrameList::Frame>(project.get());
        frame->filter.Set(std::move(filter), false);
        frame->gobo.Set(std::move(gobo), false);
        return frame;
    }
    /// Red, leaves, open, blue.
    std::unique_ptr<FrameList> MakeFrameList() {
        auto list = std::make_unique<FrameList>(project.get());
        list->make.Store(U"Maker");
        list->name.Store(U"Wheel");
        list->originalFrameCount = 4;
        list->frames.AppendWithoutUndo(MakeFrame(MakeFilter(U"Red")));
        list->frames.AppendWithoutUndo(MakeFrame(nullptr, MakeGobo(1)));
        list->frames.AppendWithoutUndo(MakeFrame(nullptr));
        list->frames.AppendWithoutUndo(MakeFrame(MakeFilter(U"Blue")));
        return list;
    }
    std::unique_ptr<PlotSymbol> MakeSymbol() {
        auto symbol = std::make_unique<PlotSymbol>(project.get(), 4500);
        symbol->name.Store(U"Spot");
        // The second shape has no points, so the empty case is stored and read as well.
        symbol->SetShapes({{1, {{0, 0}, {0.5f, 1}, {-0.25f, 0.5f}}}, {2, {}}});
        symbol->scale.Store(2);
        symbol->offset.Store(0.5f);
        symbol->fixtureApertureWidth.Store(0.5f);
        symbol->fixtureShowOptics.Store(true);
        symbol->fixtureShowInstrumentNumber.Store(false);
        symbol->fixtureInstrumentNumberY.Store(0.125f);
        symbol->fixtureShowWattage.Store(true);
        symbol->fixtureWattageY.Store(0.25f);
        symbol->fixtureTailPosition.Store(PlotSymbol::AnnotationPosition::Left);
        return symbol;
    }
};

// Records

TEST_F(LibraryItemTest, RecordsHaveTheirSizes) {
    // Sizes of objects with default values in the current version. If one of them changes, so has
    // the layout of the record, and files that are already stored would no longer fit it.
    EXPECT_EQ(Write(Filter(project.get())).size(), 88);
    EXPECT_EQ(Write(Gobo(project.get())).size(), 81);
    EXPECT_EQ(Write(FrameList(project.get())).size(), 48);
    EXPECT_EQ(Write(PlotSymbol(project.get())).size(), 71);
}

TEST_F(LibraryItemTest, RecordsOfAllVersionsReadBackEqual) {
    // On both sides of each change of a record.
    constexpr uint32_t Versions[] = {240000004,  230000005,  230000006,  240000005,  2022000002,
                                     2022000003, 2022000004, 2022000005, 2022000006, 2024000024};
    const std::unique_ptr<Filter> filter = MakeFilter(U"Red");
    // A prism with seven facets. Versions that don't contain the profile take it from the type,
    // which gives the same facets because the sample was made that way too.
    const std::unique_ptr<Gobo> gobo = MakeGobo(17);
    const std::unique_ptr<FrameList> list = MakeFrameList();
    const std::unique_ptr<PlotSymbol> symbol = MakeSymbol();
    for (const uint32_t version : Versions) {
        // Names the version in the message when a check below fails.
        SCOPED_TRACE(version);
        const auto readFilter = Read<Filter>(Write(*filter, version), version);
        ASSERT_TRUE(readFilter);
        EXPECT_EQ(readFilter->GetIdentity(), filter->GetIdentity());
        EXPECT_EQ(readFilter->libraryOrigin, filter->libraryOrigin);
        EXPECT_TRUE(readFilter->origin.Get().IsNull());
        EXPECT_TRUE(readFilter->IsEqual(*filter));
        // Colours from sRGB refer to 6504 K, so versions with and without a stored temperature
        // have to agree here.
        EXPECT_EQ(readFilter->color.Get().referenceTemperature, 6504);

        const auto readGobo = Read<Gobo>(Write(*gobo, version), version);
        ASSERT_TRUE(readGobo);
        EXPECT_EQ(readGobo->GetIdentity(), gobo->GetIdentity());
        EXPECT_EQ(readGobo->libraryOrigin, gobo->libraryOrigin);
        EXPECT_EQ(readGobo->name.Get(), gobo->name.Get());
        EXPECT_EQ(readGobo->type.Get(), gobo->type.Get());
        EXPECT_EQ(readGobo->profile.Get(), gobo->profile.Get());
        ASSERT_TRUE(readGobo->image.Get());
        // The very same object, not just an equal one: the sample still holds the image in the
        // store, where the read gobo finds it by its id.
        EXPECT_EQ(readGobo->image.Get()->GetImage(), gobo->image.Get()->GetImage());
        // The factor is kept from 2022000006 on. Older records give the fixed value, whatever the
        // gobo had.
        EXPECT_EQ(readGobo->factor.Get(), version < 2022000006 ? 0.765625f : 0.5f);
        EXPECT_EQ(readGobo->tags.Get(), gobo->tags.Get());

        const auto readList = Read<FrameList>(Write(*list, version), version);
        ASSERT_TRUE(readList);
        EXPECT_EQ(readList->GetIdentity(), list->GetIdentity());
        EXPECT_EQ(readList->originalIdentity, list->originalIdentity);
        EXPECT_EQ(readList->originalFrameCount, 4);
        EXPECT_EQ(readList->make.Get(), list->make.Get());
        EXPECT_EQ(readList->name.Get(), list->name.Get());
        ASSERT_EQ(readList->frames.GetCount(), 4);
        for (uint32_t i = 0; i < 4; ++i)
            EXPECT_TRUE(readList->frames.At(i)->IsEqual(*list->frames.At(i)));

        const auto readSymbol = Read<PlotSymbol>(Write(*symbol, version), version);
        ASSERT_TRUE(readSymbol);
        // From this version on the record has the symbol's own identity, scale and offset. Before,
        // the identity of the library stands in for its own, and scale and offset are 1 and 0.
        const bool hasIdentity = version >= 2022000003;
        EXPECT_EQ(readSymbol->number, 4500);
        EXPECT_EQ(readSymbol->GetIdentity(), hasIdentity ? symbol->GetIdentity() : symbol->libraryIdentity);
        EXPECT_EQ(readSymbol->libraryIdentity, symbol->libraryIdentity);
        EXPECT_EQ(readSymbol->scale.Get(), hasIdentity ? 2 : 1);
        EXPECT_EQ(readSymbol->offset.Get(), hasIdentity ? 0.5f : 0);
        EXPECT_EQ(readSymbol->GetShapes(), symbol->GetShapes());
        EXPECT_EQ(readSymbol->GetShapesHash(), symbol->GetShapesHash());
        EXPECT_EQ(readSymbol->GetExtents(), symbol->GetExtents());
        // The label's settings stand at the end of every record.
        const Bytes written = Write(*readSymbol);
        EXPECT_TRUE(std::equal(written.end() - 19, written.end(), Write(*symbol).end() - 19));
    }
}

// The list has frames with a filter, with a gobo and with neither, so cuts can fall into all three
// kinds.
TEST_F(LibraryItemTest, CutRecordsFail) {
    ExpectOnlyWholeRecords(*MakeFilter(U"Red"));
    ExpectOnlyWholeRecords(*MakeGobo(17));
    ExpectOnlyWholeRecords(*MakeFrameList());
    ExpectOnlyWholeRecords(*MakeSymbol());
}

TEST_F(LibraryItemTest, ToleratesWhatOlderProgramsStore) {
    // An unknown kind of frame is an open one.
    FrameList list(project.get());
    list.frames.AppendWithoutUndo(MakeFrame(nullptr));
    Bytes bytes = Write(list);
    // The record ends with the kind of its last frame, and 2 stands for an open one. This makes it
    // easy to put in an unknown kind.
    ASSERT_EQ(bytes.back(), 2);
    bytes.back() = 5;
    EXPECT_EQ(Read<FrameList>(bytes)->frames.GetCount(), 1);

    // Rigging points had no number.
    PlotSymbol symbol(project.get());
    symbol.name.Store(U"Rigging Point 2");
    // This version has no number, so the reader recognizes the symbol by its name, with whatever
    // follows "Rigging Point".
    EXPECT_EQ(Read<PlotSymbol>(Write(symbol, 240000004), 240000004)->number, 22004);
    // One version later the number is stored, and even a 0 is taken as it is without a look at the
    // name.
    EXPECT_EQ(Read<PlotSymbol>(Write(symbol, 240000005), 240000005)->number, 0);
}

TEST_F(LibraryItemTest, ReadsOldBlocks) {
    const Uuid identity = Uuid::Create();
    const uint8_t color[] = {255, 0, 0, 0}; // Red first.
    const float xyy[] = {0.3f, 0.4f, 0.5f};
    const float points[] = {0, 0, 1, 2, 3};
    BlockTreeWriter tree("FrameList");
    tree.Add("Identifier", identity.bytes.data(), 16);
    tree.AddText("Name", U"Wheel");
    // Stands without content, and becomes a frame with neither filter nor gobo.
    tree.Add("OpenFrame");
    BlockTreeWriter& first = tree.Add("Filter");
    first.AddText("Make", U"Maker");
    first.Add("Color", color, sizeof(color));
    // Both colours are given, but this filter has no revision and no reference temperature, so the
    // four bytes are used and not these values.
    first.Add("XyyColor", xyy, sizeof(xyy));
    first.Add<float>("VerticalFrost", 0.5f);
    BlockTreeWriter& second = tree.Add("Filter");
    // This one has a revision and a temperature, and here the measured colour is used instead of
    // the bytes.
    second.Add<uint32_t>("LibrarySchemeRevision", 2);
    second.Add("Color", color, sizeof(color));
    second.Add("XyyColor", xyy, sizeof(xyy));
    second.Add<float>("XyyColorRefTemp", 3200);
    BlockTreeWriter& prism = tree.Add("Gobo");
    // The block has neither a profile nor a factor. The type brings three facets, and the factor
    // gets its old fixed value.
    prism.Add<uint32_t>("Type", 13);
    prism.AddText("Tags", U"prism");

    const auto list = ReadBlock<FrameList>(tree);
    ASSERT_TRUE(list);
    EXPECT_EQ(list->GetIdentity(), identity);
    EXPECT_EQ(list->name.Get(), String(U"Wheel"));
    ASSERT_EQ(list->frames.GetCount(), 4);
    // The block doesn't store this number, so it is taken from the frames that were read: one
    // open, two filters and a gobo.
    EXPECT_EQ(list->originalFrameCount, 4);
    EXPECT_TRUE(list->frames.At(0)->IsEqual(*MakeFrame(nullptr)));
    const Filter& red = *list->frames.At(1)->filter.Get();
    EXPECT_EQ(red.make.Get(), String(U"Maker"));
    // The old bytes have an alpha of 0, yet the colour is opaque.
    EXPECT_EQ(red.color.Get().ToSrgb(), Core::Types::Color(0xFFFF0000));
    EXPECT_EQ(red.verticalFrost.Get(), 0.5f);
    const FilterColor& measured = list->frames.At(2)->filter->color.Get();
    // Compared exactly, as the float is taken over without any conversion.
    EXPECT_EQ(measured.y, 0.4f);
    EXPECT_EQ(measured.referenceTemperature, 3200);
    const Gobo& gobo = *list->frames.At(3)->gobo.Get();
    EXPECT_EQ(gobo.profile.Get().GetCount(), 3);
    EXPECT_EQ(gobo.factor.Get(), 0.765625f);
    EXPECT_EQ(gobo.tags.Get(), String(U"prism"));

    BlockTreeWriter symbolTree("PlotSymbol");
    symbolTree.AddText("Name", U"Rigging Point");
    symbolTree.Add("LibraryIdentifier", identity.bytes.data(), 16);
    BlockTreeWriter& shape = symbolTree.Add("Shape");
    shape.Add<uint32_t>("Type", 3);
    shape.Add("Vectors", points, sizeof(points)); // Half a point too much.
    symbolTree.Add<uint8_t>("FixtureShowWattage", 1);
    symbolTree.Add<uint8_t>("FixtureShowInstrumentNumber", 1);
    // Contradicts the entry above it. Where both are present, this one counts.
    symbolTree.Add<uint32_t>("FixtureShowInstrumentNumber_v2", 0);
    const auto symbol = ReadBlock<PlotSymbol>(symbolTree);
    ASSERT_TRUE(symbol);
    EXPECT_EQ(symbol->number, 22004);
    // The block has no identity of its own, so the symbol takes that of the library.
    EXPECT_EQ(symbol->GetIdentity(), identity);
    // Five floats make two points, and the fifth is dropped without failing the whole symbol.
    EXPECT_EQ(symbol->GetShapes(), (std::vector<PlotSymbol::Shape>{{3, {{0, 0}, {1, 2}}}}));
    EXPECT_TRUE(symbol->fixtureShowWattage.Get());
    EXPECT_FALSE(symbol->fixtureShowInstrumentNumber.Get());
    // A tree must have the name of the record that is asked for.
    EXPECT_FALSE(ReadBlock<PlotSymbol>(BlockTreeWriter("Symbol")));
    EXPECT_FALSE(ReadBlock<FrameList>(symbolTree));

    BlockTreeWriter damaged("Filter");
    // One byte where a float needs four. An entry of the wrong size refuses the whole filter.
    damaged.Add<uint8_t>("VerticalFrost", 1);
    EXPECT_FALSE(ReadBlock<Filter>(damaged));
}

// Gobos

TEST_F(LibraryItemTest, PrismsHaveFacets) {
    // Each row has the type, the number of facets and the last facet. Type 13 has three facets at
    // even distances, so the last one stands at two thirds of a full turn, 4.1887903.
    const struct {
        uint32_t type;
        uint32_t count;
        Gobo::ProfileSegment last;
    } cases[] = {
        {2, 1, {0.35f, 0}},           {11, 1, {0.35f, 0}},          {12, 2, {0.35f, 3.1415927f}},
        {13, 3, {0.25f, 4.1887903f}}, {14, 4, {0.32f, 4.712389f}},  {15, 5, {0.33f, 4.712389f}},
        {16, 6, {0.3f, 5.026548f}},   {17, 7, {0.3f, 5.235988f}},   {18, 8, {0.55f, 5.497787f}},
        {19, 9, {0.3f, 5.497787f}},   {20, 5, {2, 3.1415927f}},     {21, 6, {0.45f, 5.235988f}},
        {22, 5, {1.4f, 3.1415927f}},  {23, 6, {1.75f, 3.1415927f}}, {24, 1, {0.35f, 0}},
    };
    for (const auto& [type, count, last] : cases) {
        const Gobo::Profile profile = Gobo::CreateProfile(type);
        ASSERT_EQ(profile.GetCount(), count) << type;
        EXPECT_EQ(profile.GetLast().offset, last.offset) << type;
        EXPECT_FLOAT_EQ(profile.GetLast().angle, last.angle) << type;
        EXPECT_EQ(profile.GetLast().scale, 1) << type;
    }
    // Seven facets are a plain one to begin with and six around it. These are 60 degrees apart, so
    // the last stands at 5 * 60 = 300 degrees, the 5.235988 in the table.
    EXPECT_EQ(Gobo::CreateProfile(17)[0], Gobo::ProfileSegment());

    const auto prism = MakeGobo(12);
    // The result equals the facet's scale of 1 plus its offset of 0.35. Without facets, as in the
    // next line, it is a neutral 1.
    EXPECT_FLOAT_EQ(prism->EvaluateProfile(0.5f), 1.35f);
    EXPECT_EQ(MakeGobo(1)->EvaluateProfile(0.5f), 1);
    EXPECT_EQ(prism->Clone(project.get())->profile.Get(), prism->profile.Get());
}

TEST_F(LibraryItemTest, OldPrismsGetTheirFacetsWhichThenStay) {
    // This version doesn't store the profile, so the seven facets come from the type.
    const auto old = Read<Gobo>(Write(*MakeGobo(17), 2022000004), 2022000004);
    ASSERT_EQ(old->profile.Get().GetCount(), 7);
    // A profile that the type would never give. From 2022000005 on the stored one must win, or
    // changed facets would be lost on reading.
    old->profile.Store({{0.1f, 2, 3}});
    EXPECT_EQ(Read<Gobo>(Write(*old, 2022000005), 2022000005)->profile.Get(), old->profile.Get());
}

TEST_F(LibraryItemTest, GobosStayInStep) {
    Gobo& first = *project->gobos.Append(MakeGobo(1));
    FrameList& list = *project->frameLists.Append(std::make_unique<FrameList>(project.get()));
    // The copies live in different places, one in the project's list of gobos and the other in a
    // frame of a frame list. The clone has the same identity, which is what ties them together.
    const Gobo& second = *list.frames.Append(MakeFrame(nullptr, first.Clone(project.get())))->gobo.Get();
    const Uuid oldIdentity = first.GetIdentity();
    // Tags belong to the single gobo: the edit changes no identity and doesn't reach the copy.
    first.tags.Set(U"summer", true);
    EXPECT_EQ(first.GetIdentity(), oldIdentity);
    EXPECT_EQ(second.tags.Get(), String(U"nature"));
    // The image is part of what the copies share, so this edit gives a new identity and passes
    // both on.
    first.image.Set(MakeImage(), true);
    EXPECT_NE(first.GetIdentity(), oldIdentity);
    EXPECT_EQ(second.GetIdentity(), first.GetIdentity());
    EXPECT_EQ(second.image.Get(), first.image.Get());
}

// Frame lists

TEST_F(LibraryItemTest, FrameListsStayInStep) {
    FrameList& first = *project->frameLists.Append(MakeFrameList());
    FrameList& second = *project->frameLists.Append(first.Clone(project.get(), {}));
    // Compares both lists with the given names, where a star is a gobo and a dash an open frame.
    // The lists must also agree in their identity, or the next edit would no longer find the other
    // one.
    const auto expectFrames = [&](std::vector<String> names) {
        EXPECT_EQ(first.GetIdentity(), second.GetIdentity());
        for (const FrameList* const list : {&first, &second}) {
            ASSERT_EQ(list->frames.GetCount(), names.size());
            for (uint32_t i = 0; i < names.size(); ++i) {
                // The filter is asked first, so a frame with both would show the filter's name.
                const FrameList::Frame& frame = *list->frames.At(i);
                EXPECT_EQ(frame.filter.Get() ? frame.filter->name.Get()
                          : frame.gobo.Get() ? U"*"
                                             : U"-",
                          names[i]);
            }
        }
    };
    const auto undo = [&] { project->GetUndo().Undo(); };
    expectFrames({U"Red", U"*", U"-", U"Blue"});
    first.frames.Insert(2, MakeFrame(MakeFilter(U"Green")), true);
    expectFrames({U"Red", U"*", U"Green", U"-", U"Blue"});
    // Edits go in both directions: this one starts in the second list, and inside a frame instead
    // of in the list itself.
    second.frames.At(2)->filter.Set(MakeFilter(U"Amber"), true);
    expectFrames({U"Red", U"*", U"Amber", U"-", U"Blue"});
    first.frames.At(1)->gobo.Set(nullptr, true);
    expectFrames({U"Red", U"-", U"Amber", U"-", U"Blue"});
    second.frames.RemoveAt(4);
    expectFrames({U"Red", U"-", U"Amber", U"-"});
    // Four edits were made, and four undos take them back in reverse order. Each must restore both
    // lists at once, as otherwise the two would differ in between or need more steps.
    undo();
    expectFrames({U"Red", U"-", U"Amber", U"-", U"Blue"});
    undo();
    expectFrames({U"Red", U"*", U"Amber", U"-", U"Blue"});
    undo();
    expectFrames({U"Red", U"*", U"Green", U"-", U"Blue"});
    undo();
    expectFrames({U"Red", U"*", U"-", U"Blue"});

    // What can't be undone in one list can't be undone in the other either.
    project->GetUndo().Clear();
    first.frames.RemoveAtWithoutUndo(1);
    expectFrames({U"Red", U"-", U"Blue"});
    EXPECT_FALSE(project->GetUndo().CanUndo());
}

TEST_F(LibraryItemTest, AFixturesOwnListOnlyFollows) {
    FrameList& shared = *project->frameLists.Append(MakeFrameList());
    // This list receives the edits of others but doesn't pass on its own.
    FrameList& own =
        *project->frameLists.Append(std::make_unique<FrameList>(project.get(), FrameList::PassEdits::No));
    // Made separately and not cloned, so it has to be given the identity that makes it a copy.
    own.SetIdentity(shared.GetIdentity());
    own.name.Set(U"Own", true);
    EXPECT_EQ(shared.name.Get(), String(U"Wheel"));
    shared.make.Set(U"Other maker", true);
    // The maker isn't passed on, but the name is, and it overwrites the follower's own one.
    EXPECT_TRUE(own.make.Get().IsNullOrEmpty());
    shared.name.Set(U"Shared", true);
    EXPECT_EQ(own.name.Get(), String(U"Shared"));
}

TEST_F(LibraryItemTest, FrameListsAnswerForTheirFrames) {
    const std::unique_ptr<FrameList> list = MakeFrameList();
    EXPECT_TRUE(list->HasGobo());
    // Leaving out the two filters takes their frames away as well. The gobo and the open frame
    // remain.
    EXPECT_EQ(list->Clone(project.get(), {.filters = false})->frames.GetCount(), 2);
    EXPECT_FALSE(list->Clone(project.get(), {.gobos = false})->HasGobo());
    const Vector3f color = list->frames.At(0)->filter->color.Get().GetColorForTemperature(6504);
    // The colours of the filters are multiplied, while the gobo and the open frame change nothing.
    EXPECT_FLOAT_EQ(list->GetCombinedFilterColor().x, color.x * color.x); // Of two equal filters.
}

// Plot symbols

TEST_F(LibraryItemTest, PlotSymbolsKnowTheirPlaceOnThePlan) {
    PlotSymbol symbol(project.get());
    // Even without shapes there is a length of 0.02, though the bounds aren't valid.
    EXPECT_FLOAT_EQ(symbol.GetExtentLength(0), 0.02f);
    EXPECT_FALSE(symbol.GetBounds(0, {}).valid);
    symbol.SetShapes({{0, {{-1, 0}, {0.5f, 1}}}});
    // The y axis is turned round: points from 0 to 1 reach from -1 to 0 on the plan.
    EXPECT_EQ(symbol.GetExtents(), (Extent{{-1, -1, 0}, {0.5f, 0, 0}, true}));
    // The height of 1 and the same 0.02 as for the empty symbol.
    EXPECT_FLOAT_EQ(symbol.GetExtentLength(0), 1.02f);
    EXPECT_FLOAT_EQ(symbol.GetExtentLength(0.6f), 2.02f);

    using Position = PlotSymbol::AnnotationPosition;
    // The label keeps 0.2 from the sides and 0.09 from the top of the extents: 0.5 + 0.2 on the
    // right, -1 - 0.2 on the left and 0 + 0.09 above. The value 3 gives the origin.
    const std::pair<Position, Vector3f> anchors[] = {
        {Position::Above, {0, 0.09f, 0}},
        {Position::Right, {0.7f, 0, 0}},
        {Position::Left, {-1.2f, 0, 0}},
        {Position{3}, {}},
    };
    for (const auto& [position, anchor] : anchors) {
        symbol.fixtureTailPosition.Store(position);
        EXPECT_EQ(symbol.GetLabelAnchor(), anchor);
    }

    // The scale comes first and the offset is then taken off y, so -1 * 2 - 0.5 = -2.5 and 0 * 2 -
    // 0.5 = -0.5. In x the translation gives -1 * 2 + 10 = 8 and 0.5 * 2 + 10 = 11.
    symbol.scale.Store(2);
    symbol.offset.Store(0.5f);
    // On the plan it reaches from -2.5 to -0.5.
    EXPECT_EQ(symbol.GetBounds(0, Matrix4f::CreateTranslation(10, 0, 3)),
              (Extent{{8, -2.5f, 3}, {11, -0.5f, 3}, true}));
    EXPECT_EQ(symbol.GetBounds(1, {}), (Extent{{-2, -6, 0}, {1, -4, 0}, true}));
}

TEST_F(LibraryItemTest, PlotSymbolsStayInStepAndAnnounceTheirLayout) {
    struct Owner : TestObject {
        using TestObject::TestObject;
        // Counts the announcements of a new layout that come up from the symbol, and passes each
        // message on to the base class.
        void ChildItemPropertyChanged(DocumentNode& child, uint32_t id, ChangeFlags flags) override {
            layoutChanges += id == PlotSymbol::LayoutChanged;
            TestObject::ChildItemPropertyChanged(child, id, flags);
        }
        // Without this the project's visitors wouldn't get to the symbol, and it couldn't be found
        // as a copy.
        void AcceptParts(ProjectVisitor& visitor) override { visitor.VisitPlotSymbol(*symbol.Get()); }
        DocumentNodeProperty<PlotSymbol> symbol{this, 0x7B0002};
        int layoutChanges = 0;
    };
    PlotSymbol& listed = *project->plotSymbols.Append(MakeSymbol());
    Owner* owners[2];
    // The loop variable refers to the pointer in the array, so this fills both entries before they
    // are used.
    for (Owner*& owner : owners) {
        owner = static_cast<Owner*>(project->objects.Append(std::make_unique<Owner>(project.get())));
        // A clone keeps the identity of the listed symbol, so three copies exist from here on.
        owner->symbol.Set(listed.Clone(project.get()), false);
    }
    owners[0]->symbol->fixtureWattageY.Set(3, true);
    owners[0]->symbol->name.Set(U"Profile", true);
    // The edit was made at an owner and has to reach the project's own list too, not just the
    // other owner.
    EXPECT_EQ(listed.fixtureWattageY.Get(), 3);
    EXPECT_EQ(listed.name.Get(), String(U"Profile"));
    for (const Owner* const owner : owners) {
        EXPECT_EQ(owner->symbol->fixtureWattageY.Get(), 3);
        EXPECT_EQ(owner->symbol->GetIdentity(), listed.GetIdentity());
        // There were two edits, but only one of them announces a new layout. Each owner hears of
        // it once, also the one whose symbol was changed as a copy.
        EXPECT_EQ(owner->layoutChanges, 1);
    }
}

} // namespace
} // namespace Model::Base
