#pragma once

#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Model/Base/Bodies/BodyModel.h"

namespace Model::Wizards {

/// A mesh that the program brings along for its wizards. The item of the asset pack is a tree of blocks: a
/// root "BodyResource" with a "BodyModel" in the form of older projects, without images.
class BodyResource : public Core::ReferenceCounted {
public:
    /// Null when there is no such item or it is damaged.
    static Core::Types::Ref<const BodyResource> Load(const Core::Types::String& name);

    explicit BodyResource(Core::Types::Ref<const Base::BodyModel> model) : model_(std::move(model)) {}

    const Base::BodyModel& GetModel() const { return *model_; }

private:
    const Core::Types::Ref<const Base::BodyModel> model_;
};

} // namespace Model::Wizards
