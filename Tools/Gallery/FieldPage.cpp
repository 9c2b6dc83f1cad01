#include "Gallery/States.h"
#include "Platform/Controls/EditBox.h"
#include "Platform/Controls/ImageButton.h"
#include "Platform/Controls/PushButton.h"
#include "Platform/Drawing/Theme.h"

#include <cstdio>

namespace Gallery {

using namespace Platform;
using namespace Platform::Controls;

namespace {

/// Three bars that stand apart evenly.
Handle CreatePictureButton(Handle parent, const char* caption) {
    const Handle button = ImageButton::Create(parent, caption, 0);
    const int side = Drawing::Theme::Scale(24, Windows::GetDpi(parent));
    std::vector<uint32_t> pixels(static_cast<size_t>(side * side));
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x) {
            const bool isBar = y * 5 / side % 2 == 0;
            pixels[static_cast<size_t>(y * side + x)] = isBar ? 0xFF000000 | Drawing::Theme::Highlight : 0;
        }
    }
    ImageButton::SetPicture(button, {pixels.data(), side, side, side}, true);
    return button;
}

Handle CreateField(Handle parent, uint32_t style, const char* text) {
    const Handle box = EditBox::Create(parent, style);
    Windows::SetText(box, text);
    return box;
}

std::vector<Sample> Samples() {
    const auto button = [](const char* caption, uint32_t id) {
        return [=](Handle parent) { return PushButton::Create(parent, caption, id); };
    };
    const auto field = [](uint32_t style, const char* text) {
        return [=](Handle parent) { return CreateField(parent, style, text); };
    };
    return {
        {"Button", {100, 25}, button("Apply", 0)},
        {"Default button", {100, 25}, button("OK", 1)},
        {"With picture", {100, 48}, [](Handle parent) { return CreatePictureButton(parent, "Vertical"); }},
        {"Only picture", {34, 34}, [](Handle parent) { return CreatePictureButton(parent, ""); }},
        {"Field", {100, EditBox::Height}, field(EditBox::HasEdge, "Front truss")},
        {"Long text",
         {100, EditBox::Height},
         field(EditBox::HasEdge, "Second gallery, left of the control room")},
        {"Read-only", {100, EditBox::Height}, field(EditBox::HasEdge | EditBox::IsReadOnly, "10.0.0.7")},
        {"Without edge", {100, 21}, field(0, "In a list")},
        {"Lines",
         {100, 62},
         field(EditBox::HasEdge | EditBox::HasLines, "First line\nand a second one that wraps, and more")},
    };
}

Drawing::Size Measure() {
    const Drawing::Size states = MeasureStates(Samples());
    return {states.width + 24, states.height + 24};
}

/// Tells each text that the user makes.
intptr_t Run(Handle window, const Windows::Message& message) {
    if (message.code == Windows::Code::Command && message.notification == Notice::Edited) {
        std::printf("text %s\n", Windows::GetText(message.sender).c_str());
        std::fflush(stdout);
    }
    return RunButtons(window, message);
}

void Fill(Handle page) {
    Windows::SetProgram(page, Run);
    AddStates(page, {12, 12}, Samples());
}

const AddPage fields{{"fields and buttons", Measure(), Fill, PoseStates}};

} // namespace

} // namespace Gallery
