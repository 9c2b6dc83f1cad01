#pragma once

#include "Core/ReferenceCounted.h"
#include "Model/Base/Optics/LuminosityImage.h"

#include <map>

namespace Model::Base {

/// Makes each image of a project once. For the main thread.
class LuminosityImageCache : public Core::ReferenceCounted {
public:
    LuminosityImage::Handle GetBuiltInImage(const LuminosityImage::BuiltIn& source);
    /// Null when the data hold no light.
    LuminosityImage::Handle GetPhotometricImage(const LuminosityImage::Photometric& source);

private:
    template <typename Source>
    LuminosityImage::Handle Get(const Source& source);

    std::map<Core::Types::Uuid, LuminosityImage::Handle> images_;
};

} // namespace Model::Base
