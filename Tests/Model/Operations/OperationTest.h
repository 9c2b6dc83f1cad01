/*
 * Gives each test a new project and short ways to fill it and to select in it. Everything added is
 * owned by the project or by a group in it, and the helpers hand out plain references that last as
 * long as the object stays there. Values are set directly on the objects, so a test can start from
 * a known state before it runs an operation.
 */
#pragma once

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/TestObject.h"
#include "Model/Base/Trusses/Truss.h"

#include <gtest/gtest.h>

#include <initializer_list>
#include <memory>

namespace Model::Operations {

/// A venue to select in.
class OperationTest : public testing::Test {
protected:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    template <typename T>
    T& Place(std::unique_ptr<T> object, const Matrix4f& place, Base::Group* group) {
        // Taken before the pointer is moved away. The object itself stays where it is in memory,
        // so the reference remains valid after the append.
        T& placed = *object;
        // The place is set before the object joins its owner. It is also given in world terms for
        // members, not relative to the group.
        placed.SetTransformation(place, false);
        (group ? group->members : project->objects).Append(std::move(object));
        return placed;
    }
    template <typename T>
    T& Add(const Matrix4f& place = {}, Base::Group* group = nullptr) {
        return Place(std::make_unique<T>(project.get()), place, group);
    }
    /// Three metres along x, with its middle at the place.
    Base::Truss& AddTruss(const Matrix4f& place, Base::Group* group = nullptr) {
        auto& truss = Add<Base::Truss>(place, group);
        truss.type.Set(Base::TrussShape::Type::FourChords, false);
        truss.sectionLength.Set(3, false);
        return truss;
    }
    Base::LightingFixture& AddLamp(const Matrix4f& place = {}, Base::Group* group = nullptr) {
        using Base::LightingFixture;
        return Place(LightingFixture::Create(project.get(), LightingFixture::FixtureTypes::Conventional),
                     place, group);
    }
    Base::Layer& AddLayer(const Core::Types::String& name) {
        Base::Layer& layer = *project->layers.Append(std::make_unique<Base::Layer>(project.get()));
        layer.name.Set(name, false);
        return layer;
    }
    /// These alone, one after another.
    void Select(std::initializer_list<Base::Object*> objects) {
        // One transaction covers both steps, the clearing and the new selection.
        const Base::DocumentWriteTransactionLock transaction(project.get());
        Base::Selection::ObjectVisitor([&transaction](Base::Object& object) {
            object.SetSelected(transaction, false, false);
        }).VisitProject(*project);
        // Objects are selected in the order of the list. Operations that follow the selection,
        // such as numbering and patching, depend on it.
        for (Base::Object* const object : objects)
            object->SetSelected(transaction, true, false);
    }

    const std::unique_ptr<Base::Project> project = Base::Project::Create();
};

} // namespace Model::Operations
