#pragma once

#include "Core/Types/Composite/Vector3f.h"

#include <cstdint>
#include <unordered_map>
#include <vector>

namespace Model::Base {
class Truss;
}

namespace Model::Operations {

/// Which trusses are joined: directly, or through others. Two of them are joined where connection points
/// coincide and face each other.
class TrussChains {
public:
    explicit TrussChains(const std::vector<const Base::Truss*>& trusses);

    /// One truss of a chain stands for all of it. Null for a truss that wasn't among them.
    const Base::Truss* Find(const Base::Truss& truss) const;

private:
    using Vector3f = Core::Types::Composite::Vector3f;

    struct Connection {
        const Base::Truss* truss;
        Vector3f position; ///< In the world.
        Vector3f direction;
    };

    void AddConnections(const Base::Truss& truss);
    void JoinNeighbours(const Connection& connection);

    std::unordered_map<const Base::Truss*, const Base::Truss*>
        next_;                                            ///< On the way to the one that stands for all.
    std::unordered_multimap<uint64_t, Connection> cells_; ///< Of a fine grid.
};

} // namespace Model::Operations
