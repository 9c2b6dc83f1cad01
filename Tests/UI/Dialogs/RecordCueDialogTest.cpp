/*
 * Runs the cue dialog with a scripted console in place of a real one and compares what arrives
 * there with what was chosen. Run queues the steps, then opens the dialog for an entry made from
 * the recorder. Confirming ends in RecordCue, which collects the values as text.
 */
#include "UI/Dialogs/RecordCueDialog.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Windows/WindowFixture.h"
#include "DefaultConfiguration.h"

namespace {

using Communication::Base::CommunicationManager;
using Communication::Base::CueRecorder;
using Core::Types::String;
using Platform::Windows::Key;

struct Recorder : CueRecorder {
    void RecordCue(const std::vector<RecordingValue>& values) override {
        for (const RecordingValue& value : values)
            recorded += value.option.ToStdString() + "=" + value.value.ToStdString() + "; ";
    }
    void ClearRecorder() override {}
    String GetName() const override { return U"Console"; }
    bool CanRecord() const override { return true; }
    std::vector<RecordingOption> GetOptions() const override {
        // The tab separates the choices of the first option; the second has none and takes free
        // text.
        return {{U"Attributes", U"All\tActive", U""}, {U"Label", U"", U""}};
    }
    bool CanClear() const override { return false; }
    bool IsClearingEnabled() const override { return false; }

    std::string recorded;
};

class RecordCueDialogs : public Core::Windows::WindowFixture {
protected:
    void Run(std::vector<std::function<void()>> steps) {
        Play(std::move(steps));
        UI::Dialogs::RecordCueDialog::Run({}, *manager, recorder.CreateEntry());
    }
    std::function<void()> Hit(Key key) {
        // The key is copied, because Hit has returned when the step runs.
        return [this, key] { display->Press(key); };
    }
    /// The dialog's own, wherever the focus is.
    std::function<void()> Record() {
        return [] {
            Platform::Windows::Send(Platform::Windows::FindChild(GetLast(), 1),
                                    Platform::Windows::Code::Click);
        };
    }

    const DefaultConfiguration configuration;
    const std::unique_ptr<CommunicationManager> manager = CommunicationManager::Create(configuration, {});
    Recorder recorder;
};

TEST_F(RecordCueDialogs, TellTheConsoleWhatWasChosen) {
    manager->RegisterCueRecorder(recorder);
    Run({Hit(Key::Home), Hit(Key::Down), Hit(Key::Enter), Hit(Key::Down), Hit(Key::Enter), Hit(Key::Down),
         Hit(Key::Enter), [this] { display->Type(U"Blackout"); }, Hit(Key::Enter), Record()});
    EXPECT_EQ(recorder.recorded, "Attributes=Active; Label=Blackout; ");

    // Emptied so that the check below covers both runs: the one cancelled and the one whose
    // recorder is gone.
    recorder.recorded.clear();
    Run({Hit(Key::Escape)});
    // The recorder is unregistered while the dialog is open, so the click that follows must not
    // reach it.
    Run({[&] { manager->UnregisterCueRecorder(recorder); }, Record()});
    EXPECT_EQ(recorder.recorded, "");
}

} // namespace
