/*
 * Sends projects through ProjectStream in memory and checks that they come back as they were.
 * Write makes the bytes for a chosen version and Read turns them into a project again;
 * ExpectSurvives then writes that copy a second time and compares both results. Before this second
 * writing the copy has to take over whatever the version can't hold exactly, such as identities.
 * Other tests take the layers off the body with Unpack or Inflate, change the body, wrap it again
 * and check what the reader makes of it. The rest build links between objects, plots, reports and
 * scenes and look for them in the copy.
 */
#include "Model/Base/Project/ProjectStream.h"

#include "Core/IO/CrcStreamReader.h"
#include "Core/IO/CrcStreamWriter.h"
#include "Core/IO/DeflateStreamWriter.h"
#include "Core/IO/InflateStreamReader.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/RandomGenerator.h"
#include "DemoProject/DemoProjects.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/SceneState.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/TestObject.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotReport.h"
#include "Model/Reports/Report.h"
#include "Model/Wizards/Box.h"
#include "Model/Wizards/Curtain.h"
#include "Model/Wizards/Cylinder.h"
#include "Model/Wizards/CylinderHull.h"
#include "Model/Wizards/SphereHull.h"
#include "Model/Wizards/Staircase.h"

#include <gtest/gtest.h>

#include <cmath>
#include <utility>
#include <vector>

#include <zlib.h>

