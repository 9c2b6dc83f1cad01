#pragma once

#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/String.h"
#include "Interoperability/WaveFront/Importer.h"

#include <array>
#include <cstddef>

namespace Interoperability::WaveFront {

/// Takes what an importer reads, in the order of the file, and makes something of it. Unless told otherwise,
/// it does without normals, and without everything else.
class ImportConveyor {
public:
    using Material = Importer::Material; ///< Null for parts without one.
    using Vector3f = Core::Types::Composite::Vector3f;
    template <size_t Count>
    using Vectors = std::array<Vector3f, Count>;
    template <size_t Count>
    using TextureCoordinates = std::array<Core::Types::Composite::Vector2f, Count>;

    virtual void AddGroup(const Core::Types::String&) {}
    virtual void AddLine(const Material*, const Vector3f&, const Vector3f&) {}
    virtual void AddTriangle(const Material*, const Vectors<3>&, const TextureCoordinates<3>&) {}
    virtual void AddTriangleWithNormals(const Material* material, const Vectors<3>& positions,
                                        const Vectors<3>&, const TextureCoordinates<3>& coordinates) {
        AddTriangle(material, positions, coordinates);
    }
    virtual void AddQuad(const Material*, const Vectors<4>&, const TextureCoordinates<4>&) {}
    virtual void AddQuadWithNormals(const Material* material, const Vectors<4>& positions, const Vectors<4>&,
                                    const TextureCoordinates<4>& coordinates) {
        AddQuad(material, positions, coordinates);
    }
    /// The file has ended, or the import was cancelled.
    virtual void Finish() {}

protected:
    ~ImportConveyor() = default;
};

} // namespace Interoperability::WaveFront
