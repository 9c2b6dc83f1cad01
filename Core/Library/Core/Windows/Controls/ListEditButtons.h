#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/UserAction.h"
#include "Core/Windows/Window.h"

#include <vector>

namespace Core::Windows::Controls {

/// The buttons under a list: add, a main action, and further ones. Each follows its user actions, and sends
/// the chosen one to the window that has the focus.
class ListEditButtons : public Window, public UserActionHost {
public:
    /// Null stands for a separator. The actions are not owned.
    using Actions = std::vector<UserAction*>;

    /// Several add actions open a menu. A null title stands for that of the first one.
    static ListEditButtons* Create(const WindowHandle& parent, const Types::String& addTitle,
                                   Actions addActions, UserAction& mainAction, const Types::String& moreTitle,
                                   Actions moreActions);
    static ListEditButtons* CreateWithAddAction(const WindowHandle& parent, UserAction& addAction,
                                                UserAction& mainAction, const Types::String& moreTitle,
                                                Actions moreActions);

    ListEditButtons(Types::String addTitle, Actions addActions, UserAction& mainAction,
                    Types::String moreTitle, Actions moreActions);
    ~ListEditButtons() override;

    void ShowMoreMenuAtCursor(const WindowHandle& owner) const;
    Vector2i GetPreferredSize() const; ///< for 96 DPI

    bool OnCreate(Event& event) override;
    void OnCommand(Event& event, const WindowHandle& sender, uint32_t notification, uint32_t id) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    void OnUserActionChanged(UserAction& action) override;
    void OnUserActionDestroyed(UserAction& action) override;

private:
    /// A button and what is behind it.
    struct Group {
        Types::String title;
        Actions actions;
        PushButton* button = nullptr;

        bool Has(const UserAction& action) const;
        bool IsEnabled() const;
    };

    bool AddButton(Group& group, uint32_t id);

    Group add_;
    Group main_;
    Group more_;
    BoxLayout layout_{Orientation::Horizontal};
};

} // namespace Core::Windows::Controls
