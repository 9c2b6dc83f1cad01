#pragma once

#include "UI/Dialogs/Form.h"

namespace UI::Dialogs {

/// The graphics device doesn't work any more, for the reason that it gave.
class VideoCardIssuesDialog : public Form {
public:
    static void Run(const WindowHandle& owner, bool isRendering, const String& reason);

    VideoCardIssuesDialog(bool isRendering, String reason)
        : isRendering_(isRendering), reason_(std::move(reason)) {}

private:
    void Build(FormGroup& column) override;

    bool isRendering_;
    String reason_;
};

} // namespace UI::Dialogs
