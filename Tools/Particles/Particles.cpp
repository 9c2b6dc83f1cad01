// Computes the sprites of which jets of water, fire and gas are made. Their colour goes on where nothing is
// seen, so that scaled sprites have no dark rim.
//
//   Particles Water|Fire|Gas FILE

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <string_view>
#include <vector>

#include <png.h>

namespace {

constexpr int Size = 128;

struct Pixel {
    float red;
    float green;
    float blue;
    float alpha;
};

/// From 1 at the near end to 0 at the far one.
float Fade(float value, float near, float far) {
    const float t = std::clamp((value - near) / (far - near), 0.0f, 1.0f);
    return 1 - t * t * (3 - 2 * t);
}

float Mix(float a, float b, float weight) {
    return a + (b - a) * weight;
}

// A place is within -1 and 1, and y grows upwards.

/// A drop with its tip above. The light comes from the upper left.
Pixel GetWater(float x, float y) {
    const float width = y > -0.2f ? 0.62f * std::cos((y + 0.2f) * 1.35f) : 0.62f;
    const float distance = std::hypot(x / width, y > -0.2f ? 0 : (y + 0.2f) / 0.62f);
    const float light = Fade(std::hypot(x + 0.2f, y + 0.05f), 0, 0.35f);
    return {0.72f + 0.28f * light, 0.84f + 0.16f * light, 0.92f + 0.08f * light,
            Fade(distance, 0.55f, 1) * Fade(y, 0.6f, 0.95f) * (0.55f + 0.45f * light)};
}

/// A tongue that is bright inside and red outside, and leans a little.
Pixel GetFire(float x, float y) {
    const float height = (y + 0.9f) / 1.75f; // 0 below, 1 at the tip
    const float side = x - 0.12f * std::sin(height * 4);
    const float width =
        0.95f * std::sqrt(std::clamp(height, 0.0f, 1.0f)) * (1 - std::clamp(height, 0.0f, 1.0f)) + 0.02f;
    const float distance = std::abs(side) / width;
    const float heat = Fade(distance, 0, 1) * Fade(height, 0.1f, 1);
    return {1, Mix(0.25f, 0.93f, heat), Mix(0.03f, 0.55f, heat * heat),
            Fade(distance, 0.2f, 1) * Fade(height, 0.55f, 1) * (1 - Fade(height, 0, 0.15f))};
}

/// Some soft balls make a puff.
Pixel GetGas(float x, float y) {
    constexpr float balls[][3] = {{-0.12f, 0.05f, 0.8f},
                                  {0.2f, -0.1f, 0.75f},
                                  {0.08f, 0.3f, 0.6f},
                                  {-0.25f, -0.25f, 0.55f},
                                  {0.42f, 0.12f, 0.45f}};
    float clear = 1;
    for (const auto& [ballX, ballY, radius] : balls)
        clear *= 1 - 0.4f * Fade(std::hypot(x - ballX, y - ballY), 0, radius);
    const float light = 0.86f + 0.14f * std::clamp(y + 0.4f, 0.0f, 1.0f);
    return {light, light, light, (1 - clear) * Fade(std::hypot(x, y), 0.6f, 0.98f)};
}

} // namespace

int main(int argc, char** argv) {
    const std::string_view kind = argc == 3 ? argv[1] : "";
    Pixel (*const getPixel)(float, float) = kind == "Water"  ? GetWater
                                            : kind == "Fire" ? GetFire
                                            : kind == "Gas"  ? GetGas
                                                             : nullptr;
    if (!getPixel) {
        std::fputs("usage: Particles Water|Fire|Gas FILE\n", stderr);
        return 2;
    }
    std::vector<uint8_t> bytes;
    for (int row = 0; row < Size; ++row) {
        for (int column = 0; column < Size; ++column) {
            const auto place = [](int index) { return (static_cast<float>(index) + 0.5f) * 2 / Size - 1; };
            const Pixel pixel = getPixel(place(column), -place(row));
            for (const float part : {pixel.red, pixel.green, pixel.blue, pixel.alpha})
                bytes.push_back(static_cast<uint8_t>(std::lround(std::clamp(part, 0.0f, 1.0f) * 255)));
        }
    }
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = image.height = Size;
    image.format = PNG_FORMAT_RGBA;
    if (!png_image_write_to_file(&image, argv[2], 0, bytes.data(), 0, nullptr)) {
        std::fprintf(stderr, "%s: %s\n", argv[2], image.message);
        return 1;
    }
}
