/*
 * Names a console universe and picks the one source it follows at a time.
 */
#include "Communication/Providers/Consoles/ETCEosUniverse.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Core::Types::Format;
using Core::Types::String;

String ETCEosUniverse::GetDisplayName() const {
    return Format(U"ETC Eos, Universe {0} ({1} - {2})", index_ + 1, index_ * 512 + 1, (index_ + 1) * 512);
}

String ETCEosUniverse::GetShortKey() const {
    return Core::Types::StringFormatter(U"ETCEos{0}").AppendNumber(index_, 5).ToString();
}

String ETCEosUniverse::GetPathKey() const {
    return Format(U"ETCEos/{0}", index_);
}

bool ETCEosUniverse::Follows(const Universe& source, uint8_t rank) {
    if (source.GetIdentity() == source_)
        return true;
    const String key = source.GetPathKey();
    const bool isBest = bestSourceKey_.IsNull() || rank > bestRank_ || key == bestSourceKey_;
    if (!isBest && GetProvider().GetManager().FindUniverse(source_))
        return false;
    if (isBest) {
        bestSourceKey_ = key;
        bestRank_ = rank;
    }
    source_ = source.GetIdentity();
    return true;
}

} // namespace Communication::Providers
