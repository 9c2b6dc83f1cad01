/*
 * Handles the keys that work alike in every dialog. `TranslateDialogKey` first asks the window
 * that the key is meant for what it wants to keep. Keys that it leaves move the focus between the
 * tab stops, or confirm or cancel the dialog. True means that the key is used up.
 */
#include "Platform/Windows/Tree.h"

#include <algorithm>

namespace Platform::Windows {

namespace {

constexpr uint32_t ConfirmId = 1;
constexpr uint32_t CancelId = 2;

/// The tab stops in order of creation. What is inside one belongs to it.
void CollectStops(Handle window, std::vector<Handle>& stops) {
    for (const Handle child : GetChildren(window)) {
        const auto node = Find(child);
        if (!node->shown || !node->enabled)
            continue;
        if (node->tabStop)
            stops.push_back(child);
        else
            CollectStops(child, stops);
    }
}

bool FocusNext(Handle dialog, bool forwards) {
    std::vector<Handle> stops;
    CollectStops(dialog, stops);
    if (stops.empty())
        return false;
    const auto hasFocus = [](Handle stop) { return IsInside(GetFocus(), stop); };
    const auto current = std::ranges::find_if(stops, hasFocus);
    const size_t count = stops.size();
    // With the focus on none of the stops, forwards begins at the first and backwards at the last.
    size_t next = forwards ? 0 : count - 1;
    // Backwards adds `count - 1`, because the index is unsigned: of 4 stops, the one before 0 is
    // (0 + 3) % 4 = 3.
    if (current != stops.end())
        next = (static_cast<size_t>(current - stops.begin()) + (forwards ? 1 : count - 1)) % count;
    SetFocus(stops[next]);
    // Asks whoever has the focus now, since handlers may have passed it on from the stop.
    if (Send(GetFocus(), Code::KeysWanted) & SelectsAll)
        Send(GetFocus(), Code::SelectAll);
    return true;
}

void SendCommand(Handle dialog, uint32_t id) {
    Message message;
    message.code = Code::Command;
    message.id = id;
    message.sender = FindChild(dialog, id);
    Send(dialog, std::move(message));
}

// A focused push button is clicked itself. Otherwise the dialog gets the command, unless its
// confirm button exists and is disabled.
void Confirm(Handle dialog, intptr_t needs) {
    if (needs & IsPushButton) {
        Send(GetFocus(), Code::Click);
        return;
    }
    const Handle button = FindChild(dialog, ConfirmId);
    if (!button || IsEnabled(button))
        SendCommand(dialog, ConfirmId);
}

} // namespace

bool TranslateDialogKey(Handle dialog, const Message& message) {
    const bool hasModifier = message.modifiers & (ModifierCtrl | ModifierAlt);
    if (message.code != Code::KeyDown || hasModifier || !IsInside(message.window, dialog))
        return false;
    Message question = message;
    question.code = Code::KeysWanted;
    const intptr_t needs = Send(message.window, std::move(question));
    switch (message.key) {
    case Key::Tab:
        return !(needs & NeedsTab) && FocusNext(dialog, !(message.modifiers & ModifierShift));
    case Key::Left:
    case Key::Up:
        return !(needs & NeedsArrows) && FocusNext(dialog, false);
    case Key::Right:
    case Key::Down:
        return !(needs & NeedsArrows) && FocusNext(dialog, true);
    case Key::Enter:
    case Key::Escape: {
        const bool isEnter = message.key == Key::Enter;
        if (needs & (isEnter ? NeedsEnter : NeedsEscape))
            return false;
        // A key that is held down since another dialog answers nothing here.
        if (!message.repeated)
            isEnter ? Confirm(dialog, needs) : SendCommand(dialog, CancelId);
        return true;
    }
    default:
        return false;
    }
}

} // namespace Platform::Windows
