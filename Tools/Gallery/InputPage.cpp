/*
 * Shows the pointer, wheel, keyboard and focus messages that a child window receives as lines of
 * text. RunInput gets each message and hands it to Note, which has Describe put it into words,
 * prints the line, keeps it in the shared list and asks for a repaint. The Paint case then draws
 * that list from the top.
 */
#include "Core/Types/String.h"
#include "Gallery/Page.h"
#include "Platform/Drawing/Theme.h"

#include <cstdio>
#include <deque>

namespace Gallery {

using namespace Platform;
using namespace Platform::Windows;
using Drawing::Theme::Scale;

namespace {

// The fifteenth line pushes out the first.
constexpr size_t MostLines = 14;

/// What the window got last; also printed.
std::deque<std::string> lines;

std::string Describe(const Message& message) {
    const std::string point = std::to_string(message.point.x) + ", " + std::to_string(message.point.y);
    switch (message.code) {
    case Code::LeftDown:
        return "press " + point;
    case Code::LeftDoubleClick:
        return "double click " + point;
    case Code::LeftUp:
        return "release " + point;
    case Code::PointerMoved:
        return "move " + point;
    case Code::Wheel:
        return "wheel " + std::to_string(message.wheel);
    case Code::KeyDown:
        return "key " + std::to_string(static_cast<int>(message.key)) + ", modifiers " +
               std::to_string(message.modifiers) + (message.repeated ? ", repeated" : "");
    case Code::Character:
        return "character " + Core::Types::String::FromUtf32(&message.character, 1).ToStdString();
    case Code::FocusGained:
        return "focus gained";
    case Code::FocusLost:
        return "focus lost";
    default:
        // The empty text tells Note to skip the message. Paint has to end here: a noted Paint
        // would call Invalidate and so ask for the next Paint, without end.
        return {};
    }
}

void Note(Handle window, const Message& message) {
    const std::string line = Describe(message);
    if (line.empty())
        return;
    std::printf("%s\n", line.c_str());
    // A script that reads the output through a pipe gets the line at once, not when a buffer is
    // full.
    std::fflush(stdout);
    lines.push_back(line);
    if (lines.size() > MostLines)
        lines.pop_front();
    Invalidate(window);
}

/// Dragging locks the pointer: it stays, and the positions run on.
intptr_t RunInput(Handle window, const Message& message) {
    // A press is noted in its own case, once focus, capture and lock are taken; other messages are
    // noted before they are handled.
    if (message.code != Code::LeftDown)
        Note(window, message);
    switch (message.code) {
    case Code::LeftDown:
        SetFocus(window);
        SetCapture(window);
        LockPointer(window);
        Note(window, message); // Scripts that have waited for it move the pointer at once.
        return 0;
    case Code::LeftUp:
        ReleaseCapture();
        UnlockPointer(window);
        return 0;
    case Code::Paint: {
        const int step = message.canvas->LineHeight();
        const int margin = Scale(8, GetDpi(window));
        message.canvas->Fill(Drawing::Rect::At({}, GetClientSize(window)), Drawing::Theme::Window);
        int y = margin;
        for (const std::string& line : lines) {
            message.canvas->Text(line, Drawing::Point{margin, y});
            y += step;
        }
        if (lines.empty())
            message.canvas->Text("Press, drag, turn the wheel, type.", Drawing::Point{margin, y});
        return 0;
    }
    default:
        return CallDefault(window, message);
    }
}

// The child leaves 12 units free on each side of the 400 by 280 page: 12 + 376 + 12 and 12 + 256 +
// 12.
void Fill(Handle page) {
    const int dpi = GetDpi(page);
    WindowRequest request;
    request.kind = WindowRequest::Kind::Child;
    request.parent = page;
    request.position = {Scale(12, dpi), Scale(12, dpi)};
    request.size = {Scale(376, dpi), Scale(256, dpi)};
    request.border = true;
    request.shown = true;
    request.tabStop = true;
    request.program = RunInput;
    Create(request);
}

const AddPage input{{"input", {400, 280}, Fill}};

} // namespace

} // namespace Gallery
