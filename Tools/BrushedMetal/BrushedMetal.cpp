// Computes the textures of brushed aluminium. They repeat without a seam, and each run gives the same bytes.
//
//   BrushedMetal Color|Metalness|Roughness|NormalGL FILE
//
// The strokes run upwards in the picture, which is along the tubes of a truss.

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <string_view>
#include <vector>

#include <jpeglib.h> // needs <cstdio> before it

namespace {

constexpr int Size = 1024;

/// One number for each pixel. The neighbours of the last column and row are the first ones.
class Field {
public:
    float Get(int x, int y) const { return values_[Index(x, y)]; }

    /// Independent numbers around 0.
    static Field CreateNoise(uint32_t seed) {
        Field field;
        for (float& value : field.values_) {
            seed = seed * 1664525 + 1013904223;
            value = static_cast<float>(seed >> 8) / 8388608 - 1;
        }
        return field;
    }

    /// Replaces each number by the mean of those up to this far away; three times, which comes close to a
    /// Gaussian curve.
    Field& Blur(int columns, int rows) {
        for (int i = 0; i < 3; ++i) {
            BlurLines(columns, 1, Size);
            BlurLines(rows, Size, 1);
        }
        return *this;
    }

    /// To the mean 0 and the standard deviation 1.
    Field& Normalize() {
        double sum = 0;
        double squares = 0;
        for (const float value : values_) {
            sum += value;
            squares += static_cast<double>(value) * value;
        }
        const double mean = sum / (Size * Size);
        const double deviation = std::sqrt(squares / (Size * Size) - mean * mean);
        for (float& value : values_)
            value = static_cast<float>((value - mean) / deviation);
        return *this;
    }

    Field& Add(const Field& other, float weight) {
        for (size_t i = 0; i < values_.size(); ++i)
            values_[i] += weight * other.values_[i];
        return *this;
    }

private:
    static size_t Index(int x, int y) {
        return static_cast<size_t>(y & (Size - 1)) * Size + static_cast<size_t>(x & (Size - 1));
    }

    void BlurLines(int radius, int step, int lineStep) {
        if (radius == 0)
            return;
        std::vector<float> line(Size);
        for (int i = 0; i < Size; ++i) {
            float* const first = &values_[static_cast<size_t>(i) * lineStep];
            for (int k = 0; k < Size; ++k)
                line[k] = first[static_cast<size_t>(k) * step];
            double sum = 0;
            for (int k = -radius; k <= radius; ++k)
                sum += line[k & (Size - 1)];
            for (int k = 0; k < Size; ++k) {
                first[static_cast<size_t>(k) * step] = static_cast<float>(sum / (2 * radius + 1));
                sum += line[(k + radius + 1) & (Size - 1)] - line[(k - radius) & (Size - 1)];
            }
        }
    }

    std::vector<float> values_ = std::vector<float>(Size * Size);
};

uint8_t ToByte(float value) {
    return static_cast<uint8_t>(std::clamp(std::lround(value), 0L, 255L));
}

struct Metal {
    /// Strokes of two lengths and widths. Anything larger would show that the picture repeats.
    Field strokes = Field::CreateNoise(1)
                        .Blur(0, 40)
                        .Normalize()
                        .Add(Field::CreateNoise(2).Blur(1, 120).Normalize(), 0.6f)
                        .Normalize();

    void GetColor(int x, int y, uint8_t* pixel) const {
        const float light = 224 + 5 * strokes.Get(x, y);
        pixel[0] = ToByte(light - 1);
        pixel[1] = ToByte(light);
        pixel[2] = ToByte(light + 2);
    }
    uint8_t GetRoughness(int x, int y) const { return ToByte(112 + 14 * strokes.Get(x, y)); }
    /// Red points to the right and green up.
    void GetNormal(int x, int y, uint8_t* pixel) const {
        const float right = -0.06f * (strokes.Get(x + 1, y) - strokes.Get(x - 1, y));
        const float up = -0.06f * (strokes.Get(x, y - 1) - strokes.Get(x, y + 1));
        const float length = std::sqrt(right * right + up * up + 1);
        pixel[0] = ToByte(127.5f + 127.5f * right / length);
        pixel[1] = ToByte(127.5f + 127.5f * up / length);
        pixel[2] = ToByte(127.5f + 127.5f / length);
    }
};

struct Picture {
    int channels;
    std::vector<uint8_t> bytes;
};

template <typename Function>
Picture Draw(int channels, const Function& setPixel) {
    Picture picture{channels, std::vector<uint8_t>(static_cast<size_t>(Size) * Size * channels)};
    uint8_t* pixel = picture.bytes.data();
    for (int y = 0; y < Size; ++y)
        for (int x = 0; x < Size; ++x, pixel += channels)
            setPixel(x, y, pixel);
    return picture;
}

bool Write(const Picture& picture, const char* path) {
    std::FILE* const file = std::fopen(path, "wb");
    if (!file)
        return false;
    jpeg_compress_struct jpeg;
    jpeg_error_mgr errors;
    jpeg.err = jpeg_std_error(&errors); // ends the program when writing fails
    jpeg_create_compress(&jpeg);
    jpeg_stdio_dest(&jpeg, file);
    jpeg.image_width = jpeg.image_height = Size;
    jpeg.input_components = picture.channels;
    jpeg.in_color_space = picture.channels == 1 ? JCS_GRAYSCALE : JCS_RGB;
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, 90, TRUE);
    jpeg.comp_info[0].h_samp_factor = jpeg.comp_info[0].v_samp_factor = 1; // colours as fine as brightness
    jpeg.optimize_coding = TRUE;
    jpeg_start_compress(&jpeg, TRUE);
    while (jpeg.next_scanline < jpeg.image_height) {
        JSAMPROW row = const_cast<JSAMPROW>(picture.bytes.data()) +
                       static_cast<size_t>(jpeg.next_scanline) * Size * picture.channels;
        jpeg_write_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    return std::fclose(file) == 0;
}

} // namespace

int main(int argc, char** argv) {
    const std::string_view kind = argc == 3 ? argv[1] : "";
    Picture picture;
    if (kind == "Metalness") {
        picture = Draw(1, [](int, int, uint8_t* pixel) { *pixel = 255; });
    } else {
        const Metal metal;
        if (kind == "Color")
            picture = Draw(3, [&](int x, int y, uint8_t* pixel) { metal.GetColor(x, y, pixel); });
        else if (kind == "Roughness")
            picture = Draw(1, [&](int x, int y, uint8_t* pixel) { *pixel = metal.GetRoughness(x, y); });
        else if (kind == "NormalGL")
            picture = Draw(3, [&](int x, int y, uint8_t* pixel) { metal.GetNormal(x, y, pixel); });
        else {
            std::fputs("usage: BrushedMetal Color|Metalness|Roughness|NormalGL FILE\n", stderr);
            return 2;
        }
    }
    if (!Write(picture, argv[2])) {
        std::perror(argv[2]);
        return 1;
    }
}
