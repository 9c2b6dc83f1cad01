/*
 * Checks the reader of OBJ models and their material libraries by recording what it does. Protocol
 * is both the importer and the conveyor that it reports to, so geometry, messages and the end all
 * land in one text, in the order in which they happen. Each test feeds in a model, takes the text
 * and compares it as a whole, so a step too many or in the wrong place fails as well as a missing
 * one.
 */
#include "Interoperability/WaveFront/Importer.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Interoperability/WaveFront/ImportConveyor.h"
#include "TemporaryFolder.h"
#include "TestPack.h"

#include <gtest/gtest.h>

#include <sstream>
#include <string>

using namespace Interoperability::WaveFront;
using Core::Types::String;

namespace {

/// Writes down everything that an importer does, a line for each step. Points are known by their x.
class Protocol : public Importer, public ImportConveyor {
public:
    using Material = Importer::Material;

    // Empties the text, so the next call returns only what has happened since.
    std::string Take() {
        std::string text = text_.str();
        text_.str({});
        return text;
    }

    std::string Import(const std::string& obj, const String& directory = U"Models") {
        Core::IO::MemoryStreamReader reader(obj.data(), static_cast<uint32_t>(obj.size()));
        // ParseObj writes its steps to the same stream while it is evaluated, so "cancelled" comes
        // after them.
        text_ << (ParseObj(Source::File, reader, directory, *this) ? "" : "cancelled\n");
        return Take();
    }

    // Says yes exactly once, at the call that finds the counter at zero. With 8, eight calls pass
    // and the ninth cancels.
    bool IsCancelled() override { return linesLeft-- == 0; }
    void ReportInformation(const String& text) override { Write(text); }
    void ReportProblem(const String& text) override { Write(text); }
    // Advice is left out unless a test asks for it, so the other tests needn't expect it.
    void ReportAdvice(const String& text) override {
        if (showAdvice)
            Write(text);
    }

    void AddGroup(const String& name) override { text_ << "group " << name.ToStdString() << '\n'; }
    void AddLine(const Material*, const Vector3f& start, const Vector3f& end) override {
        text_ << "line " << start.x << ' ' << end.x << '\n';
    }
    void AddTriangle(const Material* material, const Vectors<3>& positions,
                     const TextureCoordinates<3>& coordinates) override {
        WriteFace("triangle", material, positions, coordinates);
    }
    void AddTriangleWithNormals(const Material* material, const Vectors<3>& positions,
                                const Vectors<3>& normals,
                                const TextureCoordinates<3>& coordinates) override {
        // Writes only the beginning of the line, which AddTriangle completes: "normal 1 triangle 1
        // 2 3".
        text_ << "normal " << normals[2].y << ' ';
        AddTriangle(material, positions, coordinates);
    }
    void AddQuad(const Material* material, const Vectors<4>& positions,
                 const TextureCoordinates<4>& coordinates) override {
        WriteFace("quad", material, positions, coordinates);
    }
    void Finish() override { text_ << "end\n"; }

    int linesLeft = 1'000'000;
    bool showAdvice = false;

private:
    void Write(const String& text) { text_ << text.ToStdString() << '\n'; }

    template <size_t Count>
    void WriteFace(const char* kind, const Material* material, const Vectors<Count>& positions,
                   const TextureCoordinates<Count>& coordinates) {
        text_ << kind;
        for (const Vector3f& position : positions)
            text_ << ' ' << position.x;
        // Only the first corner is shown, and an x of 0 counts as no coordinate. A test that wants
        // to see coordinates has to give this corner another x.
        if (coordinates[0].x != 0)
            text_ << " at " << coordinates[0].x << ' ' << coordinates[0].y;
        if (material)
            text_ << " of " << material->name.ToStdString();
        text_ << '\n';
    }

    std::ostringstream text_;
};

const std::string FivePoints =
    "v 1 0 0\nv 2 0 0\nv 3 0 0\nv 4 0 0\nv 5 0 0\nvt 0.5 0.25\nvn 0 1 0\n"; // 7 lines

} // namespace

