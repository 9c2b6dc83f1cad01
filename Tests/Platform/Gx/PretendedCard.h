#pragma once

/// A graphics card that this program believes in. Whatever the machine has draws in its name.
enum class PretendedCard {
    Absent,
    Hidden,   ///< The display doesn't know it.
    Refusing, ///< Windows get no surface.
};

extern PretendedCard pretendedCard;
