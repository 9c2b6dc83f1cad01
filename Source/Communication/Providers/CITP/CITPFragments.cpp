/*
 * Gathers the fragments of one picture at a time in a buffer that is used again for the next. A
 * newer picture number discards what has been gathered, a late one is ignored.
 */
#include "Communication/Providers/CITP/CITPFragments.h"

#include "Communication/Providers/CITP/CITPProtocol.h"

#include <algorithm>
#include <cstring>

namespace Communication::Providers {

namespace {

constexpr size_t LongestPicture = 0x80000;

/// In front of each fragment.
struct Header {
    uint32_t picture;
    uint16_t fragmentCount;
    uint16_t fragment;
    uint32_t offset;
};
static_assert(sizeof(Header) == 12);

} // namespace

std::span<const uint8_t> CITPFragments::Add(std::span<const uint8_t> fragment) {
    Header header;
    if (fragment.size() <= sizeof header)
        return {};
    std::memcpy(&header, fragment.data(), sizeof header);
    const std::span<const uint8_t> bytes = fragment.subspan(sizeof header);
    const size_t end = size_t{header.offset} + bytes.size();
    if (end > LongestPicture)
        return {};
    if (picture_ != header.picture) {
        if (picture_ && CITPProtocol::IsLate(header.picture, *picture_))
            return {};
        picture_ = header.picture;
        offsets_.clear();
        receivedLength_ = 0;
        end_ = 0;
    }
    // A network may deliver one twice.
    if (offsets_.size() >= header.fragmentCount || !offsets_.insert(header.offset).second)
        return {};
    data_.resize(std::max(data_.size(), end));
    std::ranges::copy(bytes, data_.begin() + header.offset);
    receivedLength_ += bytes.size();
    end_ = std::max(end_, end);
    // The count alone doesn't prove that there are no gaps. Two fragments of 1000 bytes at 0 and
    // 1000 give 2000 received and an end of 2000; at 0 and 1500 the end is 2500, and nothing is
    // returned.
    if (offsets_.size() != header.fragmentCount || receivedLength_ != end_)
        return {};
    return std::span(data_).first(end_);
}

} // namespace Communication::Providers
