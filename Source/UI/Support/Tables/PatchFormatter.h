/*
 * Checks a typed patch address by parsing it against the project, which is held by reference and
 * has to outlive the formatter.
 */
#pragma once

#include "Core/Windows/Controls/EditBoxFormatter.h"
#include "Model/Base/Universes/UniversePatchProperty.h"

namespace UI::Support {

/// Takes the address of a channel that the project has.
class PatchFormatter : public Core::Windows::Controls::EditBoxFormatter {
public:
    using String = Core::Types::String;

    PatchFormatter(const Model::Base::Project& project, bool allowsUnpatched)
        : project_(project), allowsUnpatched_(allowsUnpatched) {}

    String GetAllowedCharacters() const override { return {}; }
    // Text that can't be parsed fails. An address without a universe passes only where unpatched
    // is allowed.
    bool Validate(const String& text) const override {
        const auto address = Model::Base::UniversePatchProperty::ParsePatch(text, project_);
        return address && (address->universe || allowsUnpatched_);
    }

private:
    const Model::Base::Project& project_;
    const bool allowsUnpatched_;
};

} // namespace UI::Support
