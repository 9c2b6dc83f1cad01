/*
 * Asks for a new insertion point and shifts by the way from the stored one to it. `Build` shows
 * the project's stored offset, and `Confirm` turns the difference into a translation and, if the
 * user wants it, stores the new place. The view is held by reference and must outlive the form.
 */
#include "UI/Dialogs/InsertionPointDialog.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/Placement/TransformOperation.h"
#include "Model/Operations/Placement/ViewAxes.h"
#include "Platform/Windows/WaitCursor.h"

namespace UI::Dialogs {

using Core::GetPhrase;
using Core::Types::Composite::Matrix4f;
using Model::Operations::TransformOperation;

namespace {

constexpr uint32_t RememberId = 101;

} // namespace

bool InsertionPointDialog::Run(const WindowHandle& owner, const Model::Base::SimulatorView& view) {
    return Form::Run(std::make_unique<InsertionPointDialog>(view), owner,
                     GetPhrase(U"InsertionPointDialog", U"Title"));
}

void InsertionPointDialog::Build(FormGroup& column) {
    FormGroup row = column.AddRow();
    row.AddLabel(Core::Types::Format(U"{0} X:", GetPhrase(U"InsertionPointDialog", U"Offset")));
    place_ = row.AddCoordinates(view_.GetProject()->insertionPointOffset.Get(), FormGroup::Kind::Position);
    // With a depth axis only its field can be changed, and the others keep their numbers, so they
    // add no movement. Without one all three stay enabled.
    if (const auto depth = Model::Operations::ViewAxes::FindDepth(view_.GetPlotView()))
        place_.Release(depth);
    column.AddGap();
    remember_ =
        column.AddRow().AddCheckBox(GetPhrase(U"InsertionPointDialog", U"Remember"), RememberId, true);
    column.AddButtons(GetPhrase(U"InsertionPointDialog", U"Apply"));
}

void InsertionPointDialog::Confirm() {
    const Platform::Windows::WaitCursor cursor;
    Model::Base::Project& project = *view_.GetProject();
    const Vector3f place = place_.Evaluate();
    // From a stored 10 to a typed 25 the way is 15. The old offset must be read before it is
    // overwritten below.
    const Vector3f way = place - project.insertionPointOffset.Get();
    TransformOperation::Run(project, {.matrix = Matrix4f::CreateTranslation(way)});
    // If unticked, the next run starts from the old offset again.
    if (remember_->IsChecked())
        project.insertionPointOffset.Set(place, false);
}

} // namespace UI::Dialogs
