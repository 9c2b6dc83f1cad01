// Makes the models that every project may use.
//
//   Models NAME FILE
//
// The parts of the figure (ActorHeadBase, ...) become block trees, the spheres (Sphere, SimpleSphereIco)
// text.

#include "BlockTreeWriter.h"
#include "Models/Actor.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <map>
#include <string>
#include <string_view>

namespace {

/// To a file that is open already. Its state tells at the end whether all went well.
class StreamAdapter : public Core::IO::StreamWriter {
public:
    // Keeps a reference, so the stream must outlive the adapter.
    explicit StreamAdapter(std::ostream& stream) : stream_(stream) {}

    uint32_t GetPosition() const override { return static_cast<uint32_t>(stream_.tellp()); }
    // The stream holds on to an error once it has one, so a single question after the last write
    // covers all the writes before it.
    bool IsFailed() const override { return !stream_; }
    using StreamWriter::Write;
    // Overriding this one overload would hide the others of the base class, hence the using
    // declaration above.
    void Write(const void* data, uint32_t size) override {
        stream_.write(static_cast<const char*>(data), size);
    }
    void Flush() override { stream_.flush(); }
    // Flushes without closing: the stream belongs to the caller, and `main` still has to close it
    // and look at its state.
    void Finish() override { Flush(); }

private:
    std::ostream& stream_;
};

/// A triangle as the program reads it from block trees.
struct Record {
    Vector positions[3];
    Vector normals[3];
    float textureCoordinates[3][2];
    uint32_t edges; ///< No triangle is outlined.
};
// 36 bytes of positions, 36 of normals, 24 of texture coordinates and 4 of edges. The records go
// out as raw memory, so padding or a new field would shift all that follows in the file.
static_assert(sizeof(Record) == 100);

/// On plans.
struct LineRecord {
    Vector start;
    Vector end;
    uint32_t value;
};
// Written as raw memory too: 12 + 12 + 4 bytes.
static_assert(sizeof(LineRecord) == 28);

// The order of the corners decides the side. A triangle without area gives a vector of about 0
// instead of a division by zero.
Vector GetFaceNormal(const Record& record) {
    const auto& [a, b, c] = record.positions;
    const Vector normal = (b - a).Cross(c - a);
    return normal / std::max(normal.GetLength(), 1e-12f);
}

/// Textures lie on the side that the triangle faces most, at their full size.
void SetTextureCoordinates(Record& record) {
    // With the normal (0.9, 0.3, 0.1) x wins, and the texture takes z and y. If y wins it takes x
    // and z, otherwise x and y. A tie for the largest, or a normal of 0, also ends at x and y,
    // because both comparisons must be strict.
    const Vector normal = GetFaceNormal(record);
    const float x = std::abs(normal.x);
    const float y = std::abs(normal.y);
    const float z = std::abs(normal.z);
    for (int i = 0; i < 3; ++i) {
        const Vector& position = record.positions[i];
        float* const place = record.textureCoordinates[i];
        place[0] = x > y && x > z ? position.z : position.x;
        place[1] = y > x && y > z ? position.z : position.y;
    }
}

// Resolves the indices: positions are looked up through the corners, while normals are stored one
// per corner and are read straight by the corner's number. The count of corners must be a multiple
// of three.
std::vector<Record> CreateRecords(const Surface& surface) {
    std::vector<Record> records;
    for (size_t i = 0; i < surface.corners.size(); i += 3) {
        Record record{};
        for (size_t k = 0; k < 3; ++k) {
            record.positions[k] = surface.vertices[surface.corners[i + k]];
            record.normals[k] = surface.normals[i + k];
        }
        SetTextureCoordinates(record);
        records.push_back(record);
    }
    return records;
}

// A line of n points gives n - 1 separate pieces, so 4 points become 3 records. A line with one
// point or none gives nothing.
std::vector<LineRecord> CreateLines(const Surface& surface) {
    std::vector<LineRecord> records;
    for (const std::vector<Vector>& line : surface.lines)
        for (size_t i = 1; i < line.size(); ++i)
            records.push_back({line[i - 1], line[i], 0});
    return records;
}

// Each count comes from the same vector as the array that it describes, so the two can't drift
// apart. The tree is put together in memory first and reaches the stream in the last call.
void WriteActorPart(const Surface& surface, std::ostream& stream) {
    const std::vector<Record> records = CreateRecords(surface);
    const auto count = static_cast<uint32_t>(records.size());
    BlockTreeWriter resource("BodyResource");
    BlockTreeWriter& model = resource.Add("BodyModel");
    BlockTreeWriter& block = model.Add("PB");
    block.Add<uint32_t>("P", count);
    block.Add<uint32_t>("C", 0xFFC8C8C8);
    model.Add<uint32_t>("VNTEPolygonCount", count);
    model.Add("VNTEPolygons", records.data(), records.size() * sizeof(Record));
    const std::vector<LineRecord> lines = CreateLines(surface);
    model.Add<uint32_t>("LineCount", static_cast<uint32_t>(lines.size()));
    model.Add("Lines", lines.data(), lines.size() * sizeof(LineRecord));
    StreamAdapter writer(stream);
    resource.Write(writer);
}

/// Around the origin, with the radius 1. The triangles of an icosahedron are cut into four, again and again.
void WriteSphere(int cuts, std::ostream& stream) {
    // The squares of the two lengths add up to 1, so the twelve corners built from them already
    // lie on the sphere: about 0.851 and 0.526.
    const float longer = std::sqrt((5 + std::sqrt(5.0f)) / 10);
    const float shorter = std::sqrt((5 - std::sqrt(5.0f)) / 10);
    std::vector<Vector> points;
    for (const float a : {-shorter, shorter})
        for (const float b : {-longer, longer}) {
            points.push_back({a, b, 0});
            points.push_back({0, a, b});
            points.push_back({b, 0, a});
        }
    using Face = std::array<uint32_t, 3>;
    std::vector<Face> faces;
    // Neighbouring corners are twice the shorter length apart, about 1.05. The next distance is
    // about 1.70, so 1.1 parts them clearly.
    const auto isNeighbour = [&](uint32_t a, uint32_t b) {
        return (points[a] - points[b]).GetLength() < 1.1f;
    };
    for (uint32_t a = 0; a < 12; ++a)
        for (uint32_t b = a + 1; b < 12; ++b)
            for (uint32_t c = b + 1; c < 12; ++c)
                if (isNeighbour(a, b) && isNeighbour(b, c) && isNeighbour(c, a)) {
                    // The three indices come in rising order, which says nothing about the side.
                    // Since the origin is inside, a normal that points the same way as a corner
                    // looks outwards; otherwise two corners change places.
                    const Vector normal = (points[b] - points[a]).Cross(points[c] - points[a]);
                    faces.push_back(normal.Dot(points[a]) > 0 ? Face{a, b, c} : Face{a, c, b});
                }

    std::map<std::pair<uint32_t, uint32_t>, uint32_t> middles;
    const auto getMiddle = [&](uint32_t a, uint32_t b) {
        // The sorted pair lets both triangles at an edge find the same middle, whichever way they
        // run along it. The index offered is the one that the new point gets just below.
        const auto [place, isNew] = middles.emplace(std::minmax(a, b), static_cast<uint32_t>(points.size()));
        if (isNew) {
            // The sum points the same way as the middle, so dividing it by its length puts it on
            // the sphere without halving first.
            const Vector middle = points[a] + points[b];
            points.push_back(middle / middle.GetLength());
        }
        return place->second;
    };
    // Each round makes four triangles out of one, all with the same turning sense: 20, 80, 320,
    // 1280.
    for (int i = 0; i < cuts; ++i) {
        std::vector<Face> smaller;
        for (const auto& [a, b, c] : faces) {
            const uint32_t ab = getMiddle(a, b);
            const uint32_t bc = getMiddle(b, c);
            const uint32_t ca = getMiddle(c, a);
            smaller.insert(smaller.end(), {{a, ab, ca}, {ab, b, bc}, {ca, bc, c}, {ab, bc, ca}});
        }
        faces = std::move(smaller);
    }

    // The points go out twice, as positions and as normals: on a sphere of radius 1 around the
    // origin they are the same.
    for (const char* const kind : {"v", "vn"})
        for (const Vector& point : points)
            stream << kind << ' ' << point.x << ' ' << point.y << ' ' << point.z << '\n';
    for (const Face& face : faces) {
        stream << 'f';
        // Wavefront OBJ counts from 1, and the empty place between the slashes stands for the
        // missing texture coordinate.
        for (const uint32_t corner : face)
            stream << ' ' << corner + 1 << "//" << corner + 1;
        stream << '\n';
    }
}

// Tells whether the name is known. For parts of the figure, a surface without triangles means that
// it isn't.
bool WriteModel(const std::string& name, std::ostream& stream) {
    if (name == "Sphere" || name == "SimpleSphereIco") {
        WriteSphere(name == "Sphere" ? 3 : 1, stream);
        return true;
    }
    const Surface surface = CreateActorPart(name);
    WriteActorPart(surface, stream);
    return surface.GetTriangleCount() != 0;
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fputs("usage: Models NAME FILE\n", stderr);
        return 2;
    }
    // Binary, so that no line ending is translated in the middle of raw floats.
    std::ofstream stream(argv[2], std::ios::binary);
    if (!WriteModel(argv[1], stream)) {
        std::fprintf(stderr, "there is no model %s\n", argv[1]);
        return 2;
    }
    // Closing writes out what is still buffered, so a full disk may show only here. A file that
    // couldn't be opened is noticed by the same test.
    stream.close();
    if (!stream) {
        std::perror(argv[2]);
        return 1;
    }
}
