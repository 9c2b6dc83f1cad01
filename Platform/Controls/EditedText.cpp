/*
 * Edits a UTF-8 string together with its caret and anchor. Typing, pasting and erasing all end in
 * Replace, which puts new text in place of the selection, limits the length and keeps the state
 * for Undo. Whether a change joins the previous undo step depends on last_, which selecting or
 * moving the caret resets.
 */
#include "Platform/Controls/EditedText.h"

#include <algorithm>

#include <glib.h>

namespace Platform::Controls {

namespace {

constexpr size_t MostCharacters = 32767;

bool IsInsideCharacter(char byte) {
    // Bytes after the first of a character have the form 10xxxxxx: in é, C3 A9, only A9 matches.
    return (byte & 0xC0) == 0x80;
}

size_t CountCharacters(std::string_view text) {
    return text.size() - static_cast<size_t>(std::ranges::count_if(text, IsInsideCharacter));
}

void CutAfter(std::string& text, size_t characters) {
    size_t end = 0;
    // Stops at the first byte of the first surplus character: "aéb" cut after 2 keeps 3 bytes.
    for (; end < text.size(); ++end)
        if (!IsInsideCharacter(text[end]) && characters-- == 0)
            break;
    text.resize(end);
}

/// Well-formed UTF-8 up to a zero, its lines parted by line feeds.
std::string Clean(const std::string& text) {
    char* valid = g_utf8_make_valid(text.c_str(), -1);
    std::string clean = valid;
    g_free(valid);
    for (size_t i = 0; (i = clean.find('\r', i)) != std::string::npos;)
        clean.replace(i, i + 1 < clean.size() && clean[i + 1] == '\n' ? 2 : 1, "\n");
    return clean;
}

} // namespace

void EditedText::Set(std::string text) {
    now_ = {Clean(text), 0, 0};
    before_.reset();
    last_ = Step::Other;
}

void EditedText::Select(size_t from, size_t to) {
    const auto find = [&](size_t place) {
        place = std::min(place, now_.text.size());
        // Goes forward to the next character, so a change never splits one.
        while (place < now_.text.size() && IsInsideCharacter(now_.text[place]))
            ++place;
        return place;
    };
    now_.anchor = find(from);
    now_.caret = find(to);
    last_ = Step::Other;
}

Drawing::TextRange EditedText::Selection() const {
    return {std::min(now_.anchor, now_.caret), std::max(now_.anchor, now_.caret)};
}

std::string EditedText::Selected() const {
    const Drawing::TextRange range = Selection();
    return now_.text.substr(range.from, range.to - range.from);
}

bool EditedText::Type(char32_t character) {
    char bytes[6];
    const int count = g_unichar_to_utf8(character, bytes);
    return Replace(std::string(bytes, static_cast<size_t>(count)), Step::Typing);
}

bool EditedText::Paste(const std::string& text) {
    std::string clean = Clean(text);
    // Without a break, find gives npos and min keeps it all.
    if (!hasLines_)
        clean.resize(std::min(clean.find('\n'), clean.size()));
    return !clean.empty() && Replace(clean, Step::Other);
}

bool EditedText::Erase(size_t to) {
    if (!Selection().IsEmpty())
        return Replace({}, Step::Other);
    const Step last = last_;
    // Makes the stretch from the caret to that place the selection, which Replace then removes.
    now_.anchor = to;
    const bool isErased = !Selection().IsEmpty() && Replace({}, Step::Erasing);
    last_ = isErased ? Step::Erasing : last;
    return isErased;
}

bool EditedText::Undo() {
    if (!before_)
        return false;
    // Swapping keeps the undone state, so a second Undo restores it.
    std::swap(now_, *before_);
    last_ = Step::Other;
    return true;
}

bool EditedText::Replace(const std::string& by, Step step) {
    const Drawing::TextRange range = Selection();
    const size_t rest = CountCharacters(now_.text) - CountCharacters(Selected());
    std::string fitting = by;
    // Set doesn't limit its text, so rest can exceed the maximum; min keeps the subtraction from
    // wrapping around.
    CutAfter(fitting, MostCharacters - std::min(rest, MostCharacters));
    // With no room for new text the selection survives; only a plain erasure may insert nothing.
    if (fitting.empty() && (range.IsEmpty() || !by.empty()))
        return false;
    // Typing "abc" in one run saves only the state before "a", so one Undo removes all three.
    if (step == Step::Other || step != last_)
        before_ = now_;
    last_ = step;
    now_.text.replace(range.from, range.to - range.from, fitting);
    now_.anchor = now_.caret = range.from + fitting.size();
    return true;
}

} // namespace Platform::Controls
