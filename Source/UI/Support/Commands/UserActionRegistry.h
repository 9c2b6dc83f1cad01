/*
 * Holds the commands as members, each built in place with its number, title and first keys. While
 * the registry is built, each action enters its own address in a shared list, so the members and
 * the list speak of the same objects. The order of declaration is thus the order of GetAll, and
 * the list has to be declared before the actions. Windows tell actions apart by address and files
 * by number, so titles and keys can change without harm to either. After a call of Bind,
 * FindConflictingBindings can tell whether keys are now given more than once.
 */
#pragma once

#include "UI/Support/Commands/ManagedUserAction.h"

#include <array>
#include <vector>

namespace UI::Support {

/// Every command of the program. The main window has the one registry. Menus and key bindings show and run
/// the actions; windows know them by their member:
///
///     if (&action == &actions.typeLive)
///
/// This is the whole table: number, member, section and key of the title, and the keys that run it at first.
class UserActionRegistry {
public:
    using Action = ManagedUserAction;

    UserActionRegistry();
    // The list points at the members of this very object. That of a copy would still point into
    // the registry it was copied from.
    UserActionRegistry(const UserActionRegistry&) = delete;
    UserActionRegistry& operator=(const UserActionRegistry&) = delete;

    /// In the order of the table.
    const std::vector<Action*>& GetAll() const { return all_; }

    using KeyBinding = Core::Windows::KeyBinding;
    /// The keys that several of the actions have: one less of each than there are actions.
    static std::vector<KeyBinding> FindConflictingBindings(const std::vector<Action*>& actions);

private:
    // The constructor of an action appends to the private list.
    friend class ManagedUserAction;

    using KeyCode = Core::Windows::KeyCode;

    // These four differ only in the modifiers. They pass the character on as it is written, so
    // whether a letter is a capital is decided in the table. Keys that have no character, such as
    // Delete, go through KeyBinding::FromKey instead.
    static KeyBinding Ctrl(char32_t character);
    static KeyBinding ShiftCtrl(char32_t character);
    static KeyBinding CtrlAlt(char32_t character);
    static KeyBinding ShiftCtrlAlt(char32_t character);

    // Has to stand above the actions: members are built in the order of their declaration, and
    // each action appends to this list from its constructor. Below them, it would be used before
    // it exists. A new action needs only its line in the table to be in the list.
    std::vector<Action*> all_; ///< The actions enter themselves.

public:
    // Files
    Action newProject{*this, 0x1000001, U"Actions", U"NewProject", Ctrl(U'n')};
    // The highest byte of 0x1000002 is 0x01, the group that the actions on files share. The rest
    // counts within the group.
    Action openProject{*this, 0x1000002, U"Actions", U"OpenProject", Ctrl(U'o')};
    // Without keys in its line, an action starts with a default KeyBinding. That is also its
    // defaultBinding, so IsRebound stays false until Bind gives it something else.
    Action clearRecentProjectsMenu{*this, 0x1000003, U"Actions", U"ClearRecentProjectsMenu"};
    Action saveProject{*this, 0x1000004, U"Actions", U"SaveProject", Ctrl(U's')};
    // The same letter as for saving, told apart by Shift. Bindings are compared with their
    // modifiers, so the two don't conflict.
    Action saveProjectAs{*this, 0x1000005, U"Actions", U"SaveProjectAs", ShiftCtrl(U'S')};
    Action importModel{*this, 0x1000006, U"Actions", U"ImportModel"};
    Action importFixtureData{*this, 0x1000007, U"Actions", U"ImportFixtureData"};
    Action importProjectContent{*this, 0x1000008, U"Actions", U"ImportProjectContent"};
    Action exportProject{*this, 0x1000009, U"Actions", U"ExportProject"};
    Action exportModel{*this, 0x100000A, U"Actions", U"ExportModel"};
    Action exportFixtureData{*this, 0x100000B, U"Actions", U"ExportFixtureData"};
    Action exportFocusSheets{*this, 0x100000C, U"Actions", U"ExportFocusSheets"};
    Action exportDocumentation{*this, 0x100000D, U"Actions", U"ExportDocumentation"};
    Action exportPresentation{*this, 0x100000E, U"Actions", U"ExportPresentation"};
    Action exit{*this, 0x100000F, U"Actions", U"Exit"};

