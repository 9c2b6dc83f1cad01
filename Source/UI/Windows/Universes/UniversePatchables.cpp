/*
 * Finds the devices patched to a universe and gathers those with the same channel and mode into
 * groups. Collect walks the project under a read lock, sorts what it found and builds the groups
 * from neighbours in the sorted list. Each group keeps pointers to its selectable objects, so
 * CountSelected can refresh the counts without another search. SelectOnly and ToggleSelection
 * change the project in a transaction of their own and leave the stored counts as they are, so
 * these need CountSelected afterwards.
 */
#include "UI/Windows/Universes/UniversePatchables.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/TextureGenerator.h"
#include "Model/Base/Selection/AbandonedGroups.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Selection/SetVisitor.h"
#include "Model/Base/Universes/MediaPlayer.h"

#include <algorithm>

namespace UI::Windows {

using namespace Model::Base;
using Core::Types::String;
using Model::Base::Selection::ObjectVisitor;

namespace {

struct Device {
    UniversePatchable* patchable;
    Object* object; ///< Null: it can't be selected.
    String name;
    String model;
    uint16_t channel;
    Core::Types::Uuid mode;
};

std::vector<Device> FindDevices(Project& project, const DmxUniverse& universe) {
    std::vector<Device> devices;
    // Patchables of other universes are dropped here, so the callers below offer everything they
    // meet. Without a model, the name serves for both.
    const auto add = [&](UniversePatchable& patchable, const String& name, Object* object = nullptr,
                         const String& model = {}) {
        const UniversePatchProperty& patch = patchable.GetPatchProperty();
        if (patch.universe.Get() == &universe)
            devices.push_back({&patchable, object, name, model.IsNullOrEmpty() ? name : model,
                               patch.channel.Get(), patchable.GetModeIdentifier()});
    };
    const auto addFixture = [&add](Fixture& fixture) {
        // Each controller has its own patch, so one fixture can yield several devices, all of
        // which select the same fixture.
        for (FixtureController* const controller : fixture.controllers)
            add(*controller, fixture.GetTypeText(), &fixture, fixture.name.Get());
    };
    ObjectVisitor([&](Object& object) {
        if (object.GetKind() == Object::Kind::Fixture)
            addFixture(static_cast<Fixture&>(object));
        else if (object.GetKind() == Object::Kind::Camera)
            add(static_cast<Camera&>(object), static_cast<Camera&>(object).name, &object);
        else if (auto* const patched = dynamic_cast<PatchedObject*>(&object))
            add(*patched, patched->GetModel(), &object);
    }).VisitProject(project);
    // Media players and texture generators are passed without an object. They count as devices of
    // their group, but a click doesn't select them.
    for (MediaPlayer* const player : project.mediaPlayers)
        add(*player, player->name.Get());
    for (Material* const material : project.materials)
        if (TextureGenerator* const generator = material->textureGenerator.Get())
            add(*generator, material->name.Get());
    return devices;
}

Object& ToObject(const DocumentNodePointer& pointer) {
    return static_cast<Object&>(*pointer.Get());
}

} // namespace

String UniversePatchables::Group::GetLabel(const String& text) const {
    // One device gives \"Spot\", three give \"Spot+\".
    return deviceCount > 1 ? Core::Types::Format(U"{0}+", text) : text;
}

void UniversePatchables::Collect(Project& project, const DmxUniverse* universe) {
    groups_.clear();
    if (!universe)
        return;
    const DocumentReadLock lock(&project);
    std::vector<Device> devices = FindDevices(project, *universe);
    // Groups are built from neighbours, so equal channels and modes have to stand together. The
    // sort is stable, so the device found first in the project stays first and gives the group its
    // name.
    std::ranges::stable_sort(devices, {},
                             [](const Device& device) { return std::tie(device.channel, device.mode); });
    const Device* previous = nullptr;
    for (const Device& device : devices) {
        // Devices at channel 0 in modes A, A and B, then one at channel 8 in mode B, make three
        // groups: a change of either value begins a new one.
        const bool isNew = !previous || previous->channel != device.channel || previous->mode != device.mode;
        // A fixture may have two equal parts, and two materials the same picture.
        const bool isKnown =
            !isNew && previous->patchable->GetIdentifier() == device.patchable->GetIdentifier();
        // Moved on before the skip below, so the next device is compared with its direct
        // neighbour. The pointer holds because the list no longer changes.
        previous = &device;
        if (isKnown)
            continue;
        if (isNew)
            groups_.push_back(
                {device.channel, device.mode, device.name, device.model, device.patchable->GetChannels()});
        Group& group = groups_.back();
        // Counts devices without an object too, so a group can have more devices than objects, and
        // selectedCount may never reach deviceCount.
        ++group.deviceCount;
        if (device.object)
            group.objects.emplace_back(device.object);
    }
    CountSelected();
}

void UniversePatchables::CountSelected() {
    for (Group& group : groups_)
        group.selectedCount =
            static_cast<size_t>(std::ranges::count_if(group.objects, [](const DocumentNodePointer& object) {
                // Pointers that are null are passed over and count as not selected.
                return object && ToObject(object).IsSelected();
            }));
}

void UniversePatchables::SelectOnly(Project& project, const Group& group) {
    const DocumentWriteTransactionLock transaction(&project);
    // The whole project is visited first and the group is selected after that; the other way
    // round, the visitor would undo the selection. One transaction covers both steps.
    Selection::SetVisitor(transaction, false, true).VisitProject(project);
    for (const DocumentNodePointer& object : group.objects)
        if (object)
            ToObject(object).SetSelected(transaction, true, true);
}

void UniversePatchables::ToggleSelection(Project& project, const Group& group) {
    const DocumentWriteTransactionLock transaction(&project);
    // Objects flip one by one: of a selected and an unselected one, the second ends up selected
    // and the first doesn't.
    for (const DocumentNodePointer& object : group.objects)
        if (object)
            ToObject(object).SetSelected(transaction, !ToObject(object).IsSelected(), true);
    // Comes after all flips, so that it judges the final selection.
    Selection::DeselectAbandonedGroups(transaction, project);
}

} // namespace UI::Windows
