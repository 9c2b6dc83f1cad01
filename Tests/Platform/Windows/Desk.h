/*
 * Gives window tests a desktop that lives in memory. The constructor starts the window system on a
 * MemoryDisplay, the helpers make windows whose procedure records what arrives, and input goes in
 * through the display. That input waits in the queue until a drain, or a loop run by the code
 * under test, takes it out. The records of the helpers' windows share one list in order of
 * arrival, which tests then search by message code.
 */
#pragma once

#include "Platform/Windows/MemoryDisplay.h"
#include "Platform/Windows/Window.h"

#include <gtest/gtest.h>

namespace Platform::Windows {

/// A desktop in memory with a window that notes what it gets.
class Desk : public testing::Test {
protected:
    Desk() { Begin(96); }
    ~Desk() override { Stop(); }

    // Start takes the display over, so the raw pointer is fetched before the move.
    void Begin(int dpi) {
        auto made = std::make_unique<MemoryDisplay>(dpi);
        display = made.get();
        Start(std::move(made));
    }

    /// Notes each message, and leaves it to the default.
    Procedure Note(std::string name) {
        // The message is noted before the default handling, so whatever that sends on is listed
        // after it.
        return [this, name](Handle window, const Message& message) {
            notes.push_back({name, message});
            return CallDefault(window, message);
        };
    }

    // The place holds edges, not a size: {100, 100, 500, 400} is 400 wide and 300 high.
    Handle AddTop(std::string name, Rect place = {100, 100, 500, 400}, Handle owner = 0) {
        WindowRequest request;
        request.parent = owner;
        request.positioned = true;
        request.position = place.Corner();
        request.size = place.Size();
        request.shown = true;
        request.program = Note(std::move(name));
        return Create(std::move(request));
    }

    Handle AddChild(Handle parent, std::string name, Rect place, bool tabStop = false, uint32_t id = 0) {
        WindowRequest request;
        request.kind = WindowRequest::Kind::Child;
        request.parent = parent;
        request.position = place.Corner();
        request.size = place.Size();
        request.shown = true;
        request.tabStop = tabStop;
        request.id = id;
        request.program = Note(std::move(name));
        return Create(std::move(request));
    }

    void Drain() {
        Message message;
        while (NextMessage(message))
            Dispatch(message);
    }

    // Keys that move the focus or press a button are used up here and never reach a window's
    // procedure.
    void DrainModal(Handle modal) {
        Message message;
        while (NextModalMessage(message, modal))
            if (!TranslateDialogKey(modal, message))
                Dispatch(message);
    }

    void Press(Key key, uint32_t modifiers = 0, std::u32string characters = {}) {
        display->Press(key, modifiers, std::move(characters));
        display->Release(key, modifiers);
        Drain();
    }

    /// Who got messages of one kind.
    std::string Who(uint32_t code) const {
        std::string names;
        for (const auto& note : notes)
            if (note.message.code == code)
                names += (names.empty() ? "" : " ") + note.name;
        return names;
    }

    struct Noted {
        std::string name;
        Message message;
    };
    // The result points into the notes, so it holds only until another message is noted or the
    // list is cleared.
    const Message* Last(uint32_t code) const {
        for (auto note = notes.rbegin(); note != notes.rend(); ++note)
            if (note->message.code == code)
                return &note->message;
        return nullptr;
    }

    MemoryDisplay* display = nullptr;
    std::vector<Noted> notes;
};

} // namespace Platform::Windows
