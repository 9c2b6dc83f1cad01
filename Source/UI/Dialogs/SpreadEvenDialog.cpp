/*
 * Offers one button for vertical and one for horizontal, and spreads the objects of the edited
 * view evenly along the matching axis. There is no separate confirmation: a click on either image
 * goes to OnClicked, which finds the axis, runs the operation and closes the dialog. The view
 * passed to Run supplies the request, the space and whether hidden objects count.
 */
#include "UI/Dialogs/SpreadEvenDialog.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Operations/Placement/SpreadEvenOperation.h"
#include "Model/Operations/Placement/ViewAxes.h"
#include "Platform/Windows/WaitCursor.h"

namespace UI::Dialogs {

using Core::GetPhrase;
using Model::Operations::Axis;
using Model::Operations::ViewAxes;

namespace {

enum Button : uint32_t { Vertical = 100, Horizontal = 103 };

} // namespace

void SpreadEvenDialog::Run(const WindowHandle& owner, const EditedView& view) {
    Form::Run(std::make_unique<SpreadEvenDialog>(view), owner, GetPhrase(U"SpreadEven", U"Title"));
}

void SpreadEvenDialog::Build(FormGroup& column) {
    column.AddLabel(
        Core::Types::Format(GetPhrase(U"SpreadEven", U"Instruction"), view_.saved.GetDisplayName()));
    FormGroup table = column.AddTable(2, 1);
    table.AddImageButton(GetPhrase(U"Common", U"Vertical"), "Images/SpreadEvenVertical.png", Vertical);
    table.AddImageButton(GetPhrase(U"Common", U"Horizontal"), "Images/SpreadEvenHorizontal.png", Horizontal);
    column.AddCancelButton();
}

void SpreadEvenDialog::OnClicked(uint32_t id) {
    const Platform::Windows::WaitCursor cursor;
    const std::optional<ViewAxes> axes = ViewAxes::Find(view_.saved.GetPlotView());
    // The buttons mean directions on the screen, and which axis these are depends on the plot
    // view. If the view has no such axes, both buttons spread along X.
    const Axis axis = !axes ? Axis::X : id == Vertical ? axes->vertical : axes->horizontal;
    Model::Operations::SpreadEvenOperation::Run(*view_.saved.GetProject(), view_.request, view_.includeHidden,
                                                axis, view_.space);
    EndModal();
}

} // namespace UI::Dialogs
