/*
 * Shows the settings of a patch operation and writes them back to it whenever the form has its
 * values accepted, not just at the end. The operation then works out the number of channels
 * needed, which the form displays. There is no Confirm here, because the operation already holds
 * the values by then.
 */
#include "UI/Dialogs/PatchDialog.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Operations/Fixtures/PatchOperation.h"
#include "UI/Support/Tables/PatchFormatter.h"

#include <limits>

namespace UI::Dialogs {

using Core::GetPhrase;
using Core::Types::Format;
using Model::Base::UniversePatchProperty;

void PatchDialog::Build(FormGroup& column) {
    constexpr int32_t Width = 120;
    constexpr int32_t EdgeOfFields = 5; // to their text
    FormGroup table = column.AddTable(2, 4);
    table.AddLabel(GetPhrase(U"Patch", U"StartAddress"), Static::AlignRight);
    // Without a universe there is no address to format, so the field starts empty.
    startAddress_ = table.AddFormatted(
        operation_.universe ? UniversePatchProperty::FormatPatch(operation_.universe, operation_.channel)
                            : String(U""),
        Core::Types::MakeRef<Support::PatchFormatter>(operation_.GetProject(), false), Width);
    table.AddLabel(GetPhrase(U"Patch", U"FixtureOverlap"), Static::AlignRight);
    fixturesPerBlock_ = table.AddInteger(static_cast<int32_t>(operation_.fixturesPerBlock), 1,
                                         std::numeric_limits<int32_t>::max(), Width);
    table.AddLabel(GetPhrase(U"Patch", U"ChannelOffset"), Static::AlignRight);
    channelOffset_ = table.AddInteger(operation_.channelOffset, 0, 510, Width);
    table.AddLabel(GetPhrase(U"Patch", U"ChannelsRequired"), Static::AlignRight);
    FormGroup count = table.AddRow(0);
    count.AddGap(EdgeOfFields);
    // Stays empty until AcceptValues has given the operation its values.
    requiredChannels_ = count.AddLabel(U"");
    column.AddButtons(GetPhrase(U"Patch", U"Patch"));
}

bool PatchDialog::AcceptValues() {
    const auto address = UniversePatchProperty::ParsePatch(startAddress_->GetText(), operation_.GetProject());
    operation_.universe = address->universe;
    operation_.channel = address->channel;
    // The limits set in Build make both casts lossless: the count is at least 1, and the offset
    // lies between 0 and 510.
    operation_.fixturesPerBlock = static_cast<uint32_t>(fixturesPerBlock_->GetIntValue());
    operation_.channelOffset = static_cast<uint16_t>(channelOffset_->GetIntValue());
    // Must follow the assignments above, as the count is that of the operation's current values.
    requiredChannels_->SetText(Format(U"{0}", operation_.GetRequiredChannelCount()));
    // The new number may need more room than the old one.
    FitContent();
    return true;
}

} // namespace UI::Dialogs
