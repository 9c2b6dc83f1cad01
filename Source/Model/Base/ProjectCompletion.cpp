#include "Model/Base/ProjectCompletion.h"

#include "Model/Base/Project.h"
#include "Model/Base/ProjectDeserializationContext.h"
#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/Selection/ObjectVisitor.h"

#include <utility>

namespace Model::Base {

using Core::Types::Uuid;

namespace {

/// Before, scenes kept how the objects look in them.
constexpr uint32_t FirstVersionWithStatesOfObjects = 2024000004;

/// Looks up what was stored as an identity. One that nothing has is forgotten.
class ReferenceResolver : public ProjectVisitor {
public:
    explicit ReferenceResolver(const ProjectDeserializationContext& context) : context_(context) {}

    void VisitObject(Object& object) override {
        const Uuid identity = std::exchange(object.pendingMotionFixture, {});
        if (identity.IsNil())
            return;
        const auto found = context_.motionFixtures.find(identity);
        if (found != context_.motionFixtures.end())
            object.motionFixture.Set(static_cast<Object*>(found->second), false);
    }

private:
    const ProjectDeserializationContext& context_;
};

} // namespace

void ProjectCompletion::Complete(const ProjectDeserializationContext& context, Project& project) {
    ReferenceResolver resolver(context);
    project.Accept(resolver);
    if (context.version < FirstVersionWithStatesOfObjects) {
        Selection::ObjectVisitor([&context](Object& object) {
            object.TakeSceneRecords(context);
        }).VisitProject(project);
    }
}

} // namespace Model::Base
