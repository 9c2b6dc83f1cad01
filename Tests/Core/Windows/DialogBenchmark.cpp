/*
 * Two benchmarks measure windows that are drawn into a MemoryDisplay: one resizes and repaints a
 * dialog of fifty controls, the other opens and closes a file dialog on a folder of ten thousand
 * files. Each makes its WindowSystem first, since the windows need it, and does its preparations
 * ahead of the loop, where they aren't timed. PaintNow within the loop makes the painting part of
 * what is measured.
 */
#include "Core/Windows/Controls/CheckBox.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/Dialogs/FileDialog.h"
#include "Core/Windows/TableLayout.h"
#include "Core/Windows/WindowSystem.h"
#include "Platform/Windows/MemoryDisplay.h"
#include "Tests/TemporaryFolder.h"

#include <benchmark/benchmark.h>

namespace Core::Windows {
namespace {

/// Ten rows of five controls.
class Dialog : public Window {
public:
    bool OnCreate(Event&) override {
        TableLayout* const table = layout_.AddTableLayout(5, 10);
        for (uint32_t row = 0; row < 10; ++row) {
            auto* const label = Controls::Static::Create(*this, U"The name of a value");
            table->SetWindow(*label, label->GetPreferredSize(), {0, 0}, 0, row, LayoutLimitHeight);
            auto* const field = Controls::EditBox::Create(*this, nullptr);
            field->SetText(U"A value");
            table->SetWindow(*field, {120, 24}, {1, 0}, 1, row);
            auto* const choice = Controls::ComboBox::Create(*this, nullptr);
            // The index comes from the item just added, so the box has a selected text to paint.
            choice->SelectItem(
                choice->AddItem(std::make_unique<Controls::ComboBoxItem>(U"Universe 1"))->GetIndex());
            table->SetWindow(*choice, {120, 25}, {1, 0}, 2, row);
            auto* const check = Controls::CheckBox::Create(*this, U"With a choice", 100);
            table->SetWindow(*check, check->GetPreferredSize(), {0, 0}, 3, row, LayoutLimitHeight);
            auto* const button = Controls::PushButton::Create(*this, U"Reset", 101);
            table->SetWindow(*button, button->GetPreferredSize(), {0, 0}, 4, row);
        }
        SetMinimumSizeProvider([this] { return layout_.GetPreferredSize(*this); });
        return true;
    }
    void OnSize(Event&, uint32_t, uint32_t) override { layout_.Place(*this, {}, GetContentSize()); }

private:
    BoxLayout layout_{Orientation::Vertical};
};

void LayOutAndPaintFiftyControls(benchmark::State& state) {
    const WindowSystem system(
        std::make_unique<Platform::Windows::MemoryDisplay>(static_cast<int>(state.range(0))));
    Window* const dialog = Window::Create(std::make_unique<Dialog>(), {}, U"Dialog", 0, 0, 0, 40, 40);
    dialog->Show();
    Platform::Windows::PaintNow();
    // Read after the dialog is shown, so the loop starts from the size it really has, whatever
    // became of the 40 by 40 asked for. Flipping the lowest bit makes the width alternate between
    // two neighbours, such as 400 and 401, so that the work stays the same however many rounds are
    // run.
    Vector2i size = dialog->GetClientSize();
    for (auto _ : state) {
        size.x ^= 1; // so that everything is placed and painted anew
        dialog->Move({}, size);
        Platform::Windows::PaintNow();
    }
}

// Each argument makes a run of its own, and its number goes to the MemoryDisplay.
BENCHMARK(LayOutAndPaintFiftyControls)->Arg(96)->Arg(192)->Unit(benchmark::kMillisecond);

void OpenAFolderOfTenThousandFiles(benchmark::State& state) {
    const WindowSystem system(std::make_unique<Platform::Windows::MemoryDisplay>());
    const TemporaryFolder folder;
    // 7919 has no factor in common with 10,000, so each number from 0 to 9999 comes up exactly
    // once, but out of order: 0, 7919, 5838, 3757. The files are thus not written in the order of
    // their names. The largest product, about 79 million, fits an int.
    for (int i = 0; i < 10'000; ++i)
        folder.Write("Picture " + std::to_string(i * 7919 % 10'000) + ".png", "");
    Dialogs::FileDialog::Request request;
    request.path = Types::String::FromUtf8(folder.GetPath());
    for (auto _ : state) {
        // A new dialog in each round, so that its creation, first painting and destruction are all
        // timed.
        Window* const dialog =
            Window::Create(std::make_unique<Dialogs::FileDialog>(request), {}, U"Open", 0, 0, 0, 640, 420);
        dialog->Show();
        Platform::Windows::PaintNow();
        dialog->Destroy();
    }
}

BENCHMARK(OpenAFolderOfTenThousandFiles)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Core::Windows
