#pragma once

#include "UI/Dialogs/Form.h"

namespace Model::Operations {
class PatchOperation;
}

namespace UI::Dialogs {

/// Asks where to patch, how many share their channels, and how far apart they are. The operation has each
/// valid value at once, to tell how many channels it needs.
class PatchDialog : public Form {
public:
    explicit PatchDialog(Model::Operations::PatchOperation& operation) : operation_(operation) {}

private:
    void Build(FormGroup& column) override;
    bool AcceptValues() override;

    Model::Operations::PatchOperation& operation_;
    EditBox* startAddress_ = nullptr;
    EditBox* fixturesPerBlock_ = nullptr;
    EditBox* channelOffset_ = nullptr;
    Static* requiredChannels_ = nullptr;
};

} // namespace UI::Dialogs
