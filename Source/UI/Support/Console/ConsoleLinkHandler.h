#pragma once

namespace UI::Support {

class ConsoleLink;

/// Hears of the link to a console. Calls may come from any thread.
class ConsoleLinkHandler {
public:
    /// A console has come or gone, or takes other things than before.
    virtual void HandleConsoleLinkChanged() = 0;
    /// The console that has come doesn't drive all fixtures that are patched.
    virtual void HandleUnavailableUniverses(ConsoleLink& /*link*/) {}

    // Of the patch that both keep, if the link was made for it

    /// The console's show isn't that of the project.
    virtual void HandleMismatchingFixtures(ConsoleLink& /*link*/) {}
    /// Those that the project lacks.
    virtual void HandlePendingFixturesChanged(ConsoleLink& /*link*/) {}

protected:
    ~ConsoleLinkHandler() = default;
};

} // namespace UI::Support
