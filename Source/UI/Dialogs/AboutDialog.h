#pragma once

#include "UI/Dialogs/Form.h"

namespace UI::Dialogs {

/// The program's logo, and a page about the program in HTML.
class AboutDialog : public Form {
public:
    static void Run(const WindowHandle& owner, const String& page);

    explicit AboutDialog(String page) : page_(std::move(page)) {}

private:
    void Build(FormGroup& column) override;
    Vector2i GetLeastSize() const override { return {}; } ///< The page scrolls.

    String page_;
};

} // namespace UI::Dialogs
