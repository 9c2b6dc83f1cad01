#pragma once

#include "Core/IO/StreamingContext.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

#include <cstdint>
#include <functional>
#include <map>
#include <set>
#include <utility>

namespace Core::Imaging {
class Image;
}

namespace Model::Base {

/// What the readers of one project share while it is loaded.
class ProjectDeserializationContext : public Core::IO::StreamingContext {
public:
    class Level;

    uint32_t version = 0; ///< Of the stream. Readers decide by it which fields there are.

    /// Set where only projects with this text are to be opened.
    Core::Types::String tag;
    bool mustMatchTag = false;

    /// Brings images that the stream refers to but doesn't hold; null when it has none either.
    std::function<Core::Types::Ref<Core::Imaging::Image>(const Core::Types::Uuid&)> imageSource;

    std::set<Core::Types::Uuid> identities; ///< Taken in this load.
    uint32_t refusedIdentities = 0;         ///< They were taken already.
    uint32_t unresolvedGroupMembers = 0;    ///< Left out, for their fixtures don't exist.

    /// Older projects keep with the scene how an object looks there. By the identities of scene and object.
    struct SceneRecord {
        Core::Types::Composite::Matrix4f transformation;
        bool hidden = false;
    };
    std::map<std::pair<Core::Types::Uuid, Core::Types::Uuid>, SceneRecord> sceneRecords;

private:
    uint32_t level_ = 0;
};

/// One level of things inside things, as long as it lives. Where a file nests deeper than any user would, the
/// load fails before the stack overflows.
///
///     const ProjectDeserializationContext::Level level(context);
///     if (context.IsFailed())
///         return nullptr;
class ProjectDeserializationContext::Level {
public:
    static constexpr uint32_t Max = 256;

    explicit Level(ProjectDeserializationContext& context) : context_(context) {
        if (++context_.level_ > Max)
            context_.SetFailure(U"Nested too deeply.");
    }
    Level(const Level&) = delete;
    Level& operator=(const Level&) = delete;
    ~Level() { --context_.level_; }

private:
    ProjectDeserializationContext& context_;
};

} // namespace Model::Base