TEST(WaveFrontImporter, ReadsEachStatement) {
    const std::string badFace = "Broken or unsupported vertex indexes in face 'f' statement on line 8.\n";
    struct Case {
        const char* line;
        std::string steps;
    };
    // Larger faces become a fan around their first corner. A bad index costs only the triangles
    // that use it: in "f 1 2 9 4 5", 1 2 9 and 1 9 4 are reported and 1 4 5 remains. Normals count
    // only if all three corners have them. Indexes are absolute, so negative ones, 0 and those
    // beyond the list are refused. Points added by a case continue the numbering, as 6 does.
    // Unknown statements, an upper-case "F" and a bare "f" pass without a message.
    const Case cases[] = {
        {"f 1 2 3", "triangle 1 2 3\n"},
        {"  f 1 2 3 \t", "triangle 1 2 3\n"},
        {"f 1 2 3 4", "quad 1 2 3 4\n"},
        {"f 1 2 3 4 5", "triangle 1 2 3\ntriangle 1 3 4\ntriangle 1 4 5\n"},
        {"f 1//1 2//1 3//1", "normal 1 triangle 1 2 3\n"},
        {"f 1 2 3//1", "triangle 1 2 3\n"},
        {"f 1/1/1 2/1/1 3/1/1/9", "normal 1 triangle 1 2 3 at 0.5 0.25\n"},
        {"f -3 -2 -1", badFace},
        {"f 1 2 0", badFace},
        {"f 1 2 99999999999", badFace},
        {"f 1 2/2 3", badFace},
        {"f 1 2 3//2", badFace},
        {"f 1 2 9 4 5", badFace + badFace + "triangle 1 4 5\n"},
        {"f 1 2", "Broken or unsupported face 'f' statement on line 8.\n"},
        {"l 1 2 9", "line 1 2\nBroken or unsupported vertex indexes in line 'l' statement on line 8.\n"},
        {"l 1/1 3", "line 1 3\n"},
        {"l 1", "Broken or unsupported line 'l' statement on line 8.\n"},
        {"v 1,5 0 0\nl 6 2", "line 1 2\n"},
        {"v 1 2 3 1", "Broken vertex 'v' statement on line 8.\n"},
        {"vt 1", "Broken or unsupported texture coordinate 'vt' statement on line 8.\n"},
        {"vn 0 0", "Broken normal 'vn' statement on line 8.\n"},
        {"vt 1 2 3\nf 1/2 2 3", "triangle 1 2 3 at 1 2\n"},
        {"g Left wing", "group Left wing\n"},
        {"v\t1\t2\t3\no name\n\ns off\nF 1 2 3\nf", ""},
        {"usemtl Red", "Missing material 'Red'.\n"},
        {"usemtl", ""},
        {"usemtl light red", "Broken material reference 'usemtl' statement on line 8.\n"},
        {"mtllib a b", "Broken material library 'mtllib' statement on line 8.\n"},
    };
    // Each case gets a new importer, as points left from another one would shift the indexes.
    for (const Case& one : cases)
        EXPECT_EQ(Protocol().Import(FivePoints + one.line), one.steps + "end\n") << one.line;
    EXPECT_EQ(Protocol().Import(""), "end\n");

    Protocol cancelled;
    // Seven lines of points and the first face get through, the second face doesn't. Finish is
    // called even so, before ParseObj returns false.
    cancelled.linesLeft = 8;
    EXPECT_EQ(cancelled.Import(FivePoints + "f 1 2 3\nf 3 2 1"), "triangle 1 2 3\nend\ncancelled\n");
}

TEST(WaveFrontImporter, AdvisesAboutTheExporterOnce) {
    const std::string advice = " to Wavefront (OBJ) format. We recommend exporting to glTF instead, for "
                               "better compatibility.\nend\n";
    // The exporter is recognised regardless of case and not only in the first comment. The first
    // case names two programs but gets one piece of advice.
    const std::pair<const char*, std::string> cases[] = {
        {"# made\n# by SKETCHUP\n# Blender\nv 1 2 3", "SketchUp exported this file" + advice},
        {"\n# Blender", "This file was exported" + advice},
        {"# made", "end\n"},
    };
    for (const auto& [text, steps] : cases) {
        Protocol protocol;
        protocol.showAdvice = true;
        EXPECT_EQ(protocol.Import(text), steps) << text;
    }
}

