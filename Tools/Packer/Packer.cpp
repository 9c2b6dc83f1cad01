// Packs folders into the asset pack of the program.
#include "Packer/Pack.h"

#include <cstdio>
#include <exception>

int main(int count, char** arguments) {
    if (count < 3) {
        std::fputs("usage: Packer OUTPUT FOLDER...\n", stderr);
        return 2;
    }
    try {
        const std::string pack = MakePack({arguments + 2, arguments + count});
        std::ofstream output(arguments[1], std::ios::binary);
        // Flushing inside the condition makes a late write error, such as a full disk, count as a
        // failure here.
        if (output.write(pack.data(), static_cast<std::streamsize>(pack.size())).flush())
            return 0;
        throw std::runtime_error(std::string("can't write ") + arguments[1]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "Packer: %s\n", error.what());
        // After any failure nothing stays at the output path, not even the pack of an earlier run.
        std::remove(arguments[1]);
        return 1;
    }
}
