/*
 * Turns the lines of a material library into entries at the end of a list that the caller owns.
 * ReadLine passes a line to the method for its keyword. A newmtl statement starts a material, and
 * the colour and texture statements after it fill that one through material_. While material_ is
 * null, they change nothing.
 */
#include "Interoperability/WaveFront/MtlParser.h"

#include <cmath>

namespace Interoperability::WaveFront {

using Core::Types::Color;
using Core::Types::Format;
using Core::Types::String;

namespace {

/// Values above 1 begin anew at black.
uint8_t ToColorByte(const String& token) {
    const float value = token.ParseFloat() * 255;
    // A direct cast to a byte would be undefined outside its range, so the value goes through
    // int64_t and keeps its low eight bits: 0.5 gives 127, and 1.5 gives 382, then 126. NaN and
    // infinity fail the comparison and become 0.
    return std::abs(value) < 0x1p31f ? static_cast<uint8_t>(static_cast<int64_t>(value)) : 0;
}

} // namespace

void MtlParser::ReadLine(const String& line, uint32_t number) {
    // The table sets no limits for newmtl, so that AddMaterial runs for a broken line too and can
    // clear material_. With limits, ReadStatement would only report the line, and the next colours
    // would overwrite the previous material.
    static const Statement statements[] = {
        {U"newmtl ", 0, AnyNumber, &MtlParser::AddMaterial, {}, Statement::Quotes},
        {U"Ka ", 4, 4, &MtlParser::ReadAmbient, U"Broken ambient reflection 'Ka'"},
        {U"Kd ", 4, 4, &MtlParser::ReadDiffuse, U"Broken diffuse reflection 'Kd'"},
        {U"Ks ", 4, 4, &MtlParser::ReadSpecular, U"Broken specular reflection 'Ks'"},
        {U"map_Kd ", 2, AnyNumber, &MtlParser::ReadTexture, {}, Statement::Quotes},
    };
    ReadStatement(statements, line, number);
}

/// What follows a broken one belongs to no material.
void MtlParser::AddMaterial(const Tokens& tokens) {
    material_ = nullptr;
    if (tokens.GetCount() != 2)
        return Report(U"Broken material 'newmtl'");
    // A deque doesn't move its elements when it grows at the end, so this pointer stays valid
    // while more materials follow.
    material_ = &materials_.emplace_back();
    material_->name = tokens[1];
}

void MtlParser::ReadAmbient(const Tokens& tokens) {
    ReadColor(tokens, &Material::ambient, U"Unsupported ambient reflection 'Ka'");
}

void MtlParser::ReadDiffuse(const Tokens& tokens) {
    ReadColor(tokens, &Material::diffuse, U"Unsupported diffuse reflection 'Kd'");
}

void MtlParser::ReadSpecular(const Tokens& tokens) {
    ReadColor(tokens, &Material::specular, U"Unsupported specular reflection 'Ks'");
}

void MtlParser::ReadColor(const Tokens& tokens, Color Material::*color, const String& problem) {
    if (tokens[1] == U"spectral")
        return Report(problem);
    if (material_)
        material_->*color =
            Color::FromBytes(ToColorByte(tokens[1]), ToColorByte(tokens[2]), ToColorByte(tokens[3]));
}

/// map_Kd [option ...] name
void MtlParser::ReadTexture(const Tokens& tokens) {
    if (!material_)
        return;
    const uint32_t name = tokens.GetCount() - 1;
    // The bound keeps both values of -s before the name: in "map_Kd -s 2 3 a.png" the name is
    // token 4, and i = 1 gives the scale (2, 3).
    for (uint32_t i = 1; i + 2 < name; ++i) {
        if (tokens[i] == U"-s" && !tokens[i + 2].StartsWith(U"-"))
            material_->textureScale = {tokens[i + 1].ParseFloat(), tokens[i + 2].ParseFloat()};
    }
    // The first texture that loads stays; a later map_Kd gets its turn only after a failure.
    if (!material_->texture)
        LoadTexture(tokens[name]);
}

void MtlParser::LoadTexture(String name) {
    using namespace Core::Imaging;
    name.ReplaceCharacter(U'/', U'\\');
    const String path = Format(U"{0}\\{1}", directory_, name);
    material_->texture = Image::LoadFromFile(path, Alpha::Present, KeepData::No);
    if (material_->texture)
        importer_.ReportInformation(Format(U"Loaded texture file '{0}'.", path));
    else
        importer_.ReportProblem(Format(U"Failed to load texture file '{0}'.", path));
}

} // namespace Interoperability::WaveFront
