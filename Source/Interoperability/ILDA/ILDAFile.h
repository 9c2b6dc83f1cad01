#pragma once

#include "Communication/Base/LaserImage.h"
#include "Core/IO/StreamReader.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"

#include <vector>

namespace Interoperability::ILDA {

/// A laser show in the ILDA Image Data Transfer Format. The file is a row of sections, numbers big-endian:
///
///   "ILDA" | 3 bytes | u8 format | name: 8 bytes | company: 8 bytes | u16 count of records | u16 number
///          | u16 count of frames | u8 projector | 1 byte | records ...
///
/// A record has one of these forms; the status holds the blanking.
///
///   0   i16 x | i16 y | i16 z | u8 status | u8 colour index
///   1   i16 x | i16 y | u8 status | u8 colour index
///   2   red | green | blue                                        the palette for the frames that follow
///   4   i16 x | i16 y | i16 z | u8 status | blue | green | red
///   5   i16 x | i16 y | u8 status | blue | green | red
class ILDAFile : public Core::ReferenceCounted {
public:
    using Frame = std::vector<Communication::Base::LaserImage::SourcePoint>;

    /// Null when there is no such file or it is something else. One that ends early is fine.
    static Core::Types::Ref<ILDAFile> Load(const Core::Types::String& path);

    /// Of the first projector, in the order of the file. None is empty.
    const std::vector<Frame>& GetFrames() const { return frames_; }

private:
    [[nodiscard]] bool Read(Core::IO::StreamReader& reader);

    std::vector<Frame> frames_;
};

} // namespace Interoperability::ILDA
