/*
 * Lists the communication links with a lamp for each, and keeps the list current while the dialog
 * is open. Build puts a StatusView into a ScrollWindow; the view makes one entry for each provider
 * that isn't hidden, and asks the providers again at each tick of its timer. Only when an entry
 * has changed are the scroll range and the layout worked out again. The two windows depend on each
 * other: the view tells the scroll window its height, and the scroll window tells the view its
 * visible size and its position.
 */
#include "UI/Dialogs/ConnectivityStatusDialog.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Phrases.h"
#include "Core/Process.h"
#include "Core/Windows/Controls/ImageBox.h"
#include "Core/Windows/Controls/ScrollWindow.h"
#include "Platform/Folders.h"

#include <algorithm>

namespace UI::Dialogs {

using namespace Core::Windows::Controls;
using Communication::Base::Provider;
using Core::GetPhrase;
using Core::Imaging::Image;
using Core::Windows::Orientation;
using Core::Windows::Rectangle;
using Core::Windows::Vector2f;
using Core::Windows::Window;

namespace {

constexpr uint32_t OpenFolderId = 101;
// Apart from the id of the button: the timer belongs to the StatusView, the button to the dialog.
constexpr uint32_t TimerId = 101;
constexpr uint32_t Period = 1000;
constexpr float NotchLength = 20; ///< for a wheel that has turned by 1
constexpr float PictureScale = 0.25f;
constexpr Vector2i Size{424, 655}; ///< shows all links, but on a low screen the list gives way
constexpr Vector2i LeastListSize{400, 200};
constexpr uint32_t Gap = 16; ///< to the owner

} // namespace

/// A lamp and a name for each link, and below it a line while something is wrong.
class ConnectivityStatusDialog::StatusView : public Window, public ScrollWindow::Content {
public:
    // Both are kept by reference and must outlive this window.
    StatusView(const CommunicationManager& manager, ScrollWindow& scrollWindow)
        : manager_(manager), scrollWindow_(scrollWindow) {}

