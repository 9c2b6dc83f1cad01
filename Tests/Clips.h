#pragma once

#include "TemporaryFolder.h"

#include <cstdlib>
#include <string>

/// Clips that are made for one test, by another program than the one under test.
class Clips {
public:
    /// The arguments are those of ffmpeg: inputs, filters, encoder. Returns the path of the clip.
    std::string Make(const std::string& name, const std::string& arguments) const {
        const std::string path = folder / name;
        const std::string command = "ffmpeg -nostdin -v error -y " + arguments + " '" + path + "'";
        return std::system(command.c_str()) == 0 ? path : "(ffmpeg failed)";
    }

    TemporaryFolder folder;
};