namespace Model::Base {
namespace {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Bytes = Core::Types::Collections::ValBuffer<uint8_t>;

/// Between them they meet each gate of the layers around the pieces.
constexpr uint32_t Versions[] = {220000000,  240000016,  2019000003, 2019002000, 2022000001, 2023000013,
                                 2023000014, 2024000001, 2024000002, 2024000003, 2024000023, 2024000024};

// A failed context is reported with EXPECT and the bytes are still returned, since the ASSERT
// macros work only in functions without a return value.
Bytes Write(const Project& project, uint32_t version) {
    Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    ProjectSerializationContext context(version);
    // Fixed here because results are compared byte by byte and by checksum, so nothing about the
    // context should vary between two calls.
    context.machine = 0;
    ProjectStream::Serialize(project, context, writer);
    EXPECT_FALSE(context.IsFailed());
    return bytes;
}

// Returns null if the bytes can't be opened, and error then tells why. The reader works on the
// memory of bytes, which has to stay unchanged until Deserialize returns.
std::unique_ptr<Project> Read(const Bytes& bytes, ProjectError& error) {
    Core::IO::MemoryStreamReader reader(bytes.GetData(), bytes.GetCount());
    ProjectDeserializationContext context;
    return ProjectStream::Deserialize(context, reader, error);
}

// The order of the visit matters: the helpers below pair the objects of two projects by their
// position in this list. The pointers belong to the project and last only as long as its objects
// do.
std::vector<Object*> GetObjects(Project& project) {
    std::vector<Object*> objects;
    Selection::ObjectVisitor([&objects](Object& object) {
        objects.push_back(&object);
    }).VisitProject(project);
    return objects;
}

/// How every object looks in every scene.
std::vector<std::pair<bool, Matrix4f>> GetStates(Project& project) {
    // Objects form the outer loop and scenes the inner one. With 3 scenes, object 1 in scene 2 is
    // entry 1 * 3 + 2 = 5, so two lists match only if objects and scenes have the same order.
    std::vector<std::pair<bool, Matrix4f>> states;
    for (const Object* const object : GetObjects(project)) {
        for (const Scene* const scene : project.scenes)
            states.push_back({object->GetHidden(scene), object->GetTransformation(scene)});
    }
    return states;
}

/// Such objects are left out of the stream.
void RemoveWhatVersionLacks(DocumentNodeList<Object>& objects, uint32_t version) {
    const ProjectSerializationContext context(version);
    // Runs from the end, as a removal shifts only the objects behind it. With 3 objects i is 2, 1
    // and 0; with none the test fails at once, before the unsigned index can wrap round. Groups
    // are entered only if they stay.
    for (uint32_t i = objects.GetCount(); i-- > 0;) {
        Object& object = *objects.At(i);
        if (!object.CanSerialize(context))
            objects.RemoveAtWithoutUndo(i);
        else if (object.GetKind() == Object::Kind::Group)
            RemoveWhatVersionLacks(static_cast<Group&>(object).members, version);
    }
}

/// Labels are stored without an identity, and so were groups.
void TakeIdentities(Project& project, Project& source) {
    // Objects are matched by position alone. Without equal identities the second writing would
    // differ from the first even if nothing had been lost.
    const std::vector<Object*> objects = GetObjects(project);
    const std::vector<Object*> sources = GetObjects(source);
    ASSERT_EQ(objects.size(), sources.size());
    for (size_t i = 0; i < objects.size(); ++i)
        objects[i]->SetIdentity(sources[i]->GetIdentity());
}

/// Once, light sources had a colour temperature. It comes back nearly the same.
void TakeWhites(Project& project, Project& source) {
    const std::vector<Object*> objects = GetObjects(project);
    const std::vector<Object*> sources = GetObjects(source);
    for (size_t i = 0; i < objects.size(); ++i) {
        // The type decides whether the casts below are allowed, and it is read from the copy only.
        // So both projects must hold the same kinds of object in the same order.
        if (objects[i]->GetTypeValue() != TypeValue::LightingFixture)
            continue;
        LightingFixtureLightSource* const lamp =
            static_cast<const LightingFixture*>(objects[i])->GetMainLightSource();
        if (!lamp)
            continue;
        const auto& white = static_cast<const LightingFixture*>(sources[i])->GetMainLightSource()->white;
        EXPECT_NEAR(lamp->white.x, white.x, 1e-3f);
        EXPECT_NEAR(lamp->white.y, white.y, 1e-3f);
        // The exact value replaces the near one once it has passed the check. Otherwise a rounding
        // difference could show up when the copy is written again and compared byte by byte.
        lamp->white = white;
    }
}

/// Nothing that the version can hold is lost on the way.
std::unique_ptr<Project> ExpectSurvives(Project& project, uint32_t version) {
    SCOPED_TRACE(version);
    // This changes the caller's project for good, as does clearing the reports. Callers therefore
    // build a new project for each version.
    RemoveWhatVersionLacks(project.objects, version);
    // Versions are compared as plain numbers, so the nine-digit 240000016 counts as older than
    // 2019000002, and both lose their reports here.
    if (version < 2020000003)
        project.reports.Clear();
    ProjectError error;
    const Bytes written = Write(project, version);
    auto copy = Read(written, error);
    EXPECT_TRUE(copy) << error.detail.ToStdString();
    if (copy) {
        TakeIdentities(*copy, project);
        // Trimming from the end keeps the project's own materials only if the new ones stand
        // behind them. With 5 in the copy and 3 in the project, numbers 4 and 3 go.
        while (copy->materials.GetCount() >
               project.materials.GetCount()) // Some were colours, and are new ones now.
            copy->materials.RemoveAtWithoutUndo(copy->materials.GetCount() - 1);
        if (version < 230000009)
            TakeWhites(*copy, project);
        // Comparing the bytes covers whatever the version stores, without a list of fields that
        // would have to grow with the model.
        EXPECT_EQ(Write(*copy, version), written);
        // Equal bytes can't reveal a value that the writer leaves out both times, so hidden flags
        // and transformations are also compared directly.
        EXPECT_EQ(GetStates(*copy), GetStates(project)); // Scenes kept them once.
    }
    // May be null, as the checks above don't end the function. A caller that uses the copy has to
    // test it first.
    return copy;
}

TEST(ProjectStreamTest, EveryVersionReadsWhatWasWrittenForIt) {
    for (const uint32_t version : Versions) {
        const auto project = DemoProjects::CreateCollection(DemoProjects::GetRows());
        project->text5.Store(U"");
        project->transformOffset.Store({1, 2, 3});
        project->sequentialChannelGap.Store(7);
        // Differs from 1080, which older versions give back, so a height that was really read can
        // be told from a default.
        project->mediaHeight.Store(720);
        project->mirrorsCopy.Store(true);
        const auto copy = ExpectSurvives(*project, version);
        ASSERT_TRUE(copy);
        // What the version can't hold has its defaults.
        EXPECT_EQ(copy->text5.Get().IsNull(), version < 2021000002);
        // Of the listed versions only 220000000 lies below 240000004 and falls back to 1080.
        EXPECT_EQ(copy->mediaHeight.Get(), version < 240000004 ? 1080 : 720);
        EXPECT_EQ(copy->mirrorsCopy.Get(), version >= 2021000006);
        EXPECT_EQ(copy->currentScene.Get()->name.Get(), U"Day");
    }
}

TEST(ProjectStreamTest, EachRowOfTheCollectionSurvivesItsVersions) {
    for (const CollectionRow& row : DemoProjects::GetRows()) {
        SCOPED_TRACE(row.name);
        for (const uint32_t change : row.versions) {
            // Tests both sides of each change: for a change in 240000004 these are 240000003, the
            // last version without it, and 240000004, the first with it. The project holds this
            // single row, so a failure points at one kind of content.
            for (const uint32_t version : {change - 1, change})
                ExpectSurvives(*DemoProjects::CreateCollection({&row, 1}), version);
        }
    }
}

/// As the newest version packs what a stream without layers holds.
Bytes Pack(const uint8_t* body, uint32_t size) {
    Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    // This byte and the four of the version stand in front of the checked part, which begins with
    // the next writer. Unpack skips exactly these 5 bytes.
    writer.Write<uint8_t>(0);
    writer.Write<uint32_t>(ProjectStream::NewestVersion);
    Core::IO::CrcStreamWriter checked(writer);
    // Unpack takes the same string and byte off again, in this order, before it inflates. A change
    // to one function needs the same change in the other.
    checked.WriteString({});
    checked.Write<uint8_t>(0);
    Core::IO::DeflateStreamWriter packed(checked, 1);
    packed.Write(body, size);
    // The order matters. Deflate holds back data until it is finished, and those last bytes still
    // have to pass through the checksum writer before that one is closed.
    packed.Finish();
    checked.Finish();
    return bytes;
}

Bytes Inflate(Core::IO::StreamReader& source) {
    Core::IO::InflateStreamReader packed(source);
    Bytes body;
    // Makes room for 1 MiB, then shrinks to the number of bytes that were really read. Bodies used
    // in these tests have to fit into that.
    body.SetCount(1024 * 1024);
    body.SetCount(packed.ReadSome(body.GetData(), body.GetCount()));
    return body;
}

Bytes Unpack(const Bytes& bytes) {
    Core::IO::MemoryStreamReader reader(bytes.GetData(), bytes.GetCount());
    reader.Seek(5, true);
    Core::IO::CrcStreamReader checked(reader);
    checked.ReadString();
    checked.Read<uint8_t>();
    return Inflate(checked);
}

/// Size and checksum were worked out by hand, without this program.
TEST(ProjectStreamTest, TheSmallestProjectHasTheseBytes) {
    // The body is measured unpacked, since different zlib versions may compress the same data to
    // different bytes.
    const Bytes body = Unpack(Write(*DemoProjects::CreateSmallest(), ProjectStream::NewestVersion));
    EXPECT_EQ(body.GetCount(), 872);
    // An Adler-32 checksum starts from 1, hence the first argument.
    EXPECT_EQ(adler32(1, body.GetData(), body.GetCount()), 0x8F032B1E);
}

// Each call builds its own demo, so this fails as soon as building or writing brings in something
// random, such as a new identity or the current time.
TEST(ProjectStreamTest, TheDemoIsTheSameEachTime) {
    const Bytes first = Write(*DemoProjects::CreateDemo(), ProjectStream::NewestVersion);
    const Bytes second = Write(*DemoProjects::CreateDemo(), ProjectStream::NewestVersion);
    EXPECT_TRUE(std::ranges::equal(first, second));
}

/// For more of them: --gtest_shuffle --gtest_repeat=1000
TEST(ProjectStreamTest, DamagedProjectsDoNoHarm) {
    std::vector<Bytes> newest;
    std::vector<Bytes> old; // Neither checked nor packed.
    for (const CollectionRow& row : DemoProjects::GetRows()) {
        const auto project = DemoProjects::CreateCollection({&row, 1});
        // Kept unpacked, so that faults can be put into the content itself and packed afterwards.
        newest.push_back(Unpack(Write(*project, ProjectStream::NewestVersion)));
        old.push_back(Write(*project, 2019000002));
    }
    // Without shuffling, GoogleTest gives 0 here and each run makes the same damage. With
    // shuffling and repeating, the seed changes from one round to the next.
    Core::RandomGenerator random(static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed()));
    int opened = 0;
    for (int i = 0; i < 200; ++i) {
        const size_t row = random.Next() % newest.size();
        // Rounds 0, 4, 8 and so on, 50 of the 200, take an old stream; the others take a body of
        // the newest version.
        Bytes bytes = i % 4 ? newest[row] : old[row];
        // Puts in 1 to 4 random bytes, which may hit the same place twice. Places start at 5, so
        // an old stream keeps its header and is still read as its version. Data of 5 bytes or
        // fewer would make the remainder a division by zero.
        for (uint32_t faults = 1 + random.Next() % 4; faults > 0; --faults)
            bytes[5 + random.Next() % (bytes.GetCount() - 5)] = static_cast<uint8_t>(random.Next() >> 8);
        // About one in eight is also cut short. Of 872 bytes, 5 to 871 remain, so at least one is
        // lost.
        if (random.Next() % 8 == 0)
            bytes.SetCount(5 + random.Next() % (bytes.GetCount() - 5));
        ProjectError error;
        // Pack works out the checksum after the damage was done. The faults thus reach the code
        // that reads the content, instead of being turned away by the checksum.
        const auto copy = Read(i % 4 ? Pack(bytes.GetData(), bytes.GetCount()) : bytes, error);
        // A project and an error exclude each other: a null result needs a code, and an opened
        // project must not carry one.
        EXPECT_EQ(copy != nullptr, error.code == ProjectError::Code::None);
        opened += copy != nullptr;
    }
    // Some faults merely change a value and others break the structure. If nearly all or nearly
    // none of the 200 opened, the rounds would exercise only one of these two outcomes.
    EXPECT_GT(opened, 20);
    EXPECT_LT(opened, 180);
}

/// Numbers from a file neither hang the program nor fill its memory, and they leave everything else in place.
TEST(ProjectStreamTest, SceneryOfAnySizeIsOpened) {
    const auto project = Project::Create();
    for (const float width : {1e9f, -5.0f, NAN}) {
        auto smoke = std::make_unique<Smoke>(project.get());
        smoke->width.Store(width);
        project->objects.AppendWithoutUndo(std::move(smoke));
        auto box = std::make_unique<Wizards::Box>(project.get());
        box->width.Store(width);
        project->objects.AppendWithoutUndo(std::move(box));
    }
    // Takes one or more pointers to members and stores the largest 32-bit integer in each, so the
    // sphere hull gets both of its counts in one call.
    const auto addEndless = [&]<typename T, typename... Counts>(std::unique_ptr<T> wizard, Counts... counts) {
        ((wizard.get()->*counts).Store(INT32_MAX), ...);
        project->objects.AppendWithoutUndo(std::move(wizard));
    };
    addEndless(std::make_unique<Wizards::Cylinder>(project.get()), &Wizards::Cylinder::sections);
    addEndless(std::make_unique<Wizards::CylinderHull>(project.get()), &Wizards::CylinderHull::sections);
    addEndless(std::make_unique<Wizards::Staircase>(project.get()), &Wizards::Staircase::sections);
    addEndless(std::make_unique<Wizards::SphereHull>(project.get()), &Wizards::SphereHull::rotationSections,
               &Wizards::SphereHull::heightRotationSections);
    auto curtain = std::make_unique<Wizards::Curtain>(project.get());
    curtain->waveLength.Store(0);
    project->objects.AppendWithoutUndo(std::move(curtain));
    // T is deduced from the property and from the value, and both must agree. That is why an angle
    // is given as 0.0f; a plain 0 wouldn't compile for a float property.
    const auto addTruss = [&project]<typename T>(uint32_t type, DocumentProperty<T> Truss::*property,
                                                 T value) {
        auto truss = std::make_unique<Truss>(project.get());
        truss->type.Store(static_cast<TrussShape::Type>(type));
        ((*truss).*property).Store(value);
        project->objects.AppendWithoutUndo(std::move(truss));
    };
    addTruss(408, &Truss::circleAngle, 0.0f);
    addTruss(400, &Truss::sectionLength, 1e30f);
    addTruss(400, &Truss::sectionWidth, NAN);
    addTruss(400, &Truss::verticalBracingCount, 2'000'000'000);
    // Stands last with its ordinary values. Its bounds are checked at the end, to show that the
    // extreme objects before it didn't disturb it.
    project->objects.AppendWithoutUndo(std::make_unique<FocusPlane>(project.get()));
    ProjectError error;
    const auto copy = Read(Write(*project, ProjectStream::NewestVersion), error);
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->objects.GetCount(), project->objects.GetCount());
    // Adds up the faces of all three smokes. Even the one that is 1e9 wide must get by with a
    // small model.
    uint32_t faces = 0;
    for (Object* const object : copy->objects) {
        if (object->GetKind() == Object::Kind::Smoke)
            faces += static_cast<const Smoke*>(object)->body->model.Get()->GetModel().GetFaceCount();
        EXPECT_TRUE(std::isfinite(object->GetBounds({}).maximum.x));
    }
    EXPECT_LT(faces, 1000);
    EXPECT_EQ(copy->objects.GetLast()->GetBounds({}).maximum.x, 6);
}

TEST(ProjectStreamTest, ObjectsFindTheirMotionFixture) {
    // The table of readers is shared by the whole program, so this entry has to be taken out again
    // below. It wraps the normal reader and also enters the object under its identity, which is
    // where links to motion fixtures are looked up.
    Object::GetReaders()[TestObject::TestKind] = [](ProjectDeserializationContext& context,
                                                    Core::IO::StreamReader& reader, Project& owner) {
        std::unique_ptr<Object> object = TestObject::Read(context, reader, owner);
        context.motionFixtures.emplace(object->GetIdentity(), object.get());
        return object;
    };
    const auto project = Project::Create();
    const auto add = [&project]() -> Object& {
        return *project->objects.Append(std::make_unique<TestObject>(project.get()));
    };
    Object& rider = add();
    // The rider is object 0 and its fixture object 1, so the link points to something that is read
    // only later.
    rider.motionFixture.Set(&add(), false);
    // Belongs to no list of the project. Its identity gets into the stream through the link, but
    // no object with that identity does.
    TestObject unknown(project.get());
    add().motionFixture.Set(&unknown, false);
    ProjectError error;
    const auto copy = Read(Write(*project, ProjectStream::NewestVersion), error);
    // Comes before the ASSERT, which would leave the test at once and let the reader stay behind
    // for other tests.
    Object::GetReaders().erase(TestObject::TestKind);
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->objects.At(0)->motionFixture.Get(), copy->objects.At(1));
    EXPECT_FALSE(copy->objects.At(2)->motionFixture.Get());
    // An identity that matched nothing must be dropped as well, not kept waiting.
    EXPECT_TRUE(copy->objects.At(2)->pendingMotionFixture.IsNil());
}

