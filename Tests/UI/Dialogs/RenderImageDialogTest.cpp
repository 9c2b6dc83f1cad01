/*
 * Renders pictures through the dialog by keyboard and checks both the files and the choice that
 * the project stores. Each key becomes a step of its own, pressed and released, and the steps are
 * queued before the dialog opens. In the first test several dialogs use the same project, so a
 * later one starts from what an earlier one has stored.
 */
#include "UI/Dialogs/RenderImageDialog.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Core/Imaging/Image.h"
#include "TemporaryFolder.h"
#include "UI/Windows/SimulatorViewFixture.h"

#include <algorithm>
#include <filesystem>

using UI::Dialogs::RenderImageDialog;

namespace {

class GxRenderImageDialog : public GxSimulatorView {
protected:
    void Run(const std::string& path, std::initializer_list<Platform::Windows::Key> keys) {
        std::vector<std::function<void()>> steps;
        for (const Platform::Windows::Key key : keys)
            steps.emplace_back([this, key] {
                display->Press(key, 0);
                display->Release(key, 0);
            });
        Play(std::move(steps));
        RenderImageDialog::Run(top, configuration, *resources, GetSavedView(),
                               Core::Types::String::FromUtf8(path));
        process.SetFrameHandler(nullptr);
    }
    /// Width, height and range of the last picture.
    std::vector<uint32_t> GetChoice() const {
        // The stored bytes are four 32-bit numbers: a leading 2, width, height and range. They
        // must be read in this order, since each read moves the reader on.
        Model::Base::UISettings::Bytes bytes;
        project->uiSettings.GetData(U"RenderImageDialog", bytes);
        Core::IO::MemoryStreamReader reader(bytes);
        EXPECT_EQ(reader.Read<uint32_t>(), 2u);
        const auto width = reader.Read<uint32_t>();
        const auto height = reader.Read<uint32_t>();
        return {width, height, reader.Read<uint32_t>()};
    }

    const TemporaryFolder folder;
};

TEST_F(GxRenderImageDialog, RemembersTheLastPicture) {
    using enum Platform::Windows::Key;
    const std::vector<uint32_t> smallWithHighRange{1280, 720, 1};
    resources->GetRenderer().isAbandoned = [] { return true; }; // The window closes, but the file is whole.
    // Up in the first list leads to 1280 x 720, and Down in the second to range 1.
    Run(folder.GetPath() + "/a.png", {Tab, Up, Tab, Down, Enter});
    EXPECT_EQ(GetChoice(), smallWithHighRange);
    // Enter alone has to repeat the stored choice.
    Run(folder.GetPath() + "/b.jpg", {Enter});
    EXPECT_EQ(GetChoice(), smallWithHighRange);
    // Escape must drop the changed selection.
    Run(folder.GetPath() + "/c.png", {Tab, Down, Tab, Up, Escape});
    EXPECT_EQ(GetChoice(), smallWithHighRange);

    for (const char* const name : {"/a.png", "/b.jpg"}) {
        const auto image =
            Core::Imaging::Image::LoadFromFile(Core::Types::String::FromUtf8(folder.GetPath() + name),
                                               Core::Imaging::Alpha::Opaque, Core::Imaging::KeepData::No);
        ASSERT_TRUE(image);
        EXPECT_EQ(image->GetWidth(), 1280u);
        // The mask leaves out the top byte, so an opaque but black picture fails.
        EXPECT_TRUE(std::ranges::any_of(image->GetPixels(), [](uint32_t pixel) { return pixel & 0xFFFFFF; }));
    }
}

TEST_F(GxRenderImageDialog, WorksAgainAfterAnError) {
    using enum Platform::Windows::Key;
    // The folder is missing at first, which makes the first attempt fail.
    const std::string late = folder.GetPath() + "/late";
    std::vector<std::function<void()>> steps;
    const auto press = [&](Platform::Windows::Key key) {
        steps.emplace_back([this, key] {
            display->Press(key, 0);
            display->Release(key, 0);
        });
    };
    press(Tab);
    press(Enter); // It fails,
    press(Enter); // and the message is closed.
    // Created between two keys, with the dialog still open, so the second attempt can write.
    steps.emplace_back([&] { std::filesystem::create_directory(late); });
    press(Up); // The resolution has the focus as before.
    press(Enter);
    Play(std::move(steps));
    RenderImageDialog::Run(top, configuration, *resources, GetSavedView(),
                           Core::Types::String::FromUtf8(late + "/a.png"));
    process.SetFrameHandler(nullptr);
    EXPECT_TRUE(std::filesystem::exists(late + "/a.png"));
    // 1280 shows that Up reached the resolution.
    EXPECT_EQ(GetChoice()[0], 1280u);
}

} // namespace
