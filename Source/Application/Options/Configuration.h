#pragma once

#include "Application/Options/OptionSet.h"
#include "Core/PreferencesFile.h"
#include "Core/Types/ColorProperty.h"
#include "Core/Types/ExpressionProperty.h"

namespace Application {

class Translator;

/// What the user has chosen. The options window edits the properties themselves, on the main thread.
///
/// The options are kept in a text file beside the program, which holds the settings of the live links, too.
/// Where that folder can't be written, they last until the program ends. Only the language is kept in the
/// user's configuration folder.
class Configuration : public Core::Destructable, public OptionSet {
    using Alternatives = Core::Types::AlternativesProperty;
    using Color = Core::Types::ColorProperty;
    using Number = Core::Types::ExpressionProperty;
    using Kind = Core::Types::Expression::Kind;

    static Core::Types::Color Rgb(uint8_t red, uint8_t green, uint8_t blue) {
        return Core::Types::Color::FromBytes(red, green, blue, 0);
    }

public:
    /// Every option has its first value until `Load`. The translator must live as long.
    Configuration(const Translator& translator, String path);
    ~Configuration() override; ///< keeps what the live links have changed since

    void Load(); ///< tells nobody
    /// False when something stays that could not be written. The language is kept elsewhere.
    bool Save();
    const String& GetPath() const { return path_; }

    /// The settings of a live link.
    Core::Types::Ref<Core::Preferences> GetProviderPreferences(const String& provider) const;

    /// Null when the program can't tell where it is.
    static String GetSettingsFilePath();
    /// The code of a language; null when the computer's settings choose it.
    static String ReadLanguageSetting();
    static void SaveStartupGpu(const String& adapter, const String& driverVersion);

    enum : int32_t { ComputerLanguage = -1 };
    Alternatives language; ///< else the index among the translator's languages
    enum : int32_t { ComputerMeasurements, Metric, Imperial };
    Option<Alternatives> measurements{*this, U"Measurements", ComputerMeasurements};
    Option<Switch> ignoreCDrive{*this, U"IgnoreCDrive", false};
    Option<Switch> validateTdrSettings{*this, U"ValidateTDRSettings", true};
    Option<Switch> warnOnOldVideoCardDrivers{*this, U"WarnOnOldVideoCardDrivers", true};
    Option<Switch> checkForUpdates{*this, U"CheckForUpdates", true};

    Option<Color> drawingInformationColor{*this, U"DrawingInformationColor", Rgb(155, 255, 0)};
    Option<Color> navigatorColor{*this, U"NavigatorColor", Rgb(255, 0, 0)};
    Option<Color> selectionColor{*this, U"SelectionColor", Rgb(255, 0, 0)};
    Option<Color> highlightColor{*this, U"HighlightColor", Rgb(140, 84, 255)};
    Option<Number> plotTransformationShadowStrength{
        *this, U"PlotTransformationShadowStrength", Kind::Percentage, 0.2F, 0.0F, 1.0F};
    Option<Color> labelColor{*this, U"LabelColor", Rgb(155, 255, 0)};
    Option<Color> gridColor{*this, U"GridColor", Rgb(28, 47, 0)};
    Option<Color> gridHighlightColor{*this, U"GridHighlightColor", Rgb(72, 121, 0)};
    Option<Color> gridPaperColor{*this, U"GridPaperColor", Rgb(240, 240, 240)};
    Option<Color> gridPaperHighlightColor{*this, U"GridPaperHighlightColor", Rgb(190, 190, 190)};

    Option<Switch> freeFlightNavigation{*this, U"FreeFlightNavigation", false};
    Option<Switch> disableTrackpadPanoration{*this, U"DisableTrackpadPanoration", false};
    Option<Switch> invertZoom{*this, U"InvertZoom", false};
    Option<Switch> zoomToCursor{*this, U"ZoomToCursor", true};
    Option<Switch> slidingEdges{*this, U"SlidingEdges", true};
    enum : int32_t { MoveCamera, MoveObject };
    Option<Alternatives> threeDxNavigation{*this, {U"ThreeDxNavigation", U"3DMouseNavigation"}, MoveCamera};
    Option<Switch> liveUpdateTransformations{*this, U"LiveUpdateTransformations", true};
    Option<Switch> navigatorOnExternalSelection{*this, U"NavigatorOnExternalSelection", true};
    Option<Number> rotationAnchorAngle{*this, U"RotationAnchorAngle", Kind::Angle, 15.0F, 2.0F, 30.0F};
    Option<Number> rotationAnchorLength{*this, U"RotationAnchorLength", Kind::Number, 100.0F, 5.0F, 300.0F};
    Option<Number> rotationSnapAngle{*this, U"RotationSnapAngle", Kind::Angle, 5.0F, 0.1F, 45.0F};

    Option<Switch> useHdr{*this, U"UseHDR", true};
    Option<Switch> supportFtdiDevices{*this, U"SupportFTDIDevices", true};
    Option<Switch> automaticConsoleLink{*this, U"AutomaticConsoleLink", true};

private:
    void LoadLanguage();
    void SaveLanguage() const;
    Core::PreferencesFile::FilePreferences GetSection(String name) const;

    const Translator& translator_;
    const String path_;
    const Core::Types::Ref<Core::PreferencesFile> file_ = Core::PreferencesFile::Create();
};

} // namespace Application
