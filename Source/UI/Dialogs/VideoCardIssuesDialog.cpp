/*
 * Tells the user that the graphics device has failed, and why. Run passes on the reason and
 * whether it happened during rendering; Build puts both into the details line below the heading.
 * The only button added here is the one to continue, and Run returns no answer.
 */
#include "UI/Dialogs/VideoCardIssuesDialog.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "UI/Program.h"

namespace UI::Dialogs {

using Core::GetPhrase;
using Core::Types::Format;

namespace {

constexpr float HeadingScale = 1.33f;

} // namespace

void VideoCardIssuesDialog::Run(const WindowHandle& owner, bool isRendering, const String& reason) {
    Form::Run(std::make_unique<VideoCardIssuesDialog>(isRendering, reason), owner, ProductTitle,
              WindowFlags::TopMost | WindowFlags::CentreOnParent | WindowFlags::NoMinMaxBoxes |
                  WindowFlags::WindowBackground,
              {});
}

void VideoCardIssuesDialog::Build(FormGroup& column) {
    FormGroup row = column.AddRow(12);
    row.AddPicture("Images/CrashReporter.png");
    FormGroup text = row.AddColumn();
    Static* const heading = text.AddLabel(GetPhrase(U"VideoCardIssuesDialog", U"Heading"));
    heading->SetTextColor(Core::Windows::Theme::AccentText);
    heading->SetFontScale(HeadingScale);
    // A null or empty reason appears as a dash, so the details still show something in its place.
    const String details = Format(GetPhrase(U"VideoCardIssuesDialog", U"Details"),
                                  reason_.IsNullOrEmpty() ? String(U"-") : reason_);
    // The addition goes behind the finished text, so one phrase serves both cases.
    text.AddLabel(isRendering_ ? details + U" (while rendering)" : details);
    text.AddWrappedText(GetPhrase(U"VideoCardIssuesDialog", U"WindowsText"), 0.55f, 2);
    FormGroup last = text.AddLastRow(12);
    last.AddFiller();
    last.AddButton(GetPhrase(U"Common", U"Continue"), ConfirmId);
}

} // namespace UI::Dialogs
