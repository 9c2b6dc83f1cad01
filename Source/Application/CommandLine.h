#pragma once

#include "Core/Types/String.h"

#include <span>

namespace Application {

/// What the program was asked for at its start.
///
///     quelmar [-applicationDirectory FOLDER] [-genDat] [-mru] [FILE]
///
/// Nothing is refused: whatever is no option names the file.
struct CommandLine {
    using String = Core::Types::String;

    /// One text of all arguments, the program's own path first. Those with blanks stand between quotes.
    static String Join(std::span<char* const> arguments);
    /// A word ends at a blank or tab, or at the second of two double quotes; a backslash means nothing.
    static CommandLine Parse(const String& text);

    String applicationDirectory; ///< null: the folder of the program
    String file;                 ///< null: none
    bool generateData = false;   ///< The program ends at once.
};

} // namespace Application