    // Editing
    Action undo{*this, 0x2000001, U"Actions", U"Undo", Ctrl(U'z')};
    Action redo{*this, 0x2000002, U"Actions", U"Redo", Ctrl(U'y')};
    // The section says only where the title is looked up. It has no bearing on the group: this
    // title is from the same section as that of minimize, whose number is in group 5.
    Action cut{*this, 0x2000003, U"SystemCommands", U"Cut", Ctrl(U'x')};
    Action copy{*this, 0x2000004, U"SystemCommands", U"Copy", Ctrl(U'c')};
    Action paste{*this, 0x2000005, U"SystemCommands", U"Paste", Ctrl(U'v')};
    Action duplicate{*this, 0x2000006, U"SimulatorView", U"DuplicateAction", Ctrl(U'd')};
    Action replace{*this, 0x2000007, U"SimulatorView", U"ReplaceAction", ShiftCtrl(U'R')};
    Action split{*this, 0x2000008, U"SimulatorView", U"SplitAction", Ctrl(U'-')};
    // Delete is a key without a character, so it is given by its code, and no modifier is needed.
    Action deleteSelected{*this, 0x2000009, U"SimulatorView", U"DeleteAction",
                          KeyBinding::FromKey(KeyCode::Delete)};
    Action group{*this, 0x200000A, U"SimulatorView", U"GroupAction", Ctrl(U'g')};
    Action breakGroup{*this, 0x200000B, U"SimulatorView", U"BreakGroupAction", Ctrl(U'b')};
    Action breakOutOfGroup{*this, 0x200000C, U"SimulatorView", U"BreakOutOfGroupAction"};
    Action transform{*this, 0x200000D, U"SimulatorView", U"TransformAction", Ctrl(U't')};
    Action align{*this, 0x200000E, U"SimulatorView", U"Align", Ctrl(U'a')};
    Action spreadEven{*this, 0x200000F, U"SimulatorView", U"SpreadEven", ShiftCtrl(U'V')};
    Action mirror{*this, 0x2000010, U"SimulatorView", U"Mirror", Ctrl(U'k')};
    // Numbers needn't rise along the table. This one stands here for its place in GetAll, while
    // 0x2000031 is what files know it by. To renumber the group in order would make existing files
    // mean other actions.
    Action enablePlotAdjustments{*this, 0x2000031, U"SimulatorView", U"EnablePlotAdjustmentsAction"};
    Action clearPlotAdjustments{*this, 0x2000011, U"SimulatorView", U"ClearPlotAdjustmentsAction"};
    Action mapMaterial{*this, 0x2000012, U"SimulatorView", U"MapMaterialAction", Ctrl(U'p')};
    Action mapMappingToExtents{*this, 0x200002B, U"SimulatorView", U"MapMappingToExtentsAction"};
    Action resetMapping{*this, 0x200002C, U"SimulatorView", U"ResetMappingAction"};
    Action clearMappingRegion{*this, 0x200002D, U"SimulatorView", U"ClearMappingRegionAction"};
    Action editMappingRegions{*this, 0x200002E, U"SimulatorView", U"EditMappingRegionsAction"};
    Action hideDistractingEdges{*this, 0x2000013, U"SimulatorView", U"HideDistractingEdgesAction"};
    Action convertLinesToPipes{*this, 0x2000014, U"SimulatorView", U"ConvertLinesToPipesAction"};
    Action editModel{*this, 0x2000015, U"Common", U"Edit"};
    // The highest number of this group, so 0x2000034 is the next one above all that are in use.
    Action scaleDrawingUnit{*this, 0x2000033, U"SimulatorView", U"ScaleDrawingUnitAction"};
    Action unit{*this, 0x2000016, U"SimulatorView", U"UnitAction", CtrlAlt(U'u')};
    Action circuit{*this, 0x2000017, U"SimulatorView", U"CircuitAction", CtrlAlt(U'i')};
    Action patch{*this, 0x2000018, U"SimulatorView", U"PatchAction", CtrlAlt(U'p')};
    Action channel{*this, 0x2000019, U"SimulatorView", U"ChannelAction", CtrlAlt(U'a')};
    // U stands for three other things with other modifiers: Ctrl+Alt for unit, Shift+Ctrl for
    // selectAllFixturesOnTruss, and Ctrl alone for this one.
    Action focus{*this, 0x200001A, U"SimulatorView", U"FocusAction", Ctrl(U'u')};
    Action removeFilters{*this, 0x200001B, U"SimulatorView", U"RemoveFiltersAction"};
    Action removeGobos{*this, 0x200001C, U"SimulatorView", U"RemoveGobosAction"};
    // P is taken with all four sets of modifiers: Ctrl for mapMaterial, Ctrl+Alt for patch,
    // Shift+Ctrl for projectInformation, and all three here. Another action on P would conflict
    // with one of them.
    Action unpatch{*this, 0x200001D, U"SimulatorView", U"UnpatchAction", ShiftCtrlAlt(U'p')};
    Action measure{*this, 0x200001E, U"SimulatorView", U"MeasureAction", Ctrl(U'.')};
    Action selectAllByLayer{*this, 0x200001F, U"SimulatorView", U"SelectAllByLayerAction", ShiftCtrl(U'L')};
    Action selectAllByLocation{*this, 0x2000021, U"SimulatorView", U"SelectAllByLocation", Ctrl(U'l')};
    Action selectAllByModel{*this, 0x200002F, U"SimulatorView", U"SelectAllByModelAction"};
    Action selectAllByDrawingBlockName{*this, 0x2000022, U"SimulatorView",
                                       U"SelectAllByDrawingBlockNameAction", ShiftCtrl(U'D')};
    Action selectAllMotionControlled{*this, 0x2000023, U"SimulatorView", U"SelectAllMotionControlled",
                                     ShiftCtrl(U'M')};
    Action selectAllConnectedTruss{*this, 0x2000024, U"SimulatorView", U"SelectAllConnectedTruss",
                                   ShiftCtrl(U'J')};
    Action selectAllFixturesOnTruss{*this, 0x2000025, U"SimulatorView", U"SelectAllFixturesOnTruss",
                                    ShiftCtrl(U'U')};
    Action selectAllByFixtureType{*this, 0x2000026, U"SimulatorView", U"SelectAllByFixtureType",
                                  ShiftCtrl(U'T')};
    // Stands with the other selections by fixture, although its number, 0x2000020, is lower than
    // those around it.
    Action selectAllByFixtureGroup{*this, 0x2000020, U"SimulatorView", U"SelectAllByFixtureGroup",
                                   ShiftCtrl(U'O')};
    Action selectAllByCableType{*this, 0x2000027, U"SimulatorView", U"SelectAllByCableType"};
    // Of the three selections of annotations, only the one for the centre has keys at first.
    Action selectOnlyFrontAnnotations{*this, 0x2000030, U"SimulatorView", U"SelectOnlyFrontAnnotations"};
    Action selectOnlyCentreAnnotations{*this, 0x2000028, U"SimulatorView", U"SelectOnlyCentreAnnotations",
                                       ShiftCtrl(U'A')};
    Action selectOnlyTailAnnotations{*this, 0x2000032, U"SimulatorView", U"SelectOnlyTailAnnotations"};
    Action deselect{*this, 0x2000029, U"SimulatorView", U"DeselectAction",
                    KeyBinding::FromKey(KeyCode::Escape)};

