// What `Object` declares, but can't know: its heirs.

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Scenery/EnvironmentImage.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Scenery/RasterImage.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Snapper.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Scenery/Symbol.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Base {

// Finds the reader for the kind that a stream record begins with. A kind without an entry here
// makes Object::Deserialize fail the whole context, so a new heir needs its line. The map is built
// at the first call, and callers get a reference to that one map, not a copy.
std::map<Object::Kind, Object::Reader>& Object::GetReaders() {
    static std::map<Kind, Reader> readers{
        {Kind::Camera, Camera::Deserialize},
        {Kind::Fixture, Fixture::Deserialize},
        {Kind::FocusPlane, FocusPlane::Deserialize},
        {Kind::Group, Group::Deserialize},
        {Kind::Measure, Measure::Deserialize},
        {Kind::EnvironmentImage, EnvironmentImage::Deserialize},
        {Kind::Static, Static::Deserialize},
        {Kind::Truss, Truss::Deserialize},
        {Kind::RasterImage, RasterImage::Deserialize},
        {Kind::ReflectionPlane, ReflectionPlane::Deserialize},
        {Kind::ReportItem, ReportItem::Deserialize},
        {Kind::Smoke, Smoke::Deserialize},
        {Kind::Snapper, Snapper::Deserialize},
        {Kind::Symbol, Symbol::Deserialize},
        {Kind::Wizard, Wizards::Wizard::Deserialize},
    };
    return readers;
}

// Block trees carry no kind, so these are tried in order until one returns an object. Group isn't
// among them, because Object::DeserializeBlockTree recognizes groups by their structure before it
// tries the list.
std::vector<Object::BlockReader>& Object::GetBlockReaders() {
    static std::vector<BlockReader> readers{
        Fixture::DeserializeBlockTree, Static::DeserializeBlockTree, Measure::DeserializeBlockTree,
        Symbol::DeserializeBlockTree,  Truss::DeserializeBlockTree,  Wizards::Wizard::DeserializeBlockTree};
    return readers;
}

std::unique_ptr<Object> Object::Deserialize(ProjectDeserializationContext& context,
                                            Core::IO::StreamReader& reader, Project& project) {
    // Has a name so that it lives until the return; a temporary would be gone before the reader
    // below runs.
    const ProjectDeserializationContext::Level level(context);
    const Kind kind = DeserializeKind(context, reader);
    // A kind from a failed reader means nothing, so this comes before the lookup.
    if (reader.IsFailed())
        context.SetFailure({});
    if (context.IsFailed())
        return nullptr;

    const auto found = GetReaders().find(kind);
    if (found == GetReaders().end()) { // Nobody knows where its record ends.
        context.SetFailure(Core::Types::Format(U"Unknown object kind {0}.", static_cast<uint32_t>(kind)));
        return nullptr;
    }
    std::unique_ptr<Object> object = found->second(context, reader, project);
    // A missing object and a failed reader both become a failure of the context, so callers need
    // to test only that.
    if (!object || reader.IsFailed())
        context.SetFailure({});
    return context.IsFailed() ? nullptr : std::move(object);
}

// Unlike in the stream form, null doesn't have to mean failure here: a block of another name gives
// null and leaves the context as it was.
std::unique_ptr<Object> Object::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                     const Core::IO::BlockTree& block, Project& project) {
    const ProjectDeserializationContext::Level level(context);
    if (block.GetName() != U"Selectable" || context.IsFailed())
        return nullptr;
    const Core::IO::BlockTree* const content = block.GetChildren().GetFirst();
    // A block without children, or with another Selectable as its first child, is a group. This
    // has to come before the loop, which dereferences the content.
    if (!content || content->GetName() == U"Selectable")
        return Group::DeserializeBlockTree(context, block, project);
    for (const BlockReader read : GetBlockReaders()) {
        if (std::unique_ptr<Object> object = read(context, *content, project)) {
            // The reader got only the first child, so the object now gets the outer block. That
            // can still fail the context, hence the test after it.
            object->DeserializeNeighbours(context, block);
            return context.IsFailed() ? nullptr : std::move(object);
        }
    }
    return nullptr;
}

} // namespace Model::Base
