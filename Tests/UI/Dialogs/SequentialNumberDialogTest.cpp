/*
 * Numbers units and channels through the dialog and checks that the series continues from one run
 * to the next. Run queues the steps before the dialog opens; Enter applies the values, while
 * Escape must leave the stored circuit prefix alone.
 */
#include "UI/Dialogs/SequentialNumberDialog.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "UI/Dialogs/EditingFixture.h"

namespace {

using UI::Dialogs::SequentialNumberDialog;
using Target = SequentialNumberDialog::Target;

class NumberDialogs : public EditingFixture {
protected:
    void Run(Target target, std::vector<std::function<void()>> steps) {
        Play(std::move(steps));
        SequentialNumberDialog::Run({}, *project, target);
    }
};

TEST_F(NumberDialogs, GoOnWhereTheLastOneHasEnded) {
    const Static& first = AddBox({});
    const Static& second = AddBox({});
    Run(Target::Units, {Fill(U"L"), Fill(U"x"), Fill(U"0"), Fill(U"1"), Fill(U"2"), Hit(Key::Enter)});
    // 0 and 3 are given out, so the next run starts at 6 by itself.
    EXPECT_EQ(first.unit.Get(), U"L0x");
    EXPECT_EQ(second.unit.Get(), U"L3x");
    // Only the prefix and the fourth value change; with 2 there, both boxes share number 6.
    Run(Target::Units, {Fill(U"M"), Fill(nullptr), Fill(nullptr), Fill(U"2"), Hit(Key::Enter)});
    EXPECT_EQ(first.unit.Get(), U"M6x");
    EXPECT_EQ(second.unit.Get(), U"M6x");

    // The values go back with the numbers.
    project->GetUndo().Undo();
    EXPECT_EQ(second.unit.Get(), U"L3x");
    Run(Target::Units, {Hit(Key::Enter)});
    EXPECT_EQ(first.unit.Get(), U"L6x");
    EXPECT_EQ(second.unit.Get(), U"L9x");

    Run(Target::Circuits, {Fill(U"C"), Hit(Key::Escape)});
    EXPECT_TRUE(project->sequentialCircuitPrefix.Get().IsNullOrEmpty());
}

TEST_F(NumberDialogs, TakeChannelsFromOneOn) {
    using Model::Base::LightingFixture;
    const LightingFixture& lamp =
        Add(LightingFixture::Create(project.get(), LightingFixture::FixtureTypes::Conventional));
    // Checks the value typed in the step before, then types the next one.
    const auto expectRefused = [this](const char32_t* next) {
        return [this, next] {
            EXPECT_FALSE(FindButton(1).IsEnabled());
            Fill(next)();
        };
    };
    const auto stay = [this](const char32_t* text) {
        return [this, text] {
            Fill(text)();
            // Fill moves on to the next field, and Shift+Tab goes back for another try.
            display->Press(Key::Tab, Platform::Windows::ModifierShift);
        };
    };
    Run(Target::Channels, {stay(U"0"), expectRefused(U"65535"), Fill(nullptr), stay(U"511"),
                           expectRefused(U"510"), Hit(Key::Enter)});
    EXPECT_EQ(lamp.channel.Get(), 65535u);
}

} // namespace
