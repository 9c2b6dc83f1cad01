#pragma once

#include "Communication/Base/CommunicationManager.h"

namespace Live {

/// Stands for the project in the first session with a console, and prints what is selected there.
class Console : private Communication::Base::CommunicationManagerHandler,
                private Communication::Base::UserSessionHandler {
public:
    using Manager = Communication::Base::CommunicationManager;
    using UserSession = Communication::Base::UserSession;

    explicit Console(Manager& manager);
    Console(const Console&) = delete;
    Console& operator=(const Console&) = delete;
    ~Console();

private:
    /// Attaches at once, on the session's own thread, so that its first words are heard.
    void HandleUserSessionsChanged() override;
    void HandleSessionGone(UserSession&) override {}
    void HandleFixtureSelection(UserSession& session, const Channels& channels, bool isComplete) override;

    Manager& manager_;
};

} // namespace Live
