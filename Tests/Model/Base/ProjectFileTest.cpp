/*
 * Tests opening project files on a real disk: which error code each kind of bad file yields, when
 * the backup beside it is offered and used, and how older files made of a block tree are read.
 * Each test works in its own temporary folder, where Save places bytes that ProjectFileWriter has
 * framed or that are broken on purpose. Load reads one file without regard to a backup, while Open
 * may ask through a callback whether to use it. Several tests depend on the files left by their
 * earlier steps, so the order of the steps matters.
 */
#include "Model/Base/ProjectFile.h"

#include "Core/IO/Directory.h"
#include "Model/Base/Project.h"
#include "ProjectFileWriter.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace Model::Base {
namespace {

using Core::IO::File;
using Core::Types::String;
using Bytes = ProjectFileWriter::Bytes;
using Code = ProjectError::Code;

class ProjectFileTest : public testing::Test {
protected:
    ~ProjectFileTest() override { std::filesystem::remove_all(folder_); }

    String GetPath(const char* name) const { return String::FromUtf8((folder_ / name).string()); }
    void Save(const char* name, const Bytes& bytes) const {
        ASSERT_TRUE(ProjectFileWriter::Save(GetPath(name), bytes));
    }
    // Replaces the fixture's project, which is null after a failure. Every call also checks that
    // there is a project exactly when the code is None.
    Code Load(const char* name) {
        ProjectError error;
        project = ProjectFile::Load(GetPath(name), error);
        EXPECT_EQ(project != nullptr, error.code == Code::None);
        return error.code;
    }

    static Bytes GetProject(const String& name, uint32_t version = ProjectStream::NewestVersion) {
        const auto project = Project::Create();
        project->projectName.Store(name);
        ProjectSerializationContext context(version);
        return ProjectFileWriter::GetBytes(*project, context);
    }

