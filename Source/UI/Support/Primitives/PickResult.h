#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

namespace Model::Base {
class Object;
}

namespace UI::Support {

/// What lies at a place of a view, or inside a part of it.
class PickResult {
public:
    using Object = Model::Base::Object;

    struct Item {
        Object* object = nullptr;
        float depth = 0; ///< Nobody fills it: a click finds one object, the nearest.
    };

    /// What picking can tell apart.
    static constexpr uint32_t Capacity = 0x40000 - 1;

    /// For renderers while they draw: the id that marks the object's pixels, from 1 on. 0 when there are no
    /// more ids; such an object isn't drawn. All that is drawn of one object in a row shares an id.
    uint32_t AddDrawnObject(Object& object) {
        if (drawnObjects.empty() || drawnObjects.back() != &object) {
            if (IsFull())
                return 0;
            drawnObjects.push_back(&object);
        }
        return static_cast<uint32_t>(drawnObjects.size());
    }
    bool IsFull() const { return drawnObjects.size() >= Capacity; }
    /// The objects with these ids have been hit. An object may have many ids.
    void AddPickedItems(std::span<const uint32_t> ids);

    void KeepIf(const std::function<bool(const Object&)>& predicate);
    /// Null when it isn't there.
    const Item* Find(const Object& object) const;

    static bool CompareByObject(const Item& a, const Item& b) {
        return std::less<const Object*>()(a.object, b.object);
    }
    /// For whoever fills the depth. Nobody does, so all are equal.
    static bool CompareByDepth(const Item& a, const Item& b) { return a.depth < b.depth; }

    std::vector<Item> items;           ///< Each object once, in the order of `CompareByObject`.
    std::vector<Object*> drawnObjects; ///< by id - 1
};

} // namespace UI::Support
