#pragma once

namespace Model::Base {
class Project;
}

namespace Model::Operations {

/// Changes the meshes of the selected statics.
class ReworkMeshOperation {
public:
    /// Draws an outline wherever faces meet at an angle.
    static void RefineEdges(Base::Project& project);
    /// Drawn lines become pipes of 5 cm.
    static void ConvertLinesToPipes(Base::Project& project);
};

} // namespace Model::Operations
