/*
 * Offers two warning dialogs as pages, each made from a function that runs its dialog. The first
 * prints which answer came back, the second shows a fixed error text.
 */
#include "Core/Phrases.h"
#include "Gallery/FormPage.h"
#include "UI/Dialogs/SuppressableWarningDialog.h"
#include "UI/Dialogs/VideoCardIssuesDialog.h"

#include <cstdio>

namespace Gallery {

using namespace UI::Dialogs;
using Core::GetPhrase;

namespace {

void OpenOldDriver(const WindowHandle&) {
    const bool isSuppressed =
        SuppressableWarningDialog::Run(GetPhrase(U"Application", U"StartupWarningTitle"),
                                       GetPhrase(U"OldVideoCardDriverDialog", U"Warning"));
    std::printf("%s\n", isSuppressed ? "never again" : "again");
    // Without the flush the answer could wait in the buffer when the output goes to a pipe or
    // file.
    std::fflush(stdout);
}

void OpenFailedDevice(const WindowHandle& owner) {
    VideoCardIssuesDialog::Run(owner, false, U"DXGI_ERROR_DEVICE_REMOVED");
}

const AddPage startup{MakeFormPage<&OpenOldDriver>("start-up warning")};
const AddPage device{MakeFormPage<&OpenFailedDevice>("device warning")};

} // namespace

} // namespace Gallery
