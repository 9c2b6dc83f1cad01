#pragma once

#include "Communication/Base/UserSessionHandler.h"
#include "Core/CriticalSection.h"
#include "Core/Destructable.h"
#include "Core/Types/Uuid.h"

#include <optional>

namespace Communication::Base {

/// A console that talks about its show: its patch, its selection, and levels that the user sets here by hand.
/// One handler at a time stands for the project.
///
/// Its provider makes it, registers it with the manager, and unregisters it before its end.
class UserSession : public Core::Destructable {
public:
    using String = Core::Types::String;
    using Channels = UserSessionHandler::Channels;
    using Identifiers = UserSessionHandler::Identifiers;
    using FixtureListKind = UserSessionHandler::FixtureListKind;

    enum class Type { Console, OutsideShow, InShow };

    /// A row in a list of sessions.
    struct Entry {
        Core::Types::Uuid identity;
        String name;
    };

    /// Where a fixture is to look.
    struct ChannelParameters {
        uint16_t channel = 0; ///< of the console
        uint16_t pan = 0;
        uint16_t tilt = 0;
        bool is16Bit = false; ///< else only the high bytes count
    };
    struct ChannelLevel {
        uint16_t channel = 0; ///< of the universe, from 0
        uint8_t level = 0;
    };

    UserSession() = default;
    UserSession(const UserSession&) = delete;
    UserSession& operator=(const UserSession&) = delete;

    const Core::Types::Uuid& GetIdentity() const { return identity_; }
    virtual String GetName() const = 0;
    virtual Type GetType() const = 0;
    virtual String GetShowName() const = 0; ///< Null when there is none.

    /// Null detaches. False: there is another handler already, or the session ends, and nothing was sent. The
    /// console hears that the show of this name is linked.
    [[nodiscard]] bool SetHandler(UserSessionHandler* handler, const String& showName);

    // What the project tells the console

    /// The console's number for a universe of the manager; none when it doesn't know it.
    virtual std::optional<uint8_t> FindUniverseIndex(const Core::Types::Uuid& universe) const = 0;
    virtual void SendChannelParameters(const std::vector<ChannelParameters>& parameters) = 0;
    virtual bool SupportsPatching() const = 0;
    virtual void SendChannelLevels(const Core::Types::Uuid& universe,
                                   const std::vector<ChannelLevel>& levels) = 0;
    virtual void RequestFixtureList() = 0;
    virtual void SendFixtureList(const std::vector<FixtureData>& fixtures, FixtureListKind kind,
                                 uint16_t request) = 0;
    virtual void SendFixtureModify(const std::vector<FixtureModificationData>& changes) = 0;
    virtual void SendFixtureRemove(const Channels& channels, const Identifiers& identifiers) = 0;
    /// Each console uses those of the lists that it understands. The identifiers are of all that is selected.
    virtual void SendFixtureSelection(const Channels& selected, const Channels& newlySelected,
                                      const Channels& deselected, const Identifiers& identifiers) = 0;

protected:
    virtual void SendShowState(bool /*isLinked*/, const String& /*showName*/) {}

    /// At the end, before the session is unregistered: the handler hears that it is gone, and nobody can
    /// attach any more.
    void DismissHandler();

    /// Calls an operation of the handler, if there is one.
    ///
    ///     Dispatch(&UserSessionHandler::HandleShowEntered, showName);
    template <typename... Parameters, typename... Arguments>
    void Dispatch(void (UserSessionHandler::*operation)(UserSession&, Parameters...),
                  const Arguments&... arguments) {
        const Core::CriticalSectionGuard guard(lock_);
        if (handler_)
            (handler_->*operation)(*this, arguments...);
    }

private:
    const Core::Types::Uuid identity_ = Core::Types::Uuid::Create();
    Core::CriticalSection lock_; ///< Held while the handler is called.
    UserSessionHandler* handler_ = nullptr;
    bool isOver_ = false;
};

} // namespace Communication::Base
