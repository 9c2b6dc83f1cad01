/*
 * Collects the faces of a model as triangles of a mesh, dropping materials, texture coordinates
 * and lines. Faces without normals are passed on to the functions for those with them, and quads
 * are split in two.
 */
#include "Interoperability/WaveFront/MeshImporter.h"

#include "Interoperability/WaveFront/ImportConveyor.h"

namespace Interoperability::WaveFront {

using Core::Types::MakeRef;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Composite::Mesh;

namespace {

class MeshImportConveyor : public ImportConveyor {
public:
    explicit MeshImportConveyor(Mesh& mesh) : mesh_(mesh) {}

    // The base class forwards the other way, from the function with normals to this one. Both must
    // stay overridden, or the two would call each other without end; the same holds for quads.
    void AddTriangle(const Material* material, const Vectors<3>& positions,
                     const TextureCoordinates<3>& coordinates) override {
        AddTriangleWithNormals(material, positions, {}, coordinates);
    }

    void AddTriangleWithNormals(const Material*, const Vectors<3>& positions, const Vectors<3>& normals,
                                const TextureCoordinates<3>&) override {
        mesh_.triangles.Add(
            {{positions[0], positions[1], positions[2]}, {normals[0], normals[1], normals[2]}});
    }

    void AddQuad(const Material* material, const Vectors<4>& positions,
                 const TextureCoordinates<4>& coordinates) override {
        AddQuadWithNormals(material, positions, {}, coordinates);
    }

    void AddQuadWithNormals(const Material*, const Vectors<4>& positions, const Vectors<4>& normals,
                            const TextureCoordinates<4>&) override {
        // A fan around corner 0: the triangles 0, 1, 2 and 0, 2, 3 share a diagonal and keep the
        // direction of the quad.
        for (const int i : {1, 2})
            mesh_.triangles.Add(
                {{positions[0], positions[i], positions[i + 1]}, {normals[0], normals[i], normals[i + 1]}});
    }

private:
    Mesh& mesh_;
};

} // namespace

Ref<Mesh> MeshImporter::ImportMesh(const String& name) {
    const auto mesh = MakeRef<Mesh>();
    MeshImportConveyor conveyor(*mesh);
    // After a cancellation, the partly filled mesh is dropped.
    return Importer().ImportResource(name, conveyor) ? mesh : nullptr;
}

} // namespace Interoperability::WaveFront
