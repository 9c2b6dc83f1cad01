/*
 * Shows controls in a grid with a row for each sample and a column for each state. Focus and
 * pointer can be in one place only, so PoseStates brings the controls into their states one after
 * the other and covers each with a still of how it looked. AddStates has to run first, since it
 * records in a shared map which control is to show which state. MeasureStates works out the space
 * for the same grid, and IsStill tells the covering windows from real controls.
 */
#include "Gallery/States.h"

#include "Platform/Controls/Label.h"
#include "Platform/Drawing/Theme.h"
#include "Platform/Windows/MemoryDisplay.h"

#include <algorithm>

namespace Gallery {

using namespace Platform;
using Drawing::Point;
using Drawing::Rect;
using Drawing::Size;
using Drawing::Theme::Scale;
using Windows::Code;
using Windows::Message;

namespace {

// The order has to match StateNames, because AddStates uses one index for the heading and for the
// state.
enum class State { Normal, Pointer, Pressed, Focus, Disabled };
constexpr const char* StateNames[] = {"Normal", "Pointer", "Pressed", "Focus", "Disabled"};

constexpr int TitleWidth = 110;
constexpr int HeadHeight = 24;
constexpr int Gap = 12;

// Sorted by handle, so the controls are posed in that order and not in the order of the grid.
std::map<Handle, State> posed;
std::map<Handle, std::shared_ptr<std::vector<uint32_t>>> stills;

// There must be at least one sample, since the result of the search is used without a check.
int ColumnWidth(const std::vector<Sample>& samples) {
    const auto widest =
        std::ranges::max_element(samples, {}, [](const Sample& sample) { return sample.size.width; });
    return widest->size.width + Gap;
}

Handle AddLabel(Handle page, const std::string& text, Rect place) {
    const int dpi = Windows::GetDpi(page);
    const Handle label = Controls::Label::Create(page, text);
    Windows::SetPlace(label, {Scale(place.left, dpi), Scale(place.top, dpi), Scale(place.right, dpi),
                              Scale(place.bottom, dpi)});
    return label;
}

Windows::MemoryDisplay& Hands() {
    // Throws std::bad_cast on any other display, as the cast is to a reference.
    return dynamic_cast<Windows::MemoryDisplay&>(*Windows::GetDisplay());
}

void Bring(Handle control, State state) {
    const Rect place = Windows::GetPlaceOnScreen(control);
    if (state == State::Focus)
        Windows::SetFocus(control);
    else
        Hands().PointAt(place.Centre());
    // The move of the pointer is worked off before the press, so the control has already seen the
    // pointer when the button goes down.
    Drain();
    if (state == State::Pressed)
        Hands().Press();
    Drain();
}

void LetGo(Handle page) {
    Windows::SetFocus(page);
    // The pointer goes to the last pixel of the screen before the button is released. Released
    // over the control, it would count as a click.
    Hands().PointAt({Hands().ScreenSize().width - 1, Hands().ScreenSize().height - 1});
    Hands().Release();
    Drain();
}

/// Covers the control with what it looks like now.
void Keep(Handle control) {
    const Rect place = Windows::GetPlaceOnScreen(control);
    const auto pixels = std::make_shared<std::vector<uint32_t>>();
    // Reads row by row without padding, which is why Draw gets the width as the stride too. The
    // pixels must be read before the new window covers them.
    for (int y = place.top; y < place.bottom; ++y)
        for (int x = place.left; x < place.right; ++x)
            pixels->push_back(Hands().PixelAt({x, y}));
    Windows::WindowRequest request;
    request.kind = Windows::WindowRequest::Kind::Child;
    request.parent = Windows::GetParent(control);
    request.position = Windows::GetPlace(control).Corner();
    request.size = place.Size();
    request.shown = true;
    // The function holds a share of the pixels, so they live as long as it may have to paint them.
    request.program = [pixels](Handle window, const Message& message) -> intptr_t {
        if (message.code == Code::Paint) {
            const Size size = Windows::GetClientSize(window);
            message.canvas->Draw({pixels->data(), size.width, size.height, size.width}, false,
                                 Rect::At({}, size));
            return 0;
        }
        return Windows::CallDefault(window, message);
    };
    stills[Windows::Create(std::move(request))] = pixels;
}

} // namespace

Size MeasureStates(const std::vector<Sample>& samples) {
    int height = HeadHeight;
    for (const Sample& sample : samples)
        height += sample.size.height + Gap;
    // The gap behind the last column and the last row is taken off. Two samples of 80 by 25 give
    // 110 + 5 * 92 - 12 = 558 by 24 + 2 * 37 - 12 = 86.
    return {TitleWidth + static_cast<int>(std::size(StateNames)) * ColumnWidth(samples) - Gap, height - Gap};
}

void AddStates(Handle page, Point corner, const std::vector<Sample>& samples) {
    const int dpi = Windows::GetDpi(page);
    const int column = ColumnWidth(samples);
    for (size_t i = 0; i < std::size(StateNames); ++i) {
        const int left = corner.x + TitleWidth + static_cast<int>(i) * column;
        AddLabel(page, StateNames[i], {left, corner.y, left + column - Gap, corner.y + 18});
    }
    int top = corner.y + HeadHeight;
    for (const Sample& sample : samples) {
        const int middle = top + sample.size.height / 2;
        // The title is 18 high and centred on its row. AddLabel scales its rectangle itself,
        // whereas the place of the control is scaled here.
        AddLabel(page, sample.title, {corner.x, middle - 9, corner.x + TitleWidth - 4, middle + 9});
        for (size_t i = 0; i < std::size(StateNames); ++i) {
            const Handle control = sample.create(page);
            const Point place{Scale(corner.x + TitleWidth + static_cast<int>(i) * column, dpi),
                              Scale(top, dpi)};
            Windows::SetPlace(
                control, Rect::At(place, {Scale(sample.size.width, dpi), Scale(sample.size.height, dpi)}));
            const State state = static_cast<State>(i);
            Windows::Enable(control, state != State::Disabled);
            posed[control] = state;
        }
        top += sample.size.height + Gap;
    }
}

void PoseStates(const std::function<void()>& shoot) {
    const Handle page = Windows::GetTopLevels().front();
    Windows::Show(page, true);
    Windows::SetFocus(page);
    Drain();
    for (const auto& [control, state] : posed) {
        // These two need neither pointer nor focus and have looked right since AddStates, so the
        // real controls stay visible.
        if (state != State::Normal && state != State::Disabled) {
            Bring(control, state);
            // Has to come between the other two calls: LetGo ends the state that the still is to
            // show.
            Keep(control);
            LetGo(page);
        }
    }
    shoot();
}

bool IsStill(Handle window) {
    return stills.contains(window);
}

} // namespace Gallery
