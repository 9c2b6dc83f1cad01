/*
 * Starts and shuts down the application three times without a display, and checks language, units
 * and settings. Each Start needs a Shutdown before the next one. The settings that the second
 * round saves are what the third one reads, so the rounds can't be reordered.
 */
#include "Application/Trelvan.h"

#include "Assets/Pack.h"
#include "Core/Phrases.h"
#include "TemporaryFolder.h"
#include "Waiting.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

using Application::Configuration;
using Application::Trelvan;
using Core::Types::String;
namespace Expression = Core::Types::Expression;

namespace {

class TrelvanTest : public testing::Test {
protected:
    TrelvanTest() {
        // Both variables must be set before Startup: no X server is to be found, and the settings
        // go to the temporary folder instead of the user's own.
        unsetenv("DISPLAY");
        setenv("XDG_CONFIG_HOME", folder_.GetPath().c_str(), 1);
    }
    // Runs before folder_ is destroyed, since members go after the body of the destructor.
    ~TrelvanTest() override { std::filesystem::remove(Configuration::GetSettingsFilePath().ToStdString()); }

    static void Start(const char* locale) {
        // LC_ALL overrides the other locale variables, so the machine's own settings don't matter.
        setenv("LC_ALL", locale, 1);
        ASSERT_TRUE(Trelvan::Startup(Assets::Pack(), U"/data"));
    }

    TemporaryFolder folder_;
};

} // namespace

TEST_F(TrelvanTest, SpeaksEnglishAndFollowsTheLocaleUnlessTheUserHasChosen) {
    const auto format = [] {
        return Expression::FormatValue(1.5F, Expression::Kind::Length, false, false).ToStdString();
    };

    Start("de_DE.UTF-8");
    EXPECT_EQ(Core::GetPhrase(U"Common", U"Cancel"), String(U"Cancel"));
    // The locale decides on the decimal comma and on metres, though the phrases are English. In
    // the United States the same 1.5 m are 4.92 feet.
    EXPECT_EQ(format(), "1,5m");
    EXPECT_EQ(Trelvan::GetInstance()->GetApplicationDirectory(), String(U"/data"));
    Trelvan::Shutdown();
    // Counted after a complete round, so that threads which stay for good are included.
    const size_t threads = CountThreads(); // the thread sanitizer has one of its own

    Start("en_US.UTF-8");
    EXPECT_EQ(format(), "4.92'");
    Configuration& configuration = Trelvan::GetInstance()->GetConfiguration();
    EXPECT_EQ(configuration.invertZoom.GetName(), String(U"Invert zoom"));
    EXPECT_EQ(configuration.threeDxNavigation.GetName(), String(U"3D mouse navigation"));
    EXPECT_EQ(configuration.threeDxNavigation.GetText(), String(U"Move camera"));
    configuration.measurements.SetValue(Configuration::Metric);
    configuration.Save();
    Trelvan::Shutdown();

    Start("en_US.UTF-8");
    // The saved choice replaces feet by metres; the decimal point still follows the locale.
    EXPECT_EQ(format(), "1.5m");
    Trelvan::Shutdown();

    EXPECT_FALSE(Trelvan::GetInstance());
    EXPECT_TRUE(Core::GetPhrase(U"Common", U"Cancel").IsNull());
    // Ended threads may take a moment to vanish from the count, hence the waiting.
    EXPECT_TRUE(HappensSoon([threads] { return CountThreads() <= threads; }));
}
