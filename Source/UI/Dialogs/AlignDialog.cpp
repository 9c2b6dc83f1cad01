/*
 * Turns a click on one of six buttons into an axis and a side, and runs the alignment with them.
 * The buttons speak of the screen, the operation of the model. OnClicked therefore asks ViewAxes
 * which model axes the view shows, and which way the vertical one runs.
 */
#include "UI/Dialogs/AlignDialog.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Operations/Placement/AlignOperation.h"
#include "Model/Operations/Placement/ViewAxes.h"
#include "Platform/Windows/WaitCursor.h"

namespace UI::Dialogs {

using Core::GetPhrase;
using Model::Operations::AlignOperation;
using Model::Operations::ViewAxes;
using Side = AlignOperation::Side;

namespace {

// The order counts: OnClicked takes ids below Top for the horizontal axis and the others for the
// vertical one.
enum Button : uint32_t { Left = 100, Centre, Right, Top, Middle, Bottom };

} // namespace

void AlignDialog::Run(const WindowHandle& owner, const EditedView& view) {
    Form::Run(std::make_unique<AlignDialog>(view), owner, GetPhrase(U"Align", U"Title"));
}

void AlignDialog::Build(FormGroup& column) {
    column.AddLabel(Core::Types::Format(GetPhrase(U"Align", U"Instruction"), view_.saved.GetDisplayName()));
    FormGroup table = column.AddTable(3, 2);
    table.AddImageButton(GetPhrase(U"Align", U"VerticalLeft"), "Images/AlignVerticalLeft.png", Left);
    table.AddImageButton(GetPhrase(U"Align", U"VerticalCenter"), "Images/AlignVerticalCenter.png", Centre);
    table.AddImageButton(GetPhrase(U"Align", U"VerticalRight"), "Images/AlignVerticalRight.png", Right);
    table.AddImageButton(GetPhrase(U"Align", U"HorizontalTop"), "Images/AlignHorizontalTop.png", Top);
    table.AddImageButton(GetPhrase(U"Align", U"HorizontalCenter"), "Images/AlignHorizontalCenter.png",
                         Middle);
    table.AddImageButton(GetPhrase(U"Align", U"HorizontalBottom"), "Images/AlignHorizontalBottom.png",
                         Bottom);
    column.AddCancelButton();
}

void AlignDialog::OnClicked(uint32_t id) {
    // Lives until the method ends, and so covers the whole operation.
    const Platform::Windows::WaitCursor cursor;
    Model::Operations::Axis axis = Model::Operations::Axis::X;
    Side side = Side::Minimum; // also in views that no command for this is offered in
    if (const std::optional<ViewAxes> axes = ViewAxes::Find(view_.saved.GetPlotView())) {
        axis = id < Top ? axes->horizontal : axes->vertical;
        // Right is the high end of the horizontal axis. The high end of the vertical one is Top,
        // or Bottom where the axis runs downwards: there a click on Top gives the minimum.
        const bool isHigh = id == Right || id == (axes->isDownwards ? Bottom : Top);
        side = id == Centre || id == Middle ? Side::Middle : isHigh ? Side::Maximum : Side::Minimum;
    }
    AlignOperation::Run(*view_.saved.GetProject(), view_.request, view_.includeHidden, axis, side,
                        view_.space);
    EndModal();
}

} // namespace UI::Dialogs
