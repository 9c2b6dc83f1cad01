/*
 * Groups trusses into chains with a forest of pointers: each truss starts as its own root, and
 * roots merge where connection points of their trusses meet. The constructor fills next_ first,
 * then cells_, and joins last, because joining looks things up in both. Afterwards two of the
 * given trusses belong together when Find returns the same root for them.
 */
#include "Model/Operations/Selection/TrussChains.h"

#include "Model/Base/Trusses/Truss.h"

#include <cmath>
#include <numbers>

namespace Model::Operations {

using Base::Truss;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr double CellSize = 0.001; ///< So far may two points be apart that count as one.
constexpr float MaxBend = 0.01f;   ///< In radians.

/// Of the cell that lies so many cells aside. Two cells may share a number, which only costs time.
uint64_t GetCell(const Vector3f& point, int x, int y, int z) {
    const auto getIndex = [](float value, int offset) {
        // Rounding down keeps the cells equally wide across zero: -0.0004 falls into cell -1, not
        // into 0 together with 0.0004.
        return static_cast<uint64_t>(static_cast<int64_t>(std::floor(value / CellSize)) + offset);
    };
    return getIndex(point.x, x) * 73856093 ^ getIndex(point.y, y) * 19349663 ^
           getIndex(point.z, z) * 83492791;
}

} // namespace

TrussChains::TrussChains(const std::vector<const Truss*>& trusses) {
    for (const Truss* const truss : trusses)
        next_[truss] = truss;
    for (const Truss* const truss : trusses)
        AddConnections(*truss);
    for (const auto& [cell, connection] : cells_)
        JoinNeighbours(connection);
}

const Truss* TrussChains::Find(const Truss& truss) const {
    const auto found = next_.find(&truss);
    if (found == next_.end())
        return nullptr;
    const Truss* last = found->second;
    while (next_.at(last) != last)
        last = next_.at(last);
    return last;
}

void TrussChains::AddConnections(const Truss& truss) {
    const Base::StoredBodyModel* const mesh = truss.body->model.Get().Get();
    if (!mesh)
        return;
    const Matrix4f& place = truss.GetTransformation();
    for (const auto& [position, direction] : mesh->GetModel().guideLines) {
        const Connection connection{&truss, place.TransformPoint(position),
                                    place.TransformDirection(direction)};
        cells_.emplace(GetCell(connection.position, 0, 0, 0), connection);
    }
}

void TrussChains::JoinNeighbours(const Connection& connection) {
    const auto faces = [&connection](const Connection& other) {
        // Ends that face each other have directions nearly pi apart. A connection also meets
        // itself here, but its angle of 0 leaves pi, far above MaxBend.
        return (other.position - connection.position).GetLength() < CellSize &&
               std::numbers::pi_v<float> - other.direction.AngleTo(connection.direction) < MaxBend;
    };
    // Points closer than a cell's width may lie on both sides of a border, so the adjacent cells
    // are searched too. Cell 5 gives the offsets 1, 0 and -1.
    for (int cell = 0; cell < 27; ++cell) {
        const auto [first, last] =
            cells_.equal_range(GetCell(connection.position, cell % 3 - 1, cell / 3 % 3 - 1, cell / 9 - 1));
        for (auto other = first; other != last; ++other) {
            if (!faces(other->second))
                continue;
            const Truss* const end = Find(*connection.truss);
            // If both share a root already, it is pointed at itself again, so no cycle arises.
            next_[end] = Find(*other->second.truss);
            next_[connection.truss] = next_[end]; // Keeps the ways short.
        }
    }
}

} // namespace Model::Operations
