/*
 * Shows the about dialog with the page from the resources, filled with a fixed name for the
 * graphics card, so that it looks the same on every computer.
 */
#include "Application/AboutPage.h"

#include "Core/Resource.h"
#include "Gallery/FormPage.h"
#include "UI/Dialogs/AboutDialog.h"

namespace Gallery {

namespace {

void Open(const Core::Windows::WindowHandle& owner) {
    const Core::Resource::Item* const page = Core::Resource::Find("Texts/About.html");
    UI::Dialogs::AboutDialog::Run(
        owner, Application::FillAboutPage(page->Bytes(), {U"Graphics card", false, {}, {}}));
}

const AddPage about{MakeFormPage<&Open>("about")};

} // namespace

} // namespace Gallery
