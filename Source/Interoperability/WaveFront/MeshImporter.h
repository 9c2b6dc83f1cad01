#pragma once

#include "Core/Types/Composite/Mesh.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"

namespace Interoperability::WaveFront {

class MeshImporter {
public:
    /// The faces of a model in the asset pack, without materials; those without normals have zeros. Null when
    /// there is no such item.
    static Core::Types::Ref<Core::Types::Composite::Mesh> ImportMesh(const Core::Types::String& name);
};

} // namespace Interoperability::WaveFront
