#pragma once

#include "Core/Types/Composite/Matrix4f.h"

#include <vector>

namespace Model::Base {
class Object;
class Project;
} // namespace Model::Base

namespace Model::Operations {

/// Copies objects, within a project or into another one, with all that they need there: layers, materials
/// with their texture generators, gobos, frame lists, plot symbols. What rides on a motion fixture that is
/// copied, too, rides on the copy.
class CloneSelectionOperation {
public:
    enum class Layers {
        All,  ///< Those without objects, too.
        Used, ///< by any object of the source
        None,
    };
    enum class Flag { None, Selected, Marked };

    struct Options {
        /// Where the objects are from; null within a project.
        Base::Project* source = nullptr;
        Layers layers = Layers::None;
        Flag flag = Flag::Selected; ///< that the copies get
        Core::Types::Composite::Matrix4f matrix{};
    };

    /// What can't be copied, such as cameras, is left out.
    static void Run(const std::vector<Base::Object*>& objects, Base::Project& target, const Options& options);
};

} // namespace Model::Operations
