#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Project/ProjectError.h"

#include <cstdint>
#include <memory>

namespace Model::Base {

class Project;
class ProjectDeserializationContext;
class ProjectSerializationContext;

/// What the stream of a project holds, piece by piece. One table says it for readers and writers of every
/// version; a new class of items has its row there.
///
///     Items<&Project::layers>("layers"),
///
/// `StoredLists.h` tells what such a class needs.
///
/// Around them is, from the version on that brought each:
///
///   u8 flag | u32 version | { checked blocks of: str tag | u8 whether the tag counts | { zlib of: the pieces
///   } }
class ProjectStream {
public:
    /// The newest version that this program reads.
    static constexpr uint32_t NewestVersion = 2024000024;

    /// Null with an error. The context says why, too, unless the stream itself is damaged.
    static std::unique_ptr<Project> Deserialize(ProjectDeserializationContext& context,
                                                Core::IO::StreamReader& reader, ProjectError& error);
    /// For the version of the context, which takes the failure. Any flag is fine.
    static void Serialize(const Project& project, ProjectSerializationContext& context,
                          Core::IO::StreamWriter& writer, uint8_t flag = 0);
};

} // namespace Model::Base
