/*
 * Keeps a fixed table of functions that create the live links, and hands out a view of it. No
 * provider exists until a caller runs an entry with its manager.
 */
#include "Communication/Providers/Providers.h"

#include "Communication/Providers/CITP/CITP.h"
#include "Communication/Providers/Consoles/ETCEos.h"
#include "Communication/Providers/Lasers/LasergraphDSP.h"
#include "Communication/Providers/Lasers/PangolinLD.h"
#include "Communication/Providers/Levels/ArtNet.h"
#include "Communication/Providers/Levels/CompuliteVC.h"
#include "Communication/Providers/Levels/EntTecDMXUSBPro.h"
#include "Communication/Providers/Levels/SACN.h"
#include "Communication/Providers/Motion/BlackTrax.h"
#include "Communication/Providers/Motion/Kinesys.h"
#include "Communication/Providers/Motion/PosiStageNet.h"

namespace Communication::Providers {

namespace {

// Gives each provider type a function of the same signature, so that all fit into one array. The
// caller owns the result.
template <typename T>
std::unique_ptr<Base::Provider> Create(Base::CommunicationManager& manager) {
    return std::make_unique<T>(manager);
}

// The order is a precedence: as ArtNet stands before SACN, it counts where both deliver a
// universe.
constexpr Base::CommunicationManager::CreateProvider Providers[] = {
    Create<CITP>, Create<ETCEos>, // Before those that bring their levels.
    Create<EntTecDMXUSBPro>, Create<ArtNet>,  Create<BlackTrax>,    Create<SACN>,
    Create<CompuliteVC>,     Create<Kinesys>, Create<PosiStageNet>, Create<LasergraphDSP>,
    Create<PangolinLD>,
};

} // namespace

std::span<const Base::CommunicationManager::CreateProvider> GetProviders() {
    // The array is static, so the view stays valid.
    return Providers;
}

} // namespace Communication::Providers
