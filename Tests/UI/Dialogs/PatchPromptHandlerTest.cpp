/*
 * Drives the two patch prompts with scripted keys and clicks and checks the answers they bring
 * back. Play takes the steps first, and the prompt call that follows shows the window in which
 * they run. A step can therefore look at the operation while the prompt is still open, which shows
 * that typed text is taken over before Enter.
 */
#include "UI/PromptHandlers/PatchPromptHandler.h"

#include "Core/Windows/WindowFixture.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Project/Project.h"

namespace {

using namespace Model::Base;
using Core::Windows::WindowHandle;
using Model::Operations::PatchOperation;
using Platform::Windows::Key;

class PatchPromptHandlerTest : public Core::Windows::WindowFixture {
protected:
    DmxUniverse& Add(const Core::Types::String& name) {
        DmxUniverse& universe = *project->universes.Append(std::make_unique<DmxUniverse>(project.get()));
        universe.name.Set(name, false);
        // The count already includes the new universe, so Stage gets 1 and Left gets 2.
        universe.patchBase.Set(project->universes.GetCount(), false);
        return universe;
    }
    // The newest window has to be the prompt; its child 1 is the button that accepts the input.
    static bool CanPatch() { return WindowHandle(Platform::Windows::FindChild(GetLast(), 1)).IsEnabled(); }

    // Add dereferences project, so it must be declared, and thereby initialized, before stage and
    // left.
    const std::unique_ptr<Project> project = Project::Create();
    DmxUniverse& stage = Add(U"Stage");
    DmxUniverse& left = Add(U"Left");
    UI::PromptHandlers::PatchPromptHandler prompts{WindowHandle()};
};

TEST_F(PatchPromptHandlerTest, LetsTheUserChooseTheAddress) {
    Camera first(project.get());
    Camera second(project.get());
    PatchOperation operation(*project, {&first, &second});
    // Both cameras have channels of their own at first, so half of the sum is what one needs.
    const uint32_t one = operation.GetRequiredChannelCount() / 2;
    ASSERT_GT(one, 0u);
    Play({[&] {
              EXPECT_FALSE(CanPatch()) << "There is no universe yet.";
              TypeInstead(U"left.101");
          },
          [&] {
              EXPECT_TRUE(CanPatch());
              // The name matches in spite of its case, and address 101 is stored counting from
              // zero, as 100.
              EXPECT_EQ(operation.universe, &left);
              EXPECT_EQ(operation.channel, 100);
              // A DMX universe has 512 channels, so 513 is one too many.
              TypeInstead(U"Left.513");
          },
          [&] {
              EXPECT_FALSE(CanPatch());
              TypeInstead(U"Stage.7");
              display->Press(Key::Tab);
              TypeInstead(U"0");
          },
          [&] {
              EXPECT_FALSE(CanPatch());
              TypeInstead(U"2");
          },
          [&] {
              EXPECT_EQ(operation.GetRequiredChannelCount(), one) << "Both share their channels.";
              display->Press(Key::Tab);
              TypeInstead(U"511");
          },
          [&] {
              EXPECT_FALSE(CanPatch());
              TypeInstead(U"510");
          },
          [&] { display->Press(Key::Enter); }});
    EXPECT_TRUE(prompts.AskPatchParameters(operation));
    EXPECT_EQ(operation.universe, &stage);
    EXPECT_EQ(operation.channel, 6);
    EXPECT_EQ(operation.fixturesPerBlock, 2u);
    // Unlike the address, the offset is kept as typed.
    EXPECT_EQ(operation.channelOffset, 510);

    Play({[&] { display->Press(Key::Escape); }});
    EXPECT_FALSE(prompts.AskPatchParameters(operation));
}

TEST_F(PatchPromptHandlerTest, AsksWhereToGoOn) {
    using Answer = PatchOperation::PromptHandler::Answer;
    const PatchOperation operation(*project, {});
    const auto close = [] { Platform::Windows::Send(GetLast(), Platform::Windows::Code::Close); };
    const auto click = [](uint32_t id) {
        // The id is copied, as the step runs after click has returned; the child is looked up only
        // then, when the window exists.
        return [id] {
            Platform::Windows::Send(Platform::Windows::FindChild(GetLast(), id),
                                    Platform::Windows::Code::Click);
        };
    };
    const auto press = [this](Key key) { return [this, key] { display->Press(key); }; };
    const struct {
        const DmxUniverse* next;
        std::function<void()> choose;
        Answer answer;
    } cases[] = {
        {&left, press(Key::Enter), Answer::Continue},
        {&left, click(101), Answer::ContinueUntilComplete},
        {nullptr, click(101), Answer::ContinueUntilComplete},
        {&left, click(102), Answer::Stop},
        {&left, press(Key::Escape), Answer::Cancel},
        {&left, close, Answer::Cancel},
    };
    for (const auto& test : cases) {
        Play({test.choose});
        EXPECT_EQ(prompts.AskOverflow(operation, stage, test.next), test.answer);
    }

    // Without a next universe, Enter must leave the window open; otherwise the second step would
    // find no prompt to look at.
    Play({press(Key::Enter), [] { EXPECT_FALSE(CanPatch()) << "There is nowhere to go on."; },
          press(Key::Escape)});
    EXPECT_EQ(prompts.AskOverflow(operation, stage, nullptr), Answer::Cancel);
}

} // namespace
