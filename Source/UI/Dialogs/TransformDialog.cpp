/*
 * Moves objects by an offset, with a turn about the pivot where the view allows it, or moves their
 * middle to a given place. ShowMode sets the label and fields for the selected mode, when the form
 * is built and again when the selection changes. GetMatrix turns the fields into one matrix, which
 * Confirm hands to TransformOperation. Offset and angle are kept in project properties, the mode
 * in the UI settings.
 */
#include "UI/Dialogs/TransformDialog.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/Placement/GetExtentOperation.h"
#include "Model/Operations/Placement/TransformOperation.h"
#include "Model/Operations/Placement/ViewAxes.h"
#include "Platform/Windows/WaitCursor.h"

namespace UI::Dialogs {

using Core::GetPhrase;
using Core::Types::Format;
using Core::Types::Composite::Matrix4f;
using Model::Base::UISettings;
using Model::Operations::TransformOperation;
using Model::Operations::ViewAxes;
using Kind = FormGroup::Kind;

void TransformDialog::Run(const WindowHandle& owner, const EditedView& view, const Vector3f& pivot) {
    Form::Run(std::make_unique<TransformDialog>(view, pivot), owner, GetPhrase(U"TransformDialog", U"Title"));
}

Model::Base::Project& TransformDialog::GetProject() const {
    return *view_.saved.GetProject();
}

void TransformDialog::Build(FormGroup& column) {
    FormGroup row = column.AddRow();
    row.AddLabel(GetPhrase(U"TransformDialog", U"Kind"));
    mode_ = row.AddComboBox();
    for (const String& mode : {GetPhrase(U"Common", U"Relative"), GetPhrase(U"Common", U"Absolute")})
        mode_->AddItem(std::make_unique<Core::Windows::Controls::ComboBoxItem>(mode));
    mode_->SelectItem(static_cast<int32_t>(LoadMode()));
    column.AddGap();

    FormGroup table = column.AddTable(6, 2);
    placeLabel_ = table.AddLabel({});
    place_ = table.AddCoordinates({}, Kind::Position);
    table.AddLabel(Format(U"{0} X:", GetPhrase(U"TransformDialog", U"Angle")));
    angles_ = table.AddCoordinates({}, Kind::Angle);
    column.AddButtons(GetPhrase(U"TransformDialog", U"Transform"));
    // Comes last because it fills the label and the fields created above and reads the mode from
    // the box.
    ShowMode();
}

// Mode

TransformDialog::Mode TransformDialog::LoadMode() const {
    UISettings::Bytes bytes;
    if (!GetProject().uiSettings.GetData(ModeName, bytes))
        return Mode::Relative;
    Core::IO::MemoryStreamReader reader(bytes);
    const bool isKnown = reader.Read<uint32_t>() == 1;
    // The mode is read only if the version is 1. A missing record, another version or another
    // value gives Relative.
    return isKnown && reader.Read<uint32_t>() == 1 ? Mode::Absolute : Mode::Relative;
}

void TransformDialog::SaveMode() const {
    UISettings::Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    writer.Write<uint32_t>(1);
    writer.Write<uint32_t>(static_cast<uint32_t>(GetMode()));
    GetProject().uiSettings.SetData(ModeName, bytes);
}

TransformDialog::Mode TransformDialog::GetMode() const {
    // The items are in the order of Mode, so the index is the value. An item must be selected.
    return static_cast<Mode>(mode_->GetSelectedItem()->GetIndex());
}

void TransformDialog::ShowMode() {
    const bool isRelative = GetMode() == Mode::Relative;
    const Model::Base::Project& project = GetProject();
    placeLabel_->SetText(Format(U"{0} X:", isRelative ? GetPhrase(U"TransformDialog", U"Offset")
                                                      : GetPhrase(U"TransformDialog", U"Position")));
    // Absolute starts with the present middle of the objects, so confirming it unchanged moves
    // nothing.
    place_.Show(isRelative ? project.transformOffset.Get() : GetReferencePoint());
    // In relative mode the depth axis of the view, if it has one, decides which angle is shown.
    // Absolute mode passes no axis, as GetMatrix doesn't use the angles there.
    angles_.ShowOnly(isRelative ? ViewAxes::FindDepth(view_.saved.GetPlotView()) : std::nullopt,
                     project.transformAngle.Get());
}

void TransformDialog::OnSelectionChanged(ComboBox&) {
    // The fields change first, since the size and the check depend on what is shown now.
    ShowMode();
    FitContent();
    Check();
}

// Transformation

Vector3f TransformDialog::GetReferencePoint() const {
    const auto extent = Model::Operations::GetExtentOperation::GetSelectionExtent(GetProject(), view_.request,
                                                                                  view_.includeHidden);
    // The middle of the bounding box: corners (0, 0, 0) and (4, 2, 0) give (2, 1, 0). Without a
    // valid extent it is the origin.
    return extent.valid ? (extent.minimum + extent.maximum) * 0.5f : Vector3f();
}

Matrix4f TransformDialog::GetMatrix() const {
    const Vector3f place = place_.Evaluate();
    // With the middle at X = 2 and a place at X = 10, everything moves by 8, so the objects keep
    // their distances from each other.
    if (GetMode() == Mode::Absolute)
        return Matrix4f::CreateTranslation(place - GetReferencePoint());
    // Without a turn the pivot cancels out, and what remains is the offset itself.
    return Matrix4f::CreateTranslation(place - pivot_) * ViewAxes::CreateTurn(angles_.Evaluate()) *
           Matrix4f::CreateTranslation(pivot_);
}

bool TransformDialog::AcceptValues() {
    // A relative transformation with no offset and no angle would change nothing, so it isn't
    // accepted.
    return GetMode() == Mode::Absolute || place_.Evaluate() != Vector3f() || angles_.Evaluate() != Vector3f();
}

void TransformDialog::Confirm() {
    const Platform::Windows::WaitCursor cursor;
    Model::Base::Project& project = GetProject();
    // The matrix is complete before the operation starts. In absolute mode it depends on where the
    // objects are, so it can't be worked out afterwards.
    TransformOperation::Run(project, {.space = view_.space,
                                      .matrix = GetMatrix(),
                                      .isMoved = view_.request.mode == Model::Base::BoundsMode::Moved});
    // An absolute place isn't remembered, because ShowMode takes it from the objects each time.
    if (GetMode() == Mode::Relative) {
        project.transformOffset.Set(place_.Evaluate(), false);
        project.transformAngle.Set(angles_.Evaluate(), false);
    }
    // The mode is stored here and not when the box changes, so a cancelled dialog leaves the old
    // one.
    SaveMode();
}

} // namespace UI::Dialogs
