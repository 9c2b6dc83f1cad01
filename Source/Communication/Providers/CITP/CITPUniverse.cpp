/*
 * Builds the texts by which a console's universe is shown and found. The names are shared with the
 * session and read under their mutex on each call, so a new console name changes the title and
 * both keys at once.
 */
#include "Communication/Providers/CITP/CITPUniverse.h"

#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Core::Types::Format;
using Core::Types::String;

/// "Desk, Universe 2 (513 - 1024)", or the console's own name for it in place of that.
String CITPUniverse::GetDisplayName() const {
    const std::lock_guard lock(names_->mutex);
    String name = names_->universes[index_];
    if (name.IsNullOrEmpty())
        name = Format(U"Universe {0} ({1} - {2})", index_ + 1, index_ * 512 + 1, (index_ + 1) * 512);
    return Format(U"{0}, {1}", names_->console, name);
}

String CITPUniverse::GetShortKey() const {
    return Core::Types::StringFormatter(U"{0}{1}")
        .AppendArgument(GetConsoleName())
        .AppendNumber(index_, 2)
        .ToString();
}

// The index counts from 0 here: the second universe of "Desk" is "CITP/Desk/1".
String CITPUniverse::GetPathKey() const {
    return Format(U"CITP/{0}/{1}", GetConsoleName(), index_);
}

String CITPUniverse::GetConsoleName() const {
    const std::lock_guard lock(names_->mutex);
    return names_->console;
}

} // namespace Communication::Providers
