/*
 * Builds a popup menu from the recorders that the manager lists, and pairs each action with the
 * function that carries it out. The menu gives back the chosen action, whose address leads to its
 * function, which runs after the menu is done.
 */
#include "UI/Windows/CueRecorderMenu.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Menu.h"
#include "UI/Dialogs/RecordCueDialog.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

namespace UI::Windows {

using Communication::Base::CueRecorder;
using Core::GetPhrase;
using Core::Types::Format;
using Core::Types::String;
using Core::Windows::UserAction;

void CueRecorderMenu::Run(const Core::Windows::WindowHandle& owner, Vector2i place,
                          Communication::Base::CommunicationManager& manager) {
    struct Item {
        std::unique_ptr<UserAction> action;
        std::function<void()> run;
    };
    // Declared before the menu, so the actions outlive it. Each lies on the heap, and its address
    // stays the same while the vector grows.
    std::vector<Item> items;
    Core::Windows::Menu menu;
    const auto add = [&](const String& title, bool isEnabled, std::function<void()> run) {
        items.push_back({std::make_unique<UserAction>(title, isEnabled), std::move(run)});
        menu.AddAction(*items.back().action);
    };
    // A console may go while the menu is open. Then nothing happens.
    const std::vector<CueRecorder::Entry> recorders = manager.GetCueRecorders();
    // The functions below capture this entry by reference, so it must be an element of the list,
    // which lives until Run ends, and not a copy made for the loop.
    for (const CueRecorder::Entry& recorder : recorders) {
        const String record = Format(GetPhrase(U"SimulatorView", U"RecordIn"), recorder.name);
        // Without options there is nothing to ask, and recording starts at once with empty values.
        // Otherwise a dialog comes first, which the dots announce.
        if (recorder.canRecord && recorder.options.empty())
            add(record, true, [&] {
                manager.UseCueRecorder(recorder.identity, [](CueRecorder& used) { used.RecordCue({}); });
            });
        else if (recorder.canRecord)
            add(record + U"..", true, [&] { Dialogs::RecordCueDialog::Run(owner, manager, recorder); });
        if (recorder.canClear)
            add(Format(GetPhrase(U"SimulatorView", U"ClearIn"), recorder.name), recorder.isClearingEnabled,
                [&] { manager.UseCueRecorder(recorder.identity, &CueRecorder::ClearRecorder); });
    }
    const UserAction* const chosen = menu.TrackPopup(owner, place);
    // A null matches no item, since each one owns an action; then nothing runs.
    const auto item =
        std::ranges::find_if(items, [chosen](const Item& i) { return i.action.get() == chosen; });
    if (item != items.end())
        item->run();
}

} // namespace UI::Windows
