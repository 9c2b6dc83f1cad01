/*
 * Drives the settings window by clicks and keys and checks the project's settings behind it. The
 * fixture opens the window before a test begins; the test then fetches its handle into `window`,
 * which `ToggleAdapting` needs to find the box. One test covers the question and the resolution
 * limit, the other a second opening and two ways of closing.
 */
#include "UI/Windows/VisualisationSettingsWindow.h"

#include "Core/Windows/WindowFixture.h"
#include "Model/Base/Cameras/RenderingSettings.h"
#include "Model/Base/Project/Project.h"

namespace {

using Core::Windows::WindowHandle;
using Platform::Windows::Key;

class VisualisationSettingsTest : public Core::Windows::WindowFixture {
protected:
    VisualisationSettingsTest() { OpenSettings(); }
    // Runs before the members below are destroyed, so the system goes while the project and
    // coordinator still exist.
    ~VisualisationSettingsTest() override { system.reset(); }

    void OpenSettings() {
        UI::Windows::VisualisationSettingsWindow::Open({}, settings, registry, coordinator);
        Settle();
    }
    /// Clearing the box leads to a question, which these keys answer.
    void ToggleAdapting(std::initializer_list<Key> answer) {
        // The keys go first: the click is sent, not queued, so the question has to find its answer
        // waiting.
        for (const Key key : answer)
            display->Press(key);
        Platform::Windows::Send(Platform::Windows::FindChild(window.GetHandle(), 101),
                                Platform::Windows::Code::Click);
    }

    // Must stay above `settings`, which refers into it.
    const std::unique_ptr<Model::Base::Project> project = Model::Base::Project::Create();
    Model::Base::RenderingSettings& settings = *project->renderingSettings.Get();
    UI::Support::ModelViewRegistry registry;
    UI::Support::ProjectCoordinator coordinator;
    WindowHandle window;
};

TEST_F(VisualisationSettingsTest, AskBeforeTheyStopAdapting) {
    window = GetLast();
    ToggleAdapting({Key::Enter});
    EXPECT_TRUE(settings.adaptiveQuality.Get());
    const struct {
        uint32_t before;
        // Stopping caps the limit at 720: 1080 falls to it, 540 stays, and 0 becomes 720 as well.
        uint32_t after;
    } limits[] = {{0, 720}, {1080, 720}, {540, 540}};
    for (const auto& limit : limits) {
        settings.resolutionLimit.Set(limit.before, false);
        ToggleAdapting({Key::Left, Key::Enter});
        EXPECT_FALSE(settings.adaptiveQuality.Get());
        EXPECT_EQ(settings.resolutionLimit.Get(), limit.after);
        // No question comes this way round, and the next limit needs the box ticked again.
        ToggleAdapting({});
        EXPECT_TRUE(settings.adaptiveQuality.Get());
    }
}

/// With the keyboard alone, although the window isn't modal.
TEST_F(VisualisationSettingsTest, AreOneWindowUntilTheProjectCloses) {
    const size_t count = Platform::Windows::GetTopLevels().size();
    OpenSettings();
    EXPECT_EQ(Platform::Windows::GetTopLevels().size(), count);
    window = GetLast();
    window.SetFocus();
    Press(Key::Tab);
    Press(Key::Right);
    EXPECT_EQ(settings.prioritise.Get(), 3u);
    for (auto* const handler : coordinator.handlers)
        handler->HandleNodeClosing(project.get());
    EXPECT_FALSE(window.Exists());
    OpenSettings();
    window = GetLast();
    EXPECT_TRUE(window.Exists());
    window.SetFocus();
    Press(Key::Escape);
    EXPECT_FALSE(window.Exists());
}

} // namespace
