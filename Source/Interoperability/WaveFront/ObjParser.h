/*
 * Declares the parser that keeps the state of one model between calls of ReadLine. The buffers
 * grow over the whole model and are not cleared at a group, since the indexes in faces count from
 * its beginning. The current material and the conveyor complete the state, so a model needs a
 * parser of its own, and its lines have to come in their order.
 */
#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "Interoperability/WaveFront/ImportConveyor.h"
#include "Interoperability/WaveFront/StatementParser.h"

#include <array>
#include <cstddef>

namespace Interoperability::WaveFront {

/// Understands the lines of one model.
class ObjParser : private StatementParser<ObjParser> {
public:
    using String = Core::Types::String;

    ObjParser(Importer& importer, Importer::Source source, const String& directory, ImportConveyor& conveyor)
        : StatementParser(importer), source_(source), directory_(directory), conveyor_(conveyor) {}

    void ReadLine(const String& line, uint32_t number);

private:
    // The base class casts itself to ObjParser to call the methods in the table. As the
    // inheritance is private, that cast compiles only for a friend.
    friend class StatementParser<ObjParser>;

    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    template <typename T>
    using ValBuffer = Core::Types::Collections::ValBuffer<T>;

    /// Places in the buffers, from 1; negative ones, which count from the end, are not supported.
    struct Corner {
        // Can't be mistaken for a place in a buffer, because those begin at 1.
        static constexpr int32_t Absent = -1;

        static Corner Parse(const String& token);

        int32_t position = Absent;
        int32_t textureCoordinates = Absent;
        int32_t normal = Absent;
    };

    void AdviseAboutExporter(const String& line);

    void LoadLibrary(const Tokens& tokens);
    void UseMaterial(const Tokens& tokens);
    void AddPosition(const Tokens& tokens);
    void AddTextureCoordinates(const Tokens& tokens);
    void AddNormal(const Tokens& tokens);
    void ReadLines(const Tokens& tokens);
    void ReadFace(const Tokens& tokens);

    // Defined in the source file, where ReadFace instantiates it for 3 and 4 corners; other
    // sources can't instantiate it.
    template <size_t Count>
    void AddFace(const std::array<Corner, Count>& corners, bool hasNormals);
    bool IsValid(const Corner& corner) const;
    Vector2f GetTextureCoordinates(const Corner& corner) const;

    const Importer::Source source_;
    const String directory_;
    // Not owned; it has to outlive the parser.
    ImportConveyor& conveyor_;
    ValBuffer<Vector3f> positions_;
    ValBuffer<Vector2f> textureCoordinates_;
    ValBuffer<Vector3f> normals_;
    // Null before the first usemtl, after a group line and after an unknown name.
    const Importer::Material* material_ = nullptr;
    bool hasAdvised_ = false;
};

} // namespace Interoperability::WaveFront
