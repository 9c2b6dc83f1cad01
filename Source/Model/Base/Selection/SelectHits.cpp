#include "Model/Base/Selection/SelectHits.h"

#include "Model/Base/Document/DocumentWriteTransactionLock.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Object.h"
#include "Model/Base/Selection/AbandonedGroups.h"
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

/// The object that it is a part of; null at the top of the project, and for the cameras of views.
Object* GetCarrier(const Object& object) {
    DocumentNode* const owner = object.GetOwner();
    const bool isPart = owner != object.GetProject() && object.GetKind() != Object::Kind::Camera;
    return isPart ? static_cast<Object*>(owner) : nullptr;
}

/// From the outermost group around the object to itself.
std::vector<Object*> GetPath(Object& object) {
    std::vector<Object*> path;
    for (Object* part = &object; part; part = GetCarrier(*part))
        path.push_back(part);
    std::ranges::reverse(path);
    return path;
}

Object& GetTop(Object& object) {
    Object* top = &object;
    while (Object* const carrier = GetCarrier(*top))
        top = carrier;
    return *top;
}

/// What the mode is about: whole groups, or objects with their labels and handles.
Object& GetMeant(Object& object, HitMode mode) {
    if (mode == HitMode::Replace || mode == HitMode::Add)
        return GetTop(object);
    return mode == HitMode::Toggle && object.IsLabelOrHandle() ? *GetCarrier(object) : object;
}

template <Object::Kind Kind>
bool IsOfKind(const Hit& hit) {
    return hit.object->GetKind() == Kind;
}

/// Each object is left once, and none that is a part of another one.
void Resolve(std::vector<Hit>& hits, HitMode mode) {
    for (Hit& hit : hits)
        hit.object = &GetMeant(*hit.object, mode);
    // Who toggles lamps may meet the axes or the label of their group, too.
    if (mode == HitMode::Toggle && std::ranges::any_of(hits, IsOfKind<Object::Kind::Fixture>))
        std::erase_if(hits, IsOfKind<Object::Kind::Group>);
    std::ranges::sort(hits, {}, &Hit::object);
    hits.erase(std::ranges::unique(hits, {}, &Hit::object).begin(), hits.end());
    std::erase_if(hits, [all = hits](const Hit& hit) {
        Object* carrier = GetCarrier(*hit.object);
        while (carrier && !std::ranges::binary_search(all, carrier, {}, &Hit::object))
            carrier = GetCarrier(*carrier);
        return carrier != nullptr;
    });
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

/// For modes that are about whole groups. A group stays selected when some of its members no longer are, and
/// a member can be selected without it.
bool IsSelectedWithGroup(const Hit& hit) {
    return hit.object->IsSelected() && GetTop(*hit.object).IsSelected();
}

class Selector {
public:
    explicit Selector(Project& project) : project_(project), transaction_(&project) {}

    void Clear() { SetVisitor(transaction_, false, true).VisitProject(project_); }

    // With all its parts

    void Select(Object& object) { SetVisitor(transaction_, true, true).VisitObject(object); }
    void Toggle(Object& object) { SetVisitor(transaction_, !object.IsSelected(), true).VisitObject(object); }

    void DeselectAbandonedGroups() { Selection::DeselectAbandonedGroups(transaction_, project_); }

private:
    Project& project_;
    const DocumentWriteTransactionLock transaction_;
};

} // namespace

uint32_t GetSelectedLevel(Object& object) {
    const std::vector<Object*> path = GetPath(object);
    const auto first = std::ranges::find_if(path, &Object::IsSelected);
    return first == path.end() ? 0 : static_cast<uint32_t>(first - path.begin());
}

bool SelectHits(Project& project, std::span<Object* const> hits, HitMode mode, HitShape shape,
                const Matrix4f& toPicture, uint32_t level) {
    Selector selector(project);
    std::vector<Hit> items;
    for (Object* const object : hits)
        items.push_back({object});
    if (mode == HitMode::Add)
        std::erase_if(items, IsSelectedWithGroup);
    if (shape == HitShape::Point && items.size() > 1)
        items.resize(1);
    const bool areAllSelected = std::ranges::all_of(items, IsSelectedWithGroup);
    Resolve(items, mode);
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
        const std::vector<Object*> path = GetPath(*items[0].object);
        selector.Clear();
        selector.Select(*path[std::min<size_t>(level, path.size() - 1)]);
        return true;
    }
    case HitMode::Toggle:
        for (const Hit& hit : items)
            selector.Toggle(*hit.object);
        selector.DeselectAbandonedGroups();
        return true;
    }
    return false;
}

} // namespace Model::Base::Selection
