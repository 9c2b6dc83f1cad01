#pragma once

#include "Model/Base/Bodies/BodyModel.h"

#include <map>
#include <utility>
#include <vector>

namespace Model::Operations {

/// Finds meshes again that were imported once for each of their copies: moved or turned, but point for point
/// the same. It only looks at the models, which must stay.
class ModelIndex {
public:
    using BodyModel = Base::BodyModel;

    void Add(const BodyModel& model);
    /// One that was added, or null. In no direction may two points be farther apart than the tolerance.
    const BodyModel* Find(const BodyModel& model, float tolerance) const;

    /// For models with equally many points.
    static bool AreCopies(const BodyModel& a, const BodyModel& b, float tolerance);

private:
    using Size = std::pair<uint32_t, uint32_t>; ///< Positions and lines.

    static Size GetSize(const BodyModel& model);

    std::map<Size, std::vector<const BodyModel*>> models_;
};

} // namespace Model::Operations