TEST(ProjectStreamTest, PlotsFindTheirReports) {
    const auto project = Project::Create();
    // Is never appended to the project's reports, so the item that points to it must come back
    // without a report.
    Reports::Report lost(project.get());
    const auto addPlot = [&project]() -> Plots::Plot& {
        return *project->plots.Append(std::make_unique<Plots::Plot>(project.get()));
    };
    // Plot 0 links forward to plot 1, and plot 2 links back to plot 0. Together they cover targets
    // that are read after and before the plot that names them.
    Plots::Plot& plot = addPlot();
    plot.linkedPlot.Set(&addPlot(), false);
    addPlot().linkedPlot.Set(&plot, false);
    project->reports.Append(std::make_unique<Reports::Report>(project.get()));
    for (Reports::Report* const one : {&lost, project->reports.At(0)}) {
        auto item = std::make_unique<Plots::PlotReport>(project.get());
        item->report.Set(one, false);
        plot.items.Append(std::move(item));
    }
    ProjectError error;
    const auto copy = Read(Write(*project, ProjectStream::NewestVersion), error);
    ASSERT_TRUE(copy);
    const Plots::Plot& read = *copy->plots.At(0);
    EXPECT_FALSE(static_cast<const Plots::PlotReport&>(*read.items.At(0)).report.Get());
    EXPECT_EQ(static_cast<const Plots::PlotReport&>(*read.items.At(1)).report.Get(), copy->reports.At(0));
    EXPECT_EQ(read.linkedPlot.Get(), copy->plots.At(1));
    EXPECT_EQ(copy->plots.At(2)->linkedPlot.Get(), &read);
}

