#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Types/Ref.h"
#include "Core/Types/Uuid.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

/// An LED panel: a face of single pixels, and the frame behind it. It has all its numbers with it, and needs
/// no library. Its origin is in its middle.
class Panel : public Wizard {
public:
    enum PropertyId : uint32_t {
        ScreenPartId = 0x270001,
        FramePartId = 0x270002,
        MakeId = 0x270003,
        NameId = 0x270004,
        WidthId = 0x270005,
        FrameWidthId = 0x270006,
        RibWidthId = 0x270007,
        HeightId = 0x270008,
        FrameHeightId = 0x270009,
        RibHeightId = 0x27000A,
        DepthId = 0x27000B,
        PixelPitchWidthId = 0x27000C,
        PixelPitchHeightId = 0x27000D,
        PixelWidthId = 0x27000E,
        PixelHeightId = 0x27000F,
        PixelStripGapWidthId = 0x270010,
        PixelStripGapHeightId = 0x270011,
        LuminanceId = 0x270012,
        IntensityId = 0x270013,
        RatingId = 0x270014,
        WeightId = 0x270015,
        ExtraTextId = 0x270016,
    };
    static constexpr bool IsSizeId(uint32_t id) { return WidthId <= id && id <= PixelStripGapHeightId; }
    static constexpr bool IsPixelId(uint32_t id) {
        return PixelPitchWidthId <= id && id <= PixelStripGapHeightId;
    }

    static const WizardClass Description;

    explicit Panel(Base::Project* project);

    Core::Types::Composite::Matrix4f GetDefaultMappingTransformation() const override;

    Core::Types::Uuid GetTypeIdentifier() const override;
    bool IsFoundByLocation() const override { return true; }
    float GetWeight() const override { return weight.Get(); }
    float GetRating() const override { return rating.Get(); }

    void Attach(Base::DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void PropertyChanged(uint32_t propertyId, Base::ChangeFlags flags) override;

    Base::DocumentNodeProperty<WizardPart> screenPart{this, ScreenPartId};
    Base::DocumentNodeProperty<WizardPart> framePart{this, FramePartId};
    Base::DocumentProperty<Core::Types::String> make{this, MakeId};
    Base::DocumentProperty<Core::Types::String> name{this, NameId};

    // Lengths in metres. Without a frame and ribs the panel is a solid box.

    Base::DocumentProperty<float> width{this, WidthId, 0.4f};
    Base::DocumentProperty<float> frameWidth{this, FrameWidthId, 0};
    Base::DocumentProperty<float> ribWidth{this, RibWidthId, 0};
    Base::DocumentProperty<float> height{this, HeightId, 0.4f};
    Base::DocumentProperty<float> frameHeight{this, FrameHeightId, 0};
    Base::DocumentProperty<float> ribHeight{this, RibHeightId, 0};
    Base::DocumentProperty<float> depth{this, DepthId, 0.08f};
    Base::DocumentProperty<float> pixelPitchWidth{this, PixelPitchWidthId, 0.0111f};
    Base::DocumentProperty<float> pixelPitchHeight{this, PixelPitchHeightId, 0.0111f};
    Base::DocumentProperty<float> pixelWidth{this, PixelWidthId, 0.005f};
    Base::DocumentProperty<float> pixelHeight{this, PixelHeightId, 0.0025f};
    Base::DocumentProperty<float> pixelStripGapWidth{this, PixelStripGapWidthId, 0};
    Base::DocumentProperty<float> pixelStripGapHeight{this, PixelStripGapHeightId, 0};

    Base::DocumentProperty<float> luminance{this, LuminanceId, 5000}; ///< In cd/m².
    Base::DocumentProperty<float> intensity{this, IntensityId, 1};
    Base::DocumentProperty<float> rating{this, RatingId, 400}; ///< In watts.
    Base::DocumentProperty<float> weight{this, WeightId, 10};  ///< In kilograms.
    Base::DocumentProperty<Core::Types::String> extraText{this, ExtraTextId, U""};

    /// The item of the library that it was made from.
    struct LibraryItem {
        bool editable = false;
        Core::Types::Uuid identifier{};
        uint32_t revision = 0;
        uint32_t schemeRevision = 0;
        uint32_t schemeRevisionRecognizedAtSave = 0;
    };
    LibraryItem libraryItem;

    /// How far the face lies before the origin, and a little before the frame.
    float GetFront() const { return depth.Get() / 2 + 0.002f; }

    // For the renderer, while it is attached

    uint32_t GetColumnCount() const;
    uint32_t GetRowCount() const;
    float GetPixelFillFactor() const { return pixelFillFactor_; } ///< The part of the face that gives light.
    const Core::Types::Ref<Core::Imaging::Image>& GetPixelMask() const { return pixelMask_; }
    /// Null without gaps.
    const Core::Types::Ref<Core::Imaging::Image>& GetStripGapMask() const { return stripGapMask_; }

protected:
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;

private:
    void UpdateMasks();
    void BuildFrame(Base::BodyModelBuilder& builder) const;

    float pixelFillFactor_ = 1;
    Core::Types::Ref<Core::Imaging::Image> pixelMask_;
    Core::Types::Ref<Core::Imaging::Image> stripGapMask_;
};

} // namespace Model::Wizards
