#pragma once

#include "Core/Types/String.h"

#include <cstdint>
#include <memory>

namespace Model::Base {

class Project;

/// Why a project can't be opened.
struct ProjectError {
    enum class Code : uint32_t {
        None = 0,
        NotFound = 1,
        NotReadable = 2,
        Incomplete = 3, ///< The file hasn't the size that it names itself.
        OtherTag = 4,
        Unreadable = 5,
        Damaged = 6, ///< A checksum is wrong.
        NoProject = 8,
        TooNew = 11,
    };

    Code code = Code::None;
    Core::Types::String detail;          ///< For developers; may be null.
    uint32_t refusedIdentities = 0;      ///< Items that got a new one, for theirs was taken.
    uint32_t unresolvedGroupMembers = 0; ///< Left out, for their fixtures don't exist.

    /// For readers: returns no project.
    std::unique_ptr<Project> Set(Code newCode, Core::Types::String newDetail = {});
    /// What the user is told.
    Core::Types::String GetMessage() const;
};

} // namespace Model::Base