/// One of each kind, as no program writes them any more.
Bytes MakeOldReports(uint32_t version) {
    Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    // The part that all four kinds have in common; what follows it depends on the kind.
    const auto begin = [&writer](uint32_t kind) {
        writer.Write<uint32_t>(kind);
        writer.WriteString(U"Name");
        writer.WriteString(U"General");
        writer.WriteUuid({});
    };
    writer.Write<uint32_t>(4);
    begin(0);
    for (int section = 0; section < 6; ++section) {
        writer.Write<bool>(true);
        // Of the two versions in the test below, 240000000 has this additional string and
        // 2019000020 doesn't.
        if (section == 5 && version < 240000001)
            writer.WriteString(U"Extra");
        writer.WriteString(U"Text");
    }
    begin(1);
    writer.Write<uint32_t>(0);
    // The flags exist from 240000002 on, so 240000000 gets none and 2019000020 gets seven.
    for (int column = 0; column < (version < 240000002 ? 0 : 7); ++column)
        writer.Write<bool>(true);
    writer.Write<uint16_t>(0); // Without notes.
    begin(2);
    begin(3);
    writer.Write<bool>(true);
    return bytes;
}

TEST(ProjectStreamTest, OldReportsAreReadToTheirEnd) {
    const auto project = Project::Create();
    // The address, scene and layer are stored behind the reports. They get values that can be
    // recognised, as they would come out wrong if the reports were read a byte too far or too
    // short.
    project->patchStartAddress.channel.Store(100);
    project->currentScene.Set(project->scenes.Append(std::make_unique<Scene>(project.get())), false);
    project->currentDrawingLayer.Set(project->layers.Append(std::make_unique<Layer>(project.get())), false);
    using Span = std::span<const uint8_t>;
    for (const uint32_t version : {240000000, 2019000020}) {
        SCOPED_TRACE(version);
        // True for 2019000020 only. That version is packed but has no checksum layer, so Pack and
        // Unpack don't fit here.
        const bool isPacked = version >= 2019000003;
        constexpr uint32_t HeaderSize = 5;
        constexpr uint32_t SizeBehindReports = 18 + 4 + 4 + 16 + 16; // Patch, two numbers, scene and layer.
        const Bytes written = Write(*project, version);
        Core::IO::MemoryStreamReader reader(written.GetData(), written.GetCount());
        reader.Seek(HeaderSize, true);
        const Bytes body = isPacked ? Inflate(reader) : Bytes(Span(written).subspan(HeaderSize));
        // Counts 58 bytes back from the end. In a body of 300 bytes, end is 242 and the number of
        // reports fills bytes 238 to 241; these four are replaced together with the reports.
        const uint32_t end = body.GetCount() - SizeBehindReports;
        Bytes changed(Span(body).first(end - 4)); // The number of reports was 0.
        changed.Append(Span(MakeOldReports(version)));
        changed.Append(Span(body).subspan(end));

        // Keeps the header as it was written, so the changed stream is read as the same version.
        Bytes bytes(Span(written).first(HeaderSize));
        Core::IO::MemoryStreamWriter writer(bytes);
        if (isPacked) {
            Core::IO::DeflateStreamWriter packed(writer, 1);
            packed.Write(changed.GetData(), changed.GetCount());
            packed.Finish();
        } else {
            writer.Write(changed.GetData(), changed.GetCount());
        }
        ProjectError error;
        const auto copy = Read(bytes, error);
        ASSERT_TRUE(copy) << error.detail.ToStdString();
        ASSERT_EQ(copy->reports.GetCount(), 4);
        // Eight tables come from the six sections of the first kind, and one from each of the
        // others.
        const uint32_t tables[] = {8, 1, 1, 1};
        for (uint32_t i = 0; i < 4; ++i) {
            EXPECT_EQ(copy->reports.At(i)->tables.GetCount(), tables[i]) << i;
            EXPECT_EQ(copy->reports.At(i)->generalText.Get(), U"General");
        }
        // The last table must hold the text itself, not the additional string that stands before
        // it in 240000000.
        EXPECT_EQ(copy->reports.At(0)->tables.At(7)->text.Get(), U"Text");
        // Here isPacked merely tells the two versions apart. The number of columns goes with the
        // seven flags, not with the packing.
        EXPECT_EQ(copy->reports.At(1)->tables.At(0)->columns.GetCount(), isPacked ? 13 : 10);
        EXPECT_EQ(copy->patchStartAddress.channel.Get(), 100);
        EXPECT_EQ(copy->currentScene.Get(), copy->scenes.At(0));
        EXPECT_EQ(copy->currentDrawingLayer.Get(), copy->layers.At(0));
    }
}

