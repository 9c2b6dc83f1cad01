#pragma once

#include "Model/Base/Document/DocumentPropertiesTrigger.h"
#include "Model/Base/Project/Project.h"

namespace Live {

/// Prints which fixtures are selected, each time that it changes: "selected 2 11", by their channels.
class SelectionPrinter final : private Model::Base::DocumentTriggerHandler {
public:
    explicit SelectionPrinter(Model::Base::Project& project);
    ~SelectionPrinter() { trigger_->Detach(project_); }

private:
    void TriggerFired(Model::Base::DocumentTrigger& trigger, uint8_t value) override;

    Model::Base::Project& project_;
    const Core::Types::Ref<Model::Base::DocumentTrigger> trigger_;
};

} // namespace Live
