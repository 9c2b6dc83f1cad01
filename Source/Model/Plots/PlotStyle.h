#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"

#include <memory>

namespace Model::Plots {

/// How plots and saved views draw texts, and which of them they show. Its record:
///
///   uuid | str name | f32 text size of objects, symbols, trusses, regular, small | f32 scale
///        | u8 for each of the flags below
///
/// Older projects have fewer sizes and flags; each of the others then takes the value of the one it was split
/// from.
class PlotStyle : public Base::ProjectItem {
public:
    enum PropertyId : uint32_t {
        NameId = 0x430001,
        ObjectTextSizeId = 0x430002,
        SymbolTextSizeId = 0x430003,
        TrussTextSizeId = 0x430004,
        ScaleFactorId = 0x430005,
        RegularTextSizeId = 0x430006,
        SmallTextSizeId = 0x430007,
        ObjectAnnotationsId = 0x430010,
        ObjectAnnotationsAlternateId = 0x430011,
        SymbolAnnotationsId = 0x430012,
        TrussAnnotationsId = 0x430013,
        LightingFixtureFocusId = 0x430020,
        LightingFixtureSlotFramesId = 0x430021,
        LightingFixtureSlotFramesAlternateId = 0x430022,
        LightingFixtureOpticsId = 0x430023,
        LightingFixtureUnitId = 0x430024,
        LightingFixturePowerLocationId = 0x430025,
        LightingFixtureWattageId = 0x430026,
        LightingFixtureChannelId = 0x430027,
        LightingFixturePatchId = 0x430028,
        LightingFixtureCircuitId = 0x430029,

        /// Announced with every change of what is drawn.
        StyleChanged = 0x43F001,
    };
    static constexpr bool IsDrawnId(uint32_t id) {
        return ObjectTextSizeId <= id && id <= LightingFixtureCircuitId;
    }

    explicit PlotStyle(Base::Project* project) : ProjectItem(project, Base::TypeValue::PlotStyle) {}

    void PropertyChanged(uint32_t propertyId, Base::ChangeFlags flags) override;

    void Serialize(Base::ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<PlotStyle> Deserialize(Base::ProjectDeserializationContext& context,
                                                  Core::IO::StreamReader& reader, Base::Project* project);
    static std::unique_ptr<PlotStyle> DeserializeBlockTree(Base::ProjectDeserializationContext& context,
                                                           const Core::IO::BlockTree& block,
                                                           Base::Project* project);

    /// What an old plot said by itself.
    struct OldFlags {
        bool focus = true;
        bool slotFrames = true;
        bool optics = true;
        bool unit = true;
        bool wattage = true;
        bool channel = true;
        bool patch = true;
        bool circuit = true;
    };
    /// The first style of the project that shows the same; a new one when there is none.
    static PlotStyle& Convert(Base::Project& project, const OldFlags& flags);

    // In metres, also where there is no style
    static constexpr float DefaultTextSize = 0.086f;
    static constexpr float DefaultSmallTextSize = 0.056f;

    template <typename T>
    using Property = Base::DocumentProperty<T>;

    Property<Core::Types::String> name{this, NameId, U""};

    // Heights in metres

    Property<float> objectTextSize{this, ObjectTextSizeId, DefaultTextSize};
    Property<float> symbolTextSize{this, SymbolTextSizeId, DefaultTextSize};
    Property<float> trussTextSize{this, TrussTextSizeId, 0.1f};
    Property<float> regularTextSize{this, RegularTextSizeId, DefaultTextSize};
    Property<float> smallTextSize{this, SmallTextSizeId, DefaultSmallTextSize};
    Property<float> scaleFactor{this, ScaleFactorId, 1};

    // What is shown

    Property<bool> objectAnnotations{this, ObjectAnnotationsId, true};
    Property<bool> objectAnnotationsAlternate{this, ObjectAnnotationsAlternateId, true};
    Property<bool> symbolAnnotations{this, SymbolAnnotationsId, true};
    Property<bool> trussAnnotations{this, TrussAnnotationsId, true};
    Property<bool> lightingFixtureFocus{this, LightingFixtureFocusId, true};
    Property<bool> lightingFixtureSlotFrames{this, LightingFixtureSlotFramesId, true};
    Property<bool> lightingFixtureSlotFramesAlternate{this, LightingFixtureSlotFramesAlternateId, true};
    Property<bool> lightingFixtureOptics{this, LightingFixtureOpticsId, true};
    Property<bool> lightingFixtureUnit{this, LightingFixtureUnitId, true};
    Property<bool> lightingFixturePowerLocation{this, LightingFixturePowerLocationId, true};
    Property<bool> lightingFixtureWattage{this, LightingFixtureWattageId, true};
    Property<bool> lightingFixtureChannel{this, LightingFixtureChannelId, true};
    Property<bool> lightingFixturePatch{this, LightingFixturePatchId, true};
    Property<bool> lightingFixtureCircuit{this, LightingFixtureCircuitId, true};
};

} // namespace Model::Plots
