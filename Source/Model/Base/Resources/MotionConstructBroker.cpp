#include "Model/Base/Resources/MotionConstructBroker.h"

#include "Communication/Base/CommunicationManager.h"
#include "Model/Base/Resources/Services.h"

namespace Model::Base {

using Core::Types::Uuid;

void MotionConstructBroker::SetBinding(const MotionConstructBinding& binding) {
    if (binding.pathKey == binding_.pathKey)
        return;
    Disconnect();
    binding_ = binding;
    Connect();
}

void MotionConstructBroker::Connect() {
    Communication::Base::CommunicationManager* const manager = GetServices().communicationManager;
    if (!manager || isBound_ || binding_.pathKey.IsNullOrEmpty())
        return;
    Detach(); // From a construct that is gone.
    // The new construct may go away as soon as it knows the broker, so this comes first.
    isBound_ = true;
    if (manager->AttachMotionConstructHandler(binding_, *this))
        construct_ = binding_.identity;
    else
        isBound_ = false;
}

void MotionConstructBroker::Disconnect() {
    HandleMotionConstructGone();
    Detach();
}

void MotionConstructBroker::Detach() {
    if (construct_.IsNil())
        return;
    if (Communication::Base::CommunicationManager* const manager = GetServices().communicationManager)
        manager->DetachMotionConstructHandler(construct_, *this);
    construct_ = Uuid();
    isBound_ = false;
}

void MotionConstructBroker::HandleMotionConstructGone() {
    if (isBound_.exchange(false))
        owner_.HandleMotionLost(*this);
}

void MotionConstructBroker::HandleTransformationChanged(
    const Core::Types::Composite::Matrix4f& transformation, bool absolute) {
    if (!isBound_)
        return;
    owner_.HandleMotion(*this, transformation, absolute);
    if (!isBound_) // The main thread has let go meanwhile: the loss has the last word.
        owner_.HandleMotionLost(*this);
}

} // namespace Model::Base
