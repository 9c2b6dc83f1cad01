/*
 * Checks how the devices patched to one universe are gathered into groups, and how a group's
 * selection is toggled. The tests fill a demo project through the builder, call Collect and
 * compare the groups as text. Devices of the same kind at the same address form one group, and the
 * groups come in order of address.
 */
#include "UI/Windows/Universes/UniversePatchables.h"

#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/TextureGenerator.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Universes/MediaPlayer.h"

#include <gtest/gtest.h>

using namespace Model::Base;
using Core::Types::String;
using UI::Windows::UniversePatchables;

namespace {

class UniversePatchablesTest : public testing::Test {
protected:
    std::unique_ptr<Fixture> MakeWash(uint16_t address) {
        auto wash = SampleFixtures::CreateWashLight(builder);
        SampleFixtures::Patch(*wash, address);
        return wash;
    }
    // Takes an address from 1 on, while the property stores the channel from 0 on: address 101
    // becomes channel 100.
    void Patch(UniversePatchable& device, uint16_t address) {
        device.GetPatchProperty().universe.Set(&universe, false);
        device.GetPatchProperty().channel.Set(static_cast<uint16_t>(address - 1), false);
    }
    /// Each as "address label channels selected/devices".
    std::string Describe() const {
        std::string text;
        for (const UniversePatchables::Group& group : patchables.GetGroups())
            text += std::to_string(group.channel + 1) + " " + group.GetLabel(group.name).ToStdString() + " " +
                    std::to_string(group.channels.size()) + " " + std::to_string(group.selectedCount) + "/" +
                    std::to_string(group.deviceCount) + "; ";
        return text;
    }

    Builder builder;
    // Refers into the builder, so the builder has to be declared first; the universe below needs
    // both.
    Project& project = *builder.project;
    DmxUniverse& universe = builder.AddNamed(project.universes, String(U"Stage"));
    UniversePatchables patchables;
};

TEST_F(UniversePatchablesTest, ListsAllKindsOfDevices) {
    Camera& camera = *builder.AddView({0, 0, 9}, {}).camera.Get();
    camera.name = U"Alpha";
    Patch(camera, 101);
    Patch(builder.AddObject<Smoke>(), 51);
    Patch(builder.AddNamed(project.mediaPlayers, String(U"Player")), 11);
    auto& generator = builder.Add(project.textureGenerators, TextureGenerator::Kind::Matrix);
    Patch(generator, 201);
    // Two materials share one generator. It is still listed as one device, under the name of the
    // first material, and "Plain", which has no generator, isn't listed.
    for (const String& name : {String(U"Wall"), String(U"Copy")})
        builder.AddNamed(project.materials, name).textureGenerator.Set(&generator, false);
    builder.AddNamed(project.materials, String(U"Plain"));
    // One wash light is inside a group and the next one directly in the project. Both are found,
    // and as they agree in address and mode they become "Wash light+" with 2 devices.
    builder.AddObject<Group>().members.Append(MakeWash(5));
    project.objects.Append(MakeWash(5));
    Patch(builder.AddObject<Smoke>(), 5); // In another mode.
    DmxUniverse& other = builder.AddNamed(project.universes, String(U"House"));
    // Patched to the other universe, so it must not appear in the list.
    builder.AddObject<Smoke>().patch.universe.Set(&other, false);

    patchables.Collect(project, &universe);
    EXPECT_EQ(Describe(), "5 Smoke 4 0/1; 5 Wash light+ 4 0/2; 11 Player 2 0/1; 51 Smoke 4 0/1; "
                          "101 Alpha 12 0/1; 201 Wall 9 0/1; ");
    // Without a universe the list becomes empty; nothing of the previous Collect stays.
    patchables.Collect(project, nullptr);
    EXPECT_EQ(Describe(), "");
}

TEST_F(UniversePatchablesTest, AGroupLeavesTheSelectionWithItsLastLamp) {
    Group& group = builder.AddObject<Group>();
    group.members.Append(MakeWash(5));
    patchables.Collect(project, &universe);
    // The first call selects the only lamp. The group is then selected by hand, and the second
    // call, which takes the lamp out again, must take the group along.
    UniversePatchables::ToggleSelection(project, patchables.GetGroups()[0]);
    group.selected.Set(true, false);
    UniversePatchables::ToggleSelection(project, patchables.GetGroups()[0]);
    EXPECT_FALSE(group.IsSelected());
}

} // namespace
