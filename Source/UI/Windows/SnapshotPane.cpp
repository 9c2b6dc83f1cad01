/*
 * Lays out, draws and hit-tests a sideways strip of snapshot tiles inside a scroll window. The
 * tiles window is as wide as all its tiles and is itself moved when the user scrolls, so painting
 * and clicks both count from the first tile, without a scroll offset. A left press marks a tile,
 * and the release hands its snapshot to the playback. What the playback holds in turn decides
 * which tile is highlighted while none is pressed. Which tiles there are, and their order, is
 * settled at construction.
 */
#include "UI/Windows/SnapshotPane.h"

#include "Core/Phrases.h"
#include "Core/Windows/Controls/ScrollWindow.h"
#include "Model/Base/Project/Project.h"
#include "UI/Support/Console/SnapshotPlayback.h"

#include <algorithm>

namespace UI::Windows {

using namespace Core::Windows;
using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::String;
using Core::Windows::Controls::ScrollWindow;
using Model::Base::Snapshot;
using Platform::Drawing::Rect;

namespace {

// For 96 DPI

constexpr int TileWidth = 120;
// Picture, name and the margins above and below: 64 + 38 + 2 * 3 = 108.
constexpr int TileHeight = 108;
constexpr int TileMargin = 3; ///< around its card
constexpr int PictureHeight = 64;
constexpr int PictureMargin = 4;
constexpr int NameHeight = 38;
constexpr int NameMargin = 1;

/// As large as it fits, but never enlarged.
void DrawPicture(PaintContext& context, const Image& image, const Rect& room) {
    const Vector2i size{static_cast<int32_t>(image.GetWidth()), static_cast<int32_t>(image.GetHeight())};
    // The greatest ratio wins, so both sides fit and keep their proportions; the 1 stops small
    // pictures from growing. A picture of 112 x 112 in a room of 106 x 56 gets a shrink of 2 and
    // is drawn at 56 x 56.
    const float shrink = std::max({static_cast<float>(size.x) / static_cast<float>(room.Width()),
                                   static_cast<float>(size.y) / static_cast<float>(room.Height()), 1.0f});
    const int width = static_cast<int>(static_cast<float>(size.x) / shrink);
    const int height = static_cast<int>(static_cast<float>(size.y) / shrink);
    const Platform::Drawing::Point corner{room.left + (room.Width() - width + 1) / 2,
                                          room.top + (room.Height() - height + 1) / 2};
    context.DrawImage(image.GetPixels().data(), image.GetAlpha() == Core::Imaging::Alpha::Present, size,
                      ToRectangle(Rect::At(corner, {width, height})));
}

} // namespace

/// All of them side by side; the scroll window shows a part.
class SnapshotPane::Tiles : public Window, public ScrollWindow::Content {
public:
    Tiles(const Model::Base::Project& project, Support::SnapshotPlayback& playback,
          ScrollWindow& scrollWindow);

    /// The one without a snapshot ends playback.
    void Play(int32_t tile);

