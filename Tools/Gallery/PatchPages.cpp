/*
 * Opens the patch prompts on a small project with two universes and a media player that is to go
 * to channel 100 of the first. Subjects is built anew for each opening, so no answer carries over.
 */
#include "Gallery/FormPage.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Universes/MediaPlayer.h"
#include "UI/PromptHandlers/PatchPromptHandler.h"

namespace Gallery {

using namespace Model::Base;
using Core::Windows::WindowHandle;

namespace {

struct Subjects {
    Subjects() {
        operation.universe = &stage;
        operation.channel = 100;
    }
    DmxUniverse& Add(const Core::Types::String& name) {
        DmxUniverse& universe = *project->universes.Append(std::make_unique<DmxUniverse>(project.get()));
        universe.name.Set(name, false);
        return universe;
    }

    // Members are made in the order of their declaration, and it matters: Add appends to the
    // project, and the operation needs both project and player. The constructor's body runs after
    // them all.
    const std::unique_ptr<Project> project = Project::Create();
    DmxUniverse& stage = Add(U"Stage");
    DmxUniverse& gallery = Add(U"Second gallery, left");
    MediaPlayer player{project.get()};
    Model::Operations::PatchOperation operation{*project, {&player}};
};

// Without a next universe the prompt gets null, as for the last one in a project.
template <bool HasNext>
void OpenOverflow(const WindowHandle& owner) {
    const Subjects subjects;
    UI::PromptHandlers::PatchPromptHandler(owner).AskOverflow(subjects.operation, subjects.stage,
                                                              HasNext ? &subjects.gallery : nullptr);
}

void OpenPatch(const WindowHandle& owner) {
    Subjects subjects;
    UI::PromptHandlers::PatchPromptHandler(owner).AskPatchParameters(subjects.operation);
}

const AddPage patch{MakeFormPage<&OpenPatch>("patch")};
const AddPage full{MakeFormPage<&OpenOverflow<true>>("full universe")};
const AddPage last{MakeFormPage<&OpenOverflow<false>>("last universe")};

} // namespace

} // namespace Gallery