    bool OnCreate(Event& event) override;
    void OnTimer(Event& event, uint32_t id) override;
    void OnMouse(Event& event, MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    void OnDestroy(Event& event) override;

    void OnViewResized(const Rectangle& view) override;
    void OnScrolled(int32_t position) override;

private:
    struct Entry {
        // Not owned. It is asked at every tick, so the provider must outlive this window.
        const Provider* provider;
        ImageBox* lamp;
        BoxLayout* statusLine;
        ImageBox* icon;
        Static* text;
        // These two describe an entry as AddEntry builds it, with the lamp off and the line
        // hidden. Update compares with them, so they must change together with that first look.
        bool isReceiving = false;
        Provider::Status status = Provider::Status::Working;
    };

    void AddEntry(const Provider& provider);
    bool Update(Entry& entry);
    void ShowStatus(const Entry& entry, const Ref<Image>& icon, const String& text);
    void Fit();

    const CommunicationManager& manager_;
    ScrollWindow& scrollWindow_;
    const Ref<Image> lampOff_ = Image::LoadFromPack("Images/LedOff.png");
    const Ref<Image> lampOn_ = Image::LoadFromPack("Images/LedOn.png");
    const Ref<Image> unknown_ = Image::LoadFromPack("Images/Unknown.png");
    const Ref<Image> warning_ = Image::LoadFromPack("Images/Warning.png");
    const Ref<Image> error_ = Image::LoadFromPack("Images/Error.png");
    BoxLayout layout_{Orientation::Vertical};
    std::vector<Entry> entries_;
    Vector2i view_; ///< the size of what the user sees
};

bool ConnectivityStatusDialog::StatusView::OnCreate(Event&) {
    layout_.margin = 2;
    layout_.spacing = 0;
    // The list is made once; the timer updates its entries but adds none.
    for (const Provider* const provider : manager_.GetProvidersByName())
        if (!provider->IsHidden())
            AddEntry(*provider);
    // The entries come first, since the callbacks of the content measure the layout.
    scrollWindow_.SetContent(this);
    StartTimer(TimerId, Period);
    return true;
}

void ConnectivityStatusDialog::StatusView::AddEntry(const Provider& provider) {
    // Only between entries, so there is no gap above the first one.
    if (!entries_.empty())
        layout_.AddSpacer({0, 13}, {0, 0});
    const auto addPicture = [this](BoxLayout& row, const Ref<Image>& picture, int32_t size) {
        auto* const box = ImageBox::Create(*this, picture, nullptr, PictureScale);
        row.AddWindow(*box, {size, size}, {0, 0});
        return box;
    };
    BoxLayout* const nameLine = layout_.AddBoxLayout(Orientation::Horizontal);
    nameLine->stretch = {1, 0};
    auto* const name = Static::Create(*this, provider.GetName(), Static::Bold);
    // The height of the name is also the size of the lamp, the icon and the status text, so they
    // all grow with the font.
    const Vector2i size = name->GetPreferredSize();
    ImageBox* const lamp = addPicture(*nameLine, lampOff_, size.y);
    nameLine->AddWindow(*name, size, {1, 0});

    BoxLayout* const statusLine = layout_.AddBoxLayout(Orientation::Vertical);
    statusLine->spacing = 0;
    statusLine->stretch = {1, 0};
    statusLine->AddSpacer({0, 2}, {0, 0});
    BoxLayout* const status = statusLine->AddBoxLayout(Orientation::Horizontal);
    // As wide as the lamp above, which puts the icon below the name.
    status->AddSpacer({size.y, 0}, {0, 0});
    ImageBox* const icon = addPicture(*status, unknown_, size.y);
    auto* const text = Static::Create(*this, U"");
    // Without a width of its own, the text takes what the row has left, since its words come
    // later.
    status->AddWindow(*text, {0, size.y}, {1, 0});
    statusLine->SetHidden(true);
    // Shows at once what differs from the defaults, instead of waiting for the first tick. The
    // reference from emplace_back is used only here, because the next entry may move the vector's
    // elements.
    Update(entries_.emplace_back(&provider, lamp, statusLine, icon, text));
}

/// False: nothing has changed.
bool ConnectivityStatusDialog::StatusView::Update(Entry& entry) {
    const bool isReceiving = entry.provider->IsReceiving();
    const Provider::Status status = entry.provider->GetStatus();
    if (isReceiving == entry.isReceiving && status == entry.status)
        return false;
    // Remembers what is shown from now on, so that the next tick compares with it.
    entry.isReceiving = isReceiving;
    entry.status = status;
    entry.lamp->SetImage(isReceiving ? lampOn_ : lampOff_);
    switch (status) {
    case Provider::Status::Working:
        entry.statusLine->SetHidden(true);
        break;
    case Provider::Status::Failed:
        ShowStatus(entry, unknown_, GetPhrase(U"ConnectivityStatusDialog", U"InitFailed"));
        break;
    case Provider::Status::NotInitialized:
        ShowStatus(entry, error_, GetPhrase(U"ConnectivityStatusDialog", U"NetworkInitFailed"));
        break;
    case Provider::Status::MaybeBlocked:
        ShowStatus(entry, warning_, GetPhrase(U"ConnectivityStatusDialog", U"PotentiallyBlocked"));
        break;
    }
    return true;
}

void ConnectivityStatusDialog::StatusView::ShowStatus(const Entry& entry, const Ref<Image>& icon,
                                                      const String& text) {
    entry.icon->SetImage(icon);
    entry.text->SetText(text);
    // The layout gets higher by this line. OnTimer makes room for it afterwards.
    entry.statusLine->SetHidden(false);
}

void ConnectivityStatusDialog::StatusView::OnTimer(Event&, uint32_t) {
    bool hasChanged = false;
    // Unlike ||, the operator |= doesn't skip its right side, so every entry is updated even after
    // one has changed.
    for (Entry& entry : entries_)
        hasChanged |= Update(entry);
    if (!hasChanged)
        return;
    // Comes before Place, because it may change the size that Place reads.
    Fit();
    layout_.Place(*this, {}, GetContentSize()); // A short list keeps the size of the view.
}

/// The scroll bar may come or go with it, which changes the view.
void ConnectivityStatusDialog::StatusView::Fit() {
    // Less 1 because positions count from 0: content 700 high ends at 699.
    scrollWindow_.SetRange(layout_.GetPreferredSize(*this).y - 1, static_cast<uint32_t>(view_.y),
                           ScrollPosition::Keep);
}

void ConnectivityStatusDialog::StatusView::OnViewResized(const Rectangle& view) {
    // Stored first, as Fit reads the height of the view from it.
    view_ = {view.GetWidth(), view.GetHeight()};
    Fit();
}

void ConnectivityStatusDialog::StatusView::OnScrolled(int32_t position) {
    // Scrolling moves the whole window up inside the view. At position 50, with content 700 high
    // and a view of 600, it lies at -50 and is 700 high. Content of only 300 still gets 600, to
    // fill the view.
    Move({0, -position}, {view_.x, std::max(layout_.GetPreferredSize(*this).y, view_.y)});
}

void ConnectivityStatusDialog::StatusView::OnSize(Event&, uint32_t, uint32_t) {
    layout_.Place(*this, {}, GetContentSize());
}

void ConnectivityStatusDialog::StatusView::OnMouse(Event&, MouseKind kind, Vector2i, Vector2f wheel,
                                                   uint32_t) {
    // A positive turn lowers the position, hence the minus. A turn by 1 scrolls 20 pixels at 96
    // DPI and 30 at 144.
    if (kind == MouseKind::Wheel)
        scrollWindow_.ScrollBy(
            -static_cast<int32_t>(wheel.y * NotchLength * static_cast<float>(GetDpi()) / 96));
}

void ConnectivityStatusDialog::StatusView::OnDestroy(Event&) {
    // The scroll window holds a pointer to this view, which must not outlast it.
    scrollWindow_.SetContent(nullptr);
}

void ConnectivityStatusDialog::Run(const WindowHandle& owner, const CommunicationManager& manager) {
    Form::Run(std::make_unique<ConnectivityStatusDialog>(manager), owner,
              GetPhrase(U"ConnectivityStatusDialog", U"Title"), 0, Size);
}

bool ConnectivityStatusDialog::OnCreate(Event& event) {
    // First, since the move needs the size that the window has by then.
    const bool isCreated = Form::OnCreate(event);
    MoveBesideOwner();
    return isCreated;
}

/// It explains the list of universes, which stays in sight where there is room.
void ConnectivityStatusDialog::MoveBesideOwner() {
    namespace Native = Platform::Windows;
    using Native::Rect;
    const Rect owner = Native::GetPlace(Native::GetOwner(GetHandle()));
    const Rect room = Native::GetMonitorAt(owner.Centre()).room;
    const Native::Size size = Native::GetPlace(GetHandle()).Size();
    const auto gap = static_cast<int>(Core::Windows::ScaleValue(Gap, *this));
    // Tries the left side, then the right; if neither fits, the dialog stays where it is. With a
    // room from 0 to 1920, a gap of 16, a dialog 424 wide and an owner from 300 to 1100, the left
    // side would start at -140 and fails. The right side starts at 1116, ends at 1540 and is
    // taken.
    for (const int left : {owner.left - gap - size.width, owner.right + gap})
        if (left >= room.left && left + size.width <= room.right)
            return Native::SetPlace(GetHandle(), Rect::At({left, owner.top}, size));
}

void ConnectivityStatusDialog::Build(FormGroup& column) {
    auto* const list = ScrollWindow::Create(*this, Orientation::Vertical, false);
    // The result isn't needed here, because the view hands itself to the list in its OnCreate.
    Create(std::make_unique<StatusView>(manager_, *list), *list, U"",
           WindowFlags::Child | WindowFlags::Plain);
    column.AddWindow(*list, LeastListSize, {1, 1});
    column.AddGap(7);
    FormGroup row = column.AddRow();
    row.AddButton(GetPhrase(U"ConnectivityStatusDialog", U"OpenLogFolder"), OpenFolderId);
    FormGroup last = column.AddLastRow();
    last.AddFiller();
    last.AddButton(GetPhrase(U"Common", U"Close"), ConfirmId);
}

void ConnectivityStatusDialog::OnClicked(uint32_t) {
    // The id isn't looked at, so another button that arrives here would need a check first.
    Platform::ShowFolder(Core::Process::GetUserProfileDirectory().ToStdString());
}

/// Escape closes it, too, although its one button is that for Enter.
void ConnectivityStatusDialog::OnCommand(Event& event, const WindowHandle& sender, uint32_t notification,
                                         uint32_t id) {
    if (id == CancelId)
        EndModal();
    else
        Form::OnCommand(event, sender, notification, id);
}

} // namespace UI::Dialogs
