/*
 * Shows a colour as a framed sample, lets a chooser edit it, and stores it as four bytes. SaveTo
 * and FromStored have to agree on the order of these bytes. Of the ways to change the colour here,
 * only an edit calls TellChanged; loading does not.
 */
#include "Core/Types/ColorProperty.h"

namespace Core::Types {
namespace {

constexpr int SampleWidth = 50;
// A mask that clears the alpha byte: 0x80FF0000 is drawn as 0x00FF0000.
constexpr uint32_t Opaque = 0xFFFFFF;

using Bytes = std::array<uint8_t, 4>;

Color FromStored(const Bytes& bytes) {
    return Color::FromBytes(bytes[0], bytes[1], bytes[2], bytes[3]);
}

} // namespace

ColorProperty::ColorProperty(String name, Color color, Chooser chooser)
    : Property(std::move(name)), color_(color), chooser_(std::move(chooser)) {}

int32_t ColorProperty::MeasureValue(PaintContext& context) const {
    return Windows::Theme::Scale(SampleWidth, static_cast<int>(context.dpi));
}

void ColorProperty::DrawValue(PaintContext& context, const Rectangle& cell) const {
    const Platform::Drawing::Rect sample{cell.left + 1, cell.top + 1, cell.left + MeasureValue(context),
                                         cell.bottom};
    context.canvas.Fill(sample, color_.value & Opaque);
    context.canvas.Frame(sample, Windows::Theme::Border);
}

bool ColorProperty::BeginEdit(InlineEditingHost& host, const Rectangle&) {
    // The chooser works on a copy, so the property keeps its colour when it gives false.
    Color color = color_;
    if (!chooser_ || !chooser_(host.GetEditorParent(), color))
        return false;
    color_ = color;
    TellChanged();
    return false;
}

bool ColorProperty::SaveTo(Preferences& preferences, const String& key) const {
    const Bytes bytes{color_.GetRed(), color_.GetGreen(), color_.GetBlue(), color_.GetAlpha()};
    return preferences.WriteBinary(key, bytes.data(), bytes.size());
}

bool ColorProperty::LoadFrom(const Preferences& preferences, const String& key) {
    Bytes bytes;
    // Read into a local buffer first, so a failure leaves the old colour.
    if (!preferences.ReadBinaryInto(key, bytes.data(), bytes.size()))
        return false;
    color_ = FromStored(bytes);
    return true;
}

bool ColorProperty::ReadFromBlock(IO::StreamingContext&, const IO::BlockTree& block) {
    const auto& data = block.GetBytes();
    // Exactly four bytes, or the indexes below could reach past the end.
    if (data.GetCount() != sizeof(Bytes))
        return false;
    color_ = FromStored({data[0], data[1], data[2], data[3]});
    return true;
}

} // namespace Core::Types
