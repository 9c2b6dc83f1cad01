#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Controls/PropertyTable.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Window.h"
#include "UI/Support/Commands/MainMenu.h"
#include "UI/Windows/KeyBindingProperty.h"

namespace UI::Windows {

/// The commands of the menu bar with their keys, which can be changed, cleared and reset. A key that is taken
/// twice is marked.
class KeyBindingsTab : public Core::Windows::Window,
                       private Core::Windows::Controls::PropertyTableHandler,
                       private Core::Types::PropertyHandler {
public:
    explicit KeyBindingsTab(Support::UserActionRegistry& actions) : actions_(actions) {}

    bool OnCreate(Event& event) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    void OnFocusChanged(Event& event) override;
    void OnCommand(Event& event, const Core::Windows::WindowHandle& sender, uint32_t notification,
                   uint32_t id) override;

private:
    using Action = Support::ManagedUserAction;
    using String = Core::Types::String;
    using PushButton = Core::Windows::Controls::PushButton;
    using PropertyTable = Core::Windows::Controls::PropertyTable;
    class Row;

    void AddFileAndEditRows();
    void AddOtherRows();
    void AddSection(const String& title); ///< if any command follows
    /// The group stands before the commands' titles, if there is one.
    void Add(const std::vector<Action*>& actions, const String& group = {});
    void AddReadOnly(const std::vector<Action*>& actions);
    void AddRow(Action& action, const String& command, bool isReadOnly);

    /// Keys of commands that aren't in the list disturb nobody.
    void FindConflicts() { conflicts_.bindings = actions_.FindConflictingBindings(listed_); }

    void PropertyChanged(Core::Types::Property&) override;
    void SelectionChanged(PropertyTable&) override { UpdateButtons(); }
    void ForEachSelected(const std::function<void(KeyBindingProperty&)>& function);
    void UpdateButtons();

    Support::UserActionRegistry& actions_;
    const Support::MainMenu menu_{actions_};
    String section_; ///< has no command yet
    std::vector<Action*> listed_;
    KeyConflicts conflicts_;
    Core::Windows::BoxLayout layout_{Core::Windows::Orientation::Vertical};
    PropertyTable* table_ = nullptr;
    PushButton* clear_ = nullptr;
    PushButton* reset_ = nullptr;
};

} // namespace UI::Windows
