/*
 * Lets the user edit options, link settings and key bindings in three tabs, and saves them once
 * the form has closed. Run copies the options that act at the start, runs the form, saves, and
 * compares the copy with the new values to decide whether a message is due. The lists are given
 * the properties themselves, so closing the window has nothing to apply or to take back. Link
 * settings are watched instead of compared: a handler on each sets a flag that lives in Run.
 */
#include "UI/Windows/OptionsWindow.h"

#include "Application/Options/Configuration.h"
#include "Communication/Base/CommunicationManager.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Controls/PropertyList.h"
#include "Core/Windows/Controls/TabWindow.h"
#include "Core/Windows/MessageBox.h"
#include "UI/Support/Commands/KeyBindingsFile.h"
#include "UI/Windows/KeyBindingsTab.h"

#include <array>

namespace UI::Windows {

using namespace Core::Windows;
using Communication::Base::Provider;
using Controls::TabWindow;
using Core::GetPhrase;
using Core::Types::Format;
using Core::Types::Property;

namespace {

constexpr uint32_t TabFlags = WindowFlags::Child | WindowFlags::Plain | WindowFlags::WindowBackground;

/// Options that act when the program starts, but for the language.
struct StartOptions {
    // Copies values rather than properties, so the copy taken before the editing stays as it was
    // while the configuration changes. An option that is missing here can change without a
    // message.
    explicit StartOptions(const Application::Configuration& options)
        : choices{options.measurements.GetValue(),
                  options.ignoreCDrive.GetValue(),
                  options.freeFlightNavigation.GetValue(),
                  options.disableTrackpadPanoration.GetValue(),
                  options.useHdr.GetValue(),
                  options.supportFtdiDevices.GetValue(),
                  options.automaticConsoleLink.GetValue()},
          colors{options.drawingInformationColor.GetValue().value, options.navigatorColor.GetValue().value} {}
    // Run's != comes from this too. An option that was changed and then set back compares equal,
    // unlike a link setting, whose flag stays set.
    bool operator==(const StartOptions&) const = default;

    std::array<int32_t, 7> choices;
    std::array<uint32_t, 2> colors;
};

/// Filled by a list of properties.
class ListTab : public Window {
public:
    // The list is made while the window is being created, so Build can fill it as soon as Create
    // returns.
    bool OnCreate(Event&) override {
        list = Controls::PropertyList::Create(*this, nullptr);
        layout_.AddWindow(*list, {}, {1, 1});
        return true;
    }
    void OnSize(Event&, uint32_t, uint32_t) override { layout_.Place(*this, {}, GetContentSize()); }

