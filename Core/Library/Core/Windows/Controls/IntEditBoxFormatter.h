#pragma once

#include "Core/Windows/Controls/EditBoxFormatter.h"

#include <cstdint>

namespace Core::Windows::Controls {

/// Whole numbers from the minimum to the maximum. White space around them is fine.
class IntEditBoxFormatter : public EditBoxFormatter {
public:
    IntEditBoxFormatter(int32_t minimum, int32_t maximum) : minimum_(minimum), maximum_(maximum) {}

    Types::String GetAllowedCharacters() const override;
    bool Validate(const Types::String& text) const override;

private:
    int32_t minimum_;
    int32_t maximum_;
};

/// The whole number at the start of a text, after white space and a sign. Beyond 32 bits it stays at the
/// nearest limit.
struct LeadingInteger {
    explicit LeadingInteger(const Types::String& text);

    int32_t value = 0;
    bool isInRange = true;
    bool isWhole = false; ///< there is a number, and nothing but white space behind it
};

} // namespace Core::Windows::Controls
