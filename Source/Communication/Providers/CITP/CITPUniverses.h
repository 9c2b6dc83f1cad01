#pragma once

#include "Communication/Base/UserSession.h"
#include "Communication/Providers/CITP/CITPDecryption.h"
#include "Communication/Providers/CITP/CITPMessageTable.h"
#include "Communication/Providers/CITP/CITPMessages.h"
#include "Communication/Providers/CITP/CITPSource.h"
#include "Communication/Providers/CITP/CITPUniverse.h"

#include <atomic>
#include <functional>

namespace Communication::Providers {

class CITPSession;

/// The universes of a console, by its own numbers. Their levels come in its messages, or from other links
/// whose universes it names. Each is there from its first live levels on: a name alone, or a source that is
/// silent, takes the project from nobody who drives it.
class CITPUniverses {
public:
    CITPUniverses(CITPSession& session, const Core::Types::String& consoleName);

    // From any thread

    Core::Types::String GetConsoleName() const;
    void SetConsoleName(const Core::Types::String& name);
    /// Levels of another link have arrived.
    void Follow(const Base::Universe& universe, CITPSource source, uint8_t flags);
    /// Nothing when the console doesn't have it.
    std::optional<uint8_t> FindIndex(const Core::Types::Uuid& universe) const;
    /// Nil when the console doesn't have it.
    Core::Types::Uuid FindIdentity(uint8_t index) const;
    /// Asks the console for these levels.
    void SendLevels(const Core::Types::Uuid& universe,
                    const std::vector<Base::UserSession::ChannelLevel>& levels);

    // On the console's thread

    void HandleMessage(const CITPRequest& request);
    /// When those that have arrived together are done.
    void HandleMessagesEnd();

    void Handle(const CITPProtocol::SDMX_Capabilities& message);
    void Handle(const CITPProtocol::SDMX_UniverseName& message);
    void Handle(const CITPProtocol::SDMX_EncryptionIdentifier& message);
    void Handle(CITPProtocol::SDMX_ChannelBlock& message);
    void Handle(const CITPProtocol::SDMX_SetExternalSource& message);
    void Handle(const CITPProtocol::SDMX_SetExternalUniverseSource& message);

    /// At the end, when nobody calls any of the others any more.
    void Unregister();

private:
    using Universe = Core::Types::Ref<CITPUniverse>;

    struct Slot {
        Universe universe;
        CITPSource source;
    };

    /// Who finds a new universe is to begin with these levels.
    void Fill(uint8_t index, const std::function<void(CITPUniverse&)>& setLevels);
    /// The universes that get their levels there.
    std::vector<uint8_t> GetFollowers(CITPSource source) const;

    CITPSession& session_;
    const Core::Types::Ref<CITPNames> names_; ///< Their lock also guards the slots and the source.
    std::array<Slot, 256> slots_;
    CITPSource source_;                    ///< of the first universe; the others follow one after another
    std::atomic<bool> hasSources_ = false; ///< Most consoles name none.
    std::atomic<bool> takesLists_ = false; ///< of single channels

    // For the console's thread

    std::optional<CITPDecryption> decryption_;
    bool areSourcesNew_ = false;
};

} // namespace Communication::Providers
