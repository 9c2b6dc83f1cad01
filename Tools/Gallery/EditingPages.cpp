#include "Communication/Base/CommunicationManager.h"
#include "DefaultConfiguration.h"
#include "Gallery/FormPage.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/MappingRegion.h"
#include "UI/Dialogs/AddUniversesDialog.h"
#include "UI/Dialogs/AlignDialog.h"
#include "UI/Dialogs/DuplicateDialog.h"
#include "UI/Dialogs/InsertionPointDialog.h"
#include "UI/Dialogs/MappingRegionsDialog.h"
#include "UI/Dialogs/MirrorDialog.h"
#include "UI/Dialogs/RecordCueDialog.h"
#include "UI/Dialogs/SequentialNumberDialog.h"
#include "UI/Dialogs/SpreadEvenDialog.h"
#include "UI/Dialogs/TransformDialog.h"

// The dialogs that edit selected objects.

namespace Gallery {

namespace {

using Core::Types::String;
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

void OpenAlign(const WindowHandle& owner) {
    AlignDialog::Run(owner, {GetView(), {}});
}
void OpenSpreadEven(const WindowHandle& owner) {
    SpreadEvenDialog::Run(owner, {GetView(), {}});
}
void OpenMirror(const WindowHandle& owner) {
    MirrorDialog::Run(owner, GetView(), {}, true);
}
void OpenInsertionPoint(const WindowHandle& owner) {
    InsertionPointDialog::Run(owner, GetView());
}
template <SequentialNumberDialog::Target Target>
void OpenNumber(const WindowHandle& owner) {
    SequentialNumberDialog::Run(owner, *GetView().GetProject(), Target);
}
void OpenMappingRegions(const WindowHandle& owner) {
    auto& regions = GetView().GetProject()->mappingRegions;
    for (const String& name : {String(U"Left wall"), String(U"Right wall")}) {
        if (regions.GetCount() < 2)
            regions.AppendWithoutUndo(std::make_unique<Model::Base::MappingRegion>(GetView().GetProject()))
                ->name.Store(name);
    }
    MappingRegionsDialog::Run(owner, *GetView().GetProject());
}
void OpenAddUniverses(const WindowHandle& owner) {
    AddUniversesDialog::Request request;
    AddUniversesDialog::Run(owner, request);
}
void OpenRecordCue(const WindowHandle& owner) {
    const DefaultConfiguration configuration;
    const auto manager = Communication::Base::CommunicationManager::Create(configuration, {});
    RecordCueDialog::Run(owner, *manager,
                         {.identity = {},
                          .name = U"Console",
                          .options = {{U"Attributes", U"All\tActive\tSelected", U"What the cue contains."},
                                      {U"Name", U"", U"That of the cue."}}});
}

const AddPage addUniverses{MakeFormPage<&OpenAddUniverses>("add universes")};
const AddPage align{MakeFormPage<&OpenAlign>("align")};
const AddPage duplicate{MakeFormPage<&OpenDuplicate>("duplicate")};
const AddPage transform{MakeFormPage<&OpenTransform>("transform")};
const AddPage insertionPoint{MakeFormPage<&OpenInsertionPoint>("insertion point")};
const AddPage mappingRegions{MakeFormPage<&OpenMappingRegions>("mapping regions")};
const AddPage mirror{MakeFormPage<&OpenMirror>("mirror")};
const AddPage numberChannels{
    MakeFormPage<&OpenNumber<SequentialNumberDialog::Target::Channels>>("number channels")};
const AddPage numberUnits{MakeFormPage<&OpenNumber<SequentialNumberDialog::Target::Units>>("number units")};
const AddPage recordCue{MakeFormPage<&OpenRecordCue>("record cue")};
const AddPage spreadEven{MakeFormPage<&OpenSpreadEven>("spread even")};

} // namespace

} // namespace Gallery
