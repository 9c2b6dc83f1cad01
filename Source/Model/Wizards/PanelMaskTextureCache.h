#pragma once

#include "Core/Imaging/Image.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Ref.h"

#include <cstdint>
#include <list>

namespace Model::Wizards {

/// The masks that turn the picture on an LED panel into single pixels. Panels of equal numbers share theirs,
/// for as long as the project lives.
///
/// It has no lock: panels ask for masks in write transactions.
class PanelMaskTextureCache : public Core::ReferenceCounted {
public:
    enum class Kind : uint32_t {
        Pixel,    ///< Which part of a pixel's cell gives light.
        StripGap, ///< Dark where strips of pixels end.
    };

    /// The size is the share of a cell, across and up. Null without memory.
    Core::Types::Ref<Core::Imaging::Image> Get(Kind kind, const Core::Types::Composite::Vector2f& size);

private:
    struct Mask {
        Kind kind;
        Core::Types::Composite::Vector2f size;
        Core::Types::Ref<Core::Imaging::Image> image;
    };

    std::list<Mask> masks_;
};

} // namespace Model::Wizards