    // Views
    Action typeWireframe{*this, 0x3000001, U"SimulatorView", U"TypeWireframe", Ctrl(U'w')};
    Action typePlot{*this, 0x3000002, U"SimulatorView", U"TypePlot", Ctrl(U'e')};
    Action typeLive{*this, 0x3000003, U"SimulatorView", U"TypeLive", Ctrl(U'r')};
    Action typeCustom{*this, 0x3000004, U"SimulatorView", U"TypeCustom", ShiftCtrl(U'X')};
    // With Ctrl, the digits 1 to 4 swing the view and 5 to 9 recall its positions, so 0 is the
    // only digit left. Shift+Ctrl has 5 to 9 for storing, and Ctrl+Alt has 1 to 3 for the names of
    // views.
    Action swingToTop{*this, 0x3000005, U"SimulatorView", U"SwingToTop", Ctrl(U'1')};
    Action swingToFront{*this, 0x3000006, U"SimulatorView", U"SwingToFront", Ctrl(U'2')};
    Action swingToSection{*this, 0x3000007, U"SimulatorView", U"SwingToSection", Ctrl(U'3')};
    Action swingToSelection{*this, 0x3000008, U"SimulatorView", U"SwingToSelection", Ctrl(U'4')};
    Action focusSelection{*this, 0x3000009, U"SimulatorView", U"FocusSelection", Ctrl(U'f')};
    Action focusAll{*this, 0x300000A, U"SimulatorView", U"FocusAll", ShiftCtrl(U'F')};
    /// The five positions of the view.
    std::array<Action, 5> recallPosition{{{*this, 0x300000B, 1, Ctrl(U'5')},
                                          {*this, 0x300000C, 2, Ctrl(U'6')},
                                          {*this, 0x300000D, 3, Ctrl(U'7')},
                                          {*this, 0x300000E, 4, Ctrl(U'8')},
                                          {*this, 0x300000F, 5, Ctrl(U'9')}}};
    // Index, position, number and digit go in step: storePosition[2] is position 3, has number
    // 0x3000012 and runs with Shift+Ctrl+7. Its title is made from the position alone, so it reads
    // the same as that of recallPosition[2]. Only the number, the keys and the address tell them
    // apart.
    std::array<Action, 5> storePosition{{{*this, 0x3000010, 1, ShiftCtrl(U'5')},
                                         {*this, 0x3000011, 2, ShiftCtrl(U'6')},
                                         {*this, 0x3000012, 3, ShiftCtrl(U'7')},
                                         {*this, 0x3000013, 4, ShiftCtrl(U'8')},
                                         {*this, 0x3000014, 5, ShiftCtrl(U'9')}}};
    Action grid{*this, 0x3000015, U"Common", U"Grid", ShiftCtrl(U'G')};
    Action widgets{*this, 0x3000016, U"SimulatorView", U"Widgets", ShiftCtrl(U'W')};
    Action hiddenObjects{*this, 0x3000017, U"SimulatorView", U"HiddenObjects", ShiftCtrl(U'H')};
    Action projectInformation{*this, 0x3000019, U"SimulatorView", U"ProjectInformation", ShiftCtrl(U'P')};
    Action fixtureInformation{*this, 0x300001A, U"SimulatorView", U"FixtureInformation", ShiftCtrl(U'I')};
    Action selectionNavigator{*this, 0x300001B, U"SimulatorView", U"SelectionNavigator", ShiftCtrl(U'N')};
    Action viewNavigator{*this, 0x300001C, U"SimulatorView", U"ViewNavigator", ShiftCtrl(U'E')};
    // Numbered 0x3000018 but placed after 0x300001C, so it follows the navigators in GetAll.
    Action dimBackground{*this, 0x3000018, U"SimulatorView", U"DimBackground", ShiftCtrl(U'B')};
    Action fullscreen{*this, 0x300001D, U"SimulatorView", U"Fullscreen"};
    Action saveImage{*this, 0x300001E, U"SimulatorView", U"SaveImage"};
    Action renderImage{*this, 0x300001F, U"SimulatorView", U"RenderImage", Ctrl(U'i')};

