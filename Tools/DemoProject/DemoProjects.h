#pragma once

#include <cstdint>
#include <memory>

namespace Model::Base {
class Project;
}

/// Makes projects for tests and for the first look at the program. Each call gives the same project, with the
/// same identities.
class DemoProjects {
public:
    /// One live view, and nothing else: a useful project can't be smaller.
    static std::unique_ptr<Model::Base::Project> CreateSmallest();
    /// The one beside the program. It has something of every class.
    static std::unique_ptr<Model::Base::Project> CreateDemo();
    /// Focus planes in groups of nine, on 20 layers, with three scenes in which every fourth group takes
    /// part.
    static std::unique_ptr<Model::Base::Project> CreateLarge(uint32_t planes);
};
