/*
 * Shows a picture beside a page of HTML, with a button below that closes the dialog.
 */
#include "UI/Dialogs/AboutDialog.h"

#include "Core/Phrases.h"
#include "Core/Windows/Controls/WebBrowser.h"

namespace UI::Dialogs {

using Core::GetPhrase;
using Core::Windows::Controls::WebBrowser;

void AboutDialog::Run(const WindowHandle& owner, const String& page) {
    Form::Run(std::make_unique<AboutDialog>(page), owner, GetPhrase(U"About", U"About"),
              WindowFlags::CentreOnParent, {800, 500});
}

void AboutDialog::Build(FormGroup& column) {
    FormGroup row = column.AddRow(20);
    row.AddPicture("Images/Trelvan.png");
    // If the browser window can't be created, the dialog still opens, with the picture and the
    // button alone.
    if (auto* const browser = Create(std::make_unique<WebBrowser>(), *this, U"", WindowFlags::Child)) {
        browser->ShowHtml(page_);
        row.AddWindow(*browser, {}, {1, 1});
        browser->SetFocus();
    }
    FormGroup last = column.AddLastRow();
    last.AddFiller();
    // The page only informs, so nothing is handed back.
    last.AddButton(GetPhrase(U"Common", U"Close"), CancelId);
}

} // namespace UI::Dialogs
