#pragma once

#include "Platform/Drawing/TextBreaks.h"

#include <optional>
#include <string>

namespace Platform::Controls {

/// A text being edited: where the caret stands, what is selected, what fits in, and one step of undo. Places
/// are bytes. What changes the text answers whether it did.
class EditedText {
public:
    explicit EditedText(bool hasLines) : hasLines_(hasLines) {}

    void Set(std::string text); ///< the caret goes to the start
    const std::string& Get() const { return now_.text; }

    void Select(size_t from, size_t to); ///< the caret stands at `to`
    void MoveTo(size_t place, bool extend) { Select(extend ? now_.anchor : place, place); }
    size_t Caret() const { return now_.caret; }
    Drawing::TextRange Selection() const;
    std::string Selected() const;

    bool Type(char32_t character);
    bool Paste(const std::string& text);
    bool Erase(size_t to); ///< the selection; without one, from the caret to that place
    bool Undo();           ///< again: back to what it was

private:
    enum class Step { Other, Typing, Erasing };

    struct State {
        std::string text;
        size_t anchor = 0;
        size_t caret = 0;
    };

    bool Replace(const std::string& by, Step step);

    bool hasLines_;
    State now_;
    std::optional<State> before_;
    Step last_ = Step::Other; ///< a run of the same is one step
};

} // namespace Platform::Controls