    bool OnCreate(Event& event) override;
    void OnFocusChanged(Event&) override { Repaint(); }
    void OnMouse(Event& event, MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    void OnPaint(Event& event, PaintContext& context) override;
    // Undoes what OnCreate did, so that the scroll window keeps no pointer to tiles that are gone.
    void OnDestroy(Event&) override { scrollWindow_.SetContent(nullptr); }
    intptr_t DefaultProcedure(const Message& message) override;

    void OnViewResized(const Rectangle& view) override;
    void OnScrolled(int32_t position) override;

private:
    static constexpr int32_t None = -1;

    int32_t GetCount() const { return static_cast<int32_t>(snapshots_.size()); }
    int32_t ScaleLength(int32_t length) const { return Theme::Scale(length, static_cast<int>(GetDpi())); }
    int32_t FindTile(Vector2i point) const;
    Snapshot* GetSnapshot(int32_t tile) const;
    int32_t GetHighlighted() const;
    void Press(int32_t tile);
    void DrawTile(PaintContext& context, int32_t tile, bool isHighlighted) const;

    Support::SnapshotPlayback& playback_;
    ScrollWindow& scrollWindow_;
    const Ref<Image> networkPicture_ = Image::LoadFromPack("Images/Network.png");
    std::vector<Model::Base::DocumentNodePointer> snapshots_; ///< The last one is null.
    Vector2i view_;                                           ///< The size of what the user sees.
    int32_t pressed_ = None;
};

SnapshotPane::Tiles::Tiles(const Model::Base::Project& project, Support::SnapshotPlayback& playback,
                           ScrollWindow& scrollWindow)
    : playback_(playback), scrollWindow_(scrollWindow) {
    std::vector<Snapshot*> snapshots(project.snapshots.begin(), project.snapshots.end());
    std::ranges::stable_sort(snapshots, [](const Snapshot* first, const Snapshot* second) {
        return first->name.Get().CompareNatural(second->name.Get()) < 0;
    });
    // Added after sorting, since the comparison dereferences each pointer. It also guarantees at
    // least one tile.
    snapshots.push_back(nullptr);
    snapshots_.assign(snapshots.begin(), snapshots.end());
}

bool SnapshotPane::Tiles::OnCreate(Event&) {
    scrollWindow_.SetContent(this);
    return true;
}

void SnapshotPane::Tiles::OnViewResized(const Rectangle& view) {
    view_ = {view.GetWidth(), view.GetHeight()};
    // The range ends at the last pixel: five tiles at 96 DPI give 5 * 120 - 1 = 599.
    scrollWindow_.SetRange(GetCount() * ScaleLength(TileWidth) - 1, static_cast<uint32_t>(view_.x),
                           Controls::ScrollPosition::Keep);
}

void SnapshotPane::Tiles::OnScrolled(int32_t position) {
    // At least as wide as the view, so that OnPaint also fills the space beside a few tiles.
    Move({-position, 0}, {std::max(GetCount() * ScaleLength(TileWidth), view_.x), view_.y});
    Repaint();
}

// The mouse

int32_t SnapshotPane::Tiles::FindTile(Vector2i point) const {
    // Division rounds towards zero, so without the check a point at -5 would hit tile 0. At 96
    // DPI, 250 is in tile 2, if there is one.
    const int32_t tile = point.x < 0 ? None : point.x / ScaleLength(TileWidth);
    return tile < GetCount() && point.y >= 0 && point.y < view_.y ? tile : None;
}

void SnapshotPane::Tiles::OnMouse(Event&, MouseKind kind, Vector2i point, Vector2f wheel, uint32_t) {
    switch (kind) {
    case MouseKind::LeftDown:
    // The second press of a quick pair comes as a double click, and has to count as a press too.
    case MouseKind::LeftDoubleClick:
        SetFocus();
        Press(FindTile(point));
        // With the capture, the release arrives here even when the mouse has left the window.
        if (pressed_ != None)
            Platform::Windows::SetCapture(handle_);
        break;
    case MouseKind::LeftUp:
        if (pressed_ == None) // The press closed a menu, or was elsewhere.
            break;
        // This brings CaptureLost, which already clears the pressed tile. What plays is therefore
        // found from the point of the release; outside the tiles, nothing is selected.
        Platform::Windows::ReleaseCapture();
        Press(None);
        Play(FindTile(point));
        break;
    case MouseKind::RightDown:
        SetFocus();
        break;
    case MouseKind::Wheel: // By a tile with each notch.
        scrollWindow_.ScrollBy(
            static_cast<int32_t>(-wheel.y / 2 * static_cast<float>(ScaleLength(TileWidth))));
        break;
    default:
        break;
    }
}

intptr_t SnapshotPane::Tiles::DefaultProcedure(const Message& message) {
    // Something else can take the mouse while the button is held. Once the tile is forgotten, a
    // later release does nothing.
    if (message.code == Platform::Windows::Code::CaptureLost)
        Press(None);
    return Window::DefaultProcedure(message);
}

void SnapshotPane::Tiles::Press(int32_t tile) {
    pressed_ = tile;
    Repaint();
}

void SnapshotPane::Tiles::Play(int32_t tile) {
    // A click on what plays already doesn't select it again.
    if (tile != None && GetSnapshot(tile) != playback_.GetSnapshot())
        playback_.SelectSnapshot(GetSnapshot(tile));
    Repaint();
}

/// Null for the last tile, and when the snapshot was removed.
Snapshot* SnapshotPane::Tiles::GetSnapshot(int32_t tile) const {
    Model::Base::DocumentNode* const node = snapshots_[static_cast<size_t>(tile)].Get();
    // The node can still exist after it has left the project. The cast holds because the
    // constructor stores only snapshots and the null.
    return node && node->IsAttached() ? static_cast<Snapshot*>(node) : nullptr;
}

int32_t SnapshotPane::Tiles::GetHighlighted() const {
    // Searched from the back, so that null, when no snapshot plays, finds the last tile before
    // that of a removed snapshot, for which GetSnapshot gives null too.
    int32_t tile = GetCount() - 1;
    while (tile > 0 && GetSnapshot(tile) != playback_.GetSnapshot())
        --tile;
    return pressed_ == None ? tile : pressed_;
}

// Drawing

void SnapshotPane::Tiles::OnPaint(Event&, PaintContext& context) {
    context.canvas.Fill({0, 0, GetClientSize().x, view_.y}, Theme::Window);
    context.canvas.SetFont(Font::System(static_cast<int>(context.dpi)));
    const Rect seen = context.canvas.ClipBounds();
    const int32_t highlighted = GetHighlighted();
    // Only tiles in the clip are drawn. If it reaches from 250 to 400 at 96 DPI, they start at 250
    // / 120 = 2 and stop before 400 / 120 + 1 = 4.
    const int32_t end = std::min(seen.right / ScaleLength(TileWidth) + 1, GetCount());
    for (int32_t tile = std::max(seen.left, 0) / ScaleLength(TileWidth); tile < end; ++tile)
        DrawTile(context, tile, tile == highlighted);
}

void SnapshotPane::Tiles::DrawTile(PaintContext& context, int32_t tile, bool isHighlighted) const {
    const int width = ScaleLength(TileWidth);
    const int height = ScaleLength(TileHeight);
    // In the middle of the view, or at its top when the view is lower than a tile.
    const int top = std::max((view_.y - height) / 2, 0);
    const int margin = ScaleLength(TileMargin);
    const Rect card{tile * width + margin, top + margin, (tile + 1) * width - margin, top + height - margin};
    if (isHighlighted)
        context.canvas.Fill(card, HasFocus() ? Theme::Highlight : Theme::SelectionWithoutFocus);
    context.canvas.SetTextColor(isHighlighted && HasFocus() ? Theme::HighlightText : Theme::Text);

    const int around = ScaleLength(PictureMargin);
    const int edge = ScaleLength(NameMargin);
    // Here the picture ends and the name begins. At 96 DPI that is 60 below the top of the card,
    // which leaves a height of 56 for the picture and 36 for the name.
    const int middle = card.top + ScaleLength(PictureHeight) - around;
    const Rect name{card.left + edge, middle + edge, card.right - edge,
                    middle + ScaleLength(NameHeight) - edge};
    // Told by its place, as a removed snapshot gives null too. The tile of such a one stays in the
    // strip, without picture or text.
    const bool isExternal = tile == GetCount() - 1;
    const Snapshot* const snapshot = GetSnapshot(tile);
    const Ref<Image> picture = snapshot ? snapshot->thumbnail.Get() : isExternal ? networkPicture_ : nullptr;
    if (picture)
        DrawPicture(context, *picture, {card.left + around, card.top + around, card.right - around, middle});
    if (snapshot || isExternal)
        context.DrawText(snapshot ? snapshot->name.Get() : Core::GetPhrase(U"SnapshotPane", U"External"),
                         ToRectangle(name), TextAlignment::Centred, TextMode::Wrapped);
}

// The pane

bool SnapshotPane::OnCreate(Event&) {
    ScrollWindow* const scrollWindow = ScrollWindow::Create(*this, Orientation::Horizontal, false);
    if (!scrollWindow)
        return false;
    scrollWindow_ = *scrollWindow;
    tiles_ = Window::Create(std::make_unique<Tiles>(project_, playback_, *scrollWindow), *scrollWindow, U"",
                            WindowFlags::Child | WindowFlags::Plain);
    return tiles_;
}

void SnapshotPane::OnSize(Event&, uint32_t width, uint32_t height) {
    scrollWindow_.Move({}, {static_cast<int32_t>(width), static_cast<int32_t>(height)});
}

void SnapshotPane::PlayFirst() {
    // Tile 0 exists even without snapshots; it is then the last one, and ends playback. OnCreate
    // must have succeeded before.
    tiles_->Play(0);
}

} // namespace UI::Windows
