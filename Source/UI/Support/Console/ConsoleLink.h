#pragma once

#include "Communication/Base/CommunicationManagerHandler.h"
#include "Communication/Base/UserSession.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Document/DocumentTriggerHandler.h"
#include "UI/Support/Console/ConsoleFeedback.h"
#include "UI/Support/Console/ConsoleFixtures.h"
#include "UI/Support/Console/ConsoleInbox.h"

#include <atomic>
#include <memory>
#include <mutex>

namespace Communication::Base {
class CommunicationManager;
}
namespace Library {
class Table;
}
namespace Model::Base {
class DocumentTrigger;
}

namespace UI::Support {

class PatchSynchronization;
struct ProjectCoordinator;

/// A console and the open project share one selection. The console may also read the patch, and mark
/// fixtures; it changes nothing else, unless the link is made to keep one patch for both.
///
/// All of this is for the main thread. Consoles only leave messages, and the link never keeps their sessions:
/// it finds them again by their identity, so each may go at any time.
class ConsoleLink final : public ConsoleFeedback,
                          private Communication::Base::CommunicationManagerHandler,
                          private Communication::Base::UserSessionHandler,
                          private Model::Base::DocumentTriggerHandler {
public:
    /// Of the consoles that are there, the first one is linked, and the next one after its end. One that
    /// drives nothing of the project makes way for one that does. Without `isAutomatic`, none is linked.
    ///
    /// Any host on the network can be the console. So nothing but the maker of the link may decide that it
    /// synchronizes the patch. The library, which may be null, says what the console's fixtures look like.
    ConsoleLink(Communication::Base::CommunicationManager& manager, Model::Base::Project& project,
                const ProjectCoordinator& coordinator, bool isAutomatic, bool synchronizesPatch,
                const Library::Table* library);
    ConsoleLink(const ConsoleLink&) = delete;
    ConsoleLink& operator=(const ConsoleLink&) = delete;
    ~ConsoleLink();

    /// In every frame, with no lock held. It takes a few milliseconds at the most: what is left waits.
    void HandleMessages();

    /// Null when the project keeps its own.
    const PatchSynchronization* GetPatchSynchronization() const { return patch_.get(); }

    State GetState() override { return state_; }
    void SendDmxFeedback(Model::Base::DmxUniverseFeedbackBuffer& buffer) override;
    void AddHandler(ConsoleLinkHandler& handler) override { handlers_.AddUnowned(&handler); }
    void RemoveHandler(ConsoleLinkHandler& handler) override { handlers_.Remove(&handler); }

private:
    using Session = Communication::Base::UserSession;
    using Uuid = Core::Types::Uuid;

    // On the threads of consoles

    void HandleUserSessionsChanged() override;
    void HandleSessionGone(Session&) override {}
    void HandleSessionUniversesChanged(Session&) override { haveUniversesChanged_ = true; }
    void HandleShowEntered(Session& session, const String& showName) override;
    void HandleShowLeft(Session& session) override;
    void HandleFixtureListRequest(Session& session, const Channels& channels, uint16_t request) override;
    void HandleFixtureList(Session& session, const std::vector<Communication::Base::FixtureData>& fixtures,
                           FixtureListKind kind) override;
    void HandleFixtureIdentify(
        Session& session,
        const std::vector<Communication::Base::FixtureIdentificationData>& fixtures) override;
    void
    HandleFixtureModify(Session& session,
                        const std::vector<Communication::Base::FixtureModificationData>& changes) override;
    void HandleFixtureRemove(Session& session, const Identifiers& identifiers) override;
    void HandleFixtureSelection(Session& session, const Channels& channels, bool isComplete) override;
    void HandleFixtureSelection(Session& session, const Identifiers& identifiers) override;
    void HandleFixtureDeselection(Session& session, const Channels& channels) override;
    void HandleFixtureStatus(Session& session,
                             const std::vector<Communication::Base::FixtureStatus>& fixtures) override;

    /// Has the first session speak to this link when the present one has gone. Consoles begin at once, so
    /// this doesn't wait for the main thread. Returns the session; nil when there is none.
    Uuid Attach();
    /// Needs the mutex. One that belongs to somebody else stays his.
    void AttachTo(const Uuid& session);

    // On the main thread

    void TriggerFired(Model::Base::DocumentTrigger& trigger, uint8_t value) override;

    /// Takes note of the session and of its universes, where they have changed.
    void UpdateLink();
    void UpdateSession();
    /// Where the project follows other universes than before, another console may drive it.
    void FollowDriver();
    void ChangeSession(const Uuid& session);
    /// False: the session has just gone, and nothing happens.
    bool UseSession(const std::function<void(Session&)>& use);
    /// Those of the project that the console drives.
    ConsoleFixtures::Universes FindUniverses() { return FindUniverses(session_); }
    ConsoleFixtures::Universes FindUniverses(const Uuid& session);
    bool DrivesAllFixtures();
    /// The console knows the project as it is now.
    void RefreshKnown();
    void Notify(void (ConsoleLinkHandler::*event)(ConsoleLink&));

    void Handle(const ConsoleMessage& message);
    void AnswerListRequest(const ConsoleMessage& message);
    void ApplySelection(const ConsoleMessage& message);
    void ReportSelection();

    // Only where the patch is synchronized

    void ReportPatch();
    void ApplyPatch(const ConsoleMessage& message);
    /// These say whether other fixtures are pending than before.
    bool ChangePatch(const ConsoleMessage& message);
    bool ApplyFixtureList(const ConsoleMessage& message);
    void ForgetShow();

    Communication::Base::CommunicationManager& manager_;
    Model::Base::Project& project_;
    const ProjectCoordinator& coordinator_;
    const bool isAutomatic_;
    const String showName_; ///< as consoles hear it
    const std::unique_ptr<PatchSynchronization> patch_;
    const Core::Types::Ref<Model::Base::DocumentTrigger> selectionTrigger_;
    Core::Types::Collections::PtrList<ConsoleLinkHandler> handlers_;

    Uuid session_;       ///< whose messages count; nil when there is none
    String sessionName_; ///< when it was linked
    State state_ = State::NoConsole;
    std::vector<Uuid> followed_; ///< universes of the live links that the project follows
    std::vector<ConsoleFixtures::Selected> knownSelection_; ///< what both sides know
    /// The console's, until something else is selected. Some of its universes may be yet to come.
    std::optional<ConsoleMessage> completeSelection_;
    bool isApplyingSelection_ = false; ///< It comes from the console.
    bool hasConsolePatched_ = false;   ///< In this frame, like the next one.
    bool havePendingChanged_ = false;

    // For all threads

    ConsoleInbox inbox_;
    std::atomic<bool> haveSessionsChanged_ = true;
    std::atomic<bool> haveUniversesChanged_ = false;
    std::mutex attachedMutex_;
    Uuid attached_; ///< the session that speaks to this link; soon the main thread's, too
};

} // namespace UI::Support
