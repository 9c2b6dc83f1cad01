/*
 * Checks the summary text of a selection and the lists of objects, units, fixtures and patchables
 * drawn from it. The fixture replaces the phrases by their keys, so the expected texts don't
 * depend on a language. The first test compares the whole text, before and after lamps and a panel
 * are selected, and the second one checks what each list keeps and in which order.
 */
#include "Core/Phrases.h"
#include "Model/Operations/Selection/GetSelectionInformationOperation.h"
#include "Model/Operations/Selection/GetSelectionOperation.h"
#include "Model/Wizards/Panel.h"
#include "OperationTest.h"

namespace Model::Operations {
namespace {

using namespace Base;
using Core::Types::String;

class SelectionInformationTest : public OperationTest {
protected:
    SelectionInformationTest() {
        // Returns the key itself as the phrase. The source is set globally, so the destructor has
        // to take it back before other tests run.
        Core::SetPhraseSource([](const String&, const String& key) { return key; });
    }
    ~SelectionInformationTest() override { Core::SetPhraseSource(nullptr); }

    std::string GetText() { return GetSelectionInformationOperation::Run(*project).ToText().ToStdString(); }
};

TEST_F(SelectionInformationTest, SumsUp) {
    // With nothing selected these three lines still appear, with "No" as their value, while the
    // others are left out.
    EXPECT_EQ(GetText(), "LayersUsed: No\nTotalWeight: No\nTotalRating: No");

    DmxUniverse& universe = *project->universes.Append(std::make_unique<DmxUniverse>(project.get()));
    universe.patchBase.Set(2, false);
    const auto makeFrame = [this](const String& code) {
        auto frame = std::make_unique<FrameList::Frame>(project.get());
        frame->filter.Store(std::make_unique<Filter>(project.get()));
        frame->filter->code.Store(code);
        return frame;
    };
    Layer& stage = AddLayer(U"Stage");
    Layer& rig = AddLayer(U"rig");
    LightingFixture* lamps[4];
    for (uint32_t i = 0; i < 4; ++i) {
        LightingFixture& lamp = *(lamps[i] = &AddLamp());
        // Gives the channels 1, 2, 3 and 5: neighbours are drawn together as "1-3" and the gap
        // starts a new entry.
        lamp.channel.Set(i < 3 ? i + 1 : 5, false);
        lamp.weight.Set(2.5f, false);
        lamp.rating.Set(100, false);
        lamp.layer.Set(i ? &rig : &stage, false);
        lamp.slotFrames.Set(std::make_unique<FrameList>(project.get()), false);
        lamp.slotFrames->frames.Append(makeFrame(i ? String(U"L201") : String(U"L9")));
        auto controller = std::make_unique<FixtureController>(lamp);
        // Only the first lamp is patched to a universe, so a single address is listed although all
        // four have a controller.
        if (i == 0)
            controller->patch.universe.Set(&universe, false);
        lamp.controllers.Append(std::move(controller));
    }
    auto& panel = Add<Wizards::Panel>();
    Select({lamps[0], lamps[1], lamps[2], lamps[3], &panel});
    // The lamps make up 4 x 2.5 = 10 kg and 4 x 100 = 400 W. The rest comes from the panel, which
    // isn't counted as a fixture. Layers are sorted without regard to case, and L9 precedes L201,
    // which a plain comparison of texts would turn round.
    EXPECT_EQ(GetText(), "Fixtures: 4\nChannelsUsed: 1-3, 5\nPatchUsed: 2.1\nLayersUsed: rig, Stage\n"
                         "FiltersUsed: L9, L201 x 3\nTotalWeight: 20kg\nTotalRating: 800W");
}

TEST_F(SelectionInformationTest, ListsInTheOrderOfSelection) {
    LightingFixture& a = AddLamp();
    LightingFixture& b = AddLamp();
    Group& group = Add<Group>();
    LightingFixture& member = AddLamp({}, &group);
    for (int i = 0; i < 3; ++i)
        member.controllers.Append(std::make_unique<FixtureController>(member));
    Select({&b, &group, &member, &a, a.annotations[0].Get()});
    // The label selected last is left out, as it is no object of its own.
    EXPECT_EQ(GetSelectionOperation::GetObjects(*project), std::vector<Object*>({&b, &group, &member, &a}));
    // The member is covered by its selected group, so it is no unit by itself.
    EXPECT_EQ(GetSelectionOperation::GetUnits(*project), std::vector<Object*>({&b, &group, &a}));
    EXPECT_EQ(GetSelectionOperation::GetFixtures(*project), std::vector<Fixture*>({&b, &member, &a}));

    using Controllers = GetSelectionOperation::Controllers;
    using Patchables = std::vector<UniversePatchable*>;
    // The other lamps have no controllers and add nothing, not even an empty entry.
    EXPECT_EQ(GetSelectionOperation::GetPatchables(*project, Controllers::First),
              Patchables({member.controllers.At(0)}));
    EXPECT_EQ(GetSelectionOperation::GetPatchables(*project, Controllers::All),
              Patchables({member.controllers.At(0), member.controllers.At(1), member.controllers.At(2)}));
}

} // namespace
} // namespace Model::Operations
