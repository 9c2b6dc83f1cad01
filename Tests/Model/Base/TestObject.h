/*
 * A plain object that tests can place, move and watch. Its motion is a matrix that a test may fill
 * in, and changes of its properties are noted in the order in which they arrive. Records and
 * blocks both go through the inherited functions for fields.
 */
#pragma once

#include "Model/Base/Scenery/Object.h"

#include <memory>
#include <vector>

namespace Model::Base {

inline Core::Types::Composite::Matrix4f At(float x, float y = 0, float z = 0) {
    return Core::Types::Composite::Matrix4f::CreateTranslation(x, y, z);
}

/// An object without anything of its own, but motion on request.
class TestObject : public Object {
public:
    static constexpr auto TestKind = static_cast<Kind>(99); ///< The program has no reader for it.
    static constexpr uint32_t SizeId = 0x7B0001;

    explicit TestObject(Project* project, uint32_t typeValue = 0x7B0000)
        : Object(TestKind, OnPlots::Movable, project, typeValue) {}

    // Null as long as a test has set no matrix. The pointer is good only until `motion` is
    // replaced.
    const Core::Types::Composite::Matrix4f* GetMotion() const override { return motion.get(); }

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override {
        Object::PropertyChanged(propertyId, flags);
        // Values that are set before the object is attached leave no trace, so the list holds just
        // what happened afterwards.
        if (IsAttached())
            changes.push_back(propertyId);
    }

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override {
        SerializeKind(context, writer);
        SerializeFields(context, writer);
    }
    static std::unique_ptr<Object> Read(ProjectDeserializationContext& context,
                                        Core::IO::StreamReader& reader, Project& project) {
        auto object = std::make_unique<TestObject>(&project);
        object->DeserializeFields(context, reader);
        return object;
    }

    static std::unique_ptr<Object> ReadBlock(ProjectDeserializationContext& context,
                                             const Core::IO::BlockTree& block, Project& project) {
        // A block with another name gives null and leaves the context alone, so it doesn't count
        // as a failure.
        if (!(block.GetName() == U"TestObject"))
            return nullptr;
        auto object = std::make_unique<TestObject>(&project);
        object->DeserializeFields(context, block);
        return object;
    }

    DocumentProperty<float> size{this, SizeId, 1};
    std::unique_ptr<Core::Types::Composite::Matrix4f> motion;
    std::vector<uint32_t> changes;
};

} // namespace Model::Base
