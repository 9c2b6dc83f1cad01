#include "UI/Support/Commands/MainMenu.h"

#include "Core/Phrases.h"

#include <initializer_list>

namespace UI::Support {

using Core::Types::String;
using Core::Windows::Menu;
using Core::Windows::UserAction;

namespace {

constexpr UserAction* Separator = nullptr;

void Add(Menu& menu, std::initializer_list<UserAction*> actions) {
    for (UserAction* const action : actions) {
        if (action == Separator)
            menu.AddSeparator();
        else
            menu.AddAction(*action);
    }
}

void AddSubMenu(Menu& menu, const String& key, std::initializer_list<UserAction*> actions) {
    if (Menu* const subMenu = menu.AddSubMenu(Core::GetPhrase(U"SimulatorView", key)))
        Add(*subMenu, actions);
}

void AddEditActions(Menu& menu, UserActionRegistry& actions) {
    UserActionRegistry& a = actions;
    Add(menu, {&a.measure, Separator});
    AddSubMenu(menu, U"SelectAllActionGroup",
               {&a.selectAllByLayer, &a.selectAllByLocation, &a.selectAllByModel,
                &a.selectAllByDrawingBlockName, &a.selectAllMotionControlled, Separator,
                &a.selectAllConnectedTruss, &a.selectAllFixturesOnTruss, Separator, &a.selectAllByFixtureType,
                &a.selectAllByFixtureGroup, Separator, &a.selectAllByCableType});
    AddSubMenu(menu, U"SelectOnlyActionGroup",
               {&a.selectOnlyFrontAnnotations, &a.selectOnlyCentreAnnotations, &a.selectOnlyTailAnnotations});
    Add(menu, {&a.deselect});
}

} // namespace

MainMenu::MainMenu(UserActionRegistry& actions) {
    UserActionRegistry& a = actions;
    if (Menu* const file = AddSubMenu(Core::GetPhrase(U"Menus", U"File")))
        Add(*file, {&a.exit});
    if (Menu* const edit = AddSubMenu(Core::GetPhrase(U"Menus", U"Edit")))
        AddEditActions(*edit, actions);
    if (Menu* const view = AddSubMenu(Core::GetPhrase(U"Menus", U"View")))
        AddViewActions(*view, actions);
    if (Menu* const window = AddSubMenu(Core::GetPhrase(U"Menus", U"Window")))
        Add(*window, {&a.snapshots, &a.visualisationSettings, &a.universes});
    if (Menu* const help = AddSubMenu(Core::GetPhrase(U"Menus", U"Help")))
        Add(*help, {&a.about});
}

void MainMenu::AddViewActions(Menu& menu, UserActionRegistry& actions) {
    UserActionRegistry& a = actions;
    auto& recall = a.recallPosition;
    auto& store = a.storePosition;
    Add(menu, {&a.typeWireframe, &a.typePlot, &a.typeLive, &a.typeCustom, Separator});
    Support::AddSubMenu(menu, U"Camera",
                        {&a.swingToTop, &a.swingToFront, &a.swingToSection, &a.swingToSelection, Separator,
                         &a.focusSelection, &a.focusAll, Separator, &recall[0], &recall[1], &recall[2],
                         &recall[3], &recall[4]});
    Support::AddSubMenu(menu, U"StoreCamera", {&store[0], &store[1], &store[2], &store[3], &store[4]});
    Add(menu, {Separator, &a.grid, &a.widgets, &a.hiddenObjects, &a.projectInformation, &a.fixtureInformation,
               &a.selectionNavigator, &a.viewNavigator, Separator, &a.dimBackground, Separator, &a.fullscreen,
               &a.saveImage, &a.renderImage});
}

} // namespace UI::Support
