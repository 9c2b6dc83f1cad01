/*
 * Keeps the last known DMX slots of one port and passes them on as channel levels. Whole packets
 * and change messages both write to slots_, and each then calls ShowLevels, which passes them on
 * only under start code 0.
 */
#include "Communication/Providers/Levels/EntTecDMXUSBProUniverse.h"

#include "Communication/Providers/Levels/EntTecDMXUSBPro.h"
#include "Core/Types/StringFormatter.h"

#include <algorithm>

namespace Communication::Providers {

using Core::Types::Format;
using Core::Types::String;

String EntTecDMXUSBProUniverse::GetDisplayName() const {
    return Format(U"EntTec DMX USB Pro {0}, Universe {1}", box_ + 1, port_ + 1);
}

String EntTecDMXUSBProUniverse::GetShortKey() const {
    return Format(U"EntTecDMXUSBPro{0}{1}", box_, port_);
}

String EntTecDMXUSBProUniverse::GetPathKey() const {
    return Format(U"EntTecDMXUSBPro/{0}/{1}", box_, port_);
}

void EntTecDMXUSBProUniverse::RequestLevels() {
    static_cast<EntTecDMXUSBPro&>(GetProvider()).RequestLevels(box_, port_);
}

void EntTecDMXUSBProUniverse::ReceivePacket(std::span<const uint8_t> data) {
    if (data.empty() || data[0] != 0)
        return;
    // A short packet leaves the slots behind its end as they were.
    std::ranges::copy(data.subspan(1, std::min(data.size() - 1, slots_.size())), slots_.begin());
    ShowLevels();
}

void EntTecDMXUSBProUniverse::ReceiveChanges(std::span<const uint8_t> data) {
    constexpr size_t ValuesOffset = 6;
    if (data.size() < ValuesOffset)
        return;
    const size_t first = data[0] * size_t{8};
    auto value = data.begin() + ValuesOffset;
    // With a first byte of 2 and 00000101 in the next one, slots 16 and 18 take the first two
    // values. As slot 0 is the start code, these are channels 16 and 18.
    for (size_t i = 0; i < 40 && value != data.end(); ++i) {
        if (!(data[1 + i / 8] >> i % 8 & 1))
            continue;
        if (first + i < slots_.size())
            slots_[first + i] = *value;
        ++value;
    }
    ShowLevels();
}

void EntTecDMXUSBProUniverse::ShowLevels() {
    if (slots_[0] == 0)
        SetChannels(0, std::span(slots_).subspan(1), false);
}

} // namespace Communication::Providers
