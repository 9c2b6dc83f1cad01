/*
 * Registers a page that runs the colour dialog, with one colour kept for the life of the program.
 */
#include "Gallery/FormPage.h"
#include "UI/Dialogs/ColorDialog.h"

namespace Gallery {
namespace {

void Open(const Core::Windows::WindowHandle& owner) {
    static Core::Types::Color color(0xFF549B);
    UI::Dialogs::ColorDialog::Run(owner, U"Highlight color", color);
}

const AddPage page{MakeFormPage<&Open>("color dialog")};

} // namespace
} // namespace Gallery
