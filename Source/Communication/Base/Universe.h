#pragma once

#include "Communication/Base/UniverseHandler.h"
#include "Core/Comparer.h"
#include "Core/CriticalSection.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

#include <span>

namespace Communication::Base {

class CommunicationManager;
class Provider;

/// 512 channels that a live link delivers: their live levels, and the blind ones that a console only
/// previews.
///
/// Its provider makes it, registers it with the manager, sets its levels, and unregisters it before it lets
/// go. Whoever else holds a reference may still ask it for its names then.
class Universe : public Core::ReferenceCounted {
public:
    using String = Core::Types::String;

    struct Entry;
    class EntrySortKeyComparer;

    explicit Universe(Provider& provider) : provider_(provider) {}
    Universe(const Universe&) = delete;
    Universe& operator=(const Universe&) = delete;

    Provider& GetProvider() const { return provider_; }
    const Core::Types::Uuid& GetIdentity() const { return identity_; } ///< New each time that it appears.

    // The names never change, but for those that a console gives its universes.

    virtual String GetDisplayName() const = 0; ///< "sACN Universe 1"
    virtual String GetShortKey() const = 0;    ///< "sACN00001": sorts
    virtual String GetPathKey() const = 0;     ///< "BSRE131/1": by this, projects find it again
    virtual uint8_t GetNumber() const = 0;     ///< From 0. Projects connect universes of the same number.
    /// Beyond 8 bits, where the protocol has more universes.
    virtual uint32_t GetWholeNumber() const { return GetNumber(); }
    Entry CreateEntry() const;

    /// Where a link brings only what changes, this has it send everything again, if its source is on.
    virtual void RequestLevels() {}

    // For its provider, on the provider's thread.

    /// Levels have arrived for the channels from this one on, counted from 0. Tells the handlers, and then
    /// all providers. A range that passes the last channel is ignored.
    void SetChannels(uint32_t first, std::span<const uint8_t> levels, bool isBlind);
    /// Makes this universe a mirror of the other one, which has just received levels, as the flags say. What
    /// has changed is found out here. Of blind levels the latest count, for this universe may get its own.
    void CopyLevelsFrom(const Universe& other, uint8_t flags);

private:
    friend CommunicationManager;

    // These need the lock.

    void Tell(UniverseHandler& handler, uint8_t flags) {
        handler.OnLevels(*this, live_, blind_, blindTime_, flags);
    }
    void TellHandlers(uint8_t flags);

    Provider& provider_;
    const Core::Types::Uuid identity_ = Core::Types::Uuid::Create();
    mutable Core::CriticalSection lock_; ///< Guards what follows, and is held while handlers are called.
    Core::Types::Collections::PtrList<UniverseHandler> handlers_;
    Levels live_{};
    Levels blind_{};
    uint32_t blindTime_ = 0;
};

/// A row in a list of universes.
struct Universe::Entry {
    Core::Types::Uuid identity;
    String displayName;
    String shortKey;
    String pathKey;
};

class Universe::EntrySortKeyComparer : public Core::Comparer<Entry> {
public:
    int Compare(const Entry& a, const Entry& b) const override {
        return a.shortKey.CompareNatural(b.shortKey);
    }
};

} // namespace Communication::Base
