/*
 * Reads and writes scenes, whose record once listed the objects too. For versions before
 * SceneState::FirstVersion, Serialize gathers that list from the states the objects keep. On the
 * way back the entries wait in context.scenes, under the identity of the scene, until the objects'
 * readers want them.
 */
#include "Model/Base/Scenery/Scene.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Scenery/SceneState.h"
#include "Model/Base/Selection/ObjectVisitor.h"

#include <vector>

namespace Model::Base {

using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using SceneRecord = ProjectDeserializationContext::SceneRecord;

namespace {

// Goes over the objects first and writes afterwards, because the count stands before the entries
// and is known only when the visit is over. A scene without a project writes a count of 0.
void WriteObjects(const Scene& scene, Core::IO::StreamWriter& writer) {
    struct Entry {
        Uuid object;
        // A reference, so the matrix that GetPlace returns has to stay where it is until the
        // entries are written.
        const Matrix4f& place;
        bool isHidden;
    };
    std::vector<Entry> entries;
    Selection::ObjectVisitor visitor([&](const Object& object) {
        // Labels follow their objects, and have no stored identity.
        if (object.GetKind() == Object::Kind::Annotation)
            return;
        const SceneState* const state = object.sceneStates.Find(scene);
        // A state alone isn't enough: an object that is now left out of scenes may still have one.
        if (state && object.GetIncludeInScenes())
            entries.push_back(
                {object.GetIdentity(), object.sceneStates.GetPlace(*state), state->hidden.Get()});
    });
    if (scene.GetProject())
        visitor.VisitProject(*scene.GetProject());
    writer.Write<uint32_t>(static_cast<uint32_t>(entries.size()));
    for (const auto& [object, place, isHidden] : entries) {
        writer.WriteUuid(object);
        writer.Write<Matrix4f>(place);
        writer.Write<bool>(isHidden);
    }
}

} // namespace

void Scene::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    writer.WriteUuid(GetIdentity());
    WriteProperties(writer, name, dmxControlSlot);
    if (context.version < SceneState::FirstVersion)
        WriteObjects(*this, writer);
}

std::unique_ptr<Scene> Scene::Deserialize(ProjectDeserializationContext& context,
                                          Core::IO::StreamReader& reader, Project* project) {
    auto scene = std::make_unique<Scene>(project);
    // Has to come before the loop, which files the entries under this identity.
    scene->TakeIdentity(reader.ReadUuid());
    ReadProperties(reader, scene->name, scene->dmxControlSlot);
    // Newer records end before the count. Reading one there would take bytes that belong to
    // whatever follows.
    const uint32_t count = context.version < SceneState::FirstVersion ? reader.Read<uint32_t>() : 0;
    // The reader's failure ends the loop too, so a damaged count of billions doesn't keep it
    // running past the end of the data.
    for (uint32_t i = 0; i < count && !reader.IsFailed(); ++i) {
        const Uuid object = reader.ReadUuid();
        const auto transformation = reader.Read<Matrix4f>();
        const auto hidden = reader.Read<bool>();
        // When an object is listed twice, try_emplace keeps the first entry.
        context.scenes[scene->GetIdentity()].try_emplace(object, SceneRecord{transformation, hidden});
    }
    return CompleteRecord(context, reader, std::move(scene));
}

std::unique_ptr<Scene> Scene::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                   const Core::IO::BlockTree& block, Project* project) {
    // Another block name gives null without failing the context, so the caller can tell it from a
    // damaged scene.
    if (block.GetName() != U"Scene")
        return nullptr;
    auto scene = std::make_unique<Scene>(project);
    scene->TakeIdentity(context, block);
    ReadProperty(context, block, U"Name", scene->name);
    ReadProperty(context, block, U"DMXControlSlot", scene->dmxControlSlot);
    for (const Core::IO::BlockTree* const child : block.GetChildren()) {
        if (child->GetName() != U"ObjectRecord")
            continue;
        Uuid object;
        SceneRecord record;
        uint8_t hidden = 0;
        child->GetUuid(context, U"Identifier", object);
        child->GetMatrix4f(context, U"Transformation", record.transformation);
        child->GetUInt8(context, U"Hidden", hidden);
        // Stored as a number here, where anything but 0 means hidden.
        record.hidden = hidden != 0;
        context.scenes[scene->GetIdentity()].try_emplace(object, record);
    }
    return context.IsFailed() ? nullptr : std::move(scene);
}

} // namespace Model::Base
