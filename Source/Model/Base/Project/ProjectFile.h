#pragma once

#include "Core/Process.h"
#include "Core/Types/String.h"
#include "Model/Base/Project/ProjectError.h"

#include <functional>
#include <memory>

namespace Model::Base {

class Project;

/// Opens the files of projects, of every version:
///
///   u32 size of the file | tree of blocks, named "Project" | stream
///
/// Before version 220000000 the tree holds the whole project, see `ProjectTree`; since then it only tells the
/// version, and `ProjectStream` reads the rest.
class ProjectFile {
public:
    /// Asks whether the backup is to be used.
    using Prompt = std::function<bool()>;

    /// Null with an error. When the file is missing or damaged and its backup is there, the user may choose
    /// to continue with that; it then takes the place of the file. Without a prompt the answer is no.
    static std::unique_ptr<Project> Open(const Core::Types::String& path, ProjectError& error,
                                         const Prompt& useBackup = nullptr);
    /// The one that ships beside the program, under its name with the extension "bin". Null with an error.
    static std::unique_ptr<Project>
    OpenPackaged(ProjectError& error,
                 const Core::Types::String& executable = Core::Process::GetExecutablePath());
    /// This file only, and its backup stays as it is.
    static std::unique_ptr<Project> Load(const Core::Types::String& path, ProjectError& error);

    /// "data/~show.tmp" for "data/show.tvp".
    static Core::Types::String GetBackupPath(const Core::Types::String& path);
};

} // namespace Model::Base
