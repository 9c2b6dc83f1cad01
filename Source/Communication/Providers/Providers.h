#pragma once

#include "Communication/Base/CommunicationManager.h"

namespace Communication::Providers {

/// All live links of the program. Where two deliver the same universe, the one that comes first counts.
std::span<const Base::CommunicationManager::CreateProvider> GetProviders();

} // namespace Communication::Providers
