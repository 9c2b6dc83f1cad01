/*
 * Patches fixtures with a given number of channels into three universes and checks addresses,
 * questions and undo. Patch() collects the selected controllers, hands them to an operation and
 * lets Prompt answer in place of a user; the results are read back as text such as "1.17". Prompt
 * is shared by all runs of a test, so its counters add up and its answers stay in force until they
 * are changed. Where nothing at all may have changed, the whole project is written to bytes and
 * compared.
 */
#include "Model/Operations/Fixtures/PatchOperation.h"

#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/ProjectStream.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/TestFixture.h"
#include "Model/Operations/Selection/GetSelectionOperation.h"
#include "OperationTest.h"

#include <optional>

namespace Model::Operations {
namespace {

using namespace Base;
using Answer = PatchOperation::PromptHandler::Answer;

// Answers the questions of the operation from preset fields and records what was asked. A test can
// change the operation's parameters through edit before they are confirmed.
struct Prompt : PatchOperation::PromptHandler {
    bool AskPatchParameters(PatchOperation& operation) override {
        ++parameterCount;
        // An empty function would throw when called, and most runs have nothing to edit.
        if (edit)
            edit(operation);
        return isConfirmed;
    }
    Answer AskOverflow(const PatchOperation&, const DmxUniverse& full, const DmxUniverse* next) override {
        // Universes are noted by their patch base. 0 stands for no next universe, as the bases
        // here start at 1.
        questions.emplace_back(full.patchBase.Get(), next ? next->patchBase.Get() : 0);
        return answer;
    }

    bool isConfirmed = true;
    std::function<void(PatchOperation&)> edit;
    Answer answer = Answer::Continue;
    int parameterCount = 0;
    std::vector<std::pair<uint32_t, uint32_t>> questions;
};

class PatchOperationTest : public OperationTest {
protected:
    using Addresses = std::vector<std::string>;

    // Universes 1 to 3, named like their patch base, so that the expected addresses can be read
    // directly.
    PatchOperationTest() {
        for (uint32_t number = 1; number <= 3; ++number) {
            DmxUniverse& universe = *project->universes.Append(std::make_unique<DmxUniverse>(project.get()));
            universe.patchBase.Set(number, false);
            universe.name.Set(Core::Types::Format(U"{0}", number), false);
            universes.push_back(&universe);
        }
    }

    TestFixture& AddFixture(uint32_t channelCount) {
        auto& fixture = Add<TestFixture>();
        auto controller = std::make_unique<FixtureController>(fixture);
        FixtureControllerMode mode;
        // As many equal parameters as the fixture shall have channels. The mode has to be in place
        // before it is made active by its index.
        mode.parameters.resize(channelCount, MakeParameter(4));
        controller->modes = {mode};
        controller->activeMode.Store(0);
        fixture.controllers.Append(std::move(controller));
        fixtures.push_back(&fixture);
        return fixture;
    }
    /// Whatever is selected, from this address on, counted from 1.
    void Patch(uint32_t universe, uint16_t address) {
        // The patchables are collected anew on each call, so they follow the selection of that
        // moment and its order.
        PatchOperation operation(*project, GetSelectionOperation::GetPatchables(
                                               *project, GetSelectionOperation::Controllers::All));
        // Both numbers are counted from 1 here, but the operation takes a channel from 0: address
        // 512 becomes 511.
        operation.Run(prompt, universes[universe - 1], static_cast<uint16_t>(address - 1));
    }
    // In the order in which the fixtures were added, whatever the selection. An unpatched one
    // gives an empty text.
    Addresses GetAddresses() const {
        Addresses addresses;
        for (const TestFixture* const fixture : fixtures)
            addresses.push_back(fixture->FormatPatches(false).ToStdString());
        return addresses;
    }
    std::vector<uint8_t> Write() {
        Core::Types::Collections::ValBuffer<uint8_t> bytes;
        Core::IO::MemoryStreamWriter writer(bytes);
        // The same number on each call, so two results can be compared byte by byte.
        ProjectSerializationContext writing(2024000024);
        ProjectStream::Serialize(*project, writing, writer);
        return {bytes.begin(), bytes.end()};
    }