TEST(ProjectStreamTest, ObjectsThatOldScenesLackStandWhereTheyStandNow) {
    const auto project = Project::Create();
    for (int i = 0; i < 3; ++i)
        project->scenes.Append(std::make_unique<Scene>(project.get()));
    project->currentScene.Set(project->scenes.At(0), false);
    Object& plane = *project->objects.Append(std::make_unique<FocusPlane>(project.get()));
    plane.includeInScenes.Set(true, false);
    plane.SetTransformation(Matrix4f::CreateTranslation(1, 0, 0), false);
    // Gives the second scene a state of its own, hidden and at x = 2, while the plane itself
    // stands at x = 1.
    plane.sceneStates.Set(*project->scenes.At(1), true, Matrix4f::CreateTranslation(2, 0, 0), false);
    ASSERT_EQ(plane.sceneStates.GetCount(), 3);
    // Leaves the third scene without a state for the plane, as in a project where the object was
    // never entered there.
    plane.sceneStates.RemoveAtWithoutUndo(2);

    ProjectError error;
    const auto copy = Read(Write(*project, 2024000003), error);
    ASSERT_TRUE(copy);
    const Object& read = *copy->objects.At(0);
    EXPECT_EQ(read.sceneStates.GetCount(), 3);
    // The third place is 1, the plane's own, because its state has to be filled in on reading. The
    // second keeps its 2 and is the only hidden one.
    const float places[] = {1, 2, 1};
    for (uint32_t i = 0; i < 3; ++i) {
        EXPECT_EQ(read.GetTransformation(copy->scenes.At(i)).GetTranslation().x, places[i]);
        EXPECT_EQ(read.GetHidden(copy->scenes.At(i)), i == 1);
    }
}

TEST(ProjectStreamTest, NothingFollowsAProject) {
    Bytes bytes = Write(*DemoProjects::CreateSmallest(), 2019000002); // Neither checked nor packed.
    // In this plain layout the byte stands directly behind the content. The reader must notice
    // that data is left over, even though the whole project was read without trouble.
    bytes.Add(0);
    ProjectError error;
    EXPECT_FALSE(Read(bytes, error));
    EXPECT_EQ(error.code, ProjectError::Code::Unreadable);
    EXPECT_EQ(error.detail, U"1 trailing project bytes.");
}

} // namespace
} // namespace Model::Base
