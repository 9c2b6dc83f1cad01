/*
 * Finds models that are copies of one another, apart from a shift or a turn. Models are kept by
 * pointer in lists under their counts of positions and lines, so a search compares only those of
 * equal size. The comparison tries a plain shift first, then a turn that it derives from three
 * points. Points are compared index by index, so both models must list them in the same order.
 */
#include "Model/Operations/Selection/ModelIndex.h"

#include "Core/Types/Composite/Matrix4f.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

namespace Model::Operations {

using Base::BodyModel;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// The corners of all triangles, then both ends of each line.
class Points {
public:
    // Keeps references to the buffers, so the model must outlive it.
    explicit Points(const BodyModel& model)
        : positions_(model.positions), lines_(model.lines),
          count_(positions_.GetCount() + 2 * lines_.GetCount()) {}

    uint32_t GetCount() const { return count_; }
    const Vector3f& operator[](uint32_t i) const {
        if (i < positions_.GetCount())
            return positions_[i];
        const uint32_t end = i - positions_.GetCount();
        const BodyModel::Line& line = lines_[end / 2];
        return end % 2 ? line.end : line.start;
    }

private:
    const BodyModel::ValBuffer<Vector3f>& positions_;
    const BodyModel::ValBuffer<BodyModel::Line>& lines_;
    const uint32_t count_;
};

struct Pair {
    uint32_t first;
    uint32_t second;
};

class Comparison {
public:
    Comparison(const BodyModel& a, const BodyModel& b, float tolerance)
        : a_(a), b_(b), tolerance_(tolerance) {}

    bool AreMoved() const {
        const Vector3f offset = b_[0] - a_[0];
        return AreAll([&](uint32_t i) { return IsNear(a_[i], b_[i] - offset); });
    }

    bool AreTurned() const {
        const std::optional<Pair> others = FindCorner();
        if (!HaveEqualSteps() || !others)
            return false;
        const auto [i, k] = *others;
        // Three points fix the move from b to a but say nothing of the rest, so each point is then
        // tested with it.
        const Matrix4f move = Matrix4f::AlignTriangles({a_[0], a_[i], a_[k]}, {b_[0], b_[i], b_[k]});
        return AreAll([&](uint32_t j) { return IsNear(a_[j], move.TransformPoint(b_[j])); });
    }

private:
    template <typename Function>
    bool AreAll(Function function) const {
        for (uint32_t i = 0; i < a_.GetCount(); ++i) {
            if (!function(i))
                return false;
        }
        return true;
    }

    bool IsNear(const Vector3f& first, const Vector3f& second) const {
        const Vector3f way = first - second;
        // The tolerance holds per axis, not for the straight distance.
        return std::max({std::abs(way.x), std::abs(way.y), std::abs(way.z)}) <= tolerance_;
    }

    /// From each point to the next: rules most models out.
    bool HaveEqualSteps() const {
        return AreAll([&](uint32_t i) {
            // Point 0 is measured from the last one, which closes the ring.
            const uint32_t previous = (i ? i : a_.GetCount()) - 1;
            const float difference = (a_[i] - a_[previous]).GetLength() - (b_[i] - b_[previous]).GetLength();
            return std::abs(difference) <= tolerance_;
        });
    }

    /// Two points that make a triangle with the first one, in both models.
    std::optional<Pair> FindCorner() const {
        // A tenth of a degree: in a flatter corner, the turn about its line would be badly
        // defined.
        constexpr float MinAngle = std::numbers::pi_v<float> / 1800;
        const auto isApart = [this](uint32_t i, uint32_t from) {
            return !IsNear(a_[i], a_[from]) && !IsNear(b_[i], b_[from]);
        };
        const auto isCorner = [](const Points& points, uint32_t i, uint32_t k) {
            const float angle = (points[i] - points[0]).AngleTo(points[k] - points[0]);
            return angle >= MinAngle && angle <= std::numbers::pi_v<float> - MinAngle;
        };
        uint32_t i = 1;
        while (i < a_.GetCount() && !isApart(i, 0))
            ++i;
        // If no point lies apart from the first, i equals the count and the loop doesn't run.
        // Points on one line give no corner either, so such models can match by a shift alone.
        for (uint32_t k = i + 1; k < a_.GetCount(); ++k) {
            if (isApart(k, 0) && isApart(k, i) && isCorner(a_, i, k) && isCorner(b_, i, k))
                return Pair{i, k};
        }
        return {};
    }

    const Points a_;
    const Points b_;
    const float tolerance_;
};

} // namespace

ModelIndex::Size ModelIndex::GetSize(const BodyModel& model) {
    return {model.positions.GetCount(), model.lines.GetCount()};
}

void ModelIndex::Add(const BodyModel& model) {
    // Creates an empty list when the size is new.
    std::vector<const BodyModel*>& equal = models_[GetSize(model)];
    if (std::ranges::find(equal, &model) == equal.end())
        equal.push_back(&model);
}

const BodyModel* ModelIndex::Find(const BodyModel& model, float tolerance) const {
    const auto found = models_.find(GetSize(model));
    if (found == models_.end())
        return nullptr;
    for (const BodyModel* const candidate : found->second) {
        if (candidate == &model || AreCopies(model, *candidate, tolerance))
            return candidate;
    }
    return nullptr;
}

// The loops run to the count of a, so b needs equal counts; Find ensures this by looking up the
// size.
bool ModelIndex::AreCopies(const BodyModel& a, const BodyModel& b, float tolerance) {
    const Comparison comparison(a, b, tolerance);
    // The test for empty models must come first, since both comparisons read point 0.
    return Points(a).GetCount() == 0 || comparison.AreMoved() || comparison.AreTurned();
}

} // namespace Model::Operations