    std::unique_ptr<Project> project;

private:
    // mkdtemp overwrites the six X in place, so it needs a writable string. The path copies the
    // result before that string goes away.
    const std::filesystem::path folder_ = [] {
        std::string folder = (std::filesystem::temp_directory_path() / "projectsXXXXXX").string();
        return std::filesystem::path(mkdtemp(folder.data()));
    }();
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
    // The file starts with its length, low byte first, so raising the first byte claims more than
    // there is.
    ++longer[0];
    Save("longer.tvp", longer);
    EXPECT_EQ(Load("longer.tvp"), Code::Incomplete);
    // The length of 8 matches the 8 bytes here, so the content is at fault and the code is
    // Unreadable instead of Incomplete.
    Save("number.tvp", {8, 0, 0, 0, 1, 2, 3, 4});
    EXPECT_EQ(Load("number.tvp"), Code::Unreadable);
    // A well-formed tree whose root has another name is told apart from bytes that cannot be read
    // at all.
    Save("model.tvp", ProjectFileWriter::Frame(BlockTreeWriter("BodyModel")));
    EXPECT_EQ(Load("model.tvp"), Code::NoProject);
    Save("future.tvp", GetProject(U"a", ProjectStream::NewestVersion + 1));
    EXPECT_EQ(Load("future.tvp"), Code::TooNew);
}

TEST_F(ProjectFileTest, OffersTheBackupOfADamagedFile) {
    ProjectError error;
    int questions = 0;
    bool answer = false;
    const auto open = [&] {
        project = ProjectFile::Open(GetPath("a.tvp"), error, [&] {
            ++questions;
            return answer;
        });
        return project != nullptr;
    };
    // As a length, the first four bytes mean 151587081, far beyond the 5 bytes present, which
    // makes the file Incomplete.
    const Bytes damaged = {9, 9, 9, 9, 9};
    EXPECT_FALSE(open());
    // With neither file nor backup there is nothing to offer, so nobody is asked.
    EXPECT_EQ(questions, 0);
    Save("a.tvp", damaged);
    Save("~a.tmp", damaged);
    answer = true;
    // The question is asked although the backup turns out to be damaged too; the next open asks
    // again, which makes two.
    EXPECT_FALSE(open());
    Save("~a.tmp", GetProject(U"backup"));
    answer = false;
    EXPECT_FALSE(open());
    // After a refusal the error is still the one of the file itself.
    EXPECT_EQ(error.code, Code::Incomplete);
    EXPECT_EQ(questions, 2);

    for (const bool exists : {true, false}) { // The damaged file may also be gone.
        Save("~a.tmp", GetProject(U"backup"));
        // The first round has left a whole file in place of the damaged one, so it must be deleted
        // to get the second case.
        if (!exists)
            File::Delete(GetPath("a.tvp"));
        answer = true;
        ASSERT_TRUE(open());
        EXPECT_EQ(error.code, Code::None);
        EXPECT_EQ(project->projectName.Get(), U"backup");
        // The backup has taken the place of the file: the project carries the normal path, the
        // backup is gone, and a plain Load now succeeds.
        EXPECT_EQ(project->file->GetPath(), GetPath("a.tvp"));
        EXPECT_FALSE(File::Exists(GetPath("~a.tmp")));
        EXPECT_EQ(Load("a.tvp"), Code::None);
    }

    Save("~a.tmp", damaged);
    EXPECT_TRUE(open());
    EXPECT_FALSE(File::Exists(GetPath("~a.tmp"))); // The file is whole: nobody needs the backup.

    Save("~a.tmp", GetProject(U"backup"));
    Save("a.tvp", GetProject(U"a", ProjectStream::NewestVersion + 1));
    EXPECT_FALSE(open());
    // Two rounds of the loop made the count 4. A file that is too new adds no question, even with
    // a good backup beside it and the answer still set to true.
    EXPECT_EQ(questions, 4);
}

TEST_F(ProjectFileTest, BackupsStandBesideTheirProject) {
    EXPECT_EQ(ProjectFile::GetBackupPath(U"/shows/tour.tvp"), U"/shows/~tour.tmp");
    EXPECT_EQ(ProjectFile::GetBackupPath(U"C:\\shows\\tour.tvp"), U"C:\\shows\\~tour.tmp");
    EXPECT_EQ(ProjectFile::GetBackupPath(U"/tour.tvp"), U"/~tour.tmp");
    EXPECT_EQ(ProjectFile::GetBackupPath(U"tour.tvp"), U"~tour.tmp");
    EXPECT_EQ(ProjectFile::GetBackupPath(U"a/.tvp"), U"a/~.tmp");
    // The part between the last separator and the last dot goes between ~ and .tmp. Without a dot
    // nothing of the name is kept, so a/b gives the same path as a/.tvp.
    EXPECT_EQ(ProjectFile::GetBackupPath(U"a/b"), U"a/~.tmp");
}

TEST_F(ProjectFileTest, OpensTheProjectBesideTheProgram) {
    // Only the last extension is replaced, so program.2.x leads to program.2.bin.
    const String program = GetPath("program.2.x");
    EXPECT_FALSE(ProjectFile::OpenPackaged(program));
    Save("program.2.bin", {1, 2, 3});
    Save("~program.2.tmp", GetProject(U"backup"));
    // OpenPackaged takes no callback: a damaged file simply fails to open, and the good backup is
    // neither used nor deleted.
    EXPECT_FALSE(ProjectFile::OpenPackaged(program));
    EXPECT_TRUE(File::Exists(GetPath("~program.2.tmp")));
    Save("program.2.bin", GetProject(U"packaged"));
    project = ProjectFile::OpenPackaged(program);
    ASSERT_TRUE(project);
    EXPECT_EQ(project->projectName.Get(), U"packaged");
}

TEST_F(ProjectFileTest, ReadsProjectsThatAreTrees) {
    BlockTreeWriter tree("Project");
    // One below 220000000, the lowest version that ProjectStreamTest writes as a stream.
    tree.Add<uint32_t>("SoftwareVersion", 219999999);
    tree.AddText("AuthorName", U"first");
    tree.AddText("DrawingAuthor", U"second");
    tree.Add<float>("CloneAngleY", 4);
    tree.Add<int32_t>("SequentialUnitGap", 3);
    tree.Add("FromAnotherEdition").Add<uint32_t>("Number", 5);
    Save("old.tvp", ProjectFileWriter::Frame(tree));
    ASSERT_EQ(Load("old.tvp"), Code::None);
    EXPECT_EQ(project->storedVersion, 219999999);
    // Both names feed the same property, and the second text is the one that remains. CloneAngleY
    // likewise sets one component of a vector.
    EXPECT_EQ(project->authorName.Get(), U"second");
    EXPECT_EQ(project->cloneAngle.Get().y, 4);
    EXPECT_EQ(project->sequentialUnitGap.Get(), 3);

    // An unknown block such as FromAnotherEdition is passed over, but a known name with a value
    // that does not fit makes the whole file Unreadable.
    tree.Add<uint8_t>("CloneCount", 1);
    Save("damaged.tvp", ProjectFileWriter::Frame(tree));
    EXPECT_EQ(Load("damaged.tvp"), Code::Unreadable);
}

} // namespace
} // namespace Model::Base
