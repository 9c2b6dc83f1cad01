#pragma once

#include <cstdint>
#include <vector>

namespace Model::Base {
class Object;
}

namespace UI::Support {

/// What lies at a place of a view, or inside a part of it.
class PickResult {
public:
    /// What picking can tell apart.
    static constexpr uint32_t Capacity = 0x40000 - 1;

    /// For renderers while they draw: the id that marks the object's pixels, from 1 on. 0 when there are no
    /// more ids; such an object isn't drawn.
    uint32_t AddDrawnObject(Model::Base::Object& object) {
        if (drawnObjects.size() >= Capacity)
            return 0;
        drawnObjects.push_back(&object);
        return static_cast<uint32_t>(drawnObjects.size());
    }

    std::vector<Model::Base::Object*> drawnObjects; ///< by id - 1
};

} // namespace UI::Support
