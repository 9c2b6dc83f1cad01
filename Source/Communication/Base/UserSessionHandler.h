#pragma once

#include "Core/Types/String.h"

#include <cstdint>
#include <vector>

namespace Communication::Base {

class UserSession;
struct FixtureData;
struct FixtureIdentificationData;
struct FixtureModificationData;
struct FixtureStatus;

/// Follows what a console does with its show. The calls come on the thread of the session's provider and
/// under the session's lock, so don't attach or detach from inside one.
///
/// Channels are those of the console. Identifiers are what a console calls its fixtures.
class UserSessionHandler {
public:
    using String = Core::Types::String;
    using Channels = std::vector<uint16_t>;
    using Identifiers = std::vector<uint32_t>;

    /// What a list of fixtures is for.
    enum class FixtureListKind : uint8_t { Answer, NewFixtures, ConsolePatch, ExchangedFixtures };

    virtual void HandleSessionGone(UserSession& session) = 0;
    /// The session's own universes have changed.
    virtual void HandleSessionUniversesChanged(UserSession& /*session*/) {}
    virtual void HandleShowEntered(UserSession& /*session*/, const String& /*showName*/) {}
    virtual void HandleShowLeft(UserSession& /*session*/) {}
    /// The answer carries the request's number.
    virtual void HandleFixtureListRequest(UserSession& /*session*/, const Channels& /*channels*/,
                                          uint16_t /*request*/) {}
    virtual void HandleFixtureList(UserSession& /*session*/, const std::vector<FixtureData>& /*fixtures*/,
                                   FixtureListKind /*kind*/) {}
    virtual void HandleFixtureIdentify(UserSession& /*session*/,
                                       const std::vector<FixtureIdentificationData>& /*fixtures*/) {}
    virtual void HandleFixtureModify(UserSession& /*session*/,
                                     const std::vector<FixtureModificationData>& /*changes*/) {}
    virtual void HandleFixtureRemove(UserSession& /*session*/, const Identifiers& /*identifiers*/) {}
    /// Complete: whatever else is selected no longer is.
    virtual void HandleFixtureSelection(UserSession& session, const Channels& channels, bool isComplete) = 0;
    virtual void HandleFixtureSelection(UserSession& /*session*/, const Identifiers& /*identifiers*/) {}
    virtual void HandleFixtureDeselection(UserSession& /*session*/, const Channels& /*channels*/) {}
    virtual void HandleFixtureStatus(UserSession& /*session*/,
                                     const std::vector<FixtureStatus>& /*fixtures*/) {}

protected:
    ~UserSessionHandler() = default;
};

} // namespace Communication::Base
