#pragma once

#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Measure.h"

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <utility>

namespace Model::Base {
class FocusPlane;
class Material;
class Static;
} // namespace Model::Base

/// Puts a sample project together, and numbers the identities, so that each run gives the same.
class Builder {
public:
    const std::unique_ptr<Model::Base::Project> project = Model::Base::Project::Create();

    template <typename T>
    T& Identify(T& node) {
        constexpr Core::Types::Uuid Space("5d0c5d53-6a2f-4c6e-8d0b-1f2a4e8c7b90");
        node.SetIdentity(Core::Types::Uuid::CreateNameBased(Space, ++count_));
        return node;
    }

    template <typename T, typename Item = T, typename... Arguments>
    Item& Add(Model::Base::DocumentNodeList<T>& list, Arguments... arguments) {
        auto item = std::make_unique<Item>(project.get(), arguments...);
        Item& added = Identify(*item);
        list.AppendWithoutUndo(std::move(item));
        return added;
    }
    /// For the many classes with a name. It is stored without a notice, for an edit would change the identity
    /// of materials and the like.
    template <typename T>
    T& AddNamed(Model::Base::DocumentNodeList<T>& list, const Core::Types::String& name) {
        T& item = Add(list);
        item.name.Store(name);
        return item;
    }
    /// Of the project's list. It must be there.
    Model::Base::Material& FindMaterial(const Core::Types::String& name) const;
    /// To the venue.
    template <typename T, typename... Arguments>
    T& AddObject(Arguments... arguments) {
        return Add<Model::Base::Object, T>(project->objects, arguments...);
    }

    /// What the universe "Stage" says from this address on, counted from 1.
    void SetLevels(uint32_t address, std::initializer_list<uint8_t> levels) const;

    /// A box of scenery that belongs to no list yet.
    static std::unique_ptr<Model::Base::Static> MakeBox(Model::Base::Project& project,
                                                        const Core::Types::Composite::Vector3f& size,
                                                        const Core::Types::Composite::Matrix4f& place = {});
    /// With its middle there.
    Model::Base::Static& AddBox(const Core::Types::Composite::Vector3f& centre,
                                const Core::Types::Composite::Vector3f& size);
    /// Through these points.
    Model::Base::Measure& AddMeasure(Model::Base::Measure::MeasureType type,
                                     std::initializer_list<Core::Types::Composite::Vector3f> points);

    /// The next one: views are numbered from 1 on.
    Model::Base::SimulatorView& AddView(const Core::Types::Composite::Vector3f& eye,
                                        const Core::Types::Composite::Vector3f& target);
    Model::Base::FocusPlane& AddPlane(Model::Base::DocumentNodeList<Model::Base::Object>& list,
                                      const Core::Types::Composite::Vector3f& position, float width,
                                      float height);

    /// Nothing can be undone, and what nodes have made by themselves gets its number, too.
    std::unique_ptr<Model::Base::Project> Finish();

private:
    uint32_t count_ = 0;
};
