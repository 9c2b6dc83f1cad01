#include "Gallery/Faults.h"

#include "Gallery/States.h"
#include "Platform/Controls/CheckBox.h"
#include "Platform/Controls/Label.h"
#include "Platform/Controls/PushButton.h"
#include "Platform/Controls/Tabs.h"

namespace Gallery {

using namespace Platform;
using Drawing::Rect;
using Drawing::Size;

namespace {

class Search {
public:
    void Look(Handle window);
    std::vector<std::string> faults;

private:
    void Note(const char* what, Handle window, Handle other = 0);
};

void Search::Note(const char* what, Handle window, Handle other) {
    const auto describe = [](Handle shown) {
        const Rect place = Windows::GetPlaceOnScreen(shown);
        return "'" + Windows::GetText(shown) + "' at " + std::to_string(place.left) + ", " +
               std::to_string(place.top);
    };
    faults.push_back(describe(window) + " " + what + (other ? " " + describe(other) : ""));
}

/// What its text needs; nothing for controls that scroll or shorten it.
Size MeasureText(Handle control) {
    const std::string text = Windows::GetText(control);
    Drawing::Canvas canvas(Windows::GetDpi(control));
    canvas.SetFont(Windows::GetFont(control));
    if (Controls::Control::Find<Controls::Label>(control))
        return canvas.MeasureWrapped(text, Windows::GetClientSize(control).width);
    if (Controls::Control::Find<Controls::PushButton>(control))
        return canvas.Measure(text);
    return Controls::CheckBox::GetIdealSize(control);
}

/// Pages lie inside the place of their tabs.
Rect FindPlace(Handle window) {
    Rect place = Windows::GetPlace(window);
    if (Controls::Tabs::Count(window) > 0)
        place.bottom = Controls::Tabs::GetPagePlace(window, place).top;
    return place;
}

void Search::Look(Handle window) {
    std::vector<Handle> children = Windows::GetChildren(window);
    std::erase_if(children, [](Handle child) { return !Windows::IsShown(child) || IsStill(child); });
    for (size_t i = 0; i < children.size(); ++i) {
        const Handle child = children[i];
        const Size room = Windows::GetClientSize(child);
        const Size text = MeasureText(child);
        if (text.width > room.width || text.height > room.height)
            Note("has no room for its text", child);
        const Rect place = FindPlace(child);
        const Rect client = Rect::At({}, Windows::GetClientSize(window));
        if (!place.IsEmpty() && place.Cut(client) != place)
            Note("lies beyond the edge", child);
        for (size_t other = 0; other < i; ++other)
            if (!place.Cut(FindPlace(children[other])).IsEmpty())
                Note("lies over", child, children[other]);
        Look(child);
    }
}

} // namespace

std::vector<std::string> FindFaults() {
    Search search;
    for (const Handle top : Windows::GetTopLevels())
        if (Windows::IsShown(top))
            search.Look(top);
    return search.faults;
}

} // namespace Gallery
