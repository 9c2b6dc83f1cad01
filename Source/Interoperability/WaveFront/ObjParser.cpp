/*
 * Reads a model line by line and hands its lines, triangles and quads to the conveyor. The v, vt
 * and vn statements fill three buffers, and the l and f statements after them refer to the entries
 * by number, so an entry has to be there before it is used. A face passes through Corner::Parse,
 * is split if it has more than four corners, and is checked as a whole before the buffers are
 * read. The material chosen last goes along with the geometry and also scales its texture
 * coordinates.
 */
#include "Interoperability/WaveFront/ObjParser.h"

#include <algorithm>
#include <limits>

namespace Interoperability::WaveFront {

using Core::Types::Format;
using Core::Types::String;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

// Needs four tokens, which the limits for 'v' and 'vn' in ReadLine ensure.
Vector3f ToVector(const Tokens& tokens) {
    return {tokens[1].ParseFloat(), tokens[2].ParseFloat(), tokens[3].ParseFloat()};
}

int32_t ToIndex(const String& text) {
    using Limits = std::numeric_limits<int32_t>;
    // Clamping keeps a huge number out of range. A plain cast would turn 4294967297 into 1, which
    // is a valid index.
    return static_cast<int32_t>(std::clamp<int64_t>(text.ParseInteger(), Limits::min(), Limits::max()));
}

template <typename T>
bool IsIndex(int32_t index, const Core::Types::Collections::ValBuffer<T>& buffer) {
    // The test for 1 comes first, since a negative index would become a large unsigned number in
    // the cast. With three entries, 1 to 3 pass; with none, nothing does.
    return index >= 1 && static_cast<uint32_t>(index) <= buffer.GetCount();
}

} // namespace

/// position[/texture coordinates[/normal]]
ObjParser::Corner ObjParser::Corner::Parse(const String& token) {
    Corner corner;
    int32_t* const indices[] = {&corner.position, &corner.textureCoordinates, &corner.normal};
    // Empty parts have to keep their place: "7//3" is position 7, no texture coordinates and
    // normal 3. Without them, the 3 would move to the texture coordinates.
    const auto parts = token.Split(U"/", false, true);
    // Parts after the third are ignored, as there is no field for them.
    for (uint32_t i = 0; i < std::min(parts.GetCount(), 3u); ++i) {
        if (!parts[i].IsNullOrEmpty())
            *indices[i] = ToIndex(parts[i]);
    }
    return corner;
}

void ObjParser::ReadLine(const String& line, uint32_t number) {
    // The blank belongs to the prefix, so that "v " doesn't match a "vt " or "vn " line and the
    // order of the rows doesn't matter. The limits count the keyword too, and the methods rely on
    // them when they index the tokens.
    static const Statement statements[] = {
        {U"mtllib ", 2, 2, &ObjParser::LoadLibrary, U"Broken material library 'mtllib'", Statement::Quotes},
        {U"usemtl ", 2, 2, &ObjParser::UseMaterial, U"Broken material reference 'usemtl'", Statement::Quotes},
        {U"v ", 4, 4, &ObjParser::AddPosition, U"Broken vertex 'v'"},
        {U"vt ", 3, 4, &ObjParser::AddTextureCoordinates, U"Broken or unsupported texture coordinate 'vt'"},
        {U"vn ", 4, 4, &ObjParser::AddNormal, U"Broken normal 'vn'"},
        {U"l ", 3, AnyNumber, &ObjParser::ReadLines, U"Broken or unsupported line 'l'"},
        {U"f ", 4, AnyNumber, &ObjParser::ReadFace, U"Broken or unsupported face 'f'"},
    };
    if (!hasAdvised_)
        AdviseAboutExporter(line);
    // Groups don't go through the table, because the name is the whole rest of the line, blanks
    // included. What follows has no material until the next usemtl.
    if (line.StartsWith(U"g ")) {
        conveyor_.AddGroup(line.SubstringFrom(2));
        material_ = nullptr;
        return;
    }
    ReadStatement(statements, line, number);
}

/// Most programs name themselves in the comments at the top.
void ObjParser::AdviseAboutExporter(const String& line) {
    // Setting the flag here means that a model gets this advice once, whichever way the search
    // ends.
    const auto advise = [this](const String& whatHappened) {
        hasAdvised_ = true;
        importer_.ReportAdvice(Format(U"{0} to Wavefront (OBJ) format. We recommend exporting to glTF "
                                      U"instead, for better compatibility.",
                                      whatHappened));
    };
    // The first line that is not a comment ends the search with the general wording; exporters
    // named in later comments are not looked for.
    if (!line.StartsWith(U"#"))
        return advise(U"This file was exported");
    const String comment = line.ToLower();
    for (const String& exporter : {String(U"Blender"), String(U"SketchUp"), String(U"Cinema 4D")}) {
        if (comment.GetView().find(exporter.ToLower().GetView()) != std::u32string_view::npos)
            return advise(Format(U"{0} exported this file", exporter));
    }
}

// Has to run before a usemtl that names one of the library's materials, since UseMaterial looks
// the name up at once.
void ObjParser::LoadLibrary(const Tokens& tokens) {
    importer_.LoadMaterialLibrary(source_, Format(U"{0}\\{1}", directory_, tokens[1]));
    importer_.ReportProgress();
}

