#include "Model/Base/Records/ProjectDeserializationContext.h"

#include "Model/Base/Project/ConvertedMaterials.h"

namespace Model::Base {

ProjectDeserializationContext::ProjectDeserializationContext()
    : convertedMaterials(std::make_unique<ConvertedMaterials>()) {}

ProjectDeserializationContext::~ProjectDeserializationContext() = default;

} // namespace Model::Base
