/*
 * Shows each patched device as a card with a slider for each of its values, and writes what the
 * user sets back to the universe. Arrange makes the cards from the groups in the shared view
 * state, places them, and calls FollowLevels to give the sliders their first values. From then on
 * levels travel two ways: FollowLevels brings the universe's output to the sliders, and
 * OnSliderValueChanged sends a moved slider through LevelAccess to the universe. For a while after
 * a move by hand, the card doesn't let its sliders follow, so that the two ways don't fight over
 * them.
 */
#include "UI/Windows/Universes/UniverseViewFixturesWindow.h"

#include "Core/Clock.h"
#include "Core/Types/StringFormatter.h"
#include "UI/Support/Widgets/GxUiSlider.h"
#include "UI/Windows/Universes/UniverseCards.h"
#include "UI/Windows/Universes/UniverseViewText.h"

namespace UI::Windows {

using namespace Support;
using Core::Types::Format;
using Core::Types::Ref;
using Core::Types::String;
using Gx::RenderImages;
using Model::Base::DmxUniverse;

namespace {

/// A channel of the universe, or two that make one value. Those behind the end of the universe read 0 and
/// can't be set.
struct LevelAccess {
    uint32_t coarse = 0; ///< From 0 on.
    // Empty for a value of one channel. Otherwise the low byte, which needn't be the channel next
    // to the coarse one.
    std::optional<uint32_t> fine;

    uint32_t GetHighest() const { return fine ? 65535 : 255; }
    // Only the coarse channel counts. A pair whose fine half lies behind the end can still be set,
    // with one byte.
    bool Exists() const { return coarse < DmxUniverse::Levels().size(); }

    uint32_t Read(const DmxUniverse& universe) const {
        const DmxUniverse::Levels& levels = universe.GetOutput();
        const auto read = [&levels](uint32_t channel) -> uint32_t {
            return channel < levels.size() ? levels[channel] : 0;
        };
        // The coarse byte is the high one: 128 and 64 make 128 * 256 + 64 = 32832.
        return fine ? read(coarse) << 8 | read(*fine) : read(coarse);
    }
    // The fraction has to be from 0 to 1, since nothing here limits it. It is rounded to the
    // nearest level: 0.5 gives 128 for one channel, and 32768 for a pair, which is written as 128
    // and 0.
    void Write(DmxUniverse& universe, float fraction) const {
        const auto level = static_cast<uint32_t>(fraction * static_cast<float>(GetHighest()) + 0.5f);
        DmxUniverse::Levels levels{};
        // Marks the channels that are really meant. The other entries of levels are 0 only because
        // they have to hold something.
        DmxUniverse::Mask changed;
        const auto write = [&](uint32_t channel, uint32_t value) {
            if (channel >= levels.size())
                return;
            levels[channel] = static_cast<uint8_t>(value);
            changed.set(channel);
        };
        write(coarse, fine ? level >> 8 : level);
        // The cast in write keeps the low byte alone, so the whole level can be passed.
        if (fine)
            write(*fine, level);
        universe.SetLevels(levels, changed);
    }
};

// The bar and the thumb have different sources. The bar is drawn from the universe's output at
// full resolution, the thumb stands at the slider's own value. While the user holds the thumb, the
// bar therefore still tells what is really put out.
class LevelSlider : public GxUiSlider {
public:
    using Group = UniversePatchables::Group;

    LevelSlider(GxUiWindow& parent, GxUiSliderHandler& handler, const UniverseViewState& state,
                const Group& group, String label, const LevelAccess& access)
        : GxUiSlider(parent, handler, Look::Custom), access(access), state_(state), group_(group),
          label_(std::move(label)) {}

    uint32_t GetLevel() const {
        const DmxUniverse* const universe = state_.GetUniverse();
        return universe ? access.Read(*universe) : 0;
    }

    // Public, because the card reads, writes and checks the level through it.
    const LevelAccess access;

protected:
    void DrawTrack(const GxUiRenderContext& context, const DrawingState& state, const Rectangle& track,
                   bool isHovered) override {
        DrawingState content = state;
        if (isEnabled && isHovered)
            DrawRectangle(context, content, track, UniverseViewMetrics::HoverColor);
    }

