#pragma once

#include "DemoProject/Theme.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Model::Base {
class Project;
}

/// Makes projects for tests and for the first look at the program. Each call gives the same project, with the
/// same identities.
class DemoProjects {
public:
    /// One live view, and nothing else: a useful project can't be smaller.
    static std::unique_ptr<Model::Base::Project> CreateSmallest();
    /// The one beside the program: a show as a designer would open it.
    static std::unique_ptr<Model::Base::Project> CreateDemo();

    /// Every class and type of object. The rows stand behind each other, and each has a view in which it is
    /// alone.
    static std::unique_ptr<Model::Base::Project> CreateCollection(std::span<const CollectionRow> rows);
    static std::vector<CollectionRow> GetRows();

    /// Focus planes and statics in groups of nine, on 20 layers, with three scenes in which every fourth
    /// group takes part; and moving heads.
    static std::unique_ptr<Model::Base::Project> CreateLarge(uint32_t objects, uint32_t heads);
};
