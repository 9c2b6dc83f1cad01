#pragma once

#include "Core/Types/Ref.h"
#include "Model/Base/Document/DocumentTriggerHandler.h"
#include "UI/Support/Console/ConsoleFixtures.h"
#include "UI/Support/Console/FixtureChanges.h"
#include "UI/Support/Console/PendingFixtures.h"

namespace Model::Base {
class DocumentTrigger;
class Project;
} // namespace Model::Base

namespace UI::Support {

/// Keeps one patch for the project and the linked console: what is patched, named, moved or removed on one
/// side follows on the other. Most of what the console changes can't be undone.
class PatchSynchronization final : private Model::Base::DocumentTriggerHandler {
public:
    using FixtureData = Communication::Base::FixtureData;
    using Fixtures = std::vector<FixtureData>;

    /// The library may be null.
    PatchSynchronization(Model::Base::Project& project, const Library::Table* library);
    PatchSynchronization(const PatchSynchronization&) = delete;
    PatchSynchronization& operator=(const PatchSynchronization&) = delete;
    ~PatchSynchronization();

    // What the user does

    /// Fixtures have come or gone.
    bool HaveFixturesChanged() const;
    /// The same, or some are patched, named or placed in another way.
    bool HasPatchChanged() const { return hasPatchChanged_ || HaveFixturesChanged(); }
    /// Since the last call of this function or the next one.
    FixtureChanges TakeChanges(const ConsoleFixtures::Universes& universes);
    /// The console knows the project as it is now.
    void SetKnown();

    // What the console does. True: other fixtures are pending than before.

    /// Forgets the console's former show.
    bool Reset();
    /// Finds the project's fixtures that are others in the console's show. Its lists aren't for this project
    /// then.
    void CheckList(const Fixtures& completeList);
    bool HasMismatch() const { return !mismatchingFixtures_.empty(); }
    /// Those that stand in the project learn their identifiers.
    bool AddFixtures(const Fixtures& fixtures);
    /// Of those with these channels, the patch.
    bool PatchFixtures(const Fixtures& fixtures);
    /// They are of other types now.
    bool ExchangeFixtures(const Fixtures& fixtures);
    void IdentifyFixtures(std::span<const Communication::Base::FixtureIdentificationData> fixtures);
    bool ModifyFixtures(std::vector<Communication::Base::FixtureModificationData> changes);
    bool RemoveFixtures(std::span<const uint32_t> identifiers);

    const std::vector<Core::Types::Uuid>& GetMismatchingFixtures() const { return mismatchingFixtures_; }
    const PendingFixtures& GetPendingFixtures() const { return pending_; }

private:
    void TriggerFired(Model::Base::DocumentTrigger&, uint8_t) override { hasPatchChanged_ = true; }

    Model::Base::Project& project_;
    const Core::Types::Ref<Model::Base::DocumentTrigger> trigger_;

    Fixtures knownFixtures_; ///< The project's, as the console has last heard of them.
    uint32_t knownFixtureChanges_ = 0;
    bool hasPatchChanged_ = false;

    std::vector<Core::Types::Uuid> mismatchingFixtures_; ///< The user may delete them meanwhile.
    PendingFixtures pending_;
};

} // namespace UI::Support
