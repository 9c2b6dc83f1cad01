/*
 * Tests how project files are loaded, refused and rescued. Most tests let ProjectFileWriter make
 * the bytes, put them into a temporary folder, load them through ProjectFile and look at the error
 * code and at the project. The bytes are a current stream, a tree of blocks as old projects have
 * it, or something damaged on purpose. Opening, unlike loading, also deals with the backup beside
 * the file, so those tests follow which of the two files exist after each step. The last two tests
 * look at conversions that old projects need: materials made from colours, and plot styles shared
 * by plots.
 */
#include "Model/Base/Project/ProjectFile.h"

#include "Core/Concurrency/WorkerPool.h"
#include "Core/IO/Directory.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Cameras/RenderingSettings.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/ConvertedMaterials.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/UISettings.h"
#include "Model/Base/Resources/Gobo.h"
#include "Model/Base/Resources/ImageStoredImageData.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Plots/PlotStyle.h"
#include "ProjectFileWriter.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <set>
#include <utility>
#include <vector>

namespace Model::Base {
namespace {

using Core::IO::File;
using Core::Types::String;
using Bytes = ProjectFileWriter::Bytes;
using Code = ProjectError::Code;

// Gives each test a folder of its own and a place for the project that was loaded last.
class ProjectFileTest : public testing::Test {
protected:
    String GetPath(const char* name) const { return String::FromUtf8(folder_ / name); }
    void Save(const char* name, const Bytes& bytes) const {
        // A failed ASSERT leaves only this helper, not the test that called it.
        ASSERT_TRUE(ProjectFileWriter::Save(GetPath(name), bytes));
    }
    // Replaces the project of the previous call, so pointers and references into that one end
    // here. It also checks for each file that there is a project exactly if there is no error.
    Code Load(const char* name) {
        ProjectError error;
        project = ProjectFile::Load(GetPath(name), error);
        EXPECT_EQ(project != nullptr, error.code == Code::None);
        return error.code;
    }

    // Another version than the newest gives files of the past, or of a future that this program
    // can't read.
    static Bytes GetProject(const String& name, uint32_t version = ProjectStream::NewestVersion) {
        const auto project = Project::Create();
        project->projectName.Store(name);
        ProjectSerializationContext context(version);
        return ProjectFileWriter::GetBytes(*project, context);
    }

