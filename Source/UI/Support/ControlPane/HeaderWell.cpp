/*
 * Fills three labels at the head of the column from the fixtures it stands for: the name of the
 * first one, and the distinct channels and patches of them all. Update gathers channels and
 * patches in sorted sets, which drop duplicates, and joins each set into one line. It also tells
 * the patch label whether it shows a single address, which decides how that label shortens its
 * text when drawn.
 */
#include "UI/Support/ControlPane/HeaderWell.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"

#include <algorithm>
#include <set>
#include <vector>

namespace UI::Support::ControlPane {

using Core::GetPhrase;
using Core::Types::Format;
using Core::Types::MakeRef;
using Core::Types::String;

namespace {

// Texts that are equal in natural order are told apart by plain order, or the set would drop one
// of two different texts.
struct NaturalOrder {
    bool operator()(const String& a, const String& b) const {
        const int order = a.CompareNatural(b);
        return order != 0 ? order < 0 : a < b;
    }
};

// Channels 10, 2 and 1 give "1, 2, 10", and an empty set gives a dash.
String Join(const std::set<String, NaturalOrder>& texts) {
    std::u32string joined;
    for (const String& text : texts) {
        joined += joined.empty() ? U"" : U", ";
        joined += text.GetView();
    }
    return joined.empty() ? String(U"-") : String::FromUtf32(joined.c_str());
}

} // namespace

/// However long the name of the universe is, the channel behind it stays. Several addresses end in dots.
class HeaderWell::PatchLabel : public GxUiLabel {
public:
    using GxUiLabel::GxUiLabel;

    bool isSingle = false;

    void Draw(const GxUiRenderContext& context, const DrawingState& state) override {
        const float scale = GetFontScale(context.font);
        const auto width = static_cast<float>(GetWidth());
        const size_t dot = text.GetView().rfind(U'.');
        if (!isSingle || dot == std::u32string_view::npos || context.font.MeasureText(text, scale) <= width)
            return GxUiLabel::Draw(context, state);
        const String channel = String::FromUtf32(text.GetView().data() + dot);
        DrawingState line = state;
        line.color = GetSpace().style.foregroundColor;
        const float top = GetLineTop(context.font);
        // The name gets the width that the channel leaves, and the channel follows where the cut
        // name ends: of a width of 100, with 30 for the channel, 70 remain for the name.
        const float end = context.font.DrawTruncatedText(context.buffer, line, text, {0, top}, scale,
                                                         width - context.font.MeasureText(channel, scale));
        context.font.DrawText(context.buffer, line, channel, {end, top}, scale);
    }
};

HeaderWell::HeaderWell(FixtureWindow& column)
    : Well(column), name_(MakeRef<GxUiLabel>(*this)), channels_(MakeRef<GxUiLabel>(*this)),
      patches_(MakeRef<PatchLabel>(*this)) {
    GetLayout().AddWindow(*name_);
    GetLayout().AddWindow(*channels_);
    GetLayout().AddWindow(*patches_);
}

HeaderWell::~HeaderWell() = default;

void HeaderWell::Update() {
    std::set<String, NaturalOrder> channels;
    std::set<String, NaturalOrder> patches;
    const std::vector<Fixture*> fixtures = GetColumn().GetFixtures();
    for (const Fixture* const fixture : fixtures) {
        // Channel 0 counts as none.
        if (const uint32_t channel = fixture->channel.Get())
            channels.insert(Format(U"{0}", channel));
        if (const String patch = fixture->FormatPatches(true); !patch.IsNullOrEmpty())
            patches.insert(patch);
    }
    name_->text = fixtures.empty() ? String() : fixtures.front()->name.Get();
    channels_->text = Join(channels);
    if (!channels.empty())
        channels_->text =
            Format(U"{0} {1}", GetPhrase(U"Control", channels.size() > 1 ? String(U"Channels") : U"Channel"),
                   channels_->text);
    patches_->text = Join(patches);
    // A patch in the set implies a fixture, so front() is reached only when the list isn't empty.
    patches_->isSingle = patches.size() == 1 && fixtures.front()->controllers.GetCount() == 1;
}

} // namespace UI::Support::ControlPane
