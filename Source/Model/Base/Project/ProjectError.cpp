/*
 * Keeps the reason why a project couldn't be opened and turns it into a phrase for the user.
 */
#include "Model/Base/Project/ProjectError.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"

namespace Model::Base {

using Core::Types::String;

// Returning null lets a reader set the error and leave in one statement. The counts of refused
// identities and unresolved members stay as they are.
std::unique_ptr<Project> ProjectError::Set(Code newCode, String newDetail) {
    code = newCode;
    detail = std::move(newDetail);
    return nullptr;
}

String ProjectError::GetMessage() const {
    const String section = U"ProjectErrors";
    switch (code) {
    case Code::None:
        return {};
    case Code::NotFound:
        return Core::GetPhrase(section, U"NotFound");
    case Code::NotReadable:
        return Core::GetPhrase(section, U"NotReadable");
    case Code::Incomplete:
        return Core::GetPhrase(section, U"Incomplete");
    case Code::NoProject:
    case Code::OtherTag:
        return Core::GetPhrase(section, U"NoProject");
    case Code::TooNew:
        return Core::GetPhrase(section, U"TooNew");
    // Both share the text below, which includes the detail if there is one.
    case Code::Unreadable:
    case Code::Damaged:
        break;
    }
    return detail.IsNullOrEmpty() ? Core::GetPhrase(section, U"DamagedSomehow")
                                  : Core::Types::Format(Core::GetPhrase(section, U"Damaged"), detail);
}

} // namespace Model::Base
