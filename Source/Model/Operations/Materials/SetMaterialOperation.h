#pragma once

#include "Model/Base/Records/FilterMode.h"

#include <cstdint>
#include <vector>

namespace Model::Base {
class Material;
class Project;
} // namespace Model::Base

namespace Model::Operations {

/// Covers scenery with a material.
class SetMaterialOperation {
public:
    static constexpr uint32_t AllParts = 0;

    /// The ids of the parts among which the user can choose: those of generated scenery that take a material.
    static std::vector<uint32_t> GetParts(Base::Project& project, Base::FilterMode filterMode);
    /// Each object gets a copy, and the project's list one, too. Without a material, theirs is taken away.
    /// The part counts for generated scenery alone.
    static void Run(Base::Project& project, Base::FilterMode filterMode, const Base::Material* material,
                    uint32_t partId = AllParts);
};

} // namespace Model::Operations
