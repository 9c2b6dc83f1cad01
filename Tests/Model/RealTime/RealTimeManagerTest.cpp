/*
 * Checks the order in which the manager calls its renderers and handlers in a frame, and how its
 * clock freezes, resumes and avoids 0. TestRenderer writes a letter for each call, so a test
 * compares a whole frame as a string such as "bre". Renderers and handlers need a manager that is
 * already there and outlives them, or they have to be removed by hand.
 */
#include "Model/RealTime/RealTimeManager.h"

#include "Model/RealTime/RealTimeRenderer.h"
#include "TestMechanics.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

namespace Model::RealTime {
namespace {

// Puts itself on the manager's list and takes itself off at its end. A renderer that a test has
// removed is therefore removed a second time, which the manager has to bear.
class TestRenderer : public RealTimeRenderer {
public:
    explicit TestRenderer(TestManager& manager) : manager(manager) { manager.AddRealTimeRenderer(this); }
    ~TestRenderer() { manager.RemoveRealTimeRenderer(this); }

    void BeginRealTimeFrame(bool isAdvancing) override { Do(isAdvancing ? 'b' : 'f'); }
    void RenderRealTimeFrame() override { Do('r'); }
    void EndRealTimeFrame() override { Do('e'); }

    void Do(char step) {
        steps += step;
        // The action is taken out before it is called. Otherwise one that runs a frame would be
        // called again from within that frame, without end.
        if (const auto now = step == 'r' ? std::exchange(whileRendering, nullptr) : nullptr)
            now();
    }

    TestManager& manager;
    std::string steps;
    std::function<void()> whileRendering;
};

TEST(RealTimeManager, RenderersMayGoDuringAFrame) {
    TestManager manager;
    TestRenderer first(manager);
    TestRenderer leaving(manager);
    TestRenderer third(manager);
    TestRenderer removed(manager);
    TestRenderer last(manager);
    leaving.whileRendering = [&] { manager.RemoveRealTimeRenderer(&leaving); };
    third.whileRendering = [&] { manager.RemoveRealTimeRenderer(&removed); };
    manager.RunFrame();
    // It left while rendering, so the end of the frame is not for it. The one that third removed
    // had begun but not rendered yet.
    EXPECT_EQ(leaving.steps, "br");
    EXPECT_EQ(removed.steps, "b");
    for (const TestRenderer* const renderer : {&first, &third, &last})
        EXPECT_EQ(renderer->steps, "bre");

    // One opens a dialog, whose loop runs frames of its own.
    third.whileRendering = [&] { manager.RunFrame(); };
    manager.RunFrame();
    // The first frame, the outer frame up to where third renders, the whole inner frame, then the
    // outer end. The last renderer comes after third, so the inner frame falls between its "b" and
    // "r".
    EXPECT_EQ(first.steps, "bre"
                           "br"
                           "bre"
                           "e");
    EXPECT_EQ(last.steps, "bre"
                          "b"
                          "bre"
                          "re");
}

/// Also when frames have run before, while the user chose a project.
TEST(RealTimeManager, TheFirstFrameBeginsWithWhereThingsStand) {
    // TestHandler would not do here, as its constructor already runs a frame.
    struct Revolve : MechanicalHandler {
        void Update() override { ComputeCellOutputs(false, outputs); }
        MechanicalState outputs;
    };
    struct Watcher : RealTimeRenderer {
        void BeginRealTimeFrame(bool) override {
            if (revolve)
                seen.push_back(revolve->outputs.extraChannels.at(0));
        }
        const Revolve* revolve = nullptr;
        std::vector<float> seen;
    } watcher;
    TestManager manager;
    manager.AddRealTimeRenderer(&watcher);
    // Ten frames without a handler, in which the watcher has nothing to look at.
    manager.Run(100, 10);
    Revolve revolve;
    MechanicalDefinition definition;
    definition.extraChannelCount = 1;
    revolve.SetDefinition(definition);
    revolve.Reset();
    revolve.StartMove(0, 0.1f, 0);
    revolve.RegisterWithManager();
    watcher.revolve = &revolve;
    manager.Run(20, 10);
    EXPECT_EQ(watcher.seen, (std::vector<float>{1, 1}));
    manager.RemoveRealTimeRenderer(&watcher);
}

TEST(RealTimeManager, AFrozenClockStopsEverything) {
    TestManager manager;
    TestRenderer renderer(manager);
    MechanicalDefinition definition;
    definition.extraChannelCount = 1;
    TestHandler handler(manager, definition);
    handler.StartMove(0, 0.1f, 0);
    manager.Run(1000);
    EXPECT_FLOAT_EQ(handler.outputs.extraChannels[0], 0.1f);

    manager.FreezeClock();
    renderer.steps.clear();
    manager.Run(2000);
    EXPECT_EQ(renderer.steps, "fre"
                              "fre");
    // The clock still tells the moment of freezing, though frames went on with "f" for "b".
    EXPECT_EQ(manager.GetCurrentTime(), manager.time - 2000);
    EXPECT_FLOAT_EQ(handler.outputs.extraChannels[0], 0.1f);

    manager.ResumeClock();
    manager.Run(1000);
    // The values fit the square of the running time: 0.1 after one second, 0.4 after two. The two
    // frozen seconds do not count.
    EXPECT_FLOAT_EQ(handler.outputs.extraChannels[0], 0.4f);
}

TEST(RealTimeManager, ItsTimeIsNever0) {
    TestManager manager;
    manager.time = 0;
    EXPECT_NE(manager.GetCurrentTime(), 0u);
    manager.FreezeClock();
    manager.time = 5;
    // What stands in for 0 has to be below 5, and freezing keeps it.
    EXPECT_LT(manager.GetCurrentTime(), 5u);
}

} // namespace
} // namespace Model::RealTime