    std::unique_ptr<Project> project;

private:
    const TemporaryFolder folder_;
};

TEST_F(ProjectFileTest, SaysWhyAFileIsNoProject) {
    const Bytes whole = GetProject(U"a");
    Save("whole.tvp", whole);
    EXPECT_EQ(Load("whole.tvp"), Code::None);
    EXPECT_EQ(project->file->GetPath(), GetPath("whole.tvp"));

    EXPECT_EQ(Load("missing.tvp"), Code::NotFound);
    std::filesystem::create_directory(GetPath("folder.tvp").ToStdString());
    EXPECT_EQ(Load("folder.tvp"), Code::NotReadable);
    Save("empty.tvp", {});
    EXPECT_EQ(Load("empty.tvp"), Code::Incomplete);
    Bytes longer = whole;
    // The file starts with its own length in four bytes, lowest first. Raising it makes the file
    // promise more than it holds, as if its end had been cut off.
    ++longer[0];
    Save("longer.tvp", longer);
    EXPECT_EQ(Load("longer.tvp"), Code::Incomplete);
    Bytes damaged = whole;
    // One flipped bit leaves the length right, so the damage shows only in the checksum.
    damaged[100] ^= 1;
    Save("damaged.tvp", damaged);
    ProjectError error;
    // This goes past Load, which returns only the code, because the detail is of interest here as
    // well.
    EXPECT_FALSE(ProjectFile::Load(GetPath("damaged.tvp"), error));
    EXPECT_EQ(error.code, Code::Damaged);
    EXPECT_TRUE(error.detail.StartsWith(U"CRC mismatch ("));
    // The length is right: 4 bytes for itself, 8 for the name with its zero and 2 more. So the
    // file isn't Incomplete, but the two bytes are too few for what should follow the name.
    Save("short.tvp", {14, 0, 0, 0, 'P', 'r', 'o', 'j', 'e', 'c', 't', 0, 1, 2});
    EXPECT_EQ(Load("short.tvp"), Code::Unreadable);
    // Again the length is right, 4 + 4, but the name of a project is missing.
    Save("number.tvp", {8, 0, 0, 0, 1, 2, 3, 4});
    EXPECT_EQ(Load("number.tvp"), Code::NoProject);
    // This one is a whole tree, and only its name tells that it is something else.
    Save("model.tvp", ProjectFileWriter::Frame(BlockTreeWriter("BodyModel")));
    EXPECT_EQ(Load("model.tvp"), Code::NoProject);
    Save("future.tvp", GetProject(U"a", ProjectStream::NewestVersion + 1));
    EXPECT_EQ(Load("future.tvp"), Code::TooNew);
}

// The smallest useful project, written down byte by byte and not by this program.
constexpr uint8_t SmallestProject[] = {
    0x0A, 0x01, 0x00, 0x00, 0x50, 0x72, 0x6F, 0x6A, 0x65, 0x63, 0x74, 0x00, 0x00, 0x00, 0x00, 0x00, 0x01,
    0x00, 0x00, 0x00, 0x53, 0x6F, 0x66, 0x74, 0x77, 0x61, 0x72, 0x65, 0x56, 0x65, 0x72, 0x73, 0x69, 0x6F,
    0x6E, 0x00, 0x04, 0x00, 0x00, 0x00, 0x18, 0xCA, 0xA3, 0x78, 0x00, 0x00, 0x00, 0x00, 0x00, 0x18, 0xCA,
    0xA3, 0x78, 0xC9, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x78, 0x5E, 0x63, 0x65, 0x60, 0x60,
    0x70, 0x49, 0xCD, 0xCD, 0x07, 0x52, 0xC4, 0x01, 0x46, 0x88, 0xB2, 0x06, 0xFB, 0x16, 0x66, 0x06, 0x06,
    0x10, 0x07, 0x48, 0x31, 0x34, 0x00, 0x31, 0x23, 0x10, 0x30, 0x41, 0xE4, 0xEC, 0x40, 0x24, 0x88, 0x0D,
    0xC2, 0x50, 0x0D, 0x0C, 0x0A, 0x8E, 0x0C, 0x0D, 0xD6, 0xAE, 0xC4, 0x59, 0x82, 0x5D, 0x15, 0xC8, 0x24,
    0x98, 0x69, 0x10, 0x16, 0x82, 0x07, 0xD1, 0x81, 0x2C, 0x86, 0xCC, 0x6E, 0x60, 0x67, 0x60, 0xB0, 0x60,
    0xC1, 0x65, 0x37, 0x4C, 0x25, 0xCC, 0xB5, 0xE8, 0xA6, 0xE2, 0xD6, 0xC7, 0x08, 0xF2, 0x35, 0x28, 0x30,
    0x20, 0x18, 0x08, 0x04, 0x95, 0x8C, 0x5D, 0x42, 0xD3, 0xCA, 0x3B, 0x66, 0xAE, 0xDA, 0x7D, 0xE6, 0xEE,
    0xBB, 0xFF, 0x90, 0xA0, 0xC2, 0x34, 0x80, 0x18, 0xB1, 0x05, 0x8E, 0x28, 0x26, 0xA3, 0x18, 0x42, 0x8C,
    0x7E, 0x98, 0xDD, 0xA4, 0xA8, 0x45, 0x77, 0x29, 0x92, 0xCF, 0xC8, 0xB6, 0x9F, 0x8C, 0x28, 0x07, 0x79,
    0xDD, 0xC4, 0x09, 0xA1, 0x51, 0xE1, 0x34, 0x30, 0xE1, 0x34, 0xD8, 0x9D, 0x3D, 0x73, 0xC6, 0x16, 0x16,
    0xDE, 0x0C, 0x0C, 0xFF, 0x81, 0x00, 0x47, 0x54, 0x41, 0xA2, 0xFA, 0x04, 0xD0, 0x84, 0x2D, 0xCE, 0x0C,
    0x0C, 0x0B, 0x1C, 0x80, 0x34, 0x92, 0x69, 0x64, 0x38, 0x08, 0xA7, 0x16, 0x62, 0xD3, 0x0A, 0x00, 0x8F,
    0x03, 0x2B, 0x1E, 0xDB, 0x50, 0x4F, 0xA2, 0x00, 0x00, 0x00, 0x00,
};

// The other files here come from ProjectFileWriter, so a mistake shared by writing and reading
// could go unnoticed. These fixed bytes would reveal it.
TEST_F(ProjectFileTest, ReadsAFileThatItDidNotWrite) {
    Bytes bytes;
    bytes.Append(SmallestProject, sizeof(SmallestProject));
    Save("smallest.tvp", bytes);
    ASSERT_EQ(Load("smallest.tvp"), Code::None);
    EXPECT_EQ(project->projectName.Get(), U"Demo");
    ASSERT_EQ(project->views.GetCount(), 1);
    // The reference points into the loaded project and ends with the next Load.
    const SimulatorView& view = *project->views.At(0);
    EXPECT_EQ(view.type.Get(), SimulatorView::Types::Live);
    EXPECT_EQ(view.camera->GetTransformation().GetTranslation().z, 20);
    EXPECT_EQ(view.camera->GetIdentity(), Core::Types::Uuid("00112233-4455-6677-8899-aabbccddeeff"));
}

/// Decoded by others while the project is read, or by the reader itself.
TEST_F(ProjectFileTest, DamagedPicturesCountAsNone) {
    using Core::Imaging::Alpha;
    using Core::Imaging::Image;
    const auto source = Project::Create();
    ImageStore* const store = source->imageStore.Get();
    const auto addGobo = [&](const ImageStoredImage::Handle& image) {
        source->gobos.AppendWithoutUndo(std::make_unique<Gobo>(source.get()))->image.Store(image);
    };
    const auto makeImage = [](const Core::Types::Uuid& id) {
        return Image::Create(id, 2, 2, Alpha::Present, Core::Imaging::PixelFormat::Bgra8);
    };
    const auto whole = ImageStoredImage::Create(makeImage(Core::Types::Uuid::Create()), store);
    addGobo(whole);
    for (const bool hasDamaged : {false, true}) {
        if (hasDamaged) {
            // These three bytes are no picture. The image made next gets their identity in the
            // same store, so what is written for it can't be decoded later.
            const auto noPicture = ImageStoredImageData::Create(
                Core::Imaging::ImageData::Create(Bytes{1, 2, 3}, Alpha::Present), store);
            const auto damaged = ImageStoredImage::Create(makeImage(noPicture->GetId()), store);
            // Two gobos share the damaged image, so the reader meets the same failure twice in one
            // file.
            addGobo(damaged);
            addGobo(damaged);
        }
        // The source grows from round to round. The first file has two whole gobos; the second has
        // whole, whole, damaged, damaged, whole.
        addGobo(whole);
        ProjectSerializationContext context(ProjectStream::NewestVersion);
        Save("gobos.tvp", ProjectFileWriter::GetBytes(*source, context));
        // Each file is read twice, first without workers and then with four, and has to give the
        // same result. Stopping follows in both cases, even if none were started.
        for (const bool hasWorkers : {false, true}) {
            if (hasWorkers)
                Core::Concurrency::StartWorkers(4);
            EXPECT_EQ(Load("gobos.tvp"), Code::None);
            Core::Concurrency::StopWorkers();
            ASSERT_EQ(project->gobos.GetCount(), source->gobos.GetCount());
            for (const Gobo* const gobo : project->gobos) {
                const ImageStoredImage* const image = gobo->image.Get().Get();
                // With the order above, the gobos at 0, at 1 and at the end have a picture in both
                // rounds. In the first round the one at 1 is also the last.
                const bool isWhole = gobo == project->gobos.At(0) || gobo == project->gobos.GetLast() ||
                                     gobo == project->gobos.At(1);
                ASSERT_EQ(image != nullptr, isWhole);
                ASSERT_TRUE(!image || image->GetImage()->GetWidth() == 2);
            }
            // The whole gobos share a single image, and the damaged one leaves nothing behind in
            // the store.
            EXPECT_EQ(project->imageStore->GetCount(), 1);
        }
    }
}

TEST_F(ProjectFileTest, LeavesOutTheSettingsOfAnotherMachine) {
    // One more than the number of this machine is a different number even if it wraps around to 0.
    const uint32_t otherMachine = Core::Process::GetSystemVolumeSerialNumber() + 1;
    const Core::Types::Uuid item = Core::Types::Uuid::Create();
    const auto written = Project::Create();
    written->renderingSettings->prioritise.Store(4);
    written->renderingSettings->adaptiveQuality.Store(false);
    written->renderingSettings->resolutionLimit.Store(1080);
    written->renderingSettings->heatmapMaximum.Store(500);
    UISettings::WindowPlacementState placement;
    written->uiSettings.SaveWindowPlacement(U"View", item, placement, otherMachine);
    ProjectSerializationContext context(ProjectStream::NewestVersion);
    // The file is written as if on the other machine, while Load reads it as this one.
    context.machine = otherMachine;
    Save("other.tvp", ProjectFileWriter::GetBytes(*written, context));

    ASSERT_EQ(Load("other.tvp"), Code::None);
    const RenderingSettings& settings = *project->renderingSettings.Get();
    // The first three values are the defaults again, since they depend on the machine. The range
    // of the heatmap doesn't, so its 500 arrives.
    EXPECT_EQ(settings.prioritise.Get(), 2);
    EXPECT_TRUE(settings.adaptiveQuality.Get());
    EXPECT_EQ(settings.resolutionLimit.Get(), 0);
    EXPECT_EQ(settings.heatmapMaximum.Get(), 500);
    // The placement isn't lost: it is still in the project, but it is found only by asking for the
    // machine that it was saved on.
    EXPECT_FALSE(project->uiSettings.LoadWindowPlacement(U"View", item, placement));
    EXPECT_TRUE(project->uiSettings.LoadWindowPlacement(U"View", item, placement, otherMachine));
}

TEST_F(ProjectFileTest, OffersTheBackupOfADamagedFile) {
    ProjectError error;
    int questions = 0;
    bool answer = false;
    // Counts how often the user would be asked, and answers with the current value of the
    // variable, so each step can change its mind before it opens.
    const auto open = [&] {
        project = ProjectFile::Open(GetPath("a.tvp"), error, [&] {
            ++questions;
            return answer;
        });
        return project != nullptr;
    };
    const Bytes damaged = {9, 9, 9, 9, 9};
    // Neither file exists yet, so there is nothing to offer and no question.
    EXPECT_FALSE(open());
    EXPECT_EQ(questions, 0);
    Save("a.tvp", damaged);
    Save("~a.tmp", damaged);
    answer = true;
    // The question comes before the backup is read: it was answered with yes, and opening still
    // fails because the backup is damaged, too.
    EXPECT_FALSE(open());
    Save("~a.tmp", GetProject(U"backup"));
    answer = false;
    EXPECT_FALSE(open());
    // The backup was whole but declined, so the error is that of the project file.
    EXPECT_EQ(error.code, Code::NoProject);
    EXPECT_EQ(questions, 2);

    for (const bool exists : {true, false}) { // The damaged file may also be gone.
        Save("~a.tmp", GetProject(U"backup"));
        if (!exists)
            File::Delete(GetPath("a.tvp"));
        answer = true;
        ASSERT_TRUE(open());
        EXPECT_EQ(error.code, Code::None);
        EXPECT_EQ(project->projectName.Get(), U"backup");
        // The backup has taken the place of the project: it is gone under its own name, and the
        // project's path now holds a file that loads.
        EXPECT_EQ(project->file->GetPath(), GetPath("a.tvp"));
        EXPECT_FALSE(File::Exists(GetPath("~a.tmp")));
        EXPECT_EQ(Load("a.tvp"), Code::None);
    }

    Save("~a.tmp", damaged);
    EXPECT_TRUE(open());
    EXPECT_FALSE(File::Exists(GetPath("~a.tmp"))); // The file is whole: nobody needs the backup.

    Save("~a.tmp", GetProject(U"backup"));
    // A file that is too new isn't damaged. It is refused without offering the older backup, so
    // the count stays at 4: two refusals above and two rescues in the loop.
    Save("a.tvp", GetProject(U"a", ProjectStream::NewestVersion + 1));
    EXPECT_FALSE(open());
    EXPECT_EQ(questions, 4);
}

// The backup's name is a tilde, the name up to its last dot, and .tmp. Both kinds of slashes end
// the folder, and a path without a folder stays without one.
TEST_F(ProjectFileTest, BackupsStandBesideTheirProject) {
    EXPECT_EQ(ProjectFile::GetBackupPath(U"/shows/tour.tvp"), U"/shows/~tour.tmp");
    EXPECT_EQ(ProjectFile::GetBackupPath(U"C:\\shows\\tour.tvp"), U"C:\\shows\\~tour.tmp");
    EXPECT_EQ(ProjectFile::GetBackupPath(U"/tour.tvp"), U"/~tour.tmp");
    EXPECT_EQ(ProjectFile::GetBackupPath(U"tour.tvp"), U"~tour.tmp");
    EXPECT_EQ(ProjectFile::GetBackupPath(U"a/.tvp"), U"a/~.tmp");
    EXPECT_EQ(ProjectFile::GetBackupPath(U"a/b"), U"a/~.tmp");
}

TEST_F(ProjectFileTest, OpensTheProjectBesideTheProgram) {
    // Only the last extension is replaced, so program.2.x leads to program.2.bin and not to
    // program.bin.
    const String program = GetPath("program.2.x");
    ProjectError error;
    EXPECT_FALSE(ProjectFile::OpenPackaged(error, program));
    EXPECT_EQ(error.code, Code::NotFound);
    Save("program.2.bin", {1, 2, 3});
    Save("~program.2.tmp", GetProject(U"backup"));
    // A packaged project has no rescue: the whole backup beside it is neither used nor deleted.
    // Three bytes are too few even for the length at the start.
    EXPECT_FALSE(ProjectFile::OpenPackaged(error, program));
    EXPECT_EQ(error.code, Code::Incomplete);
    EXPECT_TRUE(File::Exists(GetPath("~program.2.tmp")));
    Save("program.2.bin", GetProject(U"packaged"));
    project = ProjectFile::OpenPackaged(error, program);
    ASSERT_TRUE(project);
    EXPECT_EQ(project->projectName.Get(), U"packaged");
}

TEST_F(ProjectFileTest, ReadsProjectsThatAreTrees) {
    BlockTreeWriter tree("Project");
    tree.Add<uint32_t>("SoftwareVersion", 219999999);
    tree.AddText("AuthorName", U"first");
    // Both names end in the same property, and the second one wins here.
    tree.AddText("DrawingAuthor", U"second");
    tree.Add<float>("CloneAngleY", 4);
    tree.Add<int32_t>("SequentialUnitGap", 3);
    // A PatchBase of 0 stands for a universe without a number. 3 and 1 are kept, then the others
    // get the free numbers in the order of their names: A gets 2 and B gets 4. The universes
    // themselves stay in the order of the file, hence 4, 3, 2, 1.
    for (const auto& [name, number] : {std::pair{U"B", 0}, {U"3", 3}, {U"A", 0}, {U"1", 1}}) {
        BlockTreeWriter& universe = tree.Add("DMXUniverse");
        universe.AddText("Name", String::FromUtf32(name));
        universe.Add<int32_t>("PatchBase", number);
    }
    // Blocks with an unknown name are passed over without an error.
    tree.Add("FromAnotherEdition").Add<uint32_t>("Number", 5);
    Save("old.tvp", ProjectFileWriter::Frame(tree));
    ASSERT_EQ(Load("old.tvp"), Code::None);
    EXPECT_EQ(project->storedVersion, 219999999);
    EXPECT_EQ(project->authorName.Get(), U"second");
    EXPECT_EQ(project->cloneAngle.Get().y, 4);
    EXPECT_EQ(project->sequentialUnitGap.Get(), 3);
    std::vector<uint32_t> numbers;
    for (const DmxUniverse* const universe : project->universes)
        numbers.push_back(universe->patchBase.Get());
    EXPECT_EQ(numbers, std::vector<uint32_t>({4, 3, 2, 1})); // A comes before B.
    EXPECT_TRUE(project->views.IsEmpty());
    // This old project has no objects of its own. Reading it as .tvp adds one of smoke with fixed
    // bounds.
    ASSERT_EQ(project->objects.GetCount(), 1);
    EXPECT_EQ(project->objects.At(0)->GetKind(), Object::Kind::Smoke);
    EXPECT_EQ(project->objects.At(0)->GetBounds({}),
              (Core::Types::Composite::Extent{{-20, 0, -15}, {20, 20, 15}, true}));
    // The same bytes under another extension give a different project: no smoke, but three views,
    // from the top, the front and the side.
    Save("old.tvo", ProjectFileWriter::Frame(tree));
    ASSERT_EQ(Load("old.tvo"), Code::None);
    EXPECT_TRUE(project->objects.IsEmpty());
    ASSERT_EQ(project->views.GetCount(), 3);
    EXPECT_TRUE(project->views.At(0)->camera->IsTopView());
    EXPECT_TRUE(project->views.At(1)->camera->IsFrontView());
    EXPECT_TRUE(project->views.At(2)->camera->IsSideView());

    // Unlike an unknown block, a known one with a value of the wrong size makes the whole file
    // unreadable.
    tree.Add<uint8_t>("CloneCount", 1);
    Save("damaged.tvp", ProjectFileWriter::Frame(tree));
    EXPECT_EQ(Load("damaged.tvp"), Code::Unreadable);
}

TEST(ConvertedMaterialsTest, EqualColoursBecomeOneMaterial) {
    const auto project = Project::Create();
    Material& steel = *project->materials.Append(std::make_unique<Material>(project.get()));
    steel.roughness.Store(0.25f);
    ConvertedMaterials converted;
    // The first call makes a copy of the source with the new colour and adds it to the project.
    // The second finds that copy again, so the count is 2: steel and one converted material.
    const auto first = converted.Get(project.get(), &steel, 0xFF102030, 0.5f);
    const auto second = converted.Get(project.get(), &steel, 0xFF102030, 0.5f);
    EXPECT_EQ(first->GetIdentity(), second->GetIdentity());
    EXPECT_EQ(project->materials.GetCount(), 2);
    EXPECT_EQ(project->materials.At(1)->GetIdentity(), first->GetIdentity());
    EXPECT_NE(first->GetIdentity(), steel.GetIdentity());
    EXPECT_EQ(first->baseColor.Get(), MaterialColor(0xFF102030));
    EXPECT_EQ(first->transparency.Get(), 0.5f);
    EXPECT_EQ(first->roughness.Get(), 0.25f);

    // Every part of the colour counts, and so does what it was made of.
    std::set<Core::Types::Uuid> identities{first->GetIdentity()};
    // Each call changes one thing: no source, another alpha, another transparency, or an image in
    // place of a material. With the first material that makes five identities.
    for (const auto& other :
         {converted.Get(project.get(), nullptr, 0xFF102030, 0.5f),
          converted.Get(project.get(), &steel, 0xFE102030, 0.5f),
          converted.Get(project.get(), &steel, 0xFF102030, 0.25f),
          converted.Get(project.get(), ImageStoredImageData::Handle(), 0xFF102030, 0.0f, 0.0f)})
        identities.insert(other->GetIdentity());
    EXPECT_EQ(identities.size(), 5);

    // The identity is copied first, because the next call removes steel from the project and ends
    // the reference to it. Of the six materials, steel and five converted ones, five remain.
    const Core::Types::Uuid source = steel.GetIdentity();
    converted.RemoveSources(*project);
    EXPECT_EQ(project->materials.GetCount(), 5);
    EXPECT_FALSE(project->materials.Find(source));
}

TEST(PlotStyleTest, OldPlotsShareAStyle) {
    const auto project = Project::Create();
    Plots::PlotStyle& plain = Plots::PlotStyle::Convert(*project, {});
    plain.lightingFixturePowerLocation.Store(false); // It doesn't count.
    // The addresses are compared, since an equal style would not be enough: the same one has to be
    // used again.
    EXPECT_EQ(&Plots::PlotStyle::Convert(*project, {}), &plain);
    // Only the patch differs from the default flags, which is enough for a second style.
    const Plots::PlotStyle::OldFlags withoutPatch{.patch = false};
    const Plots::PlotStyle& other = Plots::PlotStyle::Convert(*project, withoutPatch);
    EXPECT_NE(&other, &plain);
    EXPECT_FALSE(other.lightingFixturePatch.Get());
    EXPECT_TRUE(other.lightingFixtureChannel.Get());
}

} // namespace
} // namespace Model::Base
