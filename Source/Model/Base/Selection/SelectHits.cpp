#include "Model/Base/Selection/SelectHits.h"

#include "Model/Base/Document/DocumentWriteTransactionLock.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Object.h"
#include "Model/Base/Selection/SetVisitor.h"

#include <algorithm>
#include <vector>

namespace Model::Base::Selection {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;

namespace {

struct Hit {
    Object* object = nullptr;
    float key = 0; ///< What is selected first has the least.
};

/// The object that it is a part of; null at the top of the project.
Object* GetCarrier(const Object& object) {
    DocumentNode* const owner = object.GetOwner();
    return owner && owner != object.GetProject() ? static_cast<Object*>(owner) : nullptr;
}

Object& GetTop(Object& object) {
    Object* top = &object;
    while (Object* const carrier = GetCarrier(*top))
        top = carrier;
    return *top;
}

void ResolveToTop(std::vector<Hit>& hits) {
    for (Hit& hit : hits) {
        if (hit.object->GetKind() != Object::Kind::Camera)
            hit.object = &GetTop(*hit.object);
    }
    std::ranges::sort(hits, {}, &Hit::object);
    hits.erase(std::ranges::unique(hits, {}, &Hit::object).begin(), hits.end());
}

/// In the order in which the user sees them.
void SortByPlace(std::vector<Hit>& hits, HitShape shape, const Matrix4f& toPicture) {
    for (Hit& hit : hits) {
        hit.key = 0;
        const Extent bounds = hit.object->GetBounds({});
        if (!bounds.valid)
            continue;
        const auto place = toPicture.ProjectPoint((bounds.minimum + bounds.maximum) * 0.5f);
        hit.key = shape == HitShape::Wide ? place.x : -place.y;
    }
}

/// What a double click on the object selects: of the selected groups around it, the next one inside the
/// outermost.
Object& FindDeeper(Object& object) {
    Object* deeper = &object;
    Object* carrier = GetCarrier(object);
    if (!carrier || !carrier->IsSelected())
        return object;
    while (Object* const next = GetCarrier(*carrier)) {
        if (!next->IsSelected())
            break;
        deeper = carrier;
        carrier = next;
    }
    return *deeper;
}

/// For modes that are about whole groups. A group stays selected when some of its members no longer are, and
/// a member can be selected without it.
bool IsSelectedWithGroup(const Hit& hit) {
    return hit.object->IsSelected() && GetTop(*hit.object).IsSelected();
}

class Selector {
public:
    explicit Selector(Project& project) : project_(project), transaction_(&project) {}

    void Clear() { SetVisitor(transaction_, false, true).VisitProject(project_); }
    /// With all its parts.
    void Select(Object& object) { SetVisitor(transaction_, true, true).VisitObject(object); }
    void Toggle(Object& object) { object.SetSelected(transaction_, !object.IsSelected(), true); }

private:
    Project& project_;
    const DocumentWriteTransactionLock transaction_;
};

} // namespace

uint32_t GetSelectedLevel(const Object& object) {
    uint32_t count = 0;
    uint32_t unselected = 0; // from the outermost group inwards
    for (const Object* part = &object; part; part = GetCarrier(*part), ++count)
        unselected = part->IsSelected() ? 0 : unselected + 1;
    return unselected < count ? unselected : 0;
}

bool SelectHits(Project& project, std::span<Object* const> hits, HitMode mode, HitShape shape,
                const Matrix4f& toPicture) {
    Selector selector(project);
    std::vector<Hit> items;
    for (Object* const object : hits)
        items.push_back({object});
    if (mode == HitMode::Add)
        std::erase_if(items, IsSelectedWithGroup);
    if (shape == HitShape::Point && items.size() > 1)
        items.resize(1);
    const bool areAllSelected = std::ranges::all_of(items, IsSelectedWithGroup);
    if (mode == HitMode::Replace || mode == HitMode::Add)
        ResolveToTop(items);
    if (items.empty()) {
        if (mode == HitMode::Replace)
            selector.Clear();
        return mode == HitMode::Replace;
    }
    const bool isArea = items.size() > 1;
    if (isArea) {
        SortByPlace(items, shape, toPicture);
        std::ranges::stable_sort(items, {}, &Hit::key);
    }

    switch (mode) {
    case HitMode::Replace:
        if (!isArea && areAllSelected)
            return false;
        selector.Clear();
        [[fallthrough]];
    case HitMode::Add:
        for (const Hit& hit : items)
            selector.Select(*hit.object);
        return true;
    case HitMode::DrillDown: {
        if (isArea)
            return false;
        Object& deeper = FindDeeper(*items[0].object); // The selection says which one.
        selector.Clear();
        selector.Select(deeper);
        return true;
    }
    case HitMode::Toggle:
        for (const Hit& hit : items)
            selector.Toggle(*hit.object);
        return true;
    }
    return false;
}

} // namespace Model::Base::Selection
