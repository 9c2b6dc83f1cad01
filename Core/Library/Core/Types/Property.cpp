/*
 * Keeps a property's name and handlers, and passes each notice to the handlers in turn.
 */
#include "Core/Types/Property.h"

namespace Core::Types {

Property::Property(String name, PropertyHandler* handler, bool isReadOnly)
    : name_(std::move(name)), isReadOnly_(isReadOnly) {
    // Null means no handler, and is kept out of the list.
    if (handler)
        AddHandler(*handler);
}

void Property::TellChanged() {
    for (PropertyHandler* const handler : handlers_)
        handler->PropertyChanged(*this);
}

void Property::TellRedraw() {
    for (PropertyHandler* const handler : handlers_)
        handler->PropertyRedraw(*this);
}

} // namespace Core::Types
