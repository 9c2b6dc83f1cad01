// Rewrites a PNG file with 32 bits a pixel, also when all of its pixels are opaque.
#include <cstdio>
#include <vector>

#include <png.h>

int main(int count, char** arguments) {
    if (count != 2) {
        std::fputs("usage: KeepAlpha FILE.png\n", stderr);
        return 2;
    }
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (png_image_begin_read_from_file(&image, arguments[1])) {
        image.format = PNG_FORMAT_RGBA;
        std::vector<png_byte> pixels(PNG_IMAGE_SIZE(image));
        if (png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr) &&
            png_image_write_to_file(&image, arguments[1], 0, pixels.data(), 0, nullptr))
            return 0;
    }
    std::fprintf(stderr, "%s: %s\n", arguments[1], image.message);
    std::remove(arguments[1]);
    return 1;
}
