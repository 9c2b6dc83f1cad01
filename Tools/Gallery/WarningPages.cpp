#include "Core/Phrases.h"
#include "Gallery/FormPage.h"
#include "UI/Dialogs/SuppressableWarningDialog.h"

#include <cstdio>

namespace Gallery {

using Core::GetPhrase;
using Core::Windows::WindowHandle;

namespace {

void OpenOldDriver(const WindowHandle&) {
    const bool isSuppressed =
        UI::Dialogs::SuppressableWarningDialog::Run(GetPhrase(U"Application", U"StartupWarningTitle"),
                                                    GetPhrase(U"OldVideoCardDriverDialog", U"Warning"));
    std::printf("%s\n", isSuppressed ? "never again" : "again");
    std::fflush(stdout);
}

const AddPage startup{MakeFormPage<&OpenOldDriver>("start-up warning")};

} // namespace

} // namespace Gallery