void ObjParser::UseMaterial(const Tokens& tokens) {
    // An unknown name leaves null here, so the next faces go on without a material instead of
    // taking the previous one.
    material_ = importer_.FindMaterial(tokens[1]);
    if (!material_)
        importer_.ReportProblem(Format(U"Missing material '{0}'.", tokens[1]));
}

void ObjParser::AddPosition(const Tokens& tokens) {
    positions_.Add(ToVector(tokens));
}

void ObjParser::AddTextureCoordinates(const Tokens& tokens) {
    // A third coordinate is allowed but dropped. The texture scale is not applied yet, because the
    // material is known only when a face uses the entry.
    textureCoordinates_.Add({tokens[1].ParseFloat(), tokens[2].ParseFloat()});
}

void ObjParser::AddNormal(const Tokens& tokens) {
    normals_.Add(ToVector(tokens));
}

void ObjParser::ReadLines(const Tokens& tokens) {
    // Neighbouring tokens form segments: "l 1 2 3" gives 1-2 and 2-3. They are checked one by one,
    // so a bad index costs just the segments that touch it.
    for (uint32_t i = 1; i + 1 < tokens.GetCount(); ++i) {
        const int32_t start = Corner::Parse(tokens[i]).position;
        const int32_t end = Corner::Parse(tokens[i + 1]).position;
        if (IsIndex(start, positions_) && IsIndex(end, positions_))
            conveyor_.AddLine(material_, positions_[start - 1], positions_[end - 1]);
        else
            Report(U"Broken or unsupported vertex indexes in line 'l'");
    }
}

/// With more than four corners, a face becomes a fan of triangles.
void ObjParser::ReadFace(const Tokens& tokens) {
    ValBuffer<Corner> corners;
    for (uint32_t i = 1; i < tokens.GetCount(); ++i)
        corners.Add(Corner::Parse(tokens[i]));
    // Normals count only if every corner has one. This is decided before the split, so that all
    // triangles of a face are treated alike.
    const bool hasNormals =
        std::ranges::all_of(corners, [](const Corner& corner) { return corner.normal != Corner::Absent; });
    if (corners.GetCount() == 4)
        return AddFace<4>({corners[0], corners[1], corners[2], corners[3]}, hasNormals);
    // The triangles share the first corner: five corners give (0, 1, 2), (0, 2, 3) and (0, 3, 4),
    // and n corners give n - 2 triangles.
    for (uint32_t i = 1; i + 1 < corners.GetCount(); ++i)
        AddFace<3>({corners[0], corners[i], corners[i + 1]}, hasNormals);
}

template <size_t Count>
void ObjParser::AddFace(const std::array<Corner, Count>& corners, bool hasNormals) {
    // Has to come before the loop, which indexes the buffers without further checks. In a fan, a
    // bad corner drops the triangles that use it, and the others are still added.
    if (!std::ranges::all_of(corners, [this](const Corner& corner) { return IsValid(corner); }))
        return Report(U"Broken or unsupported vertex indexes in face 'f'");
    ImportConveyor::Vectors<Count> positions;
    ImportConveyor::Vectors<Count> normals;
    ImportConveyor::TextureCoordinates<Count> coordinates;
    for (size_t i = 0; i < Count; ++i) {
        positions[i] = positions_[corners[i].position - 1];
        // Without hasNormals, a corner may hold Absent here, which IsValid lets through, and the
        // index would be -2.
        if (hasNormals)
            normals[i] = normals_[corners[i].normal - 1];
        coordinates[i] = GetTextureCoordinates(corners[i]);
    }
    // The conveyor's methods take arrays of a fixed size, so the branch for the other size must
    // not be instantiated; a plain if would not compile.
    if constexpr (Count == 3) {
        if (hasNormals)
            conveyor_.AddTriangleWithNormals(material_, positions, normals, coordinates);
        else
            conveyor_.AddTriangle(material_, positions, coordinates);
    } else {
        if (hasNormals)
            conveyor_.AddQuadWithNormals(material_, positions, normals, coordinates);
        else
            conveyor_.AddQuad(material_, positions, coordinates);
    }
}

// The position is required, the other two may be absent. An index that is given has to exist, even
// for a normal that the face won't use because another corner lacks one.
bool ObjParser::IsValid(const Corner& corner) const {
    const auto mayUse = [](int32_t index, const auto& buffer) {
        return index == Corner::Absent || IsIndex(index, buffer);
    };
    return IsIndex(corner.position, positions_) && mayUse(corner.textureCoordinates, textureCoordinates_) &&
           mayUse(corner.normal, normals_);
}

// Needs a corner that has passed IsValid.
Vector2f ObjParser::GetTextureCoordinates(const Corner& corner) const {
    if (corner.textureCoordinates == Corner::Absent)
        return {};
    const Vector2f coordinates = textureCoordinates_[corner.textureCoordinates - 1];
    // The scale is that of the material in use now, so faces with different materials can share an
    // entry: (0.5, 0.25) with the scale (2, 3) becomes (1, 0.75).
    const Vector2f scale = material_ ? material_->textureScale : Vector2f{1, 1};
    return {coordinates.x * scale.x, coordinates.y * scale.y};
}

} // namespace Interoperability::WaveFront