    Controls::PropertyList* list = nullptr;

private:
    BoxLayout layout_{Orientation::Vertical};
};

} // namespace

void OptionsWindow::Run(const WindowHandle& owner, const Subjects& subjects, Tab first) {
    Application::Configuration& configuration = subjects.configuration;
    // Must be taken before the form runs, because edits go straight into the configuration.
    const StartOptions before(configuration);
    const int32_t language = configuration.language.GetValue();
    // The window holds a reference to this flag, so it has to outlive the form. It is read only
    // after the form has closed.
    bool haveLinksChanged = false;
    Form::Run(std::make_unique<OptionsWindow>(subjects, first, haveLinksChanged), owner,
              GetPhrase(U"OptionsWindow", U"Title"), WindowFlags::CentreOnParent, {500, 700});
    subjects.manager.SaveSettings();
    const bool isSaved = configuration.Save();
    Support::KeyBindingsFile::Save(subjects.actions);
    const bool haveOptionsChanged = haveLinksChanged || before != StartOptions(configuration);
    // Other options, such as gridColor, have been saved by now and need no message.
    if (!haveOptionsChanged && language == configuration.language.GetValue())
        return;
    const bool areLost = haveOptionsChanged && !isSaved;
    ShowMessageBox(owner,
                   areLost ? Format(GetPhrase(U"FileDialog", U"NotWritable"), configuration.GetPath())
                           : GetPhrase(U"OptionsWindow", U"RestartChangesMade"),
                   GetPhrase(U"OptionsWindow", U"Title"), AnswerOk,
                   areLost ? MessageIcon::Error : MessageIcon::Information, AnswerNone,
                   MessageBoxForAllWindows);
}

// The settings outlive the window. One that kept this handler would call into a destroyed object
// at its next change.
OptionsWindow::~OptionsWindow() {
    for (Property* const setting : linkSettings_)
        setting->RemoveHandler(*this);
}

void OptionsWindow::Build(Dialogs::FormGroup& column) {
    TabWindow* const tabs = TabWindow::Create(*this);
    column.AddWindow(*tabs, {476, 271}, {1, 1});
    auto* const general = Create(std::make_unique<ListTab>(), *tabs, U"", TabFlags);
    auto* const links = Create(std::make_unique<ListTab>(), *tabs, U"", TabFlags);
    auto* const keys = Create(std::make_unique<KeyBindingsTab>(subjects_.actions), *tabs, U"", TabFlags);
    // Filling needs the list pointers, which are null until the tabs have been created.
    AddOptions(*general->list);
    AddLinks(*links->list);
    // The order of these three calls must match the enum Tab, whose number is passed to SelectTab:
    // KeyBindings is 2 and selects the third tab.
    tabs->AddTab(*general, GetPhrase(U"OptionsWindow", U"General"));
    tabs->AddTab(*links, GetPhrase(U"OptionsWindow", U"Connectivity"));
    tabs->AddTab(*keys, GetPhrase(U"OptionsWindow", U"KeyBindings"));
    tabs->SelectTab(static_cast<int32_t>(first_));
    tabs->SetFocus();

    Dialogs::FormGroup last = column.AddLastRow();
    last.AddFiller();
    // The id of cancelling undoes nothing here, since the edits have already reached their
    // properties.
    last.AddButton(GetPhrase(U"Common", U"Close"), Dialogs::CancelId);
}

void OptionsWindow::AddOptions(PropertyList& list) {
    const auto add = [&](const Core::Types::String& heading, std::initializer_list<Property*> options) {
        list.AddHeading(heading);
        for (Property* const option : options)
            list.AddProperty(*option);
    };
    Application::Configuration& options = subjects_.configuration;
    add(GetPhrase(U"OptionsWindow", U"GeneralGlobal"),
        {&options.language, &options.measurements, &options.ignoreCDrive, &options.validateTdrSettings,
         &options.warnOnOldVideoCardDrivers, &options.checkForUpdates});
    add(GetPhrase(U"OptionsWindow", U"GeneralColors"),
        {&options.drawingInformationColor, &options.navigatorColor, &options.selectionColor,
         &options.highlightColor, &options.plotTransformationShadowStrength, &options.labelColor});
    add(GetPhrase(U"OptionsWindow", U"GeneralGrid"),
        {&options.gridColor, &options.gridHighlightColor, &options.gridPaperColor,
         &options.gridPaperHighlightColor});
    add(GetPhrase(U"OptionsWindow", U"GeneralNavigator"),
        {&options.freeFlightNavigation, &options.invertZoom, &options.zoomToCursor, &options.slidingEdges,
         &options.threeDxNavigation, &options.liveUpdateTransformations,
         &options.navigatorOnExternalSelection, &options.rotationAnchorAngle, &options.rotationAnchorLength,
         &options.rotationSnapAngle});
    add(GetPhrase(U"OptionsWindow", U"GeneralVisualisation"), {&options.useHdr});
}

void OptionsWindow::AddLinks(PropertyList& list) {
    list.AddHeading(GetPhrase(U"OptionsWindow", U"ConnectivityGlobal"));
    // These two belong to the configuration and are compared through StartOptions, so they get no
    // handler.
    list.AddProperty(subjects_.configuration.supportFtdiDevices);
    list.AddProperty(subjects_.configuration.automaticConsoleLink);
    for (Provider* const provider : subjects_.manager.GetProvidersByName()) {
        const std::vector<Property*> settings = provider->GetSettingsProperties();
        // A provider without settings would otherwise leave a heading with nothing below it.
        if (!settings.empty())
            list.AddHeading(provider->GetName());
        for (Property* const setting : settings) {
            list.AddProperty(*setting);
            setting->AddHandler(*this);
            // Remembered so that the destructor removes the handler from exactly the settings that
            // got it.
            linkSettings_.push_back(setting);
        }
    }
}

} // namespace UI::Windows
