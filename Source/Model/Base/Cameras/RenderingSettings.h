#pragma once

#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"

namespace Model::Base {

/// How a project is rendered: at which quality, and with which looks. Its record:
///
///   fixed values | f32 animation speed
///       | u32 machine | u32 2 | u32 priority | u8 adaptive quality | u32 resolution limit
///       | u8 shows performance | f32 heatmap minimum, maximum
///
/// The three values after the machine are about that computer and not about the project: another one keeps
/// its own.
class RenderingSettings : public ProjectItem {
public:
    enum PropertyId : uint32_t {
        PrioritiseId = 0x3E0001,
        AdaptiveQualityId = 0x3E0002,
        ResolutionLimitId = 0x3E0003,
        ShowPerformanceInformationId = 0x3E0005,
        AnimationSpeedId = 0x3E0006,
        HeatmapMinimumId = 0x3E0007,
        HeatmapMaximumId = 0x3E0008,
    };

    explicit RenderingSettings(Project* project) : ProjectItem(project, TypeValue::RenderingSettings) {}

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// Into the settings of a new project.
    void Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);

    DocumentProperty<uint32_t> prioritise{this, PrioritiseId, 2}; ///< From 0, detail, to 4, the frame rate.
    DocumentProperty<bool> adaptiveQuality{this, AdaptiveQualityId, true};
    DocumentProperty<uint32_t> resolutionLimit{this, ResolutionLimitId}; ///< In rows of pixels; 0 is none.
    DocumentProperty<bool> showPerformanceInformation{this, ShowPerformanceInformationId};
    DocumentProperty<float> animationSpeed{this, AnimationSpeedId, 0.25f};

    // What the colours of the heatmap span

    DocumentProperty<float> heatmapMinimum{this, HeatmapMinimumId, 10};
    DocumentProperty<float> heatmapMaximum{this, HeatmapMaximumId, 3000};
};

} // namespace Model::Base
