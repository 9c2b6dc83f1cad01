#pragma once

#include "Core/Windows/Menu.h"
#include "UI/Support/Commands/UserActionRegistry.h"

namespace UI::Support {

/// The menu bar of the main window. Key bindings run what stands in it, and nothing else.
class MainMenu : public Core::Windows::Menu {
public:
    explicit MainMenu(UserActionRegistry& actions);

    /// Selecting by what is selected. The menu beside a selection holds only what a window has offered.
    enum class Choice { All, Offered };
    static void AddSelectionActions(Menu& menu, UserActionRegistry& actions, Choice choice);
    /// What one can do with the selected objects: only what a window has offered. The menu bar doesn't have
    /// it.
    static void AddObjectActions(Menu& menu, UserActionRegistry& actions);
    /// The same while the pictures on them are moved. Each region of the pictures has an action.
    static void AddMappingActions(Menu& menu, UserActionRegistry& actions,
                                  const std::vector<Core::Windows::UserAction*>& regions);
    /// What one can do with a view. Views have it as a menu of their own, too, but tools in them show their
    /// settings by themselves.
    static void AddViewActions(Menu& menu, UserActionRegistry& actions, bool withTools);
};

} // namespace UI::Support
