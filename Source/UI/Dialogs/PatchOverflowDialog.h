#pragma once

#include "Model/Operations/Fixtures/PatchOperation.h"
#include "UI/Dialogs/Form.h"

namespace UI::Dialogs {

/// Asks where to go on when a universe is full. Closed without a choice, it leaves the answer as it was.
class PatchOverflowDialog : public Form {
public:
    using Answer = Model::Operations::PatchOperation::PromptHandler::Answer;
    using DmxUniverse = Model::Base::DmxUniverse;

    /// Without a next universe the user can only stop.
    PatchOverflowDialog(const DmxUniverse& full, const DmxUniverse* next, Answer& answer)
        : full_(full), next_(next), answer_(answer) {}

private:
    void Build(FormGroup& column) override;
    bool AcceptValues() override { return next_; }
    void Confirm() override { answer_ = Answer::Continue; }
    void OnClicked(uint32_t id) override;

    const DmxUniverse& full_;
    const DmxUniverse* next_;
    Answer& answer_;
};

} // namespace UI::Dialogs
