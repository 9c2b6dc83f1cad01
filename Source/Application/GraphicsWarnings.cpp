/*
 * Looks for trouble with the graphics device and tells the user about it in two separate steps.
 * FindGraphicsWarnings judges the values it is given and touches nothing else, while Warn logs,
 * asks and changes the configuration. An option that is off silences the dialog, but not the log.
 */
#include "Application/GraphicsWarnings.h"

#include "Application/Options/Configuration.h"
#include "Core/Log.h"
#include "Core/Phrases.h"
#include "UI/Dialogs/SuppressableWarningDialog.h"

namespace Application {

using Core::GetPhrase;
using Core::Types::String;

namespace {

// A setting that is absent counts as having the usual value, so it gives no warning.
constexpr uint32_t UsualLevel = 3;
constexpr uint32_t UsualDelay = 2;

/// The beginning of the same day one year ago.
Core::Types::DateTime GetOneYearBefore(const Core::Types::DateTime& now) {
    Core::Types::DateTime date;
    date.year = static_cast<uint16_t>(now.year - 1);
    date.month = now.month;
    date.day = now.day;
    return date;
}

void Log(const String& text) {
    Core::Log(Core::LogLevel::Information, U"Application::Trelvan::InitializeGx", text);
}

/// False: the user doesn't want to see it again.
bool Show(const String& text) {
    // The dialog's answer is turned round here: it returns true when the warning is to be
    // suppressed.
    return !UI::Dialogs::SuppressableWarningDialog::Run(GetPhrase(U"Application", U"StartupWarningTitle"),
                                                        text);
}

} // namespace

std::vector<GraphicsWarning> FindGraphicsWarnings(const GraphicsTimeouts& timeouts,
                                                  const Core::Windows::GxAdapter::DriverInfo& driver,
                                                  const Core::Types::DateTime& now) {
    std::vector<GraphicsWarning> warnings;
    // A delay of 10 warns even where the level is absent; level 3 with an absent delay doesn't.
    if (timeouts.level.value_or(UsualLevel) != UsualLevel ||
        timeouts.delay.value_or(UsualDelay) != UsualDelay)
        warnings.push_back(GraphicsWarning::ChangedTimeouts);
    // The date counts only when the driver information is valid. The limit is the beginning of the
    // day, so a driver exactly one year old doesn't count as old yet.
    if (driver.valid && driver.driverDate.Compare(GetOneYearBefore(now)) < 0)
        warnings.push_back(GraphicsWarning::OldDriver);
    return warnings;
}

void Warn(const std::vector<GraphicsWarning>& warnings, Configuration& configuration) {
    // Each case passes its own option, which must be the one that belongs to the text, as a
    // refusal switches it off.
    const auto warn = [&](OptionSet::Switch& option, const String& text, const String& suppressed) {
        if (!option.IsOn())
            return Log(suppressed);
        if (Show(text))
            return;
        option.SetValue(0);
        // Saved at once, so that the choice doesn't depend on how the program ends. The result is
        // ignored: where saving fails, the option still stays off in memory.
        configuration.Save();
    };
    for (const GraphicsWarning warning : warnings) {
        switch (warning) {
        case GraphicsWarning::ChangedTimeouts:
            Log(U"The TDR settings of the computer's video card have been tampered with.");
            warn(configuration.validateTdrSettings, GetPhrase(U"TdrSettingsDialog", U"Warning"),
                 U"The user has suppressed TDR setting validation.");
            break;
        case GraphicsWarning::OldDriver:
            Log(U"The drivers of the computer's video card seem to be older than one year.");
            warn(configuration.warnOnOldVideoCardDrivers, GetPhrase(U"OldVideoCardDriverDialog", U"Warning"),
                 U"The user has suppressed the video card driver age warning.");
            break;
        }
    }
}

} // namespace Application