TEST(WaveFrontImporter, ReadsMaterialLibraries) {
    const TemporaryFolder folder;
    const std::string& path = folder.GetPath();
    folder.Write("look.mtl", "Kd 1 1 1\n"
                             "newmtl \"dark red\"\nKd 1 0.5 0\nKa 1.5 0 0\nKs spectral a 1\n"
                             "map_Kd -s 2 3 -o 1 textures/none.png\n"
                             "newmtl plain\nKa 1\nmap_Kd -s 2 none.png\n"
                             "newmtl plain\nKd 0 0 0\n"
                             "newmtl too many\nKd 0.1 0.1 0.1\n");
    Protocol protocol;
    // A texture that fails to load is reported, but its material can still be used. The scale of
    // "dark red" turns 0.5 0.25 into 0.5 * 2 = 1 and 0.25 * 3 = 0.75, while "plain", with a single
    // number, leaves the coordinates as they are. After "g body" the triangle has no material: a
    // group ends the one in use.
    EXPECT_EQ(protocol.Import(FivePoints + "mtllib look.mtl\n"
                                           "usemtl \"dark red\"\nf 1/1 2 3\n"
                                           "usemtl plain\nf 1/1 2 3\n"
                                           "g body\nf 1/1 2 3\n",
                              String::FromUtf8(path)),
              "Loading material library '" + path +
                  "\\look.mtl'..\n"
                  "Unsupported specular reflection 'Ks' statement on line 5.\n"
                  "Failed to load texture file '" +
                  path +
                  "\\textures\\none.png'.\n"
                  "Broken ambient reflection 'Ka' statement on line 8.\n"
                  "Failed to load texture file '" +
                  path +
                  "\\none.png'.\n"
                  "Broken material 'newmtl' statement on line 12.\n"
                  "triangle 1 2 3 at 1 0.75 of dark red\n"
                  "triangle 1 2 3 at 0.5 0.25 of plain\n"
                  "group body\n"
                  "triangle 1 2 3 at 0.5 0.25\n"
                  "end\n");
    const Importer::Material* const red = protocol.FindMaterial(U"dark red");
    ASSERT_TRUE(red);
    // 0.5 * 255 is 127.5, cut to 0x7F.
    EXPECT_EQ(red->diffuse, Core::Types::Color(0xFFFF7F00));
    // 1.5 * 255 is cut to 382, of which the low byte is 126, or 0x7E.
    EXPECT_EQ(red->ambient, Core::Types::Color(0xFF7E0000)); // too bright, it begins anew
    EXPECT_EQ(protocol.FindMaterial(U"plain")->diffuse, Core::Types::Color(0xFFFFFFFF));

    EXPECT_FALSE(protocol.LoadMaterialLibrary(Importer::Source::File, U"/none/look.mtl"));
    EXPECT_EQ(protocol.Take(), "Loading material library '/none/look.mtl'..\n"
                               "Failed to read file '/none/look.mtl'.\n");
}

TEST(WaveFrontImporter, FindsModelsInTheAssetPack) {
    const TestPack pack(
        {{"Models/Chair.obj", "mtllib Chair.mtl\ng seat"}, {"Models/Chair.mtl", "newmtl wood"}});
    Protocol protocol;
    // A library that can't be located is reported, but doesn't stop the model from being imported.
    EXPECT_TRUE(protocol.ImportResource(U"Models/Chair.obj", protocol));
    EXPECT_EQ(protocol.Take(), "Loading model file 'Models/Chair.obj'..\n"
                               "Loading material library 'Models\\Chair.mtl'..\n"
                               "Failed to locate resource 'Models\\Chair.mtl'.\n"
                               "group seat\n"
                               "end\n");
    EXPECT_TRUE(protocol.LoadMaterialLibrary(Importer::Source::Resource, U"Models/Chair.mtl"));
    EXPECT_TRUE(protocol.FindMaterial(U"wood"));
    // Drops the messages of loading the library, so that the last comparison sees only those about
    // the table.
    protocol.Take();
    // Without the model nothing is parsed, so there is no "end" in the text.
    EXPECT_FALSE(protocol.ImportResource(U"Models/Table.obj", protocol));
    EXPECT_EQ(protocol.Take(), "Loading model file 'Models/Table.obj'..\n"
                               "Failed to locate resource 'Models/Table.obj'.\n");
}
