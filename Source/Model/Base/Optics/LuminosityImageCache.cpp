/*
 * Looks images up by the key of their source and makes one only where the map has none.
 */
#include "Model/Base/Optics/LuminosityImageCache.h"

namespace Model::Base {

template <typename Source>
LuminosityImage::Handle LuminosityImageCache::Get(const Source& source) {
    LuminosityImage::Handle& image = images_[source.GetKey()];
    if (!image)
        image = Core::Types::MakeRef<LuminosityImage>(source);
    return image;
}

LuminosityImage::Handle LuminosityImageCache::GetBuiltInImage(const LuminosityImage::BuiltIn& source) {
    return Get(source);
}

LuminosityImage::Handle
LuminosityImageCache::GetPhotometricImage(const LuminosityImage::Photometric& source) {
    // Tested before the lookup, so dark data leave no entry in the map.
    return source.data->GetMaximumIntensity() > 0 ? Get(source) : nullptr;
}

} // namespace Model::Base
