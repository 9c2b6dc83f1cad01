/*
 * Measures how long it takes to paint a dialog full of controls, to fill and empty a long list,
 * and to type into a long text. Each benchmark opens its own window through Open(), which also
 * starts the window system on a MemoryDisplay, prepares its controls before the timed loop and
 * ends with Windows::Stop(), so that the next one begins with a new display.
 */
#include "Platform/Controls/CheckBox.h"
#include "Platform/Controls/ComboBox.h"
#include "Platform/Controls/EditBox.h"
#include "Platform/Controls/ListView.h"
#include "Platform/Controls/TrackBar.h"
#include "Platform/Windows/MemoryDisplay.h"

#include <benchmark/benchmark.h>

namespace Platform::Controls {

namespace {

// Sizes are meant for 96 dpi and scaled from there. Multiplying before dividing keeps the whole
// numbers exact: at 192 dpi the width is 500 * 192 / 96 = 1000.
Handle Open(int dpi) {
    Windows::Start(std::make_unique<Windows::MemoryDisplay>(dpi, Size{3840, 2160}));
    Windows::WindowRequest request;
    request.size = {500 * dpi / 96, 700 * dpi / 96};
    request.shown = true;
    return Windows::Create(request);
}

// The remainder picks the kind, so 50 controls are 13 edit boxes, 13 combo boxes, 12 check boxes
// and 12 track bars.
Handle CreateControl(Handle dialog, int number) {
    switch (number % 4) {
    case 0: {
        const Handle box = EditBox::Create(dialog, EditBox::HasEdge);
        Windows::SetText(box, "Front truss");
        return box;
    }
    case 1: {
        const Handle box = ComboBox::Create(dialog);
        ComboBox::Select(box, ComboBox::AddItem(box, "Universe 1"));
        return box;
    }
    case 2:
        return CheckBox::Create(dialog, "Show beams", 0);
    default:
        return TrackBar::Create(dialog);
    }
}

/// A dialog of 50 controls; a frame takes 16 ms.
void PaintControls(benchmark::State& state) {
    const int dpi = static_cast<int>(state.range(0));
    const Handle dialog = Open(dpi);
    for (int i = 0; i < 50; ++i) {
        // Columns are 120 apart and rows 40: the last control, 49, is in column 1 of row 12, at
        // 130, 490 for 96 dpi.
        const Point place{(10 + i % 4 * 120) * dpi / 96, (10 + i / 4 * 40) * dpi / 96};
        Windows::SetPlace(CreateControl(dialog, i), Rect::At(place, {110 * dpi / 96, 25 * dpi / 96}));
    }
    // The first painting stays outside the timed loop, so work that is done only once does not
    // count.
    Windows::PaintNow();
    for (auto _ : state) {
        Windows::Invalidate(dialog);
        Windows::PaintNow();
    }
    Windows::Stop();
}
BENCHMARK(PaintControls)->Arg(96)->Arg(192)->Unit(benchmark::kMillisecond);

/// As many rows as there are universes, added one by one, selected and removed.
void FillListView(benchmark::State& state) {
    const Handle list = ListView::Create(Open(96));
    Windows::SetPlace(list, {0, 0, 400, 600});
    ListView::AddColumn(list, "Universe", 300);
    for (auto _ : state) {
        for (int i = 0; i < 8192; ++i)
            ListView::InsertRow(list, i, nullptr);
        ListView::SetState(list, -1, ListView::Selected, ListView::Selected);
        // Each round has to end with an empty list, or the next would insert into a longer one.
        ListView::RemoveAllRows(list);
    }
    Windows::Stop();
}
BENCHMARK(FillListView)->Unit(benchmark::kMillisecond);

/// A key typed into the middle of the longest text, and what it paints.
void TypeIntoLongText(benchmark::State& state) {
    const bool hasLines = state.range(0);
    const Handle box = EditBox::Create(Open(96), hasLines ? EditBox::HasLines : EditBox::HasEdge);
    Windows::SetPlace(box, {0, 0, 400, hasLines ? 300 : EditBox::Height});
    std::string text;
    // 821 sentences of 39 characters make 32019, which leaves room below the 32767 where an edit
    // box takes no more.
    while (text.size() < 32000)
        text += "The front truss hangs at eight metres. ";
    Windows::SetText(box, text);
    Windows::SetFocus(box);
    EditBox::Select(box, text.size() / 2, text.size() / 2);
    char32_t typed = 'a';
    for (auto _ : state) {
        Message message;
        message.code = Code::Character;
        message.character = typed;
        // A letter and a backspace take turns, so the text stays at 32019 or 32020 characters
        // however many rounds are run.
        typed = typed == 'a' ? '\b' : 'a';
        Windows::Send(box, message);
        Windows::PaintNow();
    }
    Windows::Stop();
}
BENCHMARK(TypeIntoLongText)->Arg(false)->Arg(true)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace Platform::Controls
