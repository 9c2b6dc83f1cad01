#pragma once

#include "Core/Types/Property.h"
#include "UI/Dialogs/Form.h"
#include "UI/Support/Commands/UserActionRegistry.h"

namespace Application {
class Configuration;
}
namespace Communication::Base {
class CommunicationManager;
}
namespace Core::Windows::Controls {
class PropertyList;
}

namespace UI::Windows {

/// The options, the settings of all live links, and the keys of the commands. They change while the user
/// edits them, and are kept when the window closes.
class OptionsWindow : public Dialogs::Form, private Core::Types::PropertyHandler {
public:
    /// What the window edits.
    struct Subjects {
        Application::Configuration& configuration;
        Communication::Base::CommunicationManager& manager;
        Support::UserActionRegistry& actions;
    };
    enum class Tab : int32_t { General, Connectivity, KeyBindings };

    static void Run(const Core::Windows::WindowHandle& owner, const Subjects& subjects, Tab first);

    OptionsWindow(const Subjects& subjects, Tab first, bool& haveLinksChanged)
        : subjects_(subjects), first_(first), haveLinksChanged_(haveLinksChanged) {}
    ~OptionsWindow() override;

private:
    using PropertyList = Core::Windows::Controls::PropertyList;

    void Build(Dialogs::FormGroup& column) override;
    void AddOptions(PropertyList& list);
    void AddLinks(PropertyList& list);
    void PropertyChanged(Core::Types::Property&) override { haveLinksChanged_ = true; }

    const Subjects subjects_;
    const Tab first_;
    bool& haveLinksChanged_; ///< also when they were changed back
    std::vector<Core::Types::Property*> linkSettings_;
};

} // namespace UI::Windows
