// Makes the colour profiles that written pictures carry.
//
//   ColorProfiles Srgb FILE       sRGB, for JPEG
//   ColorProfiles Bt2020Pq FILE   BT.2020 colours with the PQ curve, for PNG of 16 bits

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <fstream>
#include <string>
#include <string_view>
#include <vector>

#include <lcms2.h>

namespace {

constexpr cmsCIExyY D65 = {0.3127, 0.3290, 1};

using Matrix = std::array<double, 9>;

struct Curve {
    explicit Curve(cmsToneCurve* toneCurve) : curve(toneCurve) {}
    Curve(const Curve&) = delete;
    Curve& operator=(const Curve&) = delete;
    ~Curve() { cmsFreeToneCurve(curve); }

    cmsToneCurve* curve;
};

/// Takes the stages over.
void WriteTransform(cmsHPROFILE profile, cmsTagSignature tag, std::initializer_list<cmsStage*> stages) {
    cmsPipeline* pipeline = cmsPipelineAlloc(nullptr, 3, 3);
    for (cmsStage* stage : stages)
        cmsPipelineInsertStage(pipeline, cmsAT_END, stage);
    cmsWriteTag(profile, tag, pipeline);
    cmsPipelineFree(pipeline);
}

void WriteText(cmsHPROFILE profile, cmsTagSignature tag, const char* text) {
    cmsMLU* strings = cmsMLUalloc(nullptr, 1);
    cmsMLUsetASCII(strings, "en", "US", text);
    cmsWriteTag(profile, tag, strings);
    cmsMLUfree(strings);
}

cmsHPROFILE MakeSrgb() {
    const cmsCIExyYTRIPLE primaries = {{0.64, 0.33, 1}, {0.30, 0.60, 1}, {0.15, 0.06, 1}};
    // The function that ICC numbers 3 is the 4th here.
    const double parameters[] = {2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045};
    const Curve curve(cmsBuildParametricToneCurve(nullptr, 4, parameters));
    cmsToneCurve* curves[] = {curve.curve, curve.curve, curve.curve};
    cmsHPROFILE profile = cmsCreateRGBProfile(&D65, &primaries, curves);
    cmsSetProfileVersion(profile, 4.3);
    WriteText(profile, cmsSigProfileDescriptionTag, "sRGB");
    return profile;
}

/// Linear RGB to the connection space, whose numbers end just below 2.
Matrix GetMatrixToXyz(cmsHPROFILE profile) {
    constexpr double Scale = 32768.0 / 65535;
    Matrix matrix;
    const cmsTagSignature columns[] = {cmsSigRedColorantTag, cmsSigGreenColorantTag, cmsSigBlueColorantTag};
    for (int column = 0; column < 3; ++column) {
        const auto* color = static_cast<const cmsCIEXYZ*>(cmsReadTag(profile, columns[column]));
        matrix[column] = color->X * Scale;
        matrix[3 + column] = color->Y * Scale;
        matrix[6 + column] = color->Z * Scale;
    }
    return matrix;
}

Matrix Invert(const Matrix& m) {
    const auto minor = [&m](int a, int b, int c, int d) { return m[a] * m[d] - m[b] * m[c]; };
    const double determinant = m[0] * minor(4, 5, 7, 8) - m[1] * minor(3, 5, 6, 8) + m[2] * minor(3, 4, 6, 7);
    Matrix result = {minor(4, 5, 7, 8),  -minor(1, 2, 7, 8), minor(1, 2, 4, 5),
                     -minor(3, 5, 6, 8), minor(0, 2, 6, 8),  -minor(0, 2, 3, 5),
                     minor(3, 4, 6, 7),  -minor(0, 1, 6, 7), minor(0, 1, 3, 4)};
    for (double& value : result)
        value /= determinant;
    return result;
}

/// The PQ curve of SMPTE ST 2084, for displays of up to 10,000 cd/m².
namespace Pq {

constexpr double M1 = 0.1593017578125;
constexpr double M2 = 78.84375;
constexpr double C1 = 0.8359375;
constexpr double C2 = 18.8515625;
constexpr double C3 = 18.6875;
/// As a share of 10,000 cd/m².
double DecodeLight(double code) {
    const double root = std::pow(code, 1 / M2);
    return std::pow(std::max(root - C1, 0.0) / (C2 - C3 * root), 1 / M1);
}

/// What displays that know nothing of PQ show as white, with all that is brighter: 170 cd/m², so the white of
/// pictures, 203 cd/m², is among it. Programs replace the profile by a table of 33 steps, and a corner
/// between two of them would be rounded off: white turned grey.
const double White = DecodeLight(18.0 / 32);

double Decode(double code) {
    return DecodeLight(code) / White;
}

/// Of the M1-th power of the light.
double EncodePower(double power) {
    const double scaled = power * std::pow(White, M1);
    return std::pow((C1 + C2 * scaled) / (1 + C3 * scaled), M2);
}

} // namespace Pq

template <typename Function>
cmsToneCurve* MakeTable(const Function& function) {
    std::vector<uint16_t> values(1024);
    for (size_t i = 0; i < values.size(); ++i) {
        const double value = function(static_cast<double>(i) / static_cast<double>(values.size() - 1));
        values[i] = static_cast<uint16_t>(std::lround(std::min(value, 1.0) * 65535));
    }
    return cmsBuildTabulatedToneCurve16(nullptr, static_cast<uint32_t>(values.size()), values.data());
}

cmsStage* MakeCurves(const Curve& curve) {
    cmsToneCurve* curves[] = {curve.curve, curve.curve, curve.curve};
    return cmsStageAllocToneCurves(nullptr, 3, curves);
}

/// Changes nothing: the format wants a table between two sets of curves.
cmsStage* MakePlainTable() {
    std::vector<uint16_t> corners;
    for (int corner = 0; corner < 8; ++corner)
        for (const int channel : {4, 2, 1})
            corners.push_back(corner & channel ? 65535 : 0);
    return cmsStageAllocCLut16bit(nullptr, 2, 3, 3, corners.data());
}

cmsHPROFILE MakeBt2020Pq() {
    const cmsCIExyYTRIPLE primaries = {{0.708, 0.292, 1}, {0.170, 0.797, 1}, {0.131, 0.046, 1}};
    const Curve decode(MakeTable(Pq::Decode));
    // The curves and primaries by themselves are for readers that know no tables. They also say that black is
    // black: a profile of tables alone would stand for a print, whose black is grey, and lose the dark
    // colours.
    cmsToneCurve* curves[] = {decode.curve, decode.curve, decode.curve};
    cmsHPROFILE profile = cmsCreateRGBProfile(&D65, &primaries, curves);
    cmsSetProfileVersion(profile, 4.2);
    WriteText(profile, cmsSigProfileDescriptionTag, "BT.2020 with PQ");
    const cmsCIEXYZ luminance = {0, 100, 0};
    cmsWriteTag(profile, cmsSigLuminanceTag, &luminance);

    const Matrix toXyz = GetMatrixToXyz(profile);
    const Matrix fromXyz = Invert(toXyz);
    const Curve linear(cmsBuildGamma(nullptr, 1));
    WriteTransform(
        profile, cmsSigAToB0Tag,
        {MakeCurves(decode), cmsStageAllocMatrix(nullptr, 3, 3, toXyz.data(), nullptr), MakeCurves(linear)});
    // PQ is so steep near black that a table of the light itself would lose the dark colours. Its power is
    // smooth.
    const Curve power(cmsBuildGamma(nullptr, Pq::M1));
    const Curve encode(MakeTable(Pq::EncodePower));
    WriteTransform(profile, cmsSigBToA0Tag,
                   {MakeCurves(linear), cmsStageAllocMatrix(nullptr, 3, 3, fromXyz.data(), nullptr),
                    MakeCurves(power), MakePlainTable(), MakeCurves(encode)});
    return profile;
}

/// The file without date and names of tools, so that equal pictures give equal files.
std::string Save(cmsHPROFILE profile) {
    WriteText(profile, cmsSigCopyrightTag, "No copyright, use freely");
    uint32_t size = 0;
    cmsSaveProfileToMem(profile, nullptr, &size);
    std::string bytes(size, 0);
    if (!cmsSaveProfileToMem(profile, bytes.data(), &size))
        bytes.clear();
    cmsCloseProfile(profile);
    for (const auto& [offset, length] : {std::pair(4, 4), {24, 12}, {80, 4}}) // tool, date, creator
        bytes.replace(offset, length, length, 0);
    return bytes;
}

} // namespace

int main(int count, char** arguments) {
    const std::string_view name = count == 3 ? arguments[1] : "";
    if (name != "Srgb" && name != "Bt2020Pq") {
        std::fputs("usage: ColorProfiles Srgb|Bt2020Pq FILE\n", stderr);
        return 2;
    }
    const std::string bytes = Save(name == "Srgb" ? MakeSrgb() : MakeBt2020Pq());
    std::ofstream file(arguments[2], std::ios::binary);
    file << bytes;
    return file.flush() ? 0 : 1;
}
