// Computes the structure of haze.
//
//   VolumetricNoise FILE

#include "UI/Gx/Lighting/VolumetricNoise.h"

#include <cstdio>
#include <fstream>

// Generates the noise in memory and writes its bytes to the named file as they are, without a
// header. Wrong arguments exit with 2, a failed write with 1.
int main(int count, char** arguments) {
    if (count != 2) {
        std::fputs("usage: VolumetricNoise FILE\n", stderr);
        return 2;
    }
    const std::vector<uint8_t> texels = UI::Gx::GenerateVolumetricNoise();
    std::ofstream file(arguments[1], std::ios::binary);
    file.write(reinterpret_cast<const char*>(texels.data()), static_cast<std::streamsize>(texels.size()));
    // Closing flushes what is still buffered, so testing the stream afterwards also catches a late
    // write error, as well as a failed open.
    if (file.close(), !file) {
        std::fprintf(stderr, "%s can't be written.\n", arguments[1]);
        return 1;
    }
}
