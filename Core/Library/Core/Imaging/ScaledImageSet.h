#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Types/Collections/PtrList.h"

#include <cstdint>
#include <memory>

namespace Core::Imaging {

/// One 8-bit image in the sizes that the displays ask for, each made when it is first wanted and then kept.
/// Later changes of the image don't reach them.
class ScaledImageSet : public ReferenceCounted {
public:
    /// How the colours of inverted images turn: dark to light with the hue kept, or each component by itself.
    enum class Inversion : uint8_t { Components, Lightness };

    static Types::Ref<ScaledImageSet> Create(const Types::Ref<Image>& image,
                                             Inversion inversion = Inversion::Components) {
        return Types::Ref<ScaledImageSet>(new ScaledImageSet(image, inversion));
    }

    /// The image itself when that is what is asked for. Null when it can't be made.
    Types::Ref<Image> GetImage(uint32_t width, uint32_t height, bool inverted);

private:
    struct ScaledImage : Destructable {
        uint32_t width = 0;
        uint32_t height = 0;
        bool inverted = false;
        Types::Ref<Image> image; ///< null when it couldn't be made
    };

    ScaledImageSet(const Types::Ref<Image>& image, Inversion inversion)
        : image_(image), inversion_(inversion) {}

    Types::Ref<Image> MakeImage(uint32_t width, uint32_t height, bool inverted) const;

    Types::Ref<Image> image_;
    Inversion inversion_;
    Types::Collections::PtrList<ScaledImage> variants_;
};

} // namespace Core::Imaging
