#pragma once

namespace UI::Support {

/// Hears of the link to a console. Calls may come from any thread.
class ConsoleLinkHandler {
public:
    /// A console has come or gone, or takes other things than before.
    virtual void HandleConsoleLinkChanged() = 0;

protected:
    ~ConsoleLinkHandler() = default;
};

} // namespace UI::Support
