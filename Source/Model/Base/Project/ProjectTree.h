#pragma once

#include "Core/IO/BlockTree.h"
#include "Model/Base/Project/ProjectError.h"

#include <memory>

namespace Model::Base {

class ProjectDeserializationContext;

/// Reads projects from before version 220000000, which are one tree of blocks. Their values and items are the
/// children of the root, each item as a block that its class knows by name.
class ProjectTree {
public:
    /// Null with an error; `TooNew` means that a stream with the project follows the tree. Projects from
    /// ".tvo" files get three views when they have none.
    static std::unique_ptr<Project> Deserialize(ProjectDeserializationContext& context,
                                                const Core::IO::BlockTree& tree, bool isTvo,
                                                ProjectError& error);
};

} // namespace Model::Base