    // Panes, and the names of views
    Action alphaName{*this, 0x7000001, U"SimulatorView", U"AlphaName", CtrlAlt(U'1')};
    // Group 7 stands before groups 4 to 6, so GetAll isn't sorted by group either. Code that needs
    // one group has to look at the highest byte.
    Action betaName{*this, 0x7000002, U"SimulatorView", U"BetaName", CtrlAlt(U'2')};
    Action gammaName{*this, 0x7000003, U"SimulatorView", U"GammaName", CtrlAlt(U'3')};
    // The helpers above take characters only, so Ctrl+Enter is spelled out with the code of the
    // key and its modifier.
    Action selectionPane{*this, 0x7000004, U"SelectionToolPane", U"Title",
                         KeyBinding::FromKey(KeyCode::Enter, Platform::Windows::ModifierCtrl)};
    // The key of the title is the same for all panes and tabs. The section picks the right one.
    Action viewsPane{*this, 0x7000005, U"ViewsToolPane", U"Title"};
    Action layersPane{*this, 0x7000006, U"LayersToolPane", U"Title"};
    Action filtersPane{*this, 0x7000007, U"FiltersToolPane", U"Title"};
    Action fixtureGroupsPane{*this, 0x7000008, U"FixtureGroupsToolPane", U"Title"};
    Action cameraPositionsPane{*this, 0x7000009, U"CameraPositionsToolPane", U"Title"};
    Action materialsPane{*this, 0x700000A, U"MaterialsToolPane", U"Title"};
    Action fixtureTab{*this, 0x700000B, U"FixtureTab", U"Title"};
    Action universeTab{*this, 0x700000C, U"UniverseTab", U"Title"};

