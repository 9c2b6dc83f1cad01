#pragma once

#include "Model/Base/Document/DocumentNodePropertiesTrigger.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

/// A number of the document that a widget shows: it reads the number whenever it draws, and each change asks
/// for a new frame. The property outlives it.
class GxUiBoundNumber : private Model::Base::DocumentTriggerHandler {
public:
    using Property = Model::Base::DocumentProperty<float>;

    GxUiBoundNumber(const GxUiSpace& space, Property& property)
        : space_(space), property_(property), trigger_(new Trigger(this, std::span(&id_, 1))) {
        trigger_->Attach(property.GetOwner());
    }

    float Get() const { return property_.Get(); }
    void Set(float value, bool undo) { property_.Set(value, undo); }

private:
    using Trigger = Model::Base::DocumentNodePropertiesTrigger;

    void TriggerFired(Model::Base::DocumentTrigger&, uint8_t) override { space_.Invalidate(); }

    const GxUiSpace& space_;
    Property& property_;
    const uint32_t id_ = property_.GetId();
    const Ref<Trigger> trigger_;
};

} // namespace UI::Support
