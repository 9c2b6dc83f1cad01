#include "UI/Support/View/SelectablesDragAndDrop.h"

namespace UI::Support {

using Model::Base::Object;

SelectablesDragAndDrop::SelectablesDragAndDrop(Model::Base::Project& project, uint32_t purpose, bool isCopy)
    : DragAndDrop(Kind), project(project), purpose(purpose), isCopy(isCopy) {
    for (Object* const object : project.objects)
        if (object->IsSelected())
            objects_.emplace_back(object);
}

std::vector<Object*> SelectablesDragAndDrop::GetObjects() const {
    std::vector<Object*> objects;
    for (const Model::Base::DocumentNodePointer& object : objects_)
        if (object && object.Get()->IsAttached())
            objects.push_back(static_cast<Object*>(object.Get()));
    return objects;
}

} // namespace UI::Support
