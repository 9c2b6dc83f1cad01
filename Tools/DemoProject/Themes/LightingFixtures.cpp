/*
 * Hangs, numbers, patches and aims the lamps of the demo, and makes the rows of lamps and spheres
 * for the collection. SampleFixtures builds a lamp, the functions here set it up while they still
 * own it, and then it moves into the project or a group. Light and direction of the rig come from
 * levels in the universe, so the address in Patch and the one in SetLevels must be the same.
 */
#include "Core/Types/StringFormatter.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "DemoProject/Theme.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"

#include <cmath>

using namespace Model::Base;
using Core::Types::Format;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using FixtureTypes = LightingFixture::FixtureTypes;

namespace {

// Heads and wash lights share these, so they hang in line, 1.5 apart. The loop in AddRig needs
// four of them.
constexpr float Places[] = {-2.25f, -0.75f, 0.75f, 2.25f}; ///< From left to right.

/// Turned about the x axis, from where the light hangs straight down.
Matrix4f HangAt(float x, float y, float z, float tilt = 0) {
    // The position is in the last four numbers. With a tilt of 0.7, straight down (0, -1, 0)
    // becomes about (0, -0.76, -0.64), so a lamp at z = 3 shines back towards the stage.
    const float c = std::cos(tilt);
    const float s = std::sin(tilt);
    return {{1, 0, 0, 0, 0, c, s, 0, 0, -s, c, 0, x, y, z, 1}};
}

/// The universe holds what turns it there.
void Aim(LightingFixture& head, const Vector3f& point) {
    // AimAtPoint leaves its result in this buffer, and the loop carries it over to the universes.
    // The lamp must have its place and its patch before that.
    DmxUniverseFeedbackBuffer buffer;
    head.AimAtPoint(point, true, &buffer);
    for (const auto& entry : buffer.GetUniverses())
        entry->universe->SetLevels(entry->levels, entry->changed);
}

void Number(Fixture& fixture, uint32_t channel) {
    // Channel 11 gives unit "11" and circuit "C11".
    fixture.unit.Store(Format(U"{0}", channel));
    fixture.channel.Store(channel);
    fixture.circuit.Store(Format(U"C{0}", channel));
}

/// Its number and addresses, which stand before other things in some views.
template <size_t Count>
void FrameLabels(std::array<DocumentNodeProperty<FixtureAnnotation>, Count>& annotations) {
    constexpr auto Framed = static_cast<Annotation::Styles>(1);
    for (const auto& annotation : annotations) {
        // The equipment label is the one that stays without a frame.
        if (annotation->GetLayout().index != FixtureAnnotation::Equipment)
            annotation->style.Store(Framed);
    }
}

/// Four moving heads behind the stage, and four wash lights in front of it.
void AddRig(Builder& builder) {
    Project& project = *builder.project;
    FixtureGroup& heads = builder.AddNamed(project.fixtureGroups, U"Heads");
    heads.number.Store(2);
    auto& front = builder.AddObject<Group>();
    front.unit.Store(U"Front");
    front.annotation->plotSectionTransformation.Store(Matrix4f::CreateTranslation(0, 0, 0.6f));
    for (uint32_t i = 0; i < 4; ++i) {
        std::unique_ptr<LightingFixture> head = SampleFixtures::CreateMovingHead(builder);
        // 1, 17, 33 and 49. A head takes 11 channels, so the last one ends at 59, below the wash
        // lights, which start at 65.
        const auto headAddress = static_cast<uint16_t>(1 + 16 * i);
        head->transformation.Store(HangAt(Places[i], 6.03f, -2.5f));
        Number(*head, i + 1);
        FrameLabels(head->annotations);
        head->layer.Set(project.layers.At(0), false);
        SampleFixtures::Patch(*head, headAddress);
        // At full, cyan, zoomed to 14 degrees. The inner ones show a star.
        const uint8_t gobo = i == 1 || i == 2 ? 170 : 0;
        builder.SetLevels(headAddress, {0, 0, 0, 0, 255, 0, 255, 0, 0, 221, gobo});
        // After SetLevels, whose list covers all 11 channels of the head and would overwrite what
        // turns it.
        Aim(*head, {0, 2.4f, 0});
        // The entry gets the bare pointer, so it is made before the move in the next step empties
        // the unique_ptr. The head itself stays at the same place in memory.
        heads.entries.AppendWithoutUndo(std::make_unique<FixtureGroup::FixtureEntry>(&project, head.get()));
        project.objects.AppendWithoutUndo(std::move(head));

        std::unique_ptr<LightingFixture> wash = SampleFixtures::CreateWashLight(builder);
        // 65, 69, 73 and 77, without gaps, as a wash light has 4 channels.
        const auto washAddress = static_cast<uint16_t>(65 + 4 * i);
        wash->transformation.Store(HangAt(Places[i], 4.83f, 3, 0.7f));
        // 11 to 14, apart from the heads with 1 to 4 and the moon with 21.
        Number(*wash, i + 11);
        FrameLabels(wash->annotations);
        wash->layer.Set(project.layers.At(0), false);
        if (i == 0) { // A gobo without a picture doesn't change the light.
            wash->plotSymbolFocus.Store(U"Lectern");
            auto gobo = std::make_unique<Gobo>(&project);
            gobo->name.Store(U"Breakup");
            builder.Identify(*gobo);
            builder.Add(wash->slotFrames->frames).gobo.Store(std::move(gobo));
        }
        SampleFixtures::Patch(*wash, washAddress);
        builder.SetLevels(washAddress, {255, 255, 76, 0}); // Amber.
        front.members.AppendWithoutUndo(std::move(wash));
    }
    // Once all four wash lights are in, as the centre depends on them.
    front.CenterOnMembers();

    std::unique_ptr<LightingShape> moon = SampleFixtures::CreateSphere(builder, 0.3f);
    moon->transformation.Store(Matrix4f::CreateTranslation(0, 4, -1));
    Number(*moon, 21);
    FrameLabels(moon->annotations);
    // The first address after the last wash light, which takes 77 to 80.
    SampleFixtures::Patch(*moon, 81);
    builder.SetLevels(81, {85}); // A third.
    project.objects.AppendWithoutUndo(std::move(moon));
}

/// One of each type. The accessories are parts of the last one.
void AddFixtures(Builder& builder) {
    uint32_t count = 0;
    const auto add = [&](std::unique_ptr<LightingFixture> fixture) {
        // Counted up here and used again for the address: the first lamp gets number 1 and address
        // 120, the moving head number 4 and 180, the host number 5 and 200.
        Number(*fixture, ++count);
        SampleFixtures::Patch(*fixture, static_cast<uint16_t>(100 + 20 * count));
        builder.project->objects.AppendWithoutUndo(std::move(fixture));
    };
    for (const FixtureTypes type :
         {FixtureTypes::Generic, FixtureTypes::Conventional, FixtureTypes::MovingMirror})
        add(SampleFixtures::CreateSimple(builder, type));
    add(SampleFixtures::CreateMovingHead(builder));
    std::unique_ptr<LightingFixture> host = SampleFixtures::CreateHost(builder);
    // The parts are patched while the host is still at hand, for add takes it away. The host
    // starts at 200, so it has 10 channels before its front mount, and that has 4 before the yoke.
    SampleFixtures::Patch(*host->frontMount.Get(), 210);
    SampleFixtures::Patch(*host->yoke.Get(), 214);
    add(std::move(host));
}

// Unlike the moon of the demo, this sphere gets no number, and no level is set for it here.
void AddSpheres(Builder& builder) {
    std::unique_ptr<LightingShape> sphere = SampleFixtures::CreateSphere(builder, 0.5f);
    SampleFixtures::Patch(*sphere, 1);
    builder.project->objects.AppendWithoutUndo(std::move(sphere));
}

} // namespace

const Theme LightingFixtures{
    .addToDemo = AddRig,
    .rows = {{"fixtures",
              {220000008,  230000004,  230000009,  230000010,  230000015,  230000021,  230000024,  240000002,
               240000004,  240000009,  240000012,  2019000002, 2019000005, 2019000006, 2019000012, 2019001002,
               2020000003, 2021000007, 2021000016, 2021000027, 2022000002, 2022000003, 2022000004, 2022000005,
               2022000006, 2022000007, 2022000018, 2022000019, 2022000020, 2023000002, 2023000009, 2023000010,
               2023000013, 2024000004, 2024000005, 2024000013, 2024000024},
              AddFixtures},
             {"spheres", {230000009, 2020000002, 2021000016, 2022000020}, AddSpheres}}};