    void DrawFill(const GxUiRenderContext& context, const DrawingState& state,
                  const Rectangle& track) override {
        const UniverseViewMetrics& metrics = state_.metrics;
        DrawingState content = state;
        if (const uint32_t level = GetLevel()) {
            const float fraction = static_cast<float>(level) / static_cast<float>(access.GetHighest());
            // Any level above 0 shows at least one pixel, and the highest fills the track. With a
            // track of 101 pixels, level 1 of 65535 gives 1, 128 of 255 gives 51, and 255 of 255
            // gives 101.
            const int32_t length =
                1 + static_cast<int32_t>(static_cast<float>(track.GetWidth() - 1) * fraction + 0.5f);
            DrawRectangle(context, content,
                          Rectangle::FromSize({track.left, track.top + metrics.barInset},
                                              {length, track.GetHeight() - 2 * metrics.barInset}),
                          group_.HasSelected() ? metrics.SelectedLightColor : metrics.UnselectedLightColor);
        }
        // Measured from the edge of the slider and not of the track, so the label stays in place
        // whatever the bar does.
        const int32_t left = metrics.labelInset;
        UniverseViewText(context, content, metrics)
            .DrawLeft(label_, Rectangle::FromSize({left, 0}, {track.right + 1 - left, GetHeight()}));
    }

    void DrawThumb(const GxUiRenderContext& context, const DrawingState& state,
                   const Rectangle& thumb) override {
        DrawingState content = state;
        ++content.layer; // Above the label.
        DrawRectangle(context, content, thumb,
                      isEnabled ? UniverseViewMetrics::ThumbColor : UniverseViewMetrics::DisabledThumbColor);
    }

private:
    const UniverseViewState& state_;
    const Group& group_;
    const String label_;
};

} // namespace

/// Its channels, its name, and then a row for each channel: an icon, a slider, and the level.
class UniverseView::FixturesWindow::Card : public GxUiWindow, public GxUiSliderHandler {
public:
    using Group = UniversePatchables::Group;

    Card(FixturesWindow& page, const Group& group);

    int32_t GetPreferredHeight() const;
    void FollowLevels();

    void SetBounds(const Rectangle& bounds) override;
    // Selects on a press and leaves all else unhandled. Unlike the strips of the channel grid, a
    // card begins no drag.
    bool OnMouse(MouseKind kind, Vector2i, Vector2f, uint32_t modifiers) override {
        if (!IsLeftPress(kind))
            return false;
        state_.SelectByClick(group_, modifiers);
        return true;
    }
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

private:
    /// The user's hand counts more than what comes from outside, for so many milliseconds.
    static constexpr uint32_t HandChangePause = 1000;
    // The channels and the name. The sliders' rows are counted on from here in GetPreferredHeight,
    // SetBounds and Draw, which have to agree.
    static constexpr int32_t HeaderRows = 2;

    struct Row {
        Ref<LevelSlider> slider;
        // Points into the page's icons_, which are loaded once and stay while cards come and go.
        const Icon* icon = nullptr; ///< Null: none.
    };

    void OnSliderValueChanged(GxUiSlider& slider, float value, bool isFirst) override;
    Rectangle GetRow(int32_t row) const {
        return Rectangle::FromSize({0, row * state_.metrics.rowPitch},
                                   {GetWidth(), state_.metrics.rowHeight});
    }
    String FormatChannels() const;

