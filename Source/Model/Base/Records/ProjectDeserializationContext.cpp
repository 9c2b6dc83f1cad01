/*
 * Creates and destroys the context where ConvertedMaterials and SplitMeshes are complete types,
 * which its unique_ptr members need and the header doesn't provide.
 */
#include "Model/Base/Records/ProjectDeserializationContext.h"

#include "Model/Base/Bodies/SplitMeshes.h"
#include "Model/Base/Project/ConvertedMaterials.h"

namespace Model::Base {

ProjectDeserializationContext::ProjectDeserializationContext()
    : convertedMaterials(std::make_unique<ConvertedMaterials>()),
      splitMeshes(std::make_unique<SplitMeshes>()) {}

ProjectDeserializationContext::~ProjectDeserializationContext() = default;

} // namespace Model::Base
