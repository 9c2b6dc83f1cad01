#include "UI/Support/Primitives/PickResult.h"

#include <algorithm>

namespace UI::Support {

void PickResult::AddPickedItems(std::span<const uint32_t> ids) {
    for (const uint32_t id : ids)
        if (id != 0 && id <= drawnObjects.size())
            items.push_back({drawnObjects[id - 1]});
    std::ranges::stable_sort(items, CompareByObject);
    const auto isSame = [](const Item& a, const Item& b) { return a.object == b.object; };
    items.erase(std::unique(items.begin(), items.end(), isSame), items.end());
}

void PickResult::KeepIf(const std::function<bool(const Object&)>& predicate) {
    std::erase_if(items, [&predicate](const Item& item) { return !predicate(*item.object); });
}

const PickResult::Item* PickResult::Find(const Object& object) const {
    const auto found = std::ranges::lower_bound(items, Item{const_cast<Object*>(&object)}, CompareByObject);
    return found != items.end() && found->object == &object ? &*found : nullptr;
}

} // namespace UI::Support
