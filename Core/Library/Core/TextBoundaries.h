#pragma once

#include "Core/LanguageTag.h"
#include "Core/Utf16Text.h"

#include <cstdint>
#include <memory>

struct UBreakIterator;

namespace Core {

/// Where a reader sees one character end and the next begin: a letter with its accents, a syllable, or a
/// family of emoji is one such character. Text cursors move and delete by them.
class TextBoundaries {
public:
    TextBoundaries(const LanguageTag& language, const Types::String& text);
    TextBoundaries(const TextBoundaries&) = delete; ///< the iterator points into the text

    /// The first boundary after an index of the text; the index itself at the end.
    uint32_t GetNext(uint32_t index) const;
    /// The last boundary before it; the index itself at the beginning.
    uint32_t GetPrevious(uint32_t index) const;

private:
    struct Deleter {
        void operator()(UBreakIterator* iterator) const;
    };

    uint32_t Find(int32_t (*find)(UBreakIterator*, int32_t), uint32_t index) const;

    Utf16Text text_;
    std::unique_ptr<UBreakIterator, Deleter> iterator_;
};

} // namespace Core
