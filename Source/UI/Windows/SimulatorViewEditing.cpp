/*
 * Fills a list with commands, each pairing a user action with the function that carries it out
 * and, where needed, a selection mask and conditions for being enabled or checked. AddCommands
 * starts with undo and redo, appends most others through its local helper add, and ends with
 * AddEditModes, which supplies the modes that decide what later clicks and drags do. Nothing is
 * changed in the project while the list is built. The functions read the window, its view and the
 * project when they run, so they work on the selection, pivot and mode of that moment.
 */
#include "UI/Windows/SimulatorViewEditing.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Selection/Commands.h"
#include "Model/Operations/Fixtures/EquipOperation.h"
#include "Model/Operations/Fixtures/PatchOperation.h"
#include "Model/Operations/Geometry/ReworkMeshOperation.h"
#include "Model/Operations/Geometry/SplitOperation.h"
#include "Model/Operations/Materials/MaterialMappingOperation.h"
#include "Model/Operations/Placement/ResetTransformationOperation.h"
#include "Model/Operations/Selection/GetSelectionOperation.h"
#include "UI/Dialogs/AlignDialog.h"
#include "UI/Dialogs/DuplicateDialog.h"
#include "UI/Dialogs/MappingRegionsDialog.h"
#include "UI/Dialogs/MirrorDialog.h"
#include "UI/Dialogs/SequentialNumberDialog.h"
#include "UI/Dialogs/SpreadEvenDialog.h"
#include "UI/Dialogs/TransformDialog.h"
#include "UI/PromptHandlers/PatchPromptHandler.h"
#include "UI/Windows/SimulatorViewWindow.h"

