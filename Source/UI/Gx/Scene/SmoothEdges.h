#pragma once

#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Bodies/BodyModel.h"

#include <atomic>
#include <cstdint>
#include <mutex>
#include <span>
#include <utility>
#include <vector>

namespace UI::Gx {

/// The outlines that drawings of a mesh show from all sides, each with the corners at its ends. They are
/// marked, and don't only stand for a curve.
std::vector<std::pair<uint32_t, uint32_t>> FindOutlines(const Model::Base::BodyModel& mesh);

/// Where a round surface goes on from one triangle to the next. The edge belongs to no outline.
struct SmoothEdge {
    uint32_t corner; ///< of one face; the edge goes from here to the face's next corner.
    uint32_t otherFace;
};

/// Those of a mesh. They are looked for when somebody first wants them: light needs none.
class SmoothEdges : public Core::ReferenceCounted {
public:
    explicit SmoothEdges(const Model::Base::BodyModel& mesh) : mesh_(&mesh) {}

    /// On any thread. Returns when they are found.
    void Find();
    /// Leaves that to a worker.
    void FindSoon();
    bool AreFound() const { return areFound_; }
    /// None before they are found.
    std::span<const SmoothEdge> Get() const {
        return areFound_ ? std::span<const SmoothEdge>(edges_) : std::span<const SmoothEdge>();
    }

private:
    const Core::Types::Ref<const Model::Base::BodyModel> mesh_;
    std::vector<SmoothEdge> edges_;
    std::once_flag search_;
    std::atomic<bool> areFound_ = false;
    std::atomic<bool> isWorkerAsked_ = false;
};

} // namespace UI::Gx
