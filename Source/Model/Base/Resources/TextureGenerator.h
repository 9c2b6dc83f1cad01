#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Types/Color.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Universes/UniversePatchProperty.h"
#include "Model/Base/Universes/UniversePatchable.h"

#include <array>
#include <memory>

namespace Model::Base {

class ProjectSerializationContext;

/// A picture that DMX levels paint: materials show on it what a LED wall or a star cloth would show. Its
/// record:
///
///   u32 kind | item | i32 columns | i32 rows                                                  a matrix
///                   | f width | f height | i32 diameter | i32 count of LEDs | i32 cells       a star cloth
///                   | patch | u32 patch mode
///
/// Before 2024000020 there were only matrices, and no kind.
///
/// It paints on the thread that changes the levels, the main thread. The image's change counter tells that it
/// has.
class TextureGenerator : public ProjectItem, public UniversePatchable {
public:
    enum class Kind : uint32_t {
        Matrix,    ///< A grid of cells, each painted as 2 x 2 pixels.
        StarCloth, ///< Single pixels, scattered over a black cloth. They take the cells in turn.
    };
    /// The channels of one cell.
    enum class PatchMode : uint32_t { Dimmer, Rgb, Wrgb, Rgbw, Irgb, Irgbw };

    enum PropertyId : uint32_t {
        ColumnsId = 0x470001,
        RowsId = 0x470002,
        WidthId = 0x470003,
        HeightId = 0x470004,
        LedDiameterId = 0x470005,
        LedCountId = 0x470006,
        CellCountId = 0x470007,
        PatchId = 0x470008,
        PatchModeId = 0x470009,
    };

    /// No picture is made that is wider or higher.
    static constexpr uint32_t MaxSide = 16384;

    TextureGenerator(Project* project, Kind kind);

    /// Without the patch. A copy with a fresh identity is a generator of its own.
    std::unique_ptr<TextureGenerator> Clone(Project* target, bool freshIdentity) const;

    /// Null until the generator is attached, and when the size makes no picture.
    const Core::Types::Ref<Core::Imaging::Image>& GetImage() const { return image_; }
    Kind GetKind() const { return kind_; }

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// Null when the context has failed.
    static std::unique_ptr<TextureGenerator> Deserialize(ProjectDeserializationContext& context,
                                                         Core::IO::StreamReader& reader, Project* project);

    const Core::Types::Uuid& GetIdentifier() const override { return GetIdentity(); }
    UniversePatchProperty& GetPatchProperty() override { return patch; }
    Core::Types::String GetMake() const override { return U"Trelvan"; }
    Core::Types::String GetModel() const override { return U"Texture Generator"; }
    Core::Types::Uuid GetModeIdentifier() const override;
    uint16_t GetChannelCount() const override;
    std::vector<Channel> GetChannels() const override;

    void Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void Detach(bool byUndo) override;
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       ChangeFlags flags) override;

    // Of a matrix

    DocumentProperty<int32_t> columns{this, ColumnsId, 3};
    DocumentProperty<int32_t> rows{this, RowsId, 1};

    // Of a star cloth

    DocumentProperty<float> width{this, WidthId, 4.0f};
    DocumentProperty<float> height{this, HeightId, 6.0f};
    DocumentProperty<int32_t> ledDiameter{this, LedDiameterId, 6}; ///< Larger ones make a coarser picture.
    DocumentProperty<int32_t> ledCount{this, LedCountId, 144};
    DocumentProperty<int32_t> cellCount{this, CellCountId, 1};

    UniversePatchProperty patch{this, PatchId};
    DocumentProperty<PatchMode> patchMode;

private:
    struct Mode;

    /// Null for a mode that this program doesn't know. It has no channels, and all cells are black.
    const Mode* FindMode() const;
    uint64_t CountCells() const;

    /// From the universe; false when they are the same as before.
    bool TakeLevels();
    void UpdateForChange(uint32_t propertyId, ChangeFlags flags);

    /// `clear` when the pixels that are painted may be others than before.
    void Paint(bool clear);
    /// Makes another image when the size has changed, and tells whether it did.
    bool UpdateImage();
    void PaintMatrix();
    void PaintStarCloth(bool clear);
    Core::Types::Color GetCellColor(uint64_t cell) const;

    const Kind kind_;
    DmxUniverse::Levels levels_{}; ///< From the patched channel on.
    Core::Types::Ref<Core::Imaging::Image> image_;
};

} // namespace Model::Base
