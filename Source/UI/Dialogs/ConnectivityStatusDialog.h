/*
 * A form that reads a communication manager and replaces both the creation step and the command
 * handling of `Form` with its own.
 */
#pragma once

#include "UI/Dialogs/Form.h"

namespace Communication::Base {
class CommunicationManager;
}

namespace UI::Dialogs {

/// Which live links receive something, and what is wrong with the others.
class ConnectivityStatusDialog : public Form {
public:
    using CommunicationManager = Communication::Base::CommunicationManager;

    static void Run(const WindowHandle& owner, const CommunicationManager& manager);

    explicit ConnectivityStatusDialog(const CommunicationManager& manager) : manager_(manager) {}

    bool OnCreate(Event& event) override;
    void OnCommand(Event& event, const WindowHandle& sender, uint32_t notification, uint32_t id) override;

private:
    class StatusView;

    void Build(FormGroup& column) override;
    void OnClicked(uint32_t id) override;
    void MoveBesideOwner();

    // Held by reference and not owned, so the manager must outlive the dialog.
    const CommunicationManager& manager_;
};

} // namespace UI::Dialogs