    // Development, and options
    Action editTranslation{*this, 0x4000001, U"Actions", U"EditTranslation"};
    // The section is left null, so the text is used as the title itself and no phrase is looked
    // up. It reads the same in every language.
    Action resizeToFullHd{*this, 0x4000002, {}, U"Resize to Full HD"};
    Action toggleRenderingMode{
        *this, 0x4000003, {}, U"Toggle Debug Rendering Mode", KeyBinding::FromKey(KeyCode::F1)};
    // Function keys are counted from F1, which relies on their codes following one another: F1 + 1
    // is F2.
    Action toggleRenderingSubMode{
        *this, 0x4000004, {}, U"Toggle Debug Rendering Sub Mode", KeyBinding::FromKey(KeyCode::F1 + 1)};
    // F1 + 4 is F5.
    Action reloadShaders{*this, 0x4000006, {}, U"Reload Shaders", KeyBinding::FromKey(KeyCode::F1 + 4)};
    // F1 + 7 is F8, and F1 + 8 for the debug pane below is F9.
    Action saveFrame{*this, 0x4000005, {}, U"Save Frame", KeyBinding::FromKey(KeyCode::F1 + 7)};
    Action saveBodyResource{*this, 0x4000007, {}, U"Save Static as Body Resource.."};
    Action writeModelToLog{*this, 0x4000008, {}, U"Write Model to Log"};
    Action causeCrash{*this, 0x4000009, {}, U"Cause Crash"};
    Action causeGpuCrash{*this, 0x400000A, {}, U"Cause GPU Crash"};
    Action debugPane{*this, 0x400000B, {}, U"Debug Pane", KeyBinding::FromKey(KeyCode::F1 + 8)};
    // Unlike the development actions just above, this one has a translated title. The number
    // before it, 0x400000C, has no action in this table.
    Action options{*this, 0x400000D, U"Actions", U"Options"};

    // Windows
    Action minimize{*this, 0x5000001, U"SystemCommands", U"Minimize", Ctrl(U'm')};
    Action zoom{*this, 0x5000002, U"SystemCommands", U"Zoom"};
    Action quad{*this, 0x5000003, U"Actions", U"Quad"};
    Action wide{*this, 0x5000004, U"Actions", U"Wide"};
    Action snapshots{*this, 0x5000005, U"Actions", U"Snapshots"};
    Action visualisationSettings{*this, 0x5000006, U"Actions", U"VisualisationSettings"};
    // Not the same as selectionPane, which has its own number, title and keys. The same goes for
    // the actions below and their panes or tabs, so a window has to compare with the right member
    // of the two.
    Action selection{*this, 0x5000007, U"Actions", U"Selection"};
    Action layers{*this, 0x5000008, U"Actions", U"Layers"};
    Action filters{*this, 0x5000009, U"Actions", U"Filters"};
    Action fixtureGroups{*this, 0x500000A, U"Actions", U"FixtureGroups"};
    Action cameraPositions{*this, 0x500000B, U"Actions", U"CameraPositions"};
    Action materials{*this, 0x500000C, U"Actions", U"Materials"};
    Action fixtures{*this, 0x500000D, U"Actions", U"Fixtures"};
    Action universes{*this, 0x500000E, U"Actions", U"Universes"};

    // Help
    Action welcome{*this, 0x6000001, U"Actions", U"Welcome"};
    Action webSite{*this, 0x6000002, U"Actions", U"WebSite"};
    Action manual{*this, 0x6000003, U"Actions", U"Manual"};
    Action checkForUpdates{*this, 0x6000004, U"Actions", U"CheckForUpdates"};
    Action about{*this, 0x6000005, U"Actions", U"About"};
};

} // namespace UI::Support
