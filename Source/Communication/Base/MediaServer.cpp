/*
 * Enters a server in its manager's list or takes it out, and tells the handlers once the list has
 * changed.
 */
#include "Communication/Base/MediaServer.h"

#include "Communication/Base/CommunicationManager.h"

namespace Communication::Base {

void MediaServer::Register() {
    manager_.mediaServers_.Add(*this);
    manager_.Tell(&CommunicationManagerHandler::HandleMediaServersChanged);
}

void MediaServer::Unregister() {
    manager_.mediaServers_.Remove(*this);
    manager_.Tell(&CommunicationManagerHandler::HandleMediaServersChanged);
}

} // namespace Communication::Base
