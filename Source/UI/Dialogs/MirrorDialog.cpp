/*
 * Asks for a direction, a place and whether to copy, then mirrors in the project that the view
 * belongs to. In an aligned view the direction picks one of the view's axes, which decides both
 * the coordinate that is released and the normal of the mirror; otherwise the camera's own axes
 * serve. Changing the direction releases the place anew. Confirm does the copying and mirroring in
 * one transaction and stores the choices afterwards.
 */
#include "UI/Dialogs/MirrorDialog.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/Copies/Duplicate.h"
#include "Model/Operations/Placement/MirrorOperation.h"
#include "Model/Operations/Placement/ViewAxes.h"
#include "Platform/Windows/WaitCursor.h"

namespace UI::Dialogs {

using Core::GetPhrase;
using Core::Types::Format;
using Model::Operations::Axis;
using Model::Operations::ViewAxes;

namespace {

constexpr uint32_t CopyId = 101;
constexpr int32_t PlaceWidth = 80;

} // namespace

void MirrorDialog::Run(const WindowHandle& owner, const Model::Base::SimulatorView& view,
                       const Vector3f& point, bool canCopy) {
    Form::Run(std::make_unique<MirrorDialog>(view, point, canCopy), owner, GetPhrase(U"Mirror", U"Title"));
}

void MirrorDialog::Build(FormGroup& column) {
    const Model::Base::Project& project = *view_.GetProject();
    FormGroup table = column.AddTable(2, 3);
    table.AddLabel(GetPhrase(U"Mirror", U"Direction"));
    FormGroup direction = table.AddRow();
    direction_ = direction.AddComboBox();
    for (const String& name : {GetPhrase(U"Common", U"Horizontal"), GetPhrase(U"Common", U"Vertical")})
        direction_->AddItem(std::make_unique<Core::Windows::Controls::ComboBoxItem>(name));
    // Item 0 is horizontal. IsHorizontal relies on this order of the items.
    direction_->SelectItem(project.mirrorsSideways.Get() ? 0 : 1);
    direction.AddLabel(Format(GetPhrase(U"Mirror", U"DirectionInstruction"), view_.GetDisplayName()));

    table.AddLabel(Format(GetPhrase(U"Mirror", U"RelativeTo"), U"X"));
    place_ = table.AddRow().AddCoordinates(point_, FormGroup::Kind::Position, PlaceWidth);
    // Needs both direction_ and place_, so it can't come earlier.
    ReleasePlace();

    table.SkipCell();
    copy_ =
        table.AddCheckBox(GetPhrase(U"Mirror", U"Duplicate"), CopyId, canCopy_ && project.mirrorsCopy.Get());
    // When copying isn't possible the box is unchecked as well as disabled, so Confirm can go by
    // its state alone.
    copy_->Enable(canCopy_);
    column.AddButtons(GetPhrase(U"Mirror", U"Mirror"));
}

bool MirrorDialog::IsHorizontal() const {
    return direction_->GetSelectedItem()->GetIndex() == 0;
}

void MirrorDialog::ReleasePlace() const {
    // Without aligned axes there is no single coordinate that the mirror moves along, so none is
    // named.
    const std::optional<ViewAxes> axes = ViewAxes::Find(view_.GetPlotView());
    place_.Release(!axes            ? std::nullopt
                   : IsHorizontal() ? std::optional(axes->horizontal)
                                    : std::optional(axes->vertical));
}

void MirrorDialog::OnSelectionChanged(ComboBox&) {
    ReleasePlace();
    Check();
}

/// An aligned view may be turned a little. What is mirrored there isn't.
Vector3f MirrorDialog::GetNormal() const {
    if (const std::optional<ViewAxes> axes = ViewAxes::Find(view_.GetPlotView()))
        return IsHorizontal() ? axes->GetRight() : axes->GetUp();
    // Axis 0 of the camera is sideways and axis 1 upwards. Normalizing removes any scale from the
    // transformation.
    return view_.camera->GetTransformation().GetAxis(IsHorizontal() ? 0 : 1).GetNormalized();
}

void MirrorDialog::Confirm() {
    const Platform::Windows::WaitCursor cursor;
    Model::Base::Project& project = *view_.GetProject();
    {
        const Model::Base::DocumentWriteTransactionLock transaction(&project);
        // The copies must exist before the mirroring, which is to turn them and not the originals.
        if (copy_->IsChecked())
            Model::Operations::Duplicate(project, {}, 1);
        Model::Operations::MirrorOperation::Run(project, place_.Evaluate(), GetNormal());
    }
    project.mirrorsSideways.Set(IsHorizontal(), false);
    // Where copying wasn't possible the box is unchecked without the user's doing. Storing that
    // would lose the choice remembered from before.
    if (canCopy_)
        project.mirrorsCopy.Set(copy_->IsChecked(), false);
}

} // namespace UI::Dialogs
