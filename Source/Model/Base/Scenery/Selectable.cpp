/*
 * Tests an object's flags against a filter mode; a mode that is not listed filters nothing out, so
 * every object matches it.
 */
#include "Model/Base/Scenery/Selectable.h"

namespace Model::Base {

bool Selectable::Matches(FilterMode mode) const {
    switch (mode) {
    case FilterMode::Selected:
        return selected.Get();
    case FilterMode::NotSelected:
        return !selected.Get();
    case FilterMode::Highlighted:
        return highlighted.Get();
    case FilterMode::Marked:
        return marked.Get();
    case FilterMode::NotMarked:
        return !marked.Get();
    default:
        return true;
    }
}

} // namespace Model::Base