namespace UI::Windows {

using Mask = SimulatorViewCommand::Mask;
using Selection = SimulatorViewCommand::Selection;
using Dialogs::SequentialNumberDialog;
using Model::Base::Project;
using Model::Operations::GetSelectionOperation;
using Model::Operations::PatchOperation;
using Model::Operations::ReworkMeshOperation;
namespace Selected = Model::Base::Selection;

namespace {

// Both the filter and the gobo command end here and differ only in the flags of contents. The
// operation is limited to what is selected.
void RemoveFrames(Project& project, Model::Base::FrameList::Contents contents) {
    Model::Operations::EquipOperation(project, Model::Base::FilterMode::Selected).RemoveFrames(contents);
}

// Collects the patchables when the command runs, not when it is registered, and hands them to the
// operation together with a handler for its prompts that is tied to this window.
void Patch(SimulatorViewWindow& window) {
    Project& project = window.GetProject();
    PromptHandlers::PatchPromptHandler prompts(window);
    PatchOperation(project,
                   GetSelectionOperation::GetPatchables(project, GetSelectionOperation::Controllers::First))
        .Run(prompts, nullptr, 0);
}

/// What clicks and drags do with the selection from now on, and what else there is to do then.
void AddEditModes(SimulatorViewWindow& window, std::vector<SimulatorViewCommand>& commands) {
    using EditMode = SimulatorViewWindow::EditMode;
    using Model::Operations::MaterialMappingOperation;
    Support::UserActionRegistry& actions = window.GetActions();
    Project& project = window.GetProject();
    commands.push_back({.action = &actions.replace,
                        .run = [&window] { window.SetEditMode(EditMode::Replace); },
                        .onSelection = Mask::Replace,
                        .edits = true});
    // Two masks belong to this mode: moving lamps come first, fixed ones are the alternative. The
    // live setting is read at the time of asking, so switching it takes effect without building
    // the commands again.
    commands.push_back({.action = &actions.focus,
                        .run = [&window] { window.SetEditMode(EditMode::Focus); },
                        .isEnabled = [&window](const Selection&) { return window.GetSettings().live; },
                        .onSelection = Mask::FocusMoving,
                        .alternative = Mask::FocusFixed,
                        .edits = true});
    commands.push_back({.action = &actions.mapMaterial,
                        .run =
                            [&] {
                                using Style = Model::Base::MaterialProperty::MappingStyle;
                                // The style is set before the mode begins, so that the mode starts
                                // on materials that already have it. The region is cleared in
                                // between, because one left from earlier mapping would otherwise
                                // still be the edited one.
                                MaterialMappingOperation(project).SetStyle(Style::Transformed);
                                window.SetEditedRegion(nullptr);
                                window.SetEditMode(EditMode::MapMaterial);
                            },
                        .onSelection = Mask::MapMaterial,
                        .edits = true});

    // A table for three commands that share one condition. It ends with this function, which does
    // no harm: the loop copies each run into its command, and action is a reference, so its
    // address is that of the action in the registry.
    const struct {
        Core::Windows::UserAction& action;
        std::function<void()> run;
    } ofMaterials[] = {
        {actions.mapMappingToExtents,
         [&] {
             // The camera's third axis, reversed, goes into the fit, so the result depends on how
             // the view is turned at this moment. With no region chosen, the last argument is
             // null.
             window.GetPictures().FitTo(window.GetSelectionExtent(),
                                        window.GetView().camera->GetTransformation().GetAxis(2) * -1,
                                        window.GetEditedRegion());
             // The mapping has just changed beneath the editing in progress, so that has to start
             // again from the new values. Resetting the mapping needs the same.
             window.RestartEditing();
         }},
        {actions.resetMapping,
         [&] {
             MaterialMappingOperation(project).Reset();
             window.RestartEditing();
         }},
        {actions.editMappingRegions, [&] { Dialogs::MappingRegionsDialog::Run(window, project); }},
    };
    // The commands of the table are enabled only after mapMaterial has switched the mode, and no
    // longer once another mode is set.
    const auto isMapping = [&window](const Selection&) {
        return window.GetEditMode() == EditMode::MapMaterial;
    };
    for (const auto& [action, run] : ofMaterials)
        commands.push_back({.action = &action, .run = run, .isEnabled = isMapping});
    // This one depends on the region and not on the mode: it is enabled as long as some region is
    // being edited.
    commands.push_back(
        {.action = &actions.clearMappingRegion,
         .run = [&window] { window.SetEditedRegion(nullptr); },
         .isEnabled = [&window](const Selection&) { return window.GetEditedRegion() != nullptr; }});
}

} // namespace

// Appends to whatever the list already holds. The functions run after this method has returned,
// yet may capture with [&], because the names they use are references, and such a capture binds to
// the object behind them. A plain local value captured that way would dangle, so capture new ones
// by value.
void SimulatorViewEditing::AddCommands(SimulatorViewWindow& window,
                                       std::vector<SimulatorViewCommand>& commands) {
    // All of these live longer than the commands.
    Support::UserActionRegistry& actions = window.GetActions();
    Project& project = window.GetProject();
    Model::Base::SimulatorView& view = window.GetView();

    Model::Base::DocumentUndo& history = project.GetUndo();
    // Called at once, when the command is built, and returns the function that runs later. The
    // step is a parameter that ends with this call, so it is captured by value, while window and
    // history are captured by reference.
    const auto replay = [&](void (Model::Base::DocumentUndo::*step)()) {
        return [&window, &history, step] {
            // Must come before the step, since undoing or redoing may move the objects that the
            // pivot relates to. A pivot that was placed is put back afterwards; otherwise editing
            // starts again.
            window.GetDragHandler().RememberPivot();
            (history.*step)();
            if (window.GetNavigator().IsPivotPlaced())
                window.GetDragHandler().RestorePivot();
            else
                window.RestartEditing(); // The middle of the selection may be elsewhere now.
        };
    };
    // Undo and redo have no selection mask and are not marked as edits: the history alone decides
    // whether they are enabled.
    commands.push_back({.action = &actions.undo,
                        .run = replay(&Model::Base::DocumentUndo::Undo),
                        .isEnabled = [&history](const Selection&) { return history.CanUndo(); }});
    commands.push_back({.action = &actions.redo,
                        .run = replay(&Model::Base::DocumentUndo::Redo),
                        .isEnabled = [&history](const Selection&) { return history.CanRedo(); }});

    // Returns the new entry so that the caller can still set isEnabled or isChecked. Use the
    // reference within the same statement only: the next command may make the vector grow and move
    // its entries.
    const auto add = [&commands](Core::Windows::UserAction& action, Mask::Command command,
                                 std::function<void()> run) -> SimulatorViewCommand& {
        return commands.emplace_back(SimulatorViewCommand{
            .action = &action, .run = std::move(run), .onSelection = command, .edits = true});
    };
    const auto number = [&window, &project](SequentialNumberDialog::Target target) {
        return [&window, &project, target] { SequentialNumberDialog::Run(window, project, target); };
    };

    // What is there
    add(actions.duplicate, Mask::Duplicate,
        [&] { Dialogs::DuplicateDialog::Run(window, view, window.GetNavigator().GetPivot()); });
    add(actions.split, Mask::Split, [&] { Model::Operations::SplitOperation::Run(project); });
    add(actions.deleteSelected, Mask::Delete, [&] { Selected::Delete(project); });
    add(actions.group, Mask::Group, [&] { Selected::Group(project); });
    add(actions.breakGroup, Mask::BreakGroup, [&] { Selected::Ungroup(project); });
    add(actions.breakOutOfGroup, Mask::BreakOutOfGroup, [&] { Selected::RemoveFromGroups(project); });

    // Where it stands

    // As the view shows them: from the top, the front or the side.
    const auto arranges = [&view, &project](size_t count) {
        // The count is the smallest number of units that makes sense: 2 for align, 3 for
        // spreadEven. With exactly two units selected, align is enabled and spreadEven is not. In
        // the World plot view both are disabled, however many units there are.
        return [&view, &project, count](const Selection&) {
            return view.GetPlotView() != Model::Base::PlotSpace::World &&
                   GetSelectionOperation::GetUnits(project).size() >= count;
        };
    };
    add(actions.transform, Mask::Transform, [&] {
        Dialogs::TransformDialog::Run(window, window.GetEditedView(), window.GetNavigator().GetPivot());
    });
    // Shares the mask of transform, so the number of units and the plot view have to be checked in
    // addition.
    add(actions.align, Mask::Transform, [&] {
        Dialogs::AlignDialog::Run(window, window.GetEditedView());
    }).isEnabled = arranges(2);
    add(actions.spreadEven, Mask::Transform, [&] {
        Dialogs::SpreadEvenDialog::Run(window, window.GetEditedView());
    }).isEnabled = arranges(3);
    add(actions.mirror, Mask::Mirror, [&] {
        // The last argument tells the dialog whether duplicating is enabled. It is read when the
        // command runs, so the state of that action has to be up to date by then.
        Dialogs::MirrorDialog::Run(window, view, window.GetNavigator().GetPivot(), actions.duplicate.enabled);
    }).isEnabled = [&window](const Selection&) { return window.IsFacingPlane(); };
    // The check mark reads the same flag of the navigator that the command flips, so the two
    // cannot disagree.
    add(actions.enablePlotAdjustments, Mask::EnablePlotAdjustments, [&window] {
        Support::Navigator& navigator = window.GetNavigator();
        navigator.SetAdjustingPlots(!navigator.IsAdjustingPlots());
    }).isChecked = [&window] { return window.GetNavigator().IsAdjustingPlots(); };
    // Resets the transformation for the plot view shown when the command runs, not for the others.
    add(actions.clearPlotAdjustments, Mask::ClearPlotAdjustments,
        [&] { Model::Operations::ResetTransformationOperation::Run(project, view.GetPlotView()); });

    // Its surfaces
    add(actions.hideDistractingEdges, Mask::HideDistractingEdges,
        [&] { ReworkMeshOperation::RefineEdges(project); });
    add(actions.convertLinesToPipes, Mask::ConvertLinesToPipes,
        [&] { ReworkMeshOperation::ConvertLinesToPipes(project); });

    // Nothing comes of these in a view.
    add(actions.scaleDrawingUnit, Mask::ScaleDrawingUnit, [] {});
    // Although it does nothing here, it is enabled just for a single unit: none or two disable it.
    add(actions.editModel, Mask::Edit, [] {}).isEnabled = [&project](const Selection&) {
        return GetSelectionOperation::GetUnits(project).size() == 1;
    };
    // These get a function that does nothing, and neither a mask nor a condition.
    for (Core::Windows::UserAction* const action :
         {&actions.toggleRenderingMode, &actions.toggleRenderingSubMode, &actions.reloadShaders,
          &actions.saveFrame, &actions.causeGpuCrash})
        commands.push_back({.action = action, .run = [] {}});

    // Its numbers, and what it has in it
    add(actions.unit, Mask::NumberUnits, number(SequentialNumberDialog::Target::Units));
    add(actions.circuit, Mask::NumberCircuits, number(SequentialNumberDialog::Target::Circuits));
    add(actions.channel, Mask::NumberChannels, number(SequentialNumberDialog::Target::Channels));
    // Goes through the helper above, as patching may have to ask the user something. Unpatching
    // takes no prompt handler.
    add(actions.patch, Mask::Patch, [&window] { Patch(window); });
    add(actions.unpatch, Mask::Unpatch, [&] { PatchOperation::UnpatchSelection(project); });
    add(actions.removeFilters, Mask::RemoveFilters,
        [&] { RemoveFrames(project, {.filters = true, .gobos = false}); });
    add(actions.removeGobos, Mask::RemoveGobos,
        [&] { RemoveFrames(project, {.filters = false, .gobos = true}); });

    AddEditModes(window, commands);
}

} // namespace UI::Windows