    UniverseViewState& state_;
    const Group& group_;
    std::vector<Row> rows_;
    // One time for the whole card: moving one slider holds back the others too.
    uint32_t handChangeTime_ = 0; ///< 0: never.
};

// Makes a row for each channel that isn't fine. A fine channel has no row of its own and appears
// through the coarse one that names it as partner. Labels keep the number within the device, so
// with a pair on 1 and 2 the rows read 1, 3 and so on.
UniverseView::FixturesWindow::Card::Card(FixturesWindow& page, const Group& group)
    : GxUiWindow(page, Plain), state_(page.state_), group_(group) {
    using Channel = Model::Base::UniversePatchable::Channel;
    const auto count = static_cast<uint32_t>(group.channels.size());
    for (uint32_t i = 0; i < count; ++i) {
        const Channel& channel = group.channels[i];
        if (channel.resolution == Channel::Resolution::Fine)
            continue;
        LevelAccess access{group.channel + i, std::nullopt};
        const auto partner = static_cast<uint32_t>(channel.partner);
        // The partner is an index within the group. If it lies outside, the coarse channel is
        // shown alone, as a value up to 255.
        if (channel.resolution == Channel::Resolution::Coarse && partner < count)
            access.fine = group.channel + partner;
        // Features count from 1 and icons from 0. Feature 0 wraps round to a huge number, fails
        // the check below and so gets no icon.
        const uint32_t category = channel.feature - 1;
        rows_.push_back({Core::Types::MakeRef<LevelSlider>(*this, *this, state_, group,
                                                           Format(U"{0} {1}", i + 1, channel.name), access),
                         category < page.icons_.size() ? &page.icons_[category] : nullptr});
    }
}

int32_t UniverseView::FixturesWindow::Card::GetPreferredHeight() const {
    // With a pitch of 20, a line of 1 and three sliders, (2 + 3) * 20 - 1 = 99.
    return (HeaderRows + static_cast<int32_t>(rows_.size())) * state_.metrics.rowPitch - state_.metrics.line;
}

void UniverseView::FixturesWindow::Card::SetBounds(const Rectangle& bounds) {
    // Has to come first, as GetWidth below needs the new bounds.
    GxUiWindow::SetBounds(bounds);
    const UniverseViewMetrics& metrics = state_.metrics;
    const int32_t left = metrics.iconWidth + metrics.columnGap;
    // Icon, gap, slider, gap, value. With a card of 200, an icon of 20, gaps of 4 and a value of
    // 40, the slider starts at 24 and is 132 wide, and the value starts at 160.
    const int32_t width = GetWidth() - left - metrics.columnGap - metrics.valueWidth;
    int32_t row = HeaderRows;
    for (const Row& each : rows_)
        each.slider->SetBounds(Rectangle::FromSize({left, GetRow(row++).top}, {width, metrics.rowHeight}));
}

/// Fine channels move the bars alone.
void UniverseView::FixturesWindow::Card::FollowLevels() {
    // After a change at 5000 the sliders stay put up to 5999. From 6000 on, the next call lets
    // them follow again.
    const bool isHeld = handChangeTime_ && Core::GetMilliseconds() - handChangeTime_ < HandChangePause;
    const DmxUniverse* const universe = state_.GetUniverse();
    for (const Row& row : rows_) {
        const LevelAccess& access = row.slider->access;
        // Done even while the card is held, so sliders are locked as soon as levels can't be
        // edited any more.
        row.slider->isEnabled = state_.areLevelsEditable && access.Exists();
        // Reads the coarse channel alone, on a scale of 255, even if the slider writes a pair.
        if (!isHeld && universe)
            row.slider->SetValue(static_cast<float>(LevelAccess{access.coarse, {}}.Read(*universe)) / 255);
    }
}

void UniverseView::FixturesWindow::Card::OnSliderValueChanged(GxUiSlider& slider, float value, bool) {
    // Noted before the write, so if the write leads to FollowLevels, the card already counts as
    // held. The cast below holds because the card hands itself only to LevelSliders.
    handChangeTime_ = Core::GetMilliseconds();
    if (DmxUniverse* const universe = state_.GetUniverse())
        static_cast<LevelSlider&>(slider).access.Write(*universe, value);
}

// Counted from 1 for the user: channel 9 with four channels gives 10 - 13, and with a single one
// just 10.
String UniverseView::FixturesWindow::Card::FormatChannels() const {
    const uint32_t first = group_.channel + 1;
    return group_.channels.size() > 1 ? Format(U"{0} - {1}", first, group_.channel + group_.channels.size())
                                      : Format(U"{0}", first);
}

void UniverseView::FixturesWindow::Card::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    const UniverseViewMetrics& metrics = state_.metrics;
    const bool isSelected = group_.HasSelected();
    DrawingState content = state;
    DrawRectangle(context, content, GetLocalRect(), metrics.CellColor);
    // Draws with a copy, so content stays as it is for what follows.
    const auto fill = [&](const Rectangle& place, Core::Types::Color color) {
        DrawingState ground = content;
        DrawRectangle(context, ground, place, color);
    };
    fill(GetRow(0), isSelected ? metrics.SelectedColor : metrics.UnselectedColor);
    fill(GetRow(1), isSelected ? metrics.SelectedLightColor : metrics.UnselectedColor);
    ++content.layer;
    const UniverseViewText text(context, content, metrics);
    text.DrawCentred(FormatChannels(), GetRow(0));
    // The name gives way to the model when it is wider than the card. The model isn't measured
    // again.
    const bool hasRoom = text.Measure(group_.name) <= GetRow(1).GetWidth();
    text.DrawCentred(hasRoom ? group_.name : group_.model, GetRow(1));
    --content.layer;

