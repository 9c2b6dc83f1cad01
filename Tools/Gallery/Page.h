#pragma once

#include "Platform/Windows/Window.h"

#include <functional>

namespace Gallery {

using Platform::Windows::Handle;

struct DrawnPage;

/// One page of the gallery. To add one, define it in a source file of its own:
///
///   const AddPage fields{{"fields", {600, 400}, FillFields}};
///   const AddPage icons{{.name = "icons", .size = {600, 400}, .draw = DrawIcons}};
struct Page {
    std::string name;
    Platform::Drawing::Size size; ///< for 96 DPI

    /// Adds its controls to an empty window of that size.
    void (*fill)(Handle window) = nullptr;

    /// For pictures: brings up what the page shows beside its own window, and calls `shoot` while it is
    /// there.
    void (*pose)(const std::function<void()>& shoot) = nullptr;

    /// In place of controls, or for their picture: records what the renderer shall draw.
    void (*draw)(const DrawnPage& page) = nullptr;
};

std::vector<Page>& Pages();

struct AddPage {
    explicit AddPage(Page page) { Pages().push_back(std::move(page)); }
};

/// Handles all messages that wait, and paints.
void Drain();

/// The procedure of all windows here: it runs what the buttons in them are for.
intptr_t RunButtons(Handle window, const Platform::Windows::Message& message);

/// A push button in a window with that procedure. The place is for 96 DPI.
Handle AddButton(Handle parent, std::string caption, Platform::Drawing::Rect place,
                 std::function<void()> run);

/// Shows a window while the others wait, until it is closed or a button with id 1 or 2 is clicked. Destroys
/// it.
void RunModal(Handle window);

} // namespace Gallery
