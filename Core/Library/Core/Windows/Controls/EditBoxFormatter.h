#pragma once

#include "Core/ReferenceCounted.h"
#include "Core/Types/String.h"

namespace Core::Windows::Controls {

/// The rules for the text of an edit box. Boxes may share one.
class EditBoxFormatter : public ReferenceCounted {
public:
    /// What can be typed. The null String allows everything.
    virtual Types::String GetAllowedCharacters() const = 0;
    virtual bool Validate(const Types::String& text) const = 0;
};

} // namespace Core::Windows::Controls
