#include "Model/RealTime/MechanicalHandler.h"

#include "Core/Clock.h"
#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/RealTimeManager.h"

namespace Model::RealTime {

MechanicalHandler::MechanicalHandler(bool canRegister)
    : manager_(Base::GetServices().realTimeManager), canRegister_(canRegister) {}

MechanicalHandler::~MechanicalHandler() {
    UnregisterFromManager();
}

void MechanicalHandler::RegisterWithManager() {
    if (!manager_ || !canRegister_ || isRegistered_)
        return;
    isRegistered_ = true;
    manager_->AddMechanicalHandler(this);
}

void MechanicalHandler::UnregisterFromManager() {
    if (!isRegistered_)
        return;
    isRegistered_ = false;
    manager_->RemoveMechanicalHandler(this);
}

uint32_t MechanicalHandler::GetCurrentTime() const {
    return manager_ ? manager_->GetCurrentTime() : Core::GetMilliseconds();
}

} // namespace Model::RealTime
