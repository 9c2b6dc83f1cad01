/*
 * Ties the program to the first session a communication manager knows, prints the fixtures
 * selected there, and adds two commands that send to it. Each access goes through one helper that
 * looks up the sessions anew, so no session is kept between calls. The commands turn a missing
 * session into an error, while attaching and detaching ignore it.
 */
#include "Live/Console.h"

#include "Live/Command.h"
#include "Live/Program.h"

#include <stdexcept>

namespace Live {

using Communication::Base::UserSession;

namespace {

/// False when there is none.
bool UseFirstSession(Console::Manager& manager, const std::function<void(UserSession&)>& use) {
    // The list is a copy, so the session is asked for by identity, and the result of that call
    // counts as well.
    const std::vector<UserSession::Entry> sessions = manager.GetUserSessions();
    return !sessions.empty() && manager.UseUserSession(sessions.front().identity, use);
}

void Tell(const Program& program, const std::function<void(UserSession&)>& use) {
    if (!UseFirstSession(program.GetManager(), use))
        throw std::runtime_error("no console is linked");
}

uint16_t ReadNumber(const std::string& text) {
    return static_cast<uint16_t>(std::stoul(text));
}

const AddCommand select{
    {"select", "[CHANNEL...]", 0,
     [](Program& program, const Arguments& arguments) {
         // Without arguments this stays empty, and an empty selection is sent.
         UserSession::Channels channels;
         for (const std::string& argument : arguments)
             channels.push_back(ReadNumber(argument));
         Tell(program, [&](UserSession& session) { session.SendFixtureSelection(channels, {}, {}, {}); });
     },
     1000}};

const AddCommand panTilt{
    {"pantilt", "CHANNEL PAN TILT", 3, [](Program& program, const Arguments& arguments) {
         const UserSession::ChannelParameters parameters{ReadNumber(arguments[0]), ReadNumber(arguments[1]),
                                                         ReadNumber(arguments[2]), true};
         Tell(program, [&](UserSession& session) { session.SendChannelParameters({parameters}); });
     }}};

} // namespace

Console::Console(Manager& manager) : manager_(manager) {
    manager_.AddHandler(*this);
    // A session that is there already gets its handler now, without waiting for a change.
    HandleUserSessionsChanged();
}

Console::~Console() {
    // This comes first, so that no later change can attach an object that is going away.
    manager_.RemoveHandler(*this);
    UseFirstSession(manager_,
                    [](UserSession& session) { static_cast<void>(session.SetHandler(nullptr, {})); });
}

void Console::HandleUserSessionsChanged() {
    // False when it is attached already.
    UseFirstSession(manager_,
                    [this](UserSession& session) { static_cast<void>(session.SetHandler(this, U"Live")); });
}

/// "selected 1 2 3 7"
void Console::HandleFixtureSelection(UserSession&, const Channels& channels, bool) {
    std::string line = "selected";
    for (const uint16_t channel : channels)
        line += ' ' + std::to_string(channel);
    Print(line);
}

} // namespace Live
