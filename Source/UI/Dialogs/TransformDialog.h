#pragma once

#include "UI/Dialogs/EditedView.h"
#include "UI/Dialogs/Form.h"

namespace UI::Dialogs {

/// Moves the selected objects by a way, and in aligned views turns them about the pivot; or moves them to a
/// place. The project remembers the last values.
class TransformDialog : public Form {
public:
    static void Run(const WindowHandle& owner, const EditedView& view, const Vector3f& pivot);

    TransformDialog(const EditedView& view, const Vector3f& pivot) : view_(view), pivot_(pivot) {}

private:
    /// In the order of the list.
    enum class Mode : uint32_t { Relative, Absolute };
    static constexpr char32_t ModeName[] = U"TransformDialog"; ///< in the project: u32 1 | u32 mode

    void Build(FormGroup& column) override;
    bool AcceptValues() override;
    void Confirm() override;
    void OnSelectionChanged(ComboBox& box) override;

    Model::Base::Project& GetProject() const;
    Mode LoadMode() const;
    void SaveMode() const;
    Mode GetMode() const;
    void ShowMode();
    /// The middle of the selected objects.
    Vector3f GetReferencePoint() const;
    Core::Types::Composite::Matrix4f GetMatrix() const;

    const EditedView view_;
    const Vector3f pivot_;
    ComboBox* mode_ = nullptr;
    Static* placeLabel_ = nullptr;
    CoordinateFields place_;
    CoordinateFields angles_;
};

} // namespace UI::Dialogs
