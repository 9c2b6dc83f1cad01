/*
 * Fills the menu bar, and menus that callers pass in, with actions from the registry. Each group
 * of entries is a list of action pointers with null for a separator. Where a menu shall show only
 * what is offered, the list first goes through `KeepOffered`; then `Add` puts it into a menu, or
 * `AddSubMenu` into a new one below it. The bar takes its lists whole.
 */
#include "UI/Support/Commands/MainMenu.h"

#include "Core/Phrases.h"

#include <vector>

namespace UI::Support {

using Core::Types::String;
using Core::Windows::Menu;
using Core::Windows::UserAction;

namespace {

// Null, so it can stand in a list among the actions. No real entry of a list may be null,
// therefore.
constexpr UserAction* Separator = nullptr;

using Actions = std::vector<UserAction*>;

/// A separator stays only between two actions.
Actions KeepOffered(const Actions& actions) {
    // A separator is only remembered at first, and written when another offered action follows. So
    // none leads, trails or stands twice: of A, separator, B, separator, C, with B not offered,
    // there remain A, separator, C.
    Actions offered;
    bool isSeparated = false;
    for (UserAction* const action : actions) {
        if (action == Separator) {
            isSeparated = !offered.empty();
        } else if (action->updated) {
            if (isSeparated)
                offered.push_back(Separator);
            isSeparated = false;
            offered.push_back(action);
        }
    }
    return offered;
}

void Add(Menu& menu, const Actions& actions) {
    for (UserAction* const action : actions) {
        if (action == Separator)
            menu.AddSeparator();
        else
            menu.AddAction(*action);
    }
}

void AddSubMenu(Menu& menu, const String& key, const Actions& actions) {
    // Filtering may have left nothing, and then the submenu doesn't appear at all.
    if (actions.empty())
        return;
    if (Menu* const subMenu = menu.AddSubMenu(Core::GetPhrase(U"SimulatorView", key)))
        Add(*subMenu, actions);
}

} // namespace

MainMenu::MainMenu(UserActionRegistry& actions) {
    UserActionRegistry& a = actions;
    // A submenu that can't be had is left out, and the others are still filled.
    if (Menu* const file = AddSubMenu(Core::GetPhrase(U"Menus", U"File")))
        Add(*file, {&a.exit});
    if (Menu* const edit = AddSubMenu(Core::GetPhrase(U"Menus", U"Edit"))) {
        Add(*edit, {&a.measure, Separator});
        // The bar is filled once, here, so it lists these actions whether or not they are offered
        // at this moment.
        AddSelectionActions(*edit, actions, Choice::All);
    }
    if (Menu* const view = AddSubMenu(Core::GetPhrase(U"Menus", U"View")))
        AddViewActions(*view, actions, true);
    if (Menu* const window = AddSubMenu(Core::GetPhrase(U"Menus", U"Window")))
        Add(*window, {&a.snapshots, &a.visualisationSettings, &a.universes});
    if (Menu* const help = AddSubMenu(Core::GetPhrase(U"Menus", U"Help")))
        Add(*help, {&a.about});
}

void MainMenu::AddSelectionActions(Menu& menu, UserActionRegistry& actions, Choice choice) {
    // Applied to each list by itself, so one submenu can vanish while the others stay.
    const auto choose = [choice](const Actions& all) {
        return choice == Choice::Offered ? KeepOffered(all) : all;
    };
    UserActionRegistry& a = actions;
    // The qualifier is needed: inside the class, the plain name finds the member `AddSubMenu`,
    // which hides the helper above.
    Support::AddSubMenu(
        menu, U"SelectAllActionGroup",
        choose({&a.selectAllByLayer, &a.selectAllByLocation, &a.selectAllByModel,
                &a.selectAllByDrawingBlockName, &a.selectAllMotionControlled, Separator,
                &a.selectAllConnectedTruss, &a.selectAllFixturesOnTruss, Separator, &a.selectAllByFixtureType,
                &a.selectAllByFixtureGroup, Separator, &a.selectAllByCableType}));
    Support::AddSubMenu(menu, U"SelectOnlyActionGroup",
                        choose({&a.selectOnlyFrontAnnotations, &a.selectOnlyCentreAnnotations,
                                &a.selectOnlyTailAnnotations}));
    Add(menu, choose({&a.deselect}));
}

void MainMenu::AddObjectActions(Menu& menu, UserActionRegistry& actions) {
    UserActionRegistry& a = actions;
    // Four groups share one list so that the filter sees the separators between them. When nothing
    // in the middle group is offered, one separator remains instead of two.
    Add(menu, KeepOffered({&a.duplicate, &a.replace, &a.split, &a.deleteSelected, Separator, &a.group,
                           &a.breakOutOfGroup, &a.breakGroup, Separator, &a.transform, &a.align,
                           &a.spreadEven, &a.mirror}));
    Support::AddSubMenu(menu, U"PlotAdjustments",
                        KeepOffered({&a.enablePlotAdjustments, &a.clearPlotAdjustments}));
    menu.AddSeparator();
    Add(menu, KeepOffered({&a.mapMaterial}));
    Support::AddSubMenu(
        menu, U"Model",
        KeepOffered({&a.hideDistractingEdges, &a.convertLinesToPipes, &a.editModel, &a.scaleDrawingUnit}));
    Support::AddSubMenu(menu, U"Sequential", KeepOffered({&a.unit, &a.circuit, &a.patch, &a.channel}));
    Add(menu, KeepOffered({&a.focus, &a.removeFilters, &a.removeGobos, &a.unpatch, &a.measure}));
}

void MainMenu::AddMappingActions(Menu& menu, UserActionRegistry& actions,
                                 const std::vector<UserAction*>& regions) {
    UserActionRegistry& a = actions;
    Add(menu, {&a.mapMappingToExtents, &a.resetMapping, Separator});
    // The caller supplies these actions. Without regions, the submenu and the command that clears
    // the region are both left out, but the regions can still be edited.
    Support::AddSubMenu(menu, U"SelectMappingRegion", regions);
    if (!regions.empty())
        Add(menu, {&a.clearMappingRegion});
    Add(menu, {&a.editMappingRegions});
}

void MainMenu::AddViewActions(Menu& menu, UserActionRegistry& actions, bool withTools) {
    UserActionRegistry& a = actions;
    // Elements 0 to 4 of both arrays are used below, so each must hold at least five actions.
    auto& recall = a.recallPosition;
    auto& store = a.storePosition;
    Add(menu, {&a.typeWireframe, &a.typePlot, &a.typeLive, &a.typeCustom, Separator});
    Support::AddSubMenu(menu, U"Camera",
                        {&a.swingToTop, &a.swingToFront, &a.swingToSection, &a.swingToSelection, Separator,
                         &a.focusSelection, &a.focusAll, Separator, &recall[0], &recall[1], &recall[2],
                         &recall[3], &recall[4]});
    Support::AddSubMenu(menu, U"StoreCamera", {&store[0], &store[1], &store[2], &store[3], &store[4]});
    Add(menu, {Separator, &a.grid, &a.widgets, &a.hiddenObjects, &a.projectInformation, &a.fixtureInformation,
               &a.selectionNavigator, &a.viewNavigator, Separator});
    // The tool brings its own separator, so without it just one stands between the switches above
    // and the last group.
    if (withTools)
        Add(menu, {&a.dimBackground, Separator});
    Add(menu, {&a.fullscreen, &a.saveImage, &a.renderImage});
}

} // namespace UI::Support
