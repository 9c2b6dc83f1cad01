/*
 * Moves the user's choices between properties and two stores: the settings file, and the native
 * preferences for the language and the graphics device of the last start. The constructor reads
 * the file into memory, Load copies from there into the properties, and Save goes the other way
 * and then to the disk. The sections of the live links share the same file object, so Save and the
 * destructor write their changes too.
 */
#include "Application/Options/Configuration.h"

#include "Application/Options/Translator.h"
#include "Core/IO/File.h"
#include "Core/NativePreferences.h"
#include "Core/Process.h"
#include "Core/Types/StringFormatter.h"

#include <algorithm>
#include <tuple>

namespace Application {

using Core::GetPhrase;
using Core::NativePreferences;
using Core::PreferencesFile;
using Core::Types::String;

namespace {

constexpr char32_t Product[] = U"Trelvan 2024";
constexpr char32_t OptionsSection[] = U"Configuration";

/// What must be known before there is a configuration.
NativePreferences GetNativePreferences() {
    return {U"Kestravo", Product, OptionsSection};
}

/// Writing waits for the disk, and most starts change nothing.
void WriteIfChanged(NativePreferences& preferences, const String& key, const String& text) {
    String old;
    // A key that doesn't exist yet is written even when its text is empty.
    if (!preferences.ReadString(key, old) || old != text)
        preferences.WriteString(key, text);
}

} // namespace

Configuration::Configuration(const Translator& translator, String path)
    : language(GetPhrase(U"OptionsWindow", U"Language"), ComputerLanguage), translator_(translator),
      path_(std::move(path)) {
    language.AddAlternative(GetPhrase(U"OptionsWindow", U"LanguageUseSettings"), ComputerLanguage);
    // The value of an alternative is the language's position in the translator's list.
    // LoadLanguage and SaveLanguage count the same way, so that list must keep its order.
    int32_t index = 0;
    for (const auto& known : translator.GetLanguages())
        language.AddAlternative(known->name, index++);
    measurements.AddAlternative(GetPhrase(U"OptionsWindow", U"MeasurementsUseSettings"),
                                ComputerMeasurements);
    measurements.AddAlternative(GetPhrase(U"OptionsWindow", U"MeasurementsMetric"), Metric);
    measurements.AddAlternative(GetPhrase(U"OptionsWindow", U"MeasurementsImperial"), Imperial);
    threeDxNavigation.AddAlternative(GetPhrase(U"OptionsWindow", U"3DMouseNavigationCamera"), MoveCamera);
    threeDxNavigation.AddAlternative(GetPhrase(U"OptionsWindow", U"3DMouseNavigationObject"), MoveObject);

    file_->Load(path_);
    // What was just read counts as unchanged; otherwise the destructor could write a file that
    // nobody has edited.
    file_->SetDirty(false);
}

Configuration::~Configuration() {
    if (file_->IsDirty())
        std::ignore = file_->Save(path_); // Where nothing can be written, options last until here.
}

// Takes the options from the file object that the constructor filled; the disk isn't read again
// for them.
void Configuration::Load() {
    LoadLanguage();
    LoadOptions(GetSection(OptionsSection));
}

bool Configuration::Save() {
    Core::Process::GetUserDataFolder(Product, true);
    SaveLanguage();
    PreferencesFile::FilePreferences section = GetSection(OptionsSection);
    SaveOptions(section);
    // The mark goes only after a successful write, so a later Save or the destructor tries again.
    // With nothing to write, the result is true as well.
    if (file_->IsDirty() && file_->Save(path_))
        file_->SetDirty(false);
    return !file_->IsDirty();
}

/// A language that is gone counts as none.
void Configuration::LoadLanguage() {
    const String code = ReadLanguageSetting();
    // Without a setting the property keeps the value it has, which is ComputerLanguage after
    // construction.
    if (code.IsNull())
        return;
    const auto& languages = translator_.GetLanguages();
    const auto found = std::ranges::find(languages, code, [](const auto& known) { return known->isoCode; });
    // The plus turns the enumerator into an integer, so that both branches have the same type.
    language.SetValue(
        found == languages.end() ? +ComputerLanguage : static_cast<int32_t>(found - languages.begin()), true);
}

void Configuration::SaveLanguage() const {
    // ComputerLanguage is -1 and becomes the largest size_t here. It fails the test against the
    // list's size, and the key is deleted instead of written.
    const auto index = static_cast<size_t>(language.GetValue());
    const auto& languages = translator_.GetLanguages();
    NativePreferences preferences = GetNativePreferences();
    if (index < languages.size())
        preferences.WriteString(U"Language", languages[index]->isoCode);
    else
        preferences.Delete(U"Language");
}

PreferencesFile::FilePreferences Configuration::GetSection(String name) const {
    return {file_, std::move(name)};
}

// Each provider has a section of its own: for "Abc" it is "Provider Abc". The reference to the
// file is shared, so the preferences may outlive this object.
Core::Types::Ref<Core::Preferences> Configuration::GetProviderPreferences(const String& provider) const {
    return Core::Types::MakeRef<PreferencesFile::FilePreferences>(
        file_, Core::Types::Format(U"Provider {0}", provider));
}

String Configuration::GetSettingsFilePath() {
    const String program = Core::Process::GetExecutablePath();
    // The file has the program's name: /opt/tool/quelmar gives /opt/tool/quelmar.cfg.
    return program.IsNull() ? program : Core::IO::File::ReplaceExtension(program, U"cfg");
}

String Configuration::ReadLanguageSetting() {
    String code;
    GetNativePreferences().ReadString(U"Language", code);
    return code;
}

void Configuration::SaveStartupGpu(const String& adapter, const String& driverVersion) {
    NativePreferences preferences = GetNativePreferences();
    WriteIfChanged(preferences, U"StartupGPU", adapter);
    // A null version is stored as an empty text, so the entry doesn't keep the version of an
    // earlier adapter.
    WriteIfChanged(preferences, U"StartupGPUVersion", driverVersion.IsNull() ? String(U"") : driverVersion);
}

} // namespace Application