    int32_t row = HeaderRows;
    // Goes through the rows in the same order as SetBounds, which keeps icon and value level with
    // their slider. The sliders are windows and draw themselves.
    for (const auto& [slider, icon] : rows_) {
        const Rectangle place = GetRow(row++);
        if (icon && icon->image) {
            // The icon is a square that fits both ways, centred in its column: with a column of 24
            // and a row of 18 it has a side of 18 and starts at 3.
            const int32_t side = std::min(metrics.iconWidth, metrics.rowHeight);
            DrawingState picture = content;
            picture.texture = icon->image.Get();
            picture.blending = PrimitiveBlending::Alpha;
            picture.color = icon->isColoured ? Core::Types::Color(0xFFFFFFFF) : metrics.TextColor;
            context.buffer.AddRectangle(picture, static_cast<float>((metrics.iconWidth - side) / 2),
                                        static_cast<float>(place.top + (metrics.rowHeight - side) / 2),
                                        static_cast<float>(side), static_cast<float>(side));
        }
        const Rectangle value = Rectangle::FromSize({GetWidth() - metrics.valueWidth, place.top},
                                                    {metrics.valueWidth, metrics.rowHeight});
        fill(value, metrics.UnselectedLightColor);
        // Takes the same level as the bar, out of 255 or 65535, so number and bar agree even while
        // the thumb is held elsewhere.
        text.DrawRight(state_.FormatLevel(slider->GetLevel(), slider->access.GetHighest()),
                       Rectangle::FromSize({value.left, value.top},
                                           {metrics.valueWidth - metrics.valueInset, metrics.rowHeight}));
    }
}

UniverseView::FixturesWindow::FixturesWindow(GxUiSpace& space, UniverseViewState& state)
    : Page(space, state), icons_(LoadIcons()) {}

// The order is what counts: a channel's feature less 1 is the index, so features 3 to 6 share the
// light image, which is loaded once. An entry put in between would shift the icons of all features
// after it.
UniverseView::FixturesWindow::Icons UniverseView::FixturesWindow::LoadIcons() {
    const auto light = RenderImages::Load("ControlPane/LightIcon.png");
    return {{{RenderImages::Load("ControlPane/DimmerIcon.png")},
             {RenderImages::Load("ControlPane/ShutterIcon.png")},
             {light, true}, // White, red, green, blue
             {light, true},
             {light, true},
             {light, true},
             {RenderImages::Load("ControlPane/CmyFlagIcon.png"), true},
             {RenderImages::Load("ControlPane/CtoFlagIcon.png"), true},
             {RenderImages::Load("ControlPane/WheelIcon.png")},
             {RenderImages::Load("ControlPane/IrisIcon.png")},
             {RenderImages::Load("ControlPane/ZoomIcon.png")},
             {RenderImages::Load("ControlPane/FocusIcon.png")},
             {RenderImages::Load("ControlPane/FrostIcon.png")},
             {RenderImages::Load("ControlPane/AxisIcon.png")},
             {RenderImages::Load("ControlPane/SpeedIcon.png")}}};
}

// All cards are made before any is placed, because UniverseCards needs every height to share them
// out. Places come back in the order of the heights, which is that of parts_.
int32_t UniverseView::FixturesWindow::Arrange(int32_t width) {
    parts_.clear();
    std::vector<int32_t> heights;
    for (const UniversePatchables::Group& group : state_.patchables.GetGroups()) {
        const auto card = Core::Types::MakeRef<Card>(*this, group);
        heights.push_back(card->GetPreferredHeight());
        parts_.push_back(card);
    }
    const UniverseCards cards(state_.metrics, width, heights);
    for (size_t i = 0; i < parts_.size(); ++i)
        parts_[i]->SetBounds(cards.places[i]);
    // New sliders have no levels yet and don't know whether they can be set. New cards also start
    // without a hold, so they take over the output at once.
    FollowLevels();
    return cards.height;
}

// The cast relies on Arrange putting nothing but cards into parts_.
void UniverseView::FixturesWindow::FollowLevels() {
    for (const Ref<GxUiWindow>& card : parts_)
        static_cast<Card&>(*card).FollowLevels();
}

} // namespace UI::Windows
