#include "Gallery/FormPage.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "UI/Dialogs/DuplicateDialog.h"
#include "UI/Dialogs/TransformDialog.h"

// The dialogs that edit selected objects.

namespace Gallery {

namespace {

using Core::Windows::WindowHandle;
using Model::Base::SimulatorView;
using namespace UI::Dialogs;

/// Of a new project, from the top.
SimulatorView& GetView() {
    static const auto project = Model::Base::Project::Create();
    if (project->views.IsEmpty()) {
        project->CreateDefaultViews();
        project->views.At(0)->type.Store(SimulatorView::Types::Plot);
    }
    return *project->views.At(0);
}

void OpenDuplicate(const WindowHandle& owner) {
    DuplicateDialog::Run(owner, GetView(), {});
}
void OpenTransform(const WindowHandle& owner) {
    TransformDialog::Run(owner, {GetView(), {}}, {});
}

const AddPage duplicate{MakeFormPage<&OpenDuplicate>("duplicate")};
const AddPage transform{MakeFormPage<&OpenTransform>("transform")};

} // namespace

} // namespace Gallery
