#pragma once

#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/Base/Universes/UniversePatchable.h"

#include <map>
#include <vector>

namespace Model::Base {
class Object;
}

namespace UI::Windows {

/// What is patched to one universe.
class UniversePatchables {
public:
    using Project = Model::Base::Project;
    using String = Core::Types::String;
    using Uuid = Core::Types::Uuid;

    /// Devices that do the same: they begin at one channel, in the same mode.
    struct Group {
        uint32_t channel = 0; ///< From 0 on. Damaged projects have any number.
        Uuid mode;
        String name; ///< Of the first device.
        std::vector<Model::Base::UniversePatchable::Channel> channels;
        size_t deviceCount = 0;
        size_t selectedCount = 0;

        String GetLabel() const;
        bool HasSelected() const { return selectedCount > 0; }
    };

    /// By their channels. They stay until the next call of `Collect`.
    const std::vector<Group>& GetGroups() const { return groups_; }

    /// Without a universe, there are none.
    void Collect(Project& project, const Model::Base::DmxUniverse* universe);
    void CountSelected(Project& project);

    // What a click on a group does. Devices that aren't objects can't be selected.

    void SelectOnly(Project& project, const Group& group) const;
    void ToggleSelection(Project& project, const Group& group) const;

private:
    std::vector<Model::Base::Object*> FindObjects(Project& project, const Group& group) const;

    std::vector<Group> groups_;
    /// The groups of each device, as places in the list. A fixture may be in several.
    std::map<Uuid, std::vector<size_t>> groupsOfDevices_;
};

} // namespace UI::Windows
