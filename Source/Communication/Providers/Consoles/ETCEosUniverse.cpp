#include "Communication/Providers/Consoles/ETCEosUniverse.h"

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

} // namespace Communication::Providers
