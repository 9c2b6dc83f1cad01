#include "Communication/Providers/Levels/CompuliteVCUniverse.h"

#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Core::Types::Format;
using Core::Types::String;

String CompuliteVCUniverse::GetDisplayName() const {
    return Format(U"Compulite VC {0}", index_ + 1);
}

String CompuliteVCUniverse::GetShortKey() const {
    return Core::Types::StringFormatter(U"CompuliteVC{0}").AppendNumber(index_, 2).ToString();
}

String CompuliteVCUniverse::GetPathKey() const {
    return Format(U"CompuliteVC/{0}", index_);
}

} // namespace Communication::Providers
