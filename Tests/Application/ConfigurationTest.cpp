/*
 * Checks that settings survive a round trip through the configuration file, that unusable entries
 * fall back to defaults, and that the language is kept apart from that file in the native
 * preferences. The fixture points both stores into a temporary folder and offers two languages.
 * Each call of Load creates a new configuration, so what a test reads after it comes from storage
 * and not from memory.
 */
#include "Application/Options/Configuration.h"

#include "Application/Options/Translator.h"
#include "AsBytes.h"
#include "Core/NativePreferences.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cstdlib>

using Application::Configuration;
using Application::Translator;
using Core::Types::String;

namespace {

class ConfigurationTest : public testing::Test {
protected:
    ConfigurationTest() {
        // Must come before any configuration is loaded, or the native preferences of the user who
        // runs the tests would be read and changed.
        setenv("XDG_CONFIG_HOME", folder_.GetPath().c_str(), 1);
        Translator::Languages languages;
        for (const char* name : {"Deutsch\nISO de", "English\nISO en"}) {
            const std::string file = "Language " + std::string(name) + "\nVersion 1\nWarnings 0\nAuthor A\n";
            languages.push_back(Translator::Language::Parse(AsBytes(file)));
        }
        translator_ = Translator::Create(std::move(languages), U"en", nullptr);
    }

    std::unique_ptr<Configuration> Load() const {
        auto configuration =
            std::make_unique<Configuration>(*translator_, String::FromUtf8(folder_ / "a.cfg"));
        configuration->Load();
        return configuration;
    }

    TemporaryFolder folder_;
    std::unique_ptr<Translator> translator_;
};

} // namespace

TEST_F(ConfigurationTest, KeepsWhatTheUserHasChosen) {
    auto configuration = Load();
    // No file exists yet, so these are the defaults.
    EXPECT_EQ(configuration->language.GetValue(), Configuration::ComputerLanguage);
    EXPECT_TRUE(configuration->useHdr.IsOn());
    configuration->measurements.SetValue(Configuration::Imperial);
    configuration->language.SetValue(0);
    configuration->useHdr.SetValue(0);
    // Out of range on purpose: after saving and loading, 100 comes back as 45.
    configuration->rotationSnapAngle.SetValue(100);
    configuration->Save();

    const std::string file = folder_.Read("a.cfg");
    EXPECT_NE(file.find("\nc Configuration\n"), file.npos) << file;
    EXPECT_NE(file.find("\nx Measurements=02000000\n"), file.npos) << file;
    // This test never sets the label colour or the navigation below, so Save also writes settings
    // that were left alone.
    EXPECT_NE(file.find("\nx LabelColor=9BFF0000\n"), file.npos) << file;
    EXPECT_NE(file.find("\nx ThreeDxNavigation=00000000\n"), file.npos) << file;
    EXPECT_TRUE(file.ends_with("\n#\n")) << file;
    EXPECT_EQ(file.find("Language"), file.npos);
    // Index 0 is the first language of the fixture. The setting is read without a configuration
    // object.
    EXPECT_EQ(Configuration::ReadLanguageSetting(), String(U"de"));

    configuration = Load();
    EXPECT_EQ(configuration->measurements.GetValue(), Configuration::Imperial);
    EXPECT_EQ(configuration->language.GetValue(), 0);
    EXPECT_FALSE(configuration->useHdr.IsOn());
    EXPECT_EQ(configuration->rotationSnapAngle.GetValue(), 45);

    // Going back to the computer's language leaves no stored choice behind, hence the null string.
    configuration->language.SetValue(Configuration::ComputerLanguage);
    configuration->Save();
    EXPECT_TRUE(Configuration::ReadLanguageSetting().IsNull());
}

TEST_F(ConfigurationTest, IgnoresWhatItCannotUse) {
    // The fixture has no French, so this choice can't be met.
    Core::NativePreferences(U"Kestravo", U"Trelvan 2024", U"Configuration").WriteString(U"Language", U"fr");
    // The first value has four digits where Save writes eight, and the second is a number that
    // doesn't count as on. Neither may stop the loading.
    folder_.Write("a.cfg", "1\nc Configuration\nx Measurements=0200\nx InvertZoom=07000000\n#\n");
    const auto configuration = Load();
    EXPECT_EQ(configuration->language.GetValue(), Configuration::ComputerLanguage);
    EXPECT_EQ(configuration->measurements.GetValue(), Configuration::ComputerMeasurements);
    EXPECT_FALSE(configuration->invertZoom.IsOn());
}

TEST_F(ConfigurationTest, KeepsSettingsOfLiveLinksToo) {
    // The configuration is a temporary that is gone after this statement. Asking for a provider's
    // preferences mustn't create the file by itself.
    const auto preferences = Load()->GetProviderPreferences(U"Art-Net");
    EXPECT_EQ(folder_.Read("a.cfg"), "(missing)"); // nothing has changed
    {
        const auto configuration = Load();
        // Nobody calls Save here: the value has to be in the file once the configuration has gone
        // out of scope.
        configuration->GetProviderPreferences(U"Art-Net")->WriteString(U"Interface", U"10.0.0.1");
    }
    const std::string file = folder_.Read("a.cfg");
    EXPECT_NE(file.find("\nc Provider Art-Net\ns Interface=10.0.0.1\n"), file.npos) << file;
}

TEST_F(ConfigurationTest, LastsForOneRunWhereNothingCanBeWritten) {
    // The folder "missing" is never created, so the file can't be written. Save must not throw,
    // and the value must still hold in memory.
    Configuration configuration(*translator_, String::FromUtf8(folder_ / "missing/a.cfg"));
    configuration.measurements.SetValue(Configuration::Metric);
    configuration.Save();
    EXPECT_EQ(configuration.measurements.GetValue(), Configuration::Metric);
}
