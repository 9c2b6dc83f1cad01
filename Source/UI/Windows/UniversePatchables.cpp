/*
 * Finds what is patched in one universe and groups it by first channel and mode. Collect builds
 * the groups, and a map from the identifier of each device to the indices of its groups.
 * CountSelected and FindObjects use that map to get from objects in the project to groups, so
 * neither has to look at the patch again. Selecting changes the project but not the counts, which
 * stay as they are until CountSelected or Collect runs.
 */
#include "UI/Windows/UniversePatchables.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/TextureGenerator.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Selection/SetVisitor.h"
#include "Model/Base/Universes/MediaPlayer.h"

#include <algorithm>

namespace UI::Windows {

using namespace Model::Base;
using Core::Types::String;
using Model::Base::Selection::ObjectVisitor;

namespace {

// The pointer is used only while Collect holds its read lock.
struct Device {
    UniversePatchable* patchable;
    String name;
    uint16_t channel;
    Core::Types::Uuid mode;
};

std::vector<Device> FindDevices(Project& project, const DmxUniverse& universe) {
    std::vector<Device> devices;
    const auto add = [&](UniversePatchable& patchable, const String& name) {
        const UniversePatchProperty& patch = patchable.GetPatchProperty();
        // Devices without a universe drop out here too, since the universe asked for is never
        // null.
        if (patch.universe.Get() == &universe)
            devices.push_back({&patchable, name, patch.channel.Get(), patchable.GetModeIdentifier()});
    };
    ObjectVisitor([&add](Object& object) {
        // Each controller is added on its own, so one fixture can appear several times.
        if (object.GetKind() == Object::Kind::Fixture)
            for (FixtureController* const controller : static_cast<Fixture&>(object).controllers)
                add(*controller, static_cast<Fixture&>(object).GetTypeText());
        else if (object.GetKind() == Object::Kind::Camera)
            add(static_cast<Camera&>(object), static_cast<Camera&>(object).name);
        else if (auto* const patched = dynamic_cast<PatchedObject*>(&object))
            add(*patched, patched->GetModel());
    }).VisitProject(project);
    for (MediaPlayer* const player : project.mediaPlayers)
        add(*player, player->name.Get());
    for (Material* const material : project.materials)
        if (TextureGenerator* const generator = material->textureGenerator.Get())
            add(*generator, material->name.Get());
    return devices;
}

} // namespace

String UniversePatchables::Group::GetLabel() const {
    // Three devices under the name Spot read "Spot+", a single one "Spot".
    return deviceCount > 1 ? Core::Types::Format(U"{0}+", name) : name;
}

void UniversePatchables::Collect(Project& project, const DmxUniverse* universe) {
    groups_.clear();
    groupsOfDevices_.clear();
    if (!universe)
        return;
    const DocumentReadLock lock(&project);
    std::vector<Device> devices = FindDevices(project, *universe);
    // Brings equal channels and modes together, so that the loop need only compare with the last
    // group. Modes A, B, A on channel 1 become A, A, B: one group of two and one of one. As the
    // sort is stable, a group takes the name of the device that was found first.
    std::ranges::stable_sort(devices, {},
                             [](const Device& device) { return std::tie(device.channel, device.mode); });
    for (const Device& device : devices) {
        if (groups_.empty() || groups_.back().channel != device.channel || groups_.back().mode != device.mode)
            groups_.push_back({device.channel, device.mode, device.name, device.patchable->GetChannels()});
        const size_t group = groups_.size() - 1;
        std::vector<size_t>& own = groupsOfDevices_[device.patchable->GetIdentifier()];
        // Group indices only grow in this loop, so if the device is in this group already, that is
        // its last entry.
        if (!own.empty() && own.back() == group)
            continue; // Two parts of a fixture, or two materials with one picture.
        own.push_back(group);
        ++groups_.back().deviceCount;
    }
    CountSelected(project);
}

void UniversePatchables::CountSelected(Project& project) {
    for (Group& group : groups_)
        group.selectedCount = 0;
    if (groups_.empty())
        return;
    // Collect still holds its own read lock when it calls this, so the two are nested.
    const DocumentReadLock lock(&project);
    const auto count = [this](const Object& object) {
        const auto found = groupsOfDevices_.find(object.GetIdentity());
        if (found != groupsOfDevices_.end())
            for (const size_t group : found->second)
                ++groups_[group].selectedCount;
    };
    ObjectVisitor(count, FilterMode::Selected).VisitProject(project);
}

std::vector<Object*> UniversePatchables::FindObjects(Project& project, const Group& group) const {
    // The group must be an element of groups_ itself, not a copy, for its address gives the index.
    // Collect makes older references invalid. No lock is taken here; the callers hold theirs.
    const auto place = static_cast<size_t>(&group - groups_.data());
    std::vector<Object*> objects;
    ObjectVisitor([&](Object& object) {
        const auto found = groupsOfDevices_.find(object.GetIdentity());
        if (found != groupsOfDevices_.end() && std::ranges::find(found->second, place) != found->second.end())
            objects.push_back(&object);
    }).VisitProject(project);
    return objects;
}

void UniversePatchables::SelectOnly(Project& project, const Group& group) const {
    const DocumentWriteTransactionLock transaction(&project);
    // Clears the old selection in the same transaction in which the group is selected.
    Selection::SetVisitor(transaction, false, true).VisitProject(project);
    for (Object* const object : FindObjects(project, group))
        object->SetSelected(transaction, true, true);
}

void UniversePatchables::ToggleSelection(Project& project, const Group& group) const {
    const DocumentWriteTransactionLock transaction(&project);
    // Each object is turned over by itself: if two of three were selected, only the third is
    // afterwards.
    for (Object* const object : FindObjects(project, group))
        object->SetSelected(transaction, !object->IsSelected(), true);
}

} // namespace UI::Windows
