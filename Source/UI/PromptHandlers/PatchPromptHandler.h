/*
 * Connects a patch operation, which knows an abstract prompt interface, with the dialogs: the
 * operation calls these overrides while it runs and goes on with what they return.
 */
#pragma once

#include "Core/Windows/WindowHandle.h"
#include "Model/Operations/Fixtures/PatchOperation.h"

namespace UI::PromptHandlers {

/// Asks the user, in dialogs over a window.
///
///     PatchPromptHandler prompts(*this);
///     PatchOperation(project, patchables).Run(prompts, nullptr, 0);
class PatchPromptHandler : public Model::Operations::PatchOperation::PromptHandler {
public:
    using PatchOperation = Model::Operations::PatchOperation;
    using DmxUniverse = Model::Base::DmxUniverse;

    explicit PatchPromptHandler(const Core::Windows::WindowHandle& owner) : owner_(owner) {}

    bool AskPatchParameters(PatchOperation& operation) override;
    Answer AskOverflow(const PatchOperation& operation, const DmxUniverse& full,
                       const DmxUniverse* next) override;

private:
    // Held by value, so the handle object given to the constructor needn't outlive this one.
    const Core::Windows::WindowHandle owner_;
};

} // namespace UI::PromptHandlers