    Prompt prompt;
    // These only point at what the project owns, in the order of adding.
    std::vector<DmxUniverse*> universes;
    std::vector<TestFixture*> fixtures;
};

TEST_F(PatchOperationTest, FollowsTheOrderOfTheSelection) {
    TestFixture& a = AddFixture(10);
    TestFixture& b = AddFixture(16);
    TestFixture& c = AddFixture(1);
    Select({&b, &a, &c});
    // b takes 1 to 16, a 17 to 26 and c 27. The next start is kept from 0, so 27 there means
    // address 28.
    Patch(1, 1);
    EXPECT_EQ(GetAddresses(), Addresses({"1.17", "1.1", "1.27"}));
    EXPECT_EQ(prompt.parameterCount, 1);
    EXPECT_EQ(project->patchStartAddress.channel.Get(), 27);

    Select({&c}); // A single one goes where it is dropped, without a question.
    Patch(2, 512);
    EXPECT_EQ(GetAddresses().back(), "2.512");
    EXPECT_EQ(prompt.parameterCount, 1);

    PatchOperation::UnpatchSelection(*project);
    EXPECT_FALSE(c.controllers.At(0)->patch.universe.Get());
    EXPECT_TRUE(a.controllers.At(0)->patch.universe.Get());

    // Without a confirmation the old addresses have to stay.
    prompt.isConfirmed = false;
    Select({&a, &b});
    Patch(3, 1);
    EXPECT_EQ(GetAddresses()[0], "1.17");
}

TEST_F(PatchOperationTest, SharesAddressesAndKeepsSteps) {
    for (const uint32_t count : {10, 16, 4, 4, 4})
        AddFixture(count);
    Select({fixtures[0], fixtures[1], fixtures[2], fixtures[3], fixtures[4]});
    uint32_t required = 0;
    prompt.edit = [&](PatchOperation& operation) {
        // Two fixtures share an address, and the larger one decides the step: 10 and 16 channels
        // take 16, then 4, then 4, together 24.
        operation.fixturesPerBlock = 2;
        required = operation.GetRequiredChannelCount();
    };
    Patch(1, 1);
    EXPECT_EQ(GetAddresses(), Addresses({"1.1", "1.1", "1.17", "1.17", "1.21"}));
    EXPECT_EQ(required, 24u);
    prompt.edit = [&](PatchOperation& operation) {
        operation.fixturesPerBlock = 0; // From a damaged project. It counts as 1.
        operation.channelOffset = 65535;
        required = operation.GetRequiredChannelCount();
    };
    // The first fixture fits at 2, the second would start far behind the end of the universe. Stop
    // keeps what is patched so far and leaves the others without an address, although they had
    // one.
    prompt.answer = Answer::Stop;
    Patch(1, 2);
    EXPECT_EQ(GetAddresses(), Addresses({"1.2", "", "", "", ""}));
    // The fifth fixture starts four offsets on and takes 4 channels. The sum, 262144, does not fit
    // in 16 bits.
    EXPECT_EQ(required, 4 * 65535u + 4);
    prompt.edit = [&](PatchOperation& operation) {
        operation.channelOffset = 3;
        required = operation.GetRequiredChannelCount();
    };
    Patch(1, 1);
    // The starts are 0, 3, 6, 9 and 12, and the ends 10, 19, 10, 13 and 16. So the last fixture
    // does not tell the size.
    EXPECT_EQ(required, 3 + 16u) << "The second one ends behind all others.";
}

TEST_F(PatchOperationTest, GoesOnInTheNextUniverse) {
    TestFixture& fixture = AddFixture(16);
    Select({&fixture});
    // 497 to 512 are exactly 16 channels, so it just fits and nothing is asked.
    Patch(1, 497);
    EXPECT_EQ(GetAddresses(), Addresses({"1.497"}));
    EXPECT_TRUE(prompt.questions.empty());
    // An operation without patchables still suggests where to start, from what is patched already.
    const PatchOperation following(*project, {});
    EXPECT_EQ(following.universe, universes[1]) << "The first one is full.";
    EXPECT_EQ(following.channel, 0);
    Patch(3, 497);
    EXPECT_FALSE(PatchOperation(*project, {}).universe) << "There is no other one.";
    // One channel further it would end at 513. The question names universe 1 as full and 2 as the
    // next.
    Patch(1, 498);
    EXPECT_EQ(GetAddresses(), Addresses({"2.1"}));
    EXPECT_EQ(prompt.questions, (std::vector<std::pair<uint32_t, uint32_t>>{{1, 2}}));

    // Only one of these fits in a universe, as 212 channels are left beside it.
    for (int i = 0; i < 4; ++i)
        AddFixture(300);
    Select({fixtures[1], fixtures[2], fixtures[3], fixtures[4]});
    const Addresses before = GetAddresses();
    const std::vector<uint8_t> bytes = Write();
    prompt.answer = Answer::Cancel;
    // The first fixture fits and the question comes with the second. Cancel must leave no trace of
    // either, down to the written bytes.
    Patch(1, 1);
    EXPECT_EQ(Write(), bytes);

    prompt.questions.clear();
    prompt.answer = Answer::ContinueUntilComplete;
    Patch(1, 1);
    // One answer serves for all overflows. Three fixtures fill the three universes and the fourth
    // finds none. The first entry was not selected and keeps 2.1, although another fixture is put
    // on the same address.
    EXPECT_EQ(GetAddresses(), Addresses({"2.1", "1.1", "2.1", "3.1", ""}));
    EXPECT_EQ(prompt.questions.size(), 1u);
    EXPECT_NE(Write(), bytes);
    // A single undo has to take back the whole run.
    project->GetUndo().Undo();
    EXPECT_EQ(GetAddresses(), before);
    EXPECT_EQ(Write(), bytes);

    // Two universes now share patch base 2, so none is offered as the next and the question
    // records 0.
    universes[2]->patchBase.Set(2, false); // Which of both comes next?
    prompt.questions.clear();
    prompt.answer = Answer::Continue;
    Patch(1, 1);
    EXPECT_EQ(prompt.questions, (std::vector<std::pair<uint32_t, uint32_t>>{{1, 0}}));
}

} // namespace
} // namespace Model::Operations
