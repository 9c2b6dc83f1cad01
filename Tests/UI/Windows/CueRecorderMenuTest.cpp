/*
 * Works the cue recorder menu with the keyboard and checks which method of two fake recorders a
 * choice ends in. Each recorder notes its last call as text in done, which the test compares after
 * the menu has closed.
 */
#include "UI/Windows/CueRecorderMenu.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Windows/WindowFixture.h"
#include "DefaultConfiguration.h"

namespace {

using Communication::Base::CommunicationManager;
using Communication::Base::CueRecorder;
using Core::Types::String;
using Platform::Windows::Key;

struct Recorder : CueRecorder {
    explicit Recorder(String name, std::vector<RecordingOption> options = {})
        : name(std::move(name)), options(std::move(options)) {}

    void RecordCue(const std::vector<RecordingValue>& values) override {
        done = "records " + std::to_string(values.size());
    }
    void ClearRecorder() override { done = "clears"; }
    String GetName() const override { return name; }
    bool CanRecord() const override { return true; }
    std::vector<RecordingOption> GetOptions() const override { return options; }
    bool CanClear() const override { return true; }
    // A recorder with options says that it can clear but not at present.
    bool IsClearingEnabled() const override { return options.empty(); }

    const String name;
    const std::vector<RecordingOption> options;
    std::string done;
};

class CueRecorderMenus : public Core::Windows::WindowFixture {
protected:
    /// Chooses an enabled item.
    void Choose(int item) {
        // The first Down lands on item 0, so item 1 takes two presses. The keys are sent before
        // Run because Run doesn't return until the menu has closed.
        for (; item >= 0; --item)
            display->Press(Key::Down);
        display->Press(Key::Enter);
        UI::Windows::CueRecorderMenu::Run(*main, {100, 100}, *manager);
    }

    const DefaultConfiguration configuration;
    const std::unique_ptr<CommunicationManager> manager = CommunicationManager::Create(configuration, {});
    Core::Windows::Window* const main = Open();
};

TEST_F(CueRecorderMenus, RecordAndClear) {
    Recorder asking(U"B", {{U"Label", U"", U""}});
    Recorder simple(U"A");
    // B is registered before A, yet items 0 and 1 turn out to belong to A.
    for (Recorder* const recorder : {&asking, &simple})
        manager->RegisterCueRecorder(*recorder);
    Choose(0);
    EXPECT_EQ(simple.done, "records 0");
    Choose(1);
    EXPECT_EQ(simple.done, "clears");
    // B has an option, so its value is asked for in a window first. This step must be in place
    // before Choose, which waits for the click that ends that window.
    Play({[] {
        Platform::Windows::Send(Platform::Windows::FindChild(GetLast(), 1), Platform::Windows::Code::Click);
    }});
    Choose(2);
    EXPECT_EQ(asking.done, "records 1");
    // The recorders are locals and die before the manager, so it has to forget them here.
    for (Recorder* const recorder : {&asking, &simple})
        manager->UnregisterCueRecorder(*recorder);
}

} // namespace
