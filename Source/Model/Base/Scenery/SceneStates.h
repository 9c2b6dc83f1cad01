#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Document/DocumentNodeList.h"

#include <optional>

namespace Model::Base {

class Object;
class ProjectDeserializationContext;
class ProjectSerializationContext;
class Scene;
class SceneState;

/// How an object looks in each scene of its project, when it takes part in scenes. An object makes a state
/// for a scene with the first change there.
class SceneStates : public DocumentNodeList<SceneState> {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    explicit SceneStates(Object& object);
    ~SceneStates();

    /// Groups, measures and snappers: their parts keep their places in them in every scene.
    static bool HoldsPartsInPlace(const DocumentNode* owner);

    /// Null without a project, too.
    const Scene* GetCurrentScene() const;
    /// Null when the object has none for the scene.
    SceneState* Find(const Scene& scene) const;
    /// Null when the object takes part in no scene, or none is current and none is given.
    const SceneState* FindEffective(const Scene* scene) const;
    /// In the scene of a state of this object. Accessories stand where their host does.
    const Matrix4f& GetPlace(const SceneState& state) const;

    void SetTransformation(const Scene& scene, const Matrix4f& matrix, bool undo);
    void SetHidden(const Scene& scene, bool isHidden, bool undo);
    void Set(const Scene& scene, bool isHidden, const Matrix4f& matrix, bool undo);
    /// For a new scene: as in the current one.
    void CopyCurrentTo(const Scene& scene, bool undo);
    /// The object moves in its owner as it has moved in the current scene.
    void KeepPlaceInOthers(const Matrix4f& matrix, bool undo);

    /// Whether another state counts since it was last asked, or none.
    bool HasCurrentChanged();

    /// Once the object takes part in scenes, or no longer.
    void UpdateMembership(ChangeFlags flags);
    void RememberMembership();
    bool HasMembershipChanged() const;

    // u32 count, states ... Nothing in projects where the scenes kept them.

    void Serialize(const ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    void Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);

    // From old projects, where the scenes kept the states

    /// Owners go before their parts.
    void TakeRecords(const ProjectDeserializationContext& context);
    void ReadRecords(const ProjectDeserializationContext& context);

private:
    /// A new one, with what has applied to the object until now.
    SceneState& Add(const Scene& scene, bool undo);
    void Enter(bool undo);
    void Leave(bool undo);
    /// False when the scene has none for the object.
    bool TakeRecord(const ProjectDeserializationContext& context, const Scene& scene);
    /// While the project is loaded.
    void Store(const Scene& scene, bool isHidden, const Matrix4f& matrix);

    Object& object_;
    const SceneState* current_ = nullptr; ///< When `HasCurrentChanged` was asked. It may be gone.
    /// Whether the object took part in scenes when it last looked; unset before that.
    std::optional<bool> wasIncluded_;
};

} // namespace Model::Base
