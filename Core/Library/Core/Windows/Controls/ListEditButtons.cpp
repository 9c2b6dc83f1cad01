#include "Core/Windows/Controls/ListEditButtons.h"

#include "Core/Windows/Controls/ControlText.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Menu.h"

#include <algorithm>

namespace Core::Windows::Controls {

using Types::String;

namespace {

enum ButtonId : uint32_t { AddButtonId = 101, MainButtonId, MoreButtonId };

/// The window may be gone afterwards.
void Choose(const std::vector<UserAction*>& actions, const WindowHandle& owner, Vector2i position) {
    Menu menu;
    for (UserAction* const action : actions) {
        if (action)
            menu.AddAction(*action);
        else
            menu.AddSeparator();
    }
    if (UserAction* const chosen = menu.TrackPopup(owner, position))
        DispatchUserAction(*chosen);
}

void ChooseBelow(const std::vector<UserAction*>& actions, const WindowHandle& owner,
                 const WindowHandle& button) {
    const Rectangle place = button.GetRectangle();
    Choose(actions, owner, {place.left, place.bottom + 2});
}

} // namespace

bool ListEditButtons::Group::Has(const UserAction& action) const {
    return std::ranges::find(actions, &action) != actions.end();
}

bool ListEditButtons::Group::IsEnabled() const {
    return std::ranges::any_of(actions, [](const UserAction* action) { return action && action->enabled; });
}

ListEditButtons* ListEditButtons::Create(const WindowHandle& parent, const String& addTitle,
                                         Actions addActions, UserAction& mainAction, const String& moreTitle,
                                         Actions moreActions) {
    return Window::Create(std::make_unique<ListEditButtons>(addTitle, std::move(addActions), mainAction,
                                                            moreTitle, std::move(moreActions)),
                          parent, U"", WindowFlags::Child | WindowFlags::Plain);
}

ListEditButtons* ListEditButtons::CreateWithAddAction(const WindowHandle& parent, UserAction& addAction,
                                                      UserAction& mainAction, const String& moreTitle,
                                                      Actions moreActions) {
    return Create(parent, nullptr, {&addAction}, mainAction, moreTitle, std::move(moreActions));
}

ListEditButtons::ListEditButtons(String addTitle, Actions addActions, UserAction& mainAction,
                                 String moreTitle, Actions moreActions)
    : add_{std::move(addTitle), std::move(addActions)}, main_{mainAction.title, {&mainAction}},
      more_{std::move(moreTitle), std::move(moreActions)} {
    if (add_.title.IsNull() && !add_.actions.empty() && add_.actions.front())
        add_.title = add_.actions.front()->title;
    for (const Group* group : {&add_, &main_, &more_})
        for (UserAction* const action : group->actions)
            if (action)
                action->AddHost(this);
}

ListEditButtons::~ListEditButtons() {
    for (const Group* group : {&add_, &main_, &more_})
        for (UserAction* const action : group->actions)
            if (action)
                action->RemoveHost(this);
}

bool ListEditButtons::OnCreate(Event&) {
    layout_.margin = 0;
    return AddButton(add_, AddButtonId) && AddButton(main_, MainButtonId) && AddButton(more_, MoreButtonId);
}

bool ListEditButtons::AddButton(Group& group, uint32_t id) {
    if (group.actions.empty())
        return true;
    group.button = PushButton::Create(*this, group.title, id);
    if (!group.button)
        return false;
    group.button->Enable(group.IsEnabled());
    layout_.AddWindow(*group.button, group.button->GetPreferredSize(), {0, 0});
    return true;
}

Vector2i ListEditButtons::GetPreferredSize() const {
    const Vector2i size = layout_.GetPreferredSize(*this);
    return ToLayoutSize(*this, {size.x, size.y});
}

void ListEditButtons::OnSize(Event&, uint32_t, uint32_t) {
    layout_.Place(*this, {}, GetContentSize());
}

void ListEditButtons::OnCommand(Event&, const WindowHandle& sender, uint32_t, uint32_t id) {
    switch (id) {
    case AddButtonId:
        if (add_.actions.size() != 1)
            ChooseBelow(add_.actions, *this, sender);
        else if (add_.actions.front())
            DispatchUserAction(*add_.actions.front());
        break;
    case MainButtonId:
        if (main_.actions.front())
            DispatchUserAction(*main_.actions.front());
        break;
    case MoreButtonId:
        ChooseBelow(more_.actions, *this, sender);
        break;
    default:
        break;
    }
}

void ListEditButtons::ShowMoreMenuAtCursor(const WindowHandle& owner) const {
    const Platform::Drawing::Point pointer = Platform::Windows::GetPointer();
    Choose(more_.actions, owner, {pointer.x, pointer.y});
}

void ListEditButtons::OnUserActionChanged(UserAction& action) {
    for (const Group* group : {&add_, &main_, &more_})
        if (group->button && group->Has(action))
            group->button->Enable(group->IsEnabled());
}

/// A button without its only action stays, disabled.
void ListEditButtons::OnUserActionDestroyed(UserAction& action) {
    for (Group* group : {&add_, &main_, &more_}) {
        std::ranges::replace(group->actions, &action, nullptr);
        if (group->button)
            group->button->Enable(group->IsEnabled());
    }
}

} // namespace Core::Windows::Controls
