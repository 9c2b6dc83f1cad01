#pragma once

#include "Core/IO/StreamingContext.h"
#include "Core/Process.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Document/DocumentNodePointer.h"
#include "Model/Base/Records/LateChange.h"

#include <cstdint>
#include <cstring>
#include <functional>
#include <memory>
#include <set>
#include <unordered_map>
#include <vector>

namespace Core::Imaging {
class Image;
}

namespace Model::Base {

class ConvertedMaterials;
class DocumentNode;
class Layer;
class SplitMeshes;
class StoredBodyModel;

/// What the readers of one project share while it is loaded.
class ProjectDeserializationContext : public Core::IO::StreamingContext {
public:
    class Level;

    ProjectDeserializationContext();
    ~ProjectDeserializationContext();

    struct IdentityHash {
        size_t operator()(const Core::Types::Uuid& identity) const {
            uint64_t halves[2];
            std::memcpy(halves, identity.bytes.data(), sizeof(halves));
            return halves[0] ^ halves[1] * 0x9E3779B97F4A7C15;
        }
    };

    uint32_t version = 0; ///< Of the stream. Readers decide by it which fields there are.

    /// The computer that reads; 0 is none, not even the one that wrote a 0.
    uint32_t machine = Core::Process::GetSystemVolumeSerialNumber();

    /// Set where only projects with this text are to be opened.
    Core::Types::String tag;
    bool mustMatchTag = false;

    /// Brings images that the stream refers to but doesn't hold; null when it has none either.
    std::function<Core::Types::Ref<Core::Imaging::Image>(const Core::Types::Uuid&)> imageSource;

    /// Pictures are decoded on other threads while the rest is read. A damaged one counts as none, which its
    /// readers can't know then: the project has to be read again without this.
    bool decodesAhead = false;
    bool hasDamagedPictures = false;

    /// Set while objects are read that are attached only afterwards. What generates its meshes then leaves it
    /// to these, which run side by side, and finds them in the project's store when it is attached.
    bool attachesLater = false;
    std::vector<std::function<std::vector<Core::Types::Ref<StoredBodyModel>>()>> meshMakers;

    /// These editions stored fixtures twice, and some that had gone.
    bool HasLooseFixtures() const {
        constexpr LateChange mended{2023000016, 2024000002};
        return !mended.IsIn(version);
    }
    std::set<Core::Types::Uuid> identities; ///< Taken in this load.
    uint32_t refusedIdentities = 0;         ///< They were taken already.
    uint32_t unresolvedGroupMembers = 0;    ///< Left out, for their fixtures don't exist.

    // References are stored as identities, and looked up when everything is there. Each reader of a fixture,
    // motion fixture, plot or report enters it; of several with one identity the first counts.

    template <typename T>
    using ByIdentity = std::unordered_map<Core::Types::Uuid, T, IdentityHash>;
    using Nodes = ByIdentity<DocumentNode*>;
    Nodes fixtures; ///< Of all classes.
    Nodes motionFixtures;
    Nodes plots;
    Nodes reports;
    /// Objects that wait for their motion fixture.
    std::vector<DocumentNodePointer> riders;

    /// Of the project's list, as many as there were when it was last asked.
    ByIdentity<Layer*> layers;
    uint32_t layerCount = 0;

    /// How an object looks in a scene. Projects before 2024000004 keep it with the scene.
    struct SceneRecord {
        Core::Types::Composite::Matrix4f transformation;
        bool hidden = false;
    };
    /// By the identities of the objects.
    using SceneRecords = ByIdentity<SceneRecord>;
    ByIdentity<SceneRecords> scenes;

    /// Null when the scene has none for the object.
    const SceneRecord* FindSceneRecord(const Core::Types::Uuid& scene,
                                       const Core::Types::Uuid& object) const {
        const auto records = scenes.find(scene);
        if (records == scenes.end())
            return nullptr;
        const auto found = records->second.find(object);
        return found == records->second.end() ? nullptr : &found->second;
    }

    /// For readers of old objects, which had no materials.
    const std::unique_ptr<ConvertedMaterials> convertedMaterials;
    const std::unique_ptr<SplitMeshes> splitMeshes;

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
