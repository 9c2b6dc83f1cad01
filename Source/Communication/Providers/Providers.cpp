#include "Communication/Providers/Providers.h"

#include "Communication/Providers/ArtNet.h"
#include "Communication/Providers/BlackTrax.h"
#include "Communication/Providers/CompuliteVC.h"
#include "Communication/Providers/ETCEos.h"
#include "Communication/Providers/EntTecDMXUSBPro.h"
#include "Communication/Providers/Kinesys.h"
#include "Communication/Providers/LasergraphDSP.h"
#include "Communication/Providers/PangolinLD.h"
#include "Communication/Providers/PosiStageNet.h"
#include "Communication/Providers/SACN.h"

namespace Communication::Providers {

namespace {

template <typename T>
std::unique_ptr<Base::Provider> Create(Base::CommunicationManager& manager) {
    return std::make_unique<T>(manager);
}

constexpr Base::CommunicationManager::CreateProvider Providers[] = {
    Create<ETCEos>, // Before those that bring its levels.
    Create<EntTecDMXUSBPro>, Create<ArtNet>,  Create<BlackTrax>,    Create<SACN>,
    Create<CompuliteVC>,     Create<Kinesys>, Create<PosiStageNet>, Create<LasergraphDSP>,
    Create<PangolinLD>,
};

} // namespace

std::span<const Base::CommunicationManager::CreateProvider> GetProviders() {
    return Providers;
}

} // namespace Communication::Providers
