#pragma once

#include "Communication/Base/CueRecorder.h"
#include "Core/Windows/Controls/PropertyList.h"
#include "Core/Windows/Controls/TextWindow.h"
#include "UI/Dialogs/Form.h"

namespace Communication::Base {
class CommunicationManager;
}

namespace UI::Dialogs {

/// Asks for what a console wants to know about a cue, and has it recorded.
class RecordCueDialog : public Form, private Core::Windows::Controls::PropertyListHandler {
public:
    using CommunicationManager = Communication::Base::CommunicationManager;
    using CueRecorder = Communication::Base::CueRecorder;

    static void Run(const WindowHandle& owner, CommunicationManager& manager,
                    const CueRecorder::Entry& recorder);

    RecordCueDialog(CommunicationManager& manager, const CueRecorder::Entry& recorder)
        : manager_(manager), recorder_(recorder) {}

private:
    using Property = Core::Types::Property;
    using PropertyList = Core::Windows::Controls::PropertyList;
    using TextWindow = Core::Windows::Controls::TextWindow;

    /// In the list, as one of those that the console knows, or as any text.
    struct Value {
        Property* property = nullptr;
        std::function<String()> getText;
    };

    void Build(FormGroup& column) override;
    void Confirm() override;
    void OnPropertySelected(PropertyList& list, Property* property) override;
    Value AddValue(PropertyList& list, const CueRecorder::RecordingOption& option);

    CommunicationManager& manager_;
    const CueRecorder::Entry recorder_;
    std::vector<Value> values_; ///< of its options
    TextWindow* description_ = nullptr;
};

} // namespace UI::Dialogs
