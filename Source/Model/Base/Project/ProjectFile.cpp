/*
 * Opens a project from disk and falls back to its backup if the user agrees. `Open` calls `Load`,
 * which opens the file and hands it to `Read`; that checks size and name, then tries the tree of
 * blocks and, if this reports a newer version, the stream behind it. The error passed in tells
 * each caller how to go on, so it is cleared before each new attempt.
 */
#include "Model/Base/Project/ProjectFile.h"

#include "Core/IO/BlockTree.h"
#include "Core/IO/Directory.h"
#include "Core/IO/File.h"
#include "Core/IO/FileStreamReader.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectStream.h"
#include "Model/Base/Project/ProjectTree.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"

#include <algorithm>
#include <string_view>
#include <tuple>

namespace Model::Base {

using Core::IO::File;
using Core::Types::Ref;
using Core::Types::String;
using Code = ProjectError::Code;

namespace {

// `TooNew` and `OtherTag` end up in the default, so the user isn't asked about a backup then.
bool MayBackupHelp(Code code) {
    switch (code) {
    case Code::NotFound:
    case Code::NotReadable:
    case Code::Incomplete:
    case Code::Unreadable:
    case Code::Damaged:
    case Code::NoProject:
        return true;
    default:
        return false;
    }
}

/// Also when it has been cut: behind the size comes the name of the first block.
bool BeginsAsProject(Core::IO::StreamReader& reader) {
    // The 8 includes the terminating null, so a longer name that starts with "Project" doesn't
    // match.
    constexpr std::string_view Name("Project", 8);
    char begin[Name.size()];
    reader.Seek(sizeof(uint32_t), true);
    const uint32_t count = reader.Read(begin, Name.size());
    reader.Seek(sizeof(uint32_t), true);
    // A file cut behind "Pro" still matches, and so does an empty one. `Read` then calls them
    // incomplete instead of no project.
    return Name.starts_with({begin, count});
}

std::unique_ptr<Project> Read(File& file, ProjectError& error, bool decodesAhead = true) {
    Core::IO::FileStreamReader reader(file);
    const uint64_t size = file.GetSize();
    const bool isWhole = size > 0 && reader.Read<uint32_t>() == static_cast<uint32_t>(size);
    if (!BeginsAsProject(reader))
        return error.Set(Code::NoProject);
    if (!isWhole)
        return error.Set(Code::Incomplete);
    const Ref<Core::IO::BlockTree> tree = Core::IO::BlockTree::Deserialize(reader);
    if (!tree)
        return error.Set(Code::Unreadable);
    ProjectDeserializationContext context;
    const bool isTvo = file.GetPath().GetView().ends_with(U"tvo");
    std::unique_ptr<Project> project = ProjectTree::Deserialize(context, *tree, isTvo, error);
    // `TooNew` isn't final here: it says that the project is in the stream behind the tree.
    if (error.code != Code::TooNew)
        return project;
    error = {};
    context.decodesAhead = decodesAhead;
    project = ProjectStream::Deserialize(context, reader, error);
    if (!context.hasDamagedPictures)
        return project;
    project = nullptr;
    error = {};
    // Damaged pictures are reported only when decoding ahead, so this happens at most once. The
    // new call starts with a fresh context.
    return Read(file, error, false);
}

} // namespace

std::unique_ptr<Project> ProjectFile::Load(const String& path, ProjectError& error) {
    error = {};
    if (!File::Exists(path) && !Core::IO::Directory::Exists(path))
        return error.Set(Code::NotFound);
    const Ref<File> file = Core::Types::MakeRef<File>(path);
    if (!file->OpenRead())
        return error.Set(Code::NotReadable);
    std::unique_ptr<Project> project = Read(*file, error);
    std::ignore = file->Close(); // It was read only.
    if (project)
        project->file = file;
    return project;
}

std::unique_ptr<Project> ProjectFile::OpenPackaged(ProjectError& error, const String& executable) {
    return Open(File::ReplaceExtension(executable, U"bin"), error);
}

std::unique_ptr<Project> ProjectFile::Open(const String& path, ProjectError& error, const Prompt& useBackup) {
    const String backup = GetBackupPath(path);
    if (std::unique_ptr<Project> project = Load(path, error)) {
        File::Delete(backup);
        return project;
    }
    // The prompt comes last, so nobody is asked about a backup that isn't there.
    if (!MayBackupHelp(error.code) || !File::Exists(backup) || !useBackup || !useBackup())
        return nullptr;
    ProjectError backupError;
    std::unique_ptr<Project> project = Load(backup, backupError);
    // `error` still tells what is wrong with the file itself.
    if (!project)
        return nullptr;
    error = {};
    // If the replacement fails, the project keeps the path of the backup, which `Load` has set.
    if (File::Replace(backup, path))
        project->file = Core::Types::MakeRef<File>(path);
    return project;
}

String ProjectFile::GetBackupPath(const String& path) {
    const size_t separator = path.GetView().find_last_of(U"/\\");
    const uint32_t name = separator == std::u32string_view::npos ? 0 : static_cast<uint32_t>(separator) + 1;
    // For "data/show.tvp", `name` is 5 and `end` is 13 - 4 = 9. The maximum keeps `end` from
    // falling below `name` when the name is shorter than four characters.
    const uint32_t end = std::max(path.GetLength(), name + 4) - 4;
    return Core::Types::Format(U"{0}~{1}.tmp", path.Substring(0, name), path.Substring(name, end));
}

} // namespace Model::Base
