#pragma once

#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/Base/Universes/UniversePatchable.h"

#include <vector>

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
        String name;  ///< Of the first device.
        String model; ///< The same without its maker, for where there is little room.
        std::vector<Model::Base::UniversePatchable::Channel> channels;
        size_t deviceCount = 0;
        std::vector<Model::Base::DocumentNodePointer> objects = {}; ///< What can be selected of them.
        size_t selectedCount = 0;

        /// With one of the names above.
        String GetLabel(const String& text) const;
        bool HasSelected() const { return selectedCount > 0; }
    };

    /// By their channels. They stay until the next call of `Collect`.
    const std::vector<Group>& GetGroups() const { return groups_; }

    /// Without a universe, there are none.
    void Collect(Project& project, const Model::Base::DmxUniverse* universe);
    void CountSelected();

    // What a click on a group does.

    static void SelectOnly(Project& project, const Group& group);
    static void ToggleSelection(Project& project, const Group& group);

private:
    std::vector<Group> groups_;
};

} // namespace UI::Windows
