/*
 * Asks how many copies to make and how far each is moved and turned, starting from the values
 * stored in the project. `Build` fills the form from the project, and `Confirm` reads the same
 * fields, makes the copies and stores the values. The view is held by reference and must outlive
 * the form.
 */
#include "UI/Dialogs/DuplicateDialog.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/Copies/Duplicate.h"
#include "Model/Operations/Placement/ViewAxes.h"
#include "Platform/Windows/WaitCursor.h"

namespace UI::Dialogs {

using Core::GetPhrase;
using Core::Types::Format;
using Model::Operations::ViewAxes;
using Kind = FormGroup::Kind;

namespace {

constexpr int32_t MaximumCount = 10000;
constexpr int32_t CountWidth = 40;

} // namespace

void DuplicateDialog::Run(const WindowHandle& owner, const Model::Base::SimulatorView& view,
                          const Vector3f& pivot) {
    Form::Run(std::make_unique<DuplicateDialog>(view, pivot), owner, GetPhrase(U"DuplicateDialog", U"Title"));
}

void DuplicateDialog::Build(FormGroup& column) {
    const Model::Base::Project& project = *view_.GetProject();
    FormGroup row = column.AddRow();
    row.AddLabel(GetPhrase(U"DuplicateDialog", U"Duplicates"));
    count_ = row.AddInteger(project.cloneCount.Get(), 1, MaximumCount, CountWidth);
    column.AddGap();

    // Each of the two rows takes three pairs of label and field. The first label is added here,
    // the other five cells by `AddCoordinates`.
    FormGroup table = column.AddTable(6, 2);
    table.AddLabel(Format(U"{0} X:", GetPhrase(U"DuplicateDialog", U"Offset")));
    offset_ = table.AddCoordinates(project.cloneOffset.Get(), Kind::Position);
    table.AddLabel(Format(U"{0} X:", GetPhrase(U"DuplicateDialog", U"Rotation")));
    angles_ = table.AddCoordinates({}, Kind::Angle);
    // Only the field of the depth axis stays enabled and filled. Without such an axis all three
    // are empty and disabled.
    angles_.ShowOnly(ViewAxes::FindDepth(view_.GetPlotView()), project.cloneAngle.Get());
    column.AddButtons(GetPhrase(U"Common", U"Duplicate"));
}

void DuplicateDialog::Confirm() {
    const Platform::Windows::WaitCursor cursor;
    Model::Base::Project& project = *view_.GetProject();
    // Emptied angle fields count as 0, and `step.angles` is stored below with these zeros.
    const Model::Operations::CopyStep step{offset_.Evaluate(), angles_.Evaluate(), pivot_};
    const int32_t count = count_->GetIntValue();
    Model::Operations::Duplicate(project, step, static_cast<uint32_t>(count));
    project.cloneOffset.Set(step.offset, false);
    project.cloneAngle.Set(step.angles, false);
    project.cloneCount.Set(count, false);
}

} // namespace UI::Dialogs
