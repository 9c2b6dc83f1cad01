#pragma once

#include "Core/Comparer.h"
#include "Core/Types/Color.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"

#include <memory>

namespace Model::Base {

/// Groups objects for display and paperwork, with the colours that they get there. Its record:
///
///   uuid | str name | rgba screen | f32 paper weight | rgba paper, solid, second | u32 priority
///        | u8 locked, second lock, in reports, fixture information, fixture simulation
///
/// The second colour came with 2019000013, the second lock with 2020000011.
class Layer : public ProjectItem {
public:
    enum PropertyId : uint32_t {
        NameId = 0x130001,
        ScreenColorId = 0x130002,
        PaperWeightId = 0x130003,
        PaperColorId = 0x130004,
        PaperSolidColorId = 0x130005,
        PaperSecondColorId = 0x130006,
        PaperPriorityId = 0x130007,
        LockedId = 0x130008,
        LockedSecondId = 0x130009,
        IncludeInReportsId = 0x13000A,
        FixtureInformationId = 0x13000B,
        FixtureSimulationId = 0x13000C,
    };
    static constexpr bool IsPaperId(uint32_t id) { return PaperWeightId <= id && id <= PaperPriorityId; }

    /// Layers of higher priority are drawn above others.
    enum class Priority : uint32_t { Back = 10, Default = 100, Front = 1000 };

    class NameComparer;

    explicit Layer(Project* project) : ProjectItem(project, TypeValue::Layer) {}

    std::unique_ptr<Layer> Clone(Project* target, bool keepIdentity) const;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<Layer> Deserialize(ProjectDeserializationContext& context,
                                              Core::IO::StreamReader& reader, Project* project);
    static std::unique_ptr<Layer> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                       const Core::IO::BlockTree& block, Project* project);

    DocumentProperty<Core::Types::String> name{this, NameId, U""};
    DocumentProperty<Core::Types::Color> screenColor{this, ScreenColorId, 0xFFFFFF};
    DocumentProperty<float> paperWeight{this, PaperWeightId, 0.75f};
    DocumentProperty<Core::Types::Color> paperColor{this, PaperColorId};
    DocumentProperty<Core::Types::Color> paperSolidColor{this, PaperSolidColorId, 0xFFFFFF};
    DocumentProperty<Core::Types::Color> paperSecondColor{this, PaperSecondColorId};
    DocumentProperty<Priority> paperPriority{this, PaperPriorityId, Priority::Default};
    DocumentProperty<bool> locked{this, LockedId};
    DocumentProperty<bool> lockedSecond{this, LockedSecondId};
    DocumentProperty<bool> includeInReports{this, IncludeInReportsId, true};
    DocumentProperty<bool> fixtureInformation{this, FixtureInformationId, true};
    DocumentProperty<bool> fixtureSimulation{this, FixtureSimulationId, true};

    /// Its place among the layers of the project.
    uint32_t orderIndex = 0;
};

class Layer::NameComparer : public Core::Comparer<Layer> {
public:
    int Compare(const Layer& a, const Layer& b) const override {
        return a.name.Get().Compare(b.name.Get(), false);
    }
};

} // namespace Model::Base
