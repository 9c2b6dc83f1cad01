/*
 * Keeps a project and one console session in step, in both directions. The session's calls only
 * put messages into the inbox; HandleMessages then takes them out, once the project can be
 * written, and applies them to selection, status and patch. The other way, changes of the project
 * are compared with what the console is known to have, and only differences are sent. After each
 * change made for the console, that known state is taken anew, or the console would get its own
 * work back. The link itself moves in two steps: attached_ changes under its mutex, and session_
 * follows in UpdateLink.
 */
#include "UI/Support/Console/ConsoleLink.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Clock.h"
#include "Core/IO/File.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Document/DocumentPropertiesTrigger.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"
#include "UI/Support/Console/PatchSynchronization.h"
#include "UI/Support/Console/ProjectCoordinator.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <utility>

namespace UI::Support {

using Communication::Base::FixtureData;
using Communication::Base::FixtureIdentificationData;
using Communication::Base::FixtureModificationData;
using Communication::Base::FixtureStatus;
using Communication::Base::UserSession;
using ConsoleFixtures::Selected;
using Core::Types::Format;
using Core::Types::String;
using Model::Base::DmxUniverse;
using Kind = ConsoleMessage::Kind;

namespace {

constexpr uint32_t TimeForMessages = 4; ///< in milliseconds, of each frame

constexpr Model::Base::DocumentPropertiesTrigger::Property SelectionProperties[] = {
    {0, Model::Base::Selectable::SelectedId}};

void Log(const String& operation, const String& text) {
    Core::Log(Core::LogLevel::Information, Format(U"UI::Support::ConsoleLink::{0}", operation), text);
}

String FormatNumber(uint16_t channel) {
    return Format(U"{0}", channel);
}
String FormatNumber(uint32_t identifier) {
    return ConsoleFixtures::FormatIdentifier(identifier);
}

/// "1,2,3", or the first ten and ",.."
template <typename Number>
String FormatList(const std::vector<Number>& numbers) {
    // Keeps log lines short: twelve channels from 1 on give "1,2,3,4,5,6,7,8,9,10,..", while
    // exactly ten are written in full.
    constexpr size_t MostNumbers = 10;
    String text = U"";
    for (size_t i = 0; i < std::min(numbers.size(), MostNumbers); ++i)
        text.Append(Format(i == 0 ? String(U"{0}") : U",{0}", FormatNumber(numbers[i])));
    if (numbers.size() > MostNumbers)
        text.Append(U",..");
    return text;
}

/// The file's name without ".tvp" or ".bin". Null without a file.
String GetShowName(const Model::Base::Project& project) {
    // Both extensions have four characters with their dot. The last four are cut without a look at
    // them, and a shorter name gives a null string.
    constexpr uint32_t ExtensionLength = 4;
    const String name = project.file ? Core::IO::File::GetNamePart(project.file->GetPath()) : String();
    return name.GetLength() < ExtensionLength ? String()
                                              : name.Substring(0, name.GetLength() - ExtensionLength);
}

/// The channels that the other list doesn't have.
std::vector<uint16_t> GetMissing(const std::vector<Selected>& selection, const std::vector<Selected>& other) {
    ConsoleFixtures::Channels known;
    // Channel 0 stands for fixtures that the console doesn't drive. Counted as known from the
    // start, it never gets into the result: a selection of 0, 5, 7 against 5 gives only 7.
    known.set(0);
    for (const Selected& fixture : other)
        known.set(fixture.channel);
    std::vector<uint16_t> channels;
    for (const Selected& fixture : selection) {
        if (!known.test(fixture.channel))
            channels.push_back(fixture.channel);
    }
    return channels;
}

/// Nothing that isn't a number may get into the project.
bool IsSound(const FixtureData& fixture) {
    // A vector that the console hasn't sent passes; one with a NaN or an infinity in any component
    // fails the whole fixture.
    const auto isFinite = [](const std::optional<Core::Types::Composite::Vector3f>& vector) {
        return !vector || (std::isfinite(vector->x) && std::isfinite(vector->y) && std::isfinite(vector->z));
    };
    return isFinite(fixture.position) && isFinite(fixture.rotation) && isFinite(fixture.beamAxisRotation);
}

} // namespace

// Without patch synchronization patch_ stays null for good, which the other methods take as the
// sign to leave the patch alone. The manager gets its handler last, because calls may come from
// then on.
ConsoleLink::ConsoleLink(Communication::Base::CommunicationManager& manager, Model::Base::Project& project,
                         const ProjectCoordinator& coordinator, bool isAutomatic, bool synchronizesPatch,
                         const Library::Table* library)
    : manager_(manager), project_(project), coordinator_(coordinator), isAutomatic_(isAutomatic),
      showName_(GetShowName(project)),
      patch_(synchronizesPatch ? std::make_unique<PatchSynchronization>(project, library) : nullptr),
      selectionTrigger_(new Model::Base::DocumentPropertiesTrigger(this, SelectionProperties)) {
    selectionTrigger_->Attach(project_);
    manager_.AddHandler(*this);
}

/// Afterwards no console calls any more: one that is gone has taken its leave.
ConsoleLink::~ConsoleLink() {
    // The manager lets go first. Otherwise a change of sessions could still attach this object to
    // another session after the release below.
    manager_.RemoveHandler(*this);
    manager_.UseUserSession(attached_,
                            [](UserSession& session) { static_cast<void>(session.SetHandler(nullptr, {})); });
    selectionTrigger_->Detach(project_);
}

// Messages

void ConsoleLink::HandleUserSessionsChanged() {
    haveSessionsChanged_ = true; // First: the main thread has to know a session before its messages.
    // Attaches at once instead of in the next frame, so that what the session says in the meantime
    // already reaches the inbox.
    if (isAutomatic_)
        Attach();
}

void ConsoleLink::HandleShowEntered(UserSession& session, const String& showName) {
    inbox_.Add({.session = session.GetIdentity(), .kind = Kind::ShowEntered, .showName = showName});
}

void ConsoleLink::HandleShowLeft(UserSession& session) {
    inbox_.Add({.session = session.GetIdentity(), .kind = Kind::ShowLeft});
}

void ConsoleLink::HandleFixtureListRequest(UserSession& session, const Channels& channels, uint16_t request) {
    inbox_.Add({.session = session.GetIdentity(),
                .kind = Kind::FixtureListRequest,
                .request = request,
                .channels = channels});
}

void ConsoleLink::HandleFixtureList(UserSession& session, const std::vector<FixtureData>& fixtures,
                                    FixtureListKind kind) {
    // Nothing about the patch is queued without patch_, so ApplyPatch and ChangePatch can use it
    // without a check. The other patch handlers keep to the same rule.
    if (!patch_)
        return;
    ConsoleMessage message{.session = session.GetIdentity(), .kind = Kind::FixtureList, .listKind = kind};
    // Only the unsound fixtures are left out; the rest of the list still counts.
    std::ranges::copy_if(fixtures, std::back_inserter(message.fixtures), IsSound);
    inbox_.Add(std::move(message));
}

void ConsoleLink::HandleFixtureIdentify(UserSession& session,
                                        const std::vector<FixtureIdentificationData>& fixtures) {
    if (patch_)
        inbox_.Add({.session = session.GetIdentity(), .kind = Kind::Identify, .identifications = fixtures});
}

void ConsoleLink::HandleFixtureModify(UserSession& session,
                                      const std::vector<FixtureModificationData>& changes) {
    if (!patch_)
        return;
    ConsoleMessage message{.session = session.GetIdentity(), .kind = Kind::Modify};
    // The test looks at the fixture inside each modification, and one that fails takes only its
    // own modification with it.
    std::ranges::copy_if(changes, std::back_inserter(message.modifications), IsSound,
                         &FixtureModificationData::fixture);
    inbox_.Add(std::move(message));
}

void ConsoleLink::HandleFixtureRemove(UserSession& session, const Identifiers& identifiers) {
    if (patch_)
        inbox_.Add({.session = session.GetIdentity(), .kind = Kind::Remove, .identifiers = identifiers});
}

void ConsoleLink::HandleFixtureSelection(UserSession& session, const Channels& channels, bool isComplete) {
    // A complete selection replaces what is selected among the console's fixtures, any other one
    // adds to it.
    inbox_.Add({.session = session.GetIdentity(),
                .kind = isComplete ? Kind::SelectOnly : Kind::Select,
                .channels = channels});
}

void ConsoleLink::HandleFixtureSelection(UserSession& session, const Identifiers& identifiers) {
    inbox_.Add(
        {.session = session.GetIdentity(), .kind = Kind::SelectIdentifiers, .identifiers = identifiers});
}

void ConsoleLink::HandleFixtureDeselection(UserSession& session, const Channels& channels) {
    inbox_.Add({.session = session.GetIdentity(), .kind = Kind::Deselect, .channels = channels});
}

void ConsoleLink::HandleFixtureStatus(UserSession& session, const std::vector<FixtureStatus>& fixtures) {
    inbox_.Add({.session = session.GetIdentity(), .kind = Kind::Status, .statuses = fixtures});
}

/// A dialog may have been opened while somebody was reading the project. Then nothing can be written, and it
/// all waits for its end.
void ConsoleLink::HandleMessages() {
    // Messages stay in the inbox meanwhile, and changes of the session or the patch are noticed in
    // a later frame.
    if (project_.HasReadLock())
        return;
    // The link is settled before anything is reported: first the session, then whether another one
    // drives the project's universes. The patch report below thus goes to the right console.
    UpdateLink();
    FollowDriver();
    // During a manipulation, such changes as don't concern which fixtures there are wait here for
    // its end, which saves the console a message for each step in between.
    if (patch_ && (patch_->HaveFixturesChanged() || !coordinator_.isManipulating))
        ReportPatch();
    // The time is checked after each message, so at least one gets handled in every frame, and a
    // slow one may exceed the limit.
    const uint32_t start = Core::GetMilliseconds();
    do {
        const std::optional<ConsoleMessage> message = inbox_.Take();
        if (!message)
            break;
        UpdateLink(); // It may have come just before the message.
        // Messages of a session that isn't the linked one are taken out all the same and dropped.
        if (message->session == session_)
            Handle(*message);
    } while (Core::GetMilliseconds() - start < TimeForMessages);
    // Once for all patch messages of this frame. What the console has changed counts as known from
    // here on, so that ReportPatch doesn't send it back. The flag is set only in ApplyPatch, hence
    // patch_ exists.
    if (std::exchange(hasConsolePatched_, false))
        patch_->SetKnown();
    // Several messages, or a show that was left, lead to a single notification per frame.
    if (std::exchange(havePendingChanged_, false))
        Notify(&ConsoleLinkHandler::HandlePendingFixturesChanged);
}

void ConsoleLink::Handle(const ConsoleMessage& message) {
    switch (message.kind) {
    case Kind::ShowEntered:
        Log(U"HandleShowEntered", Format(U"Handling console entering show '{0}'", message.showName));
        // What was found out about the fixtures of the former show must be gone before the list of
        // the new one arrives as an answer to this request.
        ForgetShow();
        UseSession([](UserSession& session) { session.RequestFixtureList(); });
        break;
    case Kind::ShowLeft:
        Log(U"HandleShowLeft", U"Handling console leaving show");
        ForgetShow();
        break;
    case Kind::FixtureListRequest:
        AnswerListRequest(message);
        break;
    case Kind::Status:
        Log(U"HandleFixtureStatus",
            Format(U"Handling fixture status for {0} fixtures", message.statuses.size()));
        ConsoleFixtures::SetStatus(project_, message.statuses);
        break;
    case Kind::FixtureList:
    case Kind::Identify:
    case Kind::Modify:
    case Kind::Remove:
        ApplyPatch(message);
        break;
    case Kind::Select:
    case Kind::SelectOnly:
    case Kind::Deselect:
    case Kind::SelectIdentifiers:
        // Only the latest complete selection is kept, for RefreshKnown to apply again. Any other
        // selection after it makes it outdated: repeating SelectOnly 1, 2 after Select 3 would
        // lose 3.
        completeSelection_.reset();
        if (message.kind == Kind::SelectOnly)
            completeSelection_ = message;
        ApplySelection(message);
        break;
    }
}

void ConsoleLink::AnswerListRequest(const ConsoleMessage& message) {
    Log(U"HandleFixtureListRequest",
        Format(U"Handling patch request for channels [{0}]", FormatList(message.channels)));
    // A request without channels gives an empty set, for which Describe returns all fixtures in
    // the universes that the console drives.
    const std::vector<FixtureData> fixtures =
        ConsoleFixtures::Describe(project_, FindUniverses(), ConsoleFixtures::MakeChannels(message.channels));
    Log(U"HandleFixtureListRequest", Format(U"Responding with {0} entries", fixtures.size()));
    UseSession([&](UserSession& session) {
        // The number of the request goes back with the answer; lists that are sent unasked carry
        // 0.
        session.SendFixtureList(fixtures, FixtureListKind::Answer, message.request);
    });
}

// Selection

void ConsoleLink::ApplySelection(const ConsoleMessage& message) {
    const ConsoleFixtures::Universes universes = FindUniverses();
    // While this is set, TriggerFired returns at once. Otherwise the console's own selection would
    // be reported back to it, and completeSelection_ would be reset while it may be the very
    // message applied here.
    isApplyingSelection_ = true;
    if (message.kind == Kind::SelectIdentifiers) {
        Log(U"HandleFixtureSelection",
            Format(U"Handling fixture console identifier selection [{0}]", FormatList(message.identifiers)));
        // Identifiers reach all fixtures of the project, so the universes aren't needed here, only
        // for the known selection below.
        ConsoleFixtures::SelectIdentifiers(project_, message.identifiers);
    } else {
        using Change = ConsoleFixtures::Change;
        const bool isDeselection = message.kind == Kind::Deselect;
        const bool isComplete = message.kind == Kind::SelectOnly;
        Log(isDeselection ? String(U"HandleFixtureDeselection") : U"HandleFixtureSelection",
            Format(isDeselection ? String(U"Handling fixture channel deselection [{0}]")
                                 : U"Handling fixture channel selection [{0}]{1}",
                   FormatList(message.channels), isComplete ? String(U" (complete)") : U""));
        ConsoleFixtures::ChangeSelection(project_, universes,
                                         isDeselection ? Change::Deselect
                                         : isComplete  ? Change::SelectOnly
                                                       : Change::Select,
                                         ConsoleFixtures::MakeChannels(message.channels));
    }
    isApplyingSelection_ = false;
    // Read back from the project rather than taken from the message, since channels without a
    // fixture change nothing. The next report is compared with this.
    knownSelection_ = ConsoleFixtures::GetSelection(project_, universes);
}

void ConsoleLink::TriggerFired(Model::Base::DocumentTrigger&, uint8_t) {
    // Without a session there is nobody to tell; UpdateSession takes the selection anew once there
    // is one.
    if (session_.IsNil() || isApplyingSelection_)
        return;
    // The selection was changed here, not by the console, so RefreshKnown must not put the
    // console's last one back over it.
    completeSelection_.reset();
    ReportSelection();
}

void ConsoleLink::ReportSelection() {
    std::vector<Selected> selection = ConsoleFixtures::GetSelection(project_, FindUniverses());
    // Compares channels and identifiers in the order of selection, so the same fixtures selected
    // in another order count as a change. The stamps don't matter: selecting a fixture anew at the
    // same place sends nothing.
    const bool isSame = std::ranges::equal(selection, knownSelection_, &Selected::IsSame);
    // From here on knownSelection_ is the new selection and the local one is the former, which the
    // two differences below depend on.
    std::swap(knownSelection_, selection);
    if (isSame)
        return;
    Channels channels;
    Identifiers identifiers;
    // With the placeholder already in the set, fixtures without an identifier are skipped by the
    // same test that drops duplicates: 7, none, 7, 9 becomes 7, 9.
    std::set<uint32_t> knownIdentifiers{FixtureData::NoConsoleIdentifier};
    for (const Selected& fixture : knownSelection_) {
        if (fixture.channel != 0)
            channels.push_back(fixture.channel);
        if (knownIdentifiers.insert(fixture.consoleIdentifier).second)
            identifiers.push_back(fixture.consoleIdentifier);
    }
    // When channels 1, 2 were selected and now 2, 3 are, selected is 3, deselected is 1, and
    // channels holds the whole of 2, 3.
    const Channels selected = GetMissing(knownSelection_, selection);
    const Channels deselected = GetMissing(selection, knownSelection_);
    constexpr char32_t Operation[] = U"ProcessProjectSelectionChanges";
    if (!selected.empty())
        Log(Operation, Format(U"Sending selection of [{0}]", FormatList(selected)));
    if (!deselected.empty())
        Log(Operation, Format(U"Sending deselection of [{0}]", FormatList(deselected)));
    Log(Operation, Format(U"Sending complete selection of [{0}]", FormatList(identifiers)));
    UseSession([&](UserSession& session) {
        session.SendFixtureSelection(channels, selected, deselected, identifiers);
    });
}

// Patch

void ConsoleLink::ReportPatch() {
    // Callers have to make sure that patch_ exists. While no session is linked, the changes aren't
    // taken.
    if (session_.IsNil() || !patch_->HasPatchChanged())
        return;
    const FixtureChanges changes = patch_->TakeChanges(FindUniverses());
    // Channels and identifiers go out in one call, so one filled list is enough to send it.
    const bool isAnyRemoved = !changes.removedChannels.empty() || !changes.removedIdentifiers.empty();
    UseSession([&](UserSession& session) {
        if (!changes.added.empty())
            session.SendFixtureList(changes.added, FixtureListKind::NewFixtures, 0);
        if (!changes.exchanged.empty())
            session.SendFixtureList(changes.exchanged, FixtureListKind::ExchangedFixtures, 0);
        if (!changes.modified.empty())
            session.SendFixtureModify(changes.modified);
        if (isAnyRemoved)
            session.SendFixtureRemove(changes.removedChannels, changes.removedIdentifiers);
    });
    const auto log = [](const String& text, const auto& list) {
        if (!list.empty())
            Log(U"ProcessProjectPatchChanges", Format(text, list.size()));
    };
    log(U"Sending {0} new fixture datas", changes.added);
    log(U"Sending {0} exchanged fixture datas", changes.exchanged);
    log(U"Sending {0} modified fixture datas", changes.modified);
    if (isAnyRemoved)
        Log(U"ProcessProjectPatchChanges",
            Format(U"Sending removal of fixtures, console identifiers [{0}], channels [{1}]",
                   FormatList(changes.removedIdentifiers), FormatList(changes.removedChannels)));
}

/// The console hears first of what the user has done, which would else be taken for its own work.
void ConsoleLink::ApplyPatch(const ConsoleMessage& message) {
    // Only the first patch message of a frame gets here. Before a second one, the project already
    // holds changes of the console, which a report would send back as if they were the user's.
    if (!std::exchange(hasConsolePatched_, true))
        ReportPatch();
    // Collects over all messages, so that a later one without effect on the pending fixtures
    // doesn't undo the true of an earlier one.
    havePendingChanged_ |= ChangePatch(message);
}

// Returns whether the handlers have to hear of changed pending fixtures at the end of the frame.
bool ConsoleLink::ChangePatch(const ConsoleMessage& message) {
    const auto log = [](const String& operation, size_t count) {
        Log(operation, Format(U"Handling {0} entries", count));
    };
    switch (message.kind) {
    case Kind::FixtureList:
        // As long as there is a mismatch, lists are ignored whole, whatever their kind.
        // Identifications, modifications and removals still go through.
        if (patch_->HasMismatch())
            return false;
        log(U"HandleFixtureList", message.fixtures.size());
        return ApplyFixtureList(message);
    case Kind::Identify:
        log(U"HandleFixtureIdentify", message.identifications.size());
        patch_->IdentifyFixtures(message.identifications);
        return false;
    case Kind::Modify:
        log(U"HandleFixtureModify", message.modifications.size());
        return patch_->ModifyFixtures(message.modifications);
    // Handle passes on just four kinds, so what is left here is Remove.
    default:
        Log(U"HandleFixtureRemove",
            Format(U"Handling fixture removal [{0}]", FormatList(message.identifiers)));
        return patch_->RemoveFixtures(message.identifiers);
    }
}

bool ConsoleLink::ApplyFixtureList(const ConsoleMessage& message) {
    switch (message.listKind) {
    case FixtureListKind::Answer:
        // An answer is held against the project before anything is added. If it doesn't match, the
        // handlers are told and none of its fixtures are taken over; else it goes the way of new
        // fixtures.
        patch_->CheckList(message.fixtures);
        if (patch_->HasMismatch()) {
            Notify(&ConsoleLinkHandler::HandleMismatchingFixtures);
            return false;
        }
        break;
    case FixtureListKind::NewFixtures:
        break;
    case FixtureListKind::ConsolePatch:
        return patch_->PatchFixtures(message.fixtures);
    case FixtureListKind::ExchangedFixtures:
        return patch_->ExchangeFixtures(message.fixtures);
    }
    return patch_->AddFixtures(message.fixtures);
}

void ConsoleLink::ForgetShow() {
    // The result is only noted; HandleMessages notifies at the end of the same frame.
    if (patch_)
        havePendingChanged_ |= patch_->Reset();
}

// Session

void ConsoleLink::UpdateLink() {
    // The flag is cleared before the work. A change that another thread announces during
    // UpdateSession sets it again and isn't lost.
    if (haveSessionsChanged_.exchange(false)) {
        UpdateSession();
        followed_.clear(); // Somebody else may drive them.
    }
    // Set by FollowDriver when the project's universes point elsewhere or have to be looked at
    // again.
    if (!haveUniversesChanged_.exchange(false))
        return;
    // The user's changes go out first, because RefreshKnown declares the present state known and
    // they would never be sent after it.
    if (patch_)
        ReportPatch();
    RefreshKnown();
}

ConsoleLink::Uuid ConsoleLink::Attach() {
    // Both the thread that announces sessions and the one that handles messages come here, and
    // attached_ may change only for one at a time.
    const std::lock_guard lock(attachedMutex_);
    // The empty function merely asks whether the session still exists. If so, it is kept, even
    // when others have come.
    if (manager_.UseUserSession(attached_, [](UserSession&) {}))
        return attached_;
    attached_ = {};
    const std::vector<UserSession::Entry> sessions = manager_.GetUserSessions();
    // Only the first session is tried. When it refuses the handler, attached_ stays nil until the
    // next attempt.
    if (!sessions.empty())
        AttachTo(sessions.front().identity);
    return attached_;
}

// Callers hold attachedMutex_ and have cleared attached_, so a refusal or a session that has gone
// leaves it nil.
void ConsoleLink::AttachTo(const Uuid& session) {
    manager_.UseUserSession(session, [this](UserSession& found) {
        if (!found.SetHandler(this, showName_))
            return;
        attached_ = found.GetIdentity();
        // A console that is already in its show is asked for its fixtures right here. One that
        // enters later is asked when ShowEntered is handled.
        if (found.GetType() == UserSession::Type::InShow)
            found.RequestFixtureList();
    });
}

void ConsoleLink::FollowDriver() {
    std::vector<Uuid> followed;
    for (const DmxUniverse* const universe : project_.universes)
        followed.push_back(universe->GetExternalUniverse());
    // Usually ends here: the sessions are searched only when a universe follows another external
    // one, or when UpdateLink has cleared the list.
    if (session_.IsNil() || followed == followed_)
        return;
    followed_ = std::move(followed);
    haveUniversesChanged_ = true;
    const auto drives = [this](const Uuid& session) { return !FindUniverses(session).empty(); };
    // The present session stays as long as it drives at least one universe of the project.
    // Otherwise the first one that does takes over, and when there is none, nothing changes.
    if (!drives(session_)) {
        const std::vector<UserSession::Entry> sessions = manager_.GetUserSessions();
        const auto driver = std::ranges::find_if(sessions, drives, &UserSession::Entry::identity);
        if (driver != sessions.end())
            ChangeSession(driver->identity);
    }
    // Takes over the new session and universes within this frame, so that the report that follows
    // in HandleMessages uses them.
    UpdateLink();
}

void ConsoleLink::ChangeSession(const Uuid& session) {
    // Held from the release to the new attachment, so that Attach on another thread can't choose a
    // different session in between.
    const std::lock_guard lock(attachedMutex_);
    manager_.UseUserSession(attached_,
                            [](UserSession& old) { static_cast<void>(old.SetHandler(nullptr, {})); });
    attached_ = {};
    AttachTo(session);
    // UpdateSession then finds attached_ different from session_ and renews the link.
    haveSessionsChanged_ = true;
}

void ConsoleLink::UpdateSession() {
    const Uuid attached = isAutomatic_ ? Attach() : Uuid();
    if (attached == session_)
        return;
    const bool wasLinked = !session_.IsNil();
    if (wasLinked)
        Log(U"SetUserSessionCore", Format(U"Breaking link with user session '{0}'", sessionName_));
    session_ = attached;
    // Everything that belongs to the former session is reset before the new one is asked, so
    // nothing of it remains if the new one has already gone.
    state_ = State::NoConsole;
    completeSelection_.reset();
    ForgetShow();
    const bool isLinked = UseSession([this](UserSession& session) {
        state_ = session.SupportsPatching() ? State::TakesLevels : State::DrivesItself;
        sessionName_ = session.GetName();
    });
    if (isLinked) {
        Log(U"SetUserSessionCore", Format(U"Established link with user session '{0}'", sessionName_));
        RefreshKnown();
    } else {
        // The session ended between Attach and here. A nil session_ keeps the reports from being
        // prepared for nobody.
        session_ = {};
    }
    // From no link to no link is no change for the handlers.
    if (!wasLinked && !isLinked)
        return;
    for (ConsoleLinkHandler* const handler : handlers_)
        handler->HandleConsoleLinkChanged();
    if (isLinked && !DrivesAllFixtures())
        Notify(&ConsoleLinkHandler::HandleUnavailableUniverses);
}

/// The console's universes may have come since the frame began.
void ConsoleLink::RefreshKnown() {
    // Comes first, since the selections and the patch below depend on which universes are found.
    project_.ReconnectUniverses();
    // A complete selection may have come before the universes it was meant for, and fixtures that
    // weren't driven then were left as they were. Applied again, it reaches them.
    if (completeSelection_)
        ApplySelection(*completeSelection_);
    knownSelection_ = ConsoleFixtures::GetSelection(project_, FindUniverses());
    if (patch_)
        patch_->SetKnown();
}

void ConsoleLink::Notify(void (ConsoleLinkHandler::*event)(ConsoleLink&)) {
    for (ConsoleLinkHandler* const handler : handlers_)
        (handler->*event)(*this);
}

// False when the session no longer exists; the function isn't called then.
bool ConsoleLink::UseSession(const std::function<void(UserSession&)>& use) {
    return manager_.UseUserSession(session_, use);
}

ConsoleFixtures::Universes ConsoleLink::FindUniverses(const Uuid& identity) {
    // The external universes are read from the project beforehand, so that the call into the
    // session only has to look them up.
    std::vector<std::pair<const DmxUniverse*, Uuid>> followed;
    for (const DmxUniverse* const universe : project_.universes)
        followed.emplace_back(universe, universe->GetExternalUniverse());
    ConsoleFixtures::Universes universes;
    manager_.UseUserSession(identity, [&](UserSession& session) {
        for (const auto& [universe, external] : followed) {
            // Tests whether there is an index, not its value, so a universe with index 0 counts.
            // Universes unknown to the session are left out, and without a session the map is
            // empty.
            if (const std::optional<uint8_t> index = session.FindUniverseIndex(external))
                universes.emplace(universe, *index);
        }
    });
    return universes;
}

bool ConsoleLink::DrivesAllFixtures() {
    const ConsoleFixtures::Universes universes = FindUniverses();
    bool drivesAll = true;
    const Model::Base::DocumentReadLock lock(&project_);
    ConsoleFixtures::ForEachController(project_, [&](const auto&, const auto& controller) {
        // A controller without a live link to a universe needs no console and doesn't count
        // against it. A project without controllers gives true.
        drivesAll &= universes.contains(controller.patch.universe.Get()) ||
                     ConsoleFixtures::GetUniverse(controller).IsNil();
    });
    return drivesAll;
}

// Hand settings

/// Everything is left in the buffer when the session has just gone.
void ConsoleLink::SendDmxFeedback(Model::Base::DmxUniverseFeedbackBuffer& buffer) {
    const ConsoleFixtures::Universes universes = FindUniverses();
    std::vector<UserSession::ChannelParameters> parameters;
    for (const auto& position : buffer.GetPositions())
        parameters.push_back(
            {static_cast<uint16_t>(position.channel), position.pan, position.tilt, position.isFine});
    std::vector<std::pair<Uuid, std::vector<UserSession::ChannelLevel>>> levels;
    for (const auto& entry : buffer.GetUniverses()) {
        // What this console doesn't drive isn't sent, and it stays in the buffer, as the same map
        // decides below what is taken out.
        if (!universes.contains(entry->universe))
            continue;
        auto& [universe, channels] = levels.emplace_back(entry->universe->GetExternalUniverse(),
                                                         std::vector<UserSession::ChannelLevel>());
        for (size_t i = 0; i < entry->levels.size(); ++i) {
            // The index in the buffer is the channel, counted from 0. Unchanged levels are
            // skipped: if only 0 and 4 have changed, two entries are sent.
            if (entry->changed[i])
                channels.push_back({static_cast<uint16_t>(i), entry->levels[i]});
        }
    }
    const bool isSent = UseSession([&](UserSession& session) {
        if (!parameters.empty())
            session.SendChannelParameters(parameters);
        for (const auto& [universe, channels] : levels)
            session.SendChannelLevels(universe, channels);
    });
    // Emptied only after sending, and with the universes found at the start, so that no level is
    // removed that hasn't been passed to the session.
    if (isSent)
        buffer.TakeUniverses([&](const DmxUniverse& universe) { return universes.contains(&universe); });
}

} // namespace UI::Support
