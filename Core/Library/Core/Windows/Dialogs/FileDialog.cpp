#include "Core/Windows/Dialogs/FileDialog.h"

#include "Core/IO/Directory.h"
#include "Core/IO/File.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/TableLayout.h"
#include "Platform/Controls/ComboBox.h"
#include "Platform/Controls/ListBox.h"
#include "Platform/Controls/ListView.h"
#include "Platform/Files.h"
#include "Platform/Folders.h"

#include <algorithm>

namespace Core::Windows::Dialogs {

namespace ListBox = Platform::Controls::ListBox;
namespace ListView = Platform::Controls::ListView;
using Controls::EditBox;
using Controls::PushButton;
using Controls::Static;
using Platform::Controls::ControlCode;
using Platform::Controls::Notice;
using Platform::Drawing::Rect;
using Types::String;

namespace {

enum ButtonId : uint32_t { ConfirmId = 1, CancelId = 2, ParentFolderId = 100 };

// Lengths for 96 DPI
constexpr Vector2i DialogSize{640, 420};
constexpr int PlacesWidth = 140;
constexpr Vector2i LeastListSize{280, 120};
constexpr int SizeColumnWidth = 80;
constexpr int TimeColumnWidth = 125;
constexpr int CellPadding = 6;
constexpr int FolderMarkWidth = 14;
constexpr int FolderMarkHeight = 10;
constexpr int FieldHeight = Platform::Controls::EditBox::Height;
constexpr int ChoiceHeight = Platform::Controls::ComboBox::Height;

/// Of the last answer, until the program ends. Null at first.
String lastFolder;

String FindFirstFolder() {
    for (const String& folder : {lastFolder, String::FromUtf8(Platform::GetHomeFolder())})
        if (CanListFolder(folder))
            return folder;
    return U"/";
}

/// The row's ground; what stands on it has this colour.
Platform::Drawing::Color FillRow(Canvas& canvas, const Message& row) {
    const bool isSelected = row.notification & Platform::Controls::RowSelected;
    const bool hasFocus = Platform::Windows::GetFocus() == row.sender;
    canvas.Fill(row.rect, !isSelected ? Theme::Window
                          : hasFocus  ? Theme::Highlight
                                      : Theme::SelectionWithoutFocus);
    return isSelected && hasFocus ? Theme::HighlightText : Theme::Text;
}

void DrawFolderMark(Canvas& canvas, const Rect& cell, Platform::Drawing::Color color) {
    const auto scale = [&](int length) { return Theme::Scale(length, canvas.Dpi()); };
    const int left = cell.left + scale(CellPadding);
    const int top = cell.top + (cell.Height() - scale(FolderMarkHeight)) / 2;
    canvas.Fill(Rect::At({left, top}, {scale(FolderMarkWidth / 2), scale(3)}), color);
    canvas.Fill(Rect::At({left, top + scale(2)}, {scale(FolderMarkWidth), scale(FolderMarkHeight - 2)}),
                color);
}

} // namespace

void FileDialog::Run(const WindowHandle& owner, const String& title, Request& request) {
    RunModal(std::make_unique<FileDialog>(request), owner, title, WindowFlags::CentreOnParent, DialogSize.x,
             DialogSize.y);
}

// Controls

bool FileDialog::OnCreate(Event&) {
    AddControls();
    BeginAtPath();
    nameBox_->SetFocus();
    SetMinimumSizeProvider([this] { return layout_.GetPreferredSize(*this); });
    return true;
}

void FileDialog::AddControls() {
    AddFolderControls();
    AddNameControls();
    layout_.AddSpacer({0, 6}, {0, 0});
    BoxLayout* const buttons = layout_.AddBoxLayout(Orientation::Horizontal);
    buttons->stretch = {1, 0};
    buttons->AddSpacer({}, {1, 0});
    const String confirm = request_.purpose == Purpose::Open ? GetPhrase(U"FileDialog", U"Open", U"Open")
                                                             : GetPhrase(U"FileDialog", U"Save", U"Save");
    buttons->AddButtonPair(*PushButton::Create(*this, confirm, ConfirmId),
                           *PushButton::Create(*this, GetPhrase(U"Common", U"Cancel", U"Cancel"), CancelId));
}

void FileDialog::AddFolderControls() {
    BoxLayout* const top = layout_.AddBoxLayout(Orientation::Horizontal);
    top->stretch = {1, 0};
    folderBox_ = EditBox::Create(*this, nullptr, EditBox::HasEdge | EditBox::IsReadOnly);
    top->AddWindow(*folderBox_, {LeastListSize.x, FieldHeight}, {1, 0});
    const auto* const parent = PushButton::Create(
        *this, GetPhrase(U"FileDialog", U"ParentFolder", U"Parent folder"), ParentFolderId);
    top->AddWindow(*parent, parent->GetPreferredSize(), {0, 0});

    BoxLayout* const middle = layout_.AddBoxLayout(Orientation::Horizontal);
    placeList_ = ListBox::Create(handle_);
    places_ = FindPlaces();
    for (FolderPlace& place : places_)
        ListBox::AddRow(placeList_.GetHandle(), &place);
    middle->AddWindow(placeList_, {PlacesWidth, LeastListSize.y}, {0, 1});
    itemList_ = ListView::Create(handle_);
    AddColumns();
    middle->AddWindow(itemList_, LeastListSize, {1, 1});
}

void FileDialog::AddColumns() {
    for (const String& title :
         {GetPhrase(U"Common", U"Name", U"Name"), GetPhrase(U"FileDialog", U"Size", U"Size"),
          GetPhrase(U"FileDialog", U"Changed", U"Changed")})
        ListView::AddColumn(itemList_.GetHandle(), title.ToStdString(), 0);
}

void FileDialog::AddNameControls() {
    TableLayout* const table = layout_.AddTableLayout(2, 2);
    table->stretch = {1, 0};
    const auto addLabel = [&](const String& text, uint32_t row) {
        const auto* const label = Static::Create(*this, text);
        table->SetWindow(*label, label->GetPreferredSize(), {0, 0}, 0, row, LayoutLimitHeight);
    };
    addLabel(GetPhrase(U"FileDialog", U"FileName", U"File name:"), 0);
    nameBox_ = EditBox::Create(*this, nullptr);
    table->SetWindow(*nameBox_, {LeastListSize.x, FieldHeight}, {1, 0}, 1, 0);
    addLabel(request_.formatLabel, 1);
    filterBox_ = Controls::ComboBox::Create(*this, this);
    for (const FileFilter& filter : request_.filters)
        filterBox_->AddItem(std::make_unique<Controls::ComboBoxItem>(filter.GetTitle()));
    filterBox_->SelectItem(request_.filter < request_.filters.size() ? static_cast<int32_t>(request_.filter)
                                                                     : -1);
    table->SetWindow(*filterBox_, {LeastListSize.x, ChoiceHeight}, {1, 0}, 1, 1);
}

void FileDialog::OnSize(Event&, uint32_t, uint32_t) {
    layout_.Place(*this, {}, GetContentSize());
    PlaceColumns();
}

/// The names get what the other columns leave.
void FileDialog::PlaceColumns() {
    const int dpi = static_cast<int>(GetDpi());
    const int sizeWidth = Theme::Scale(SizeColumnWidth, dpi);
    const int timeWidth = Theme::Scale(TimeColumnWidth, dpi);
    const int rest = itemList_.GetClientSize().x - sizeWidth - timeWidth;
    const Platform::Windows::Handle list = itemList_.GetHandle();
    ListView::SetColumnWidth(list, 0, std::max(rest, sizeWidth));
    ListView::SetColumnWidth(list, 1, sizeWidth);
    ListView::SetColumnWidth(list, 2, timeWidth);
}

// Folders

/// Where the path leads as far as it exists; else where the last answer was, or at home.
void FileDialog::BeginAtPath() {
    const String first = FindFirstFolder();
    const String path = MakeFullPath(first, request_.path);
    if (EnterFolder(path))
        return;
    if (!EnterFolder(GetParentFolder(path)))
        EnterFolder(first);
    nameBox_->SetText(IO::File::GetNamePart(path));
}

bool FileDialog::EnterFolder(const String& path) {
    if (!CanListFolder(path))
        return false;
    folder_ = path;
    folderBox_->SetText(path);
    const auto place = std::ranges::find(places_, path, &FolderPlace::path);
    ListBox::Select(placeList_.GetHandle(),
                    place == places_.end() ? -1 : static_cast<int>(place - places_.begin()));
    ListFolder();
    return true;
}

void FileDialog::ListFolder() {
    const Platform::Windows::Handle list = itemList_.GetHandle();
    ListView::SetPainting(list, false);
    ListView::RemoveAllRows(list);
    items_ = ReadFolder(folder_, GetFilter());
    for (FolderItem& item : items_)
        ListView::InsertRow(list, ListView::CountRows(list), &item);
    ListView::SetPainting(list, true);
    PlaceColumns();
}

const FolderItem* FileDialog::GetSelectedItem() const {
    const Platform::Windows::Handle list = itemList_.GetHandle();
    return static_cast<FolderItem*>(ListView::GetRow(list, ListView::FindNext(list, -1, ListView::Selected)));
}

const FileFilter* FileDialog::GetFilter() const {
    const Controls::ComboBoxItem* const item = filterBox_->GetSelectedItem();
    return item ? &request_.filters[static_cast<size_t>(item->GetIndex())] : nullptr;
}

// What the user does

void FileDialog::OnCommand(Event&, const WindowHandle& sender, uint32_t notification, uint32_t id) {
    if (sender == placeList_)
        return UsePlace();
    if (sender == itemList_)
        return UseList(notification);
    switch (id) {
    case ConfirmId:
        return Confirm();
    case CancelId:
        return EndModal();
    case ParentFolderId:
        EnterFolder(GetParentFolder(folder_));
        return;
    default:
        return;
    }
}

void FileDialog::UsePlace() {
    const int index = ListBox::GetSelection(placeList_.GetHandle());
    if (index >= 0 && !(places_[static_cast<size_t>(index)].path == folder_))
        OpenFolder(places_[static_cast<size_t>(index)].path);
}

void FileDialog::UseList(uint32_t notification) {
    const FolderItem* const item = GetSelectedItem();
    if (!item)
        return;
    // The row may be selected already, and something else typed since.
    if ((notification == Notice::SelectionChanged || notification == Notice::DoubleClicked) &&
        !item->isFolder)
        nameBox_->SetText(item->name);
    if (notification == Notice::DoubleClicked)
        Confirm();
}

/// A name that has the extension of the old format gets that of the new one.
void FileDialog::OnSelectionChanged(Controls::ComboBox&) {
    const FileFilter* const filter = GetFilter();
    if (!filter || filter == request_.filters.data() + request_.filter)
        return;
    const bool hadFilter = request_.filter < request_.filters.size();
    const String old = hadFilter ? request_.filters[request_.filter].GetExtension() : String();
    request_.filter = static_cast<uint32_t>(filter - request_.filters.data());
    const String name = nameBox_->GetText();
    const bool isOld = IO::File::GetExtension(name).Compare(old, false) == 0;
    if (request_.purpose == Purpose::Save && isOld && !filter->GetExtension().IsNullOrEmpty())
        nameBox_->SetText(IO::File::ReplaceExtension(name, filter->GetExtension()));
    ListFolder();
}

void FileDialog::Confirm() {
    const FolderItem* const item = GetSelectedItem();
    const String name = nameBox_->GetText().Trim();
    if (item && item->isFolder && (itemList_.HasFocus() || name.IsNullOrEmpty()))
        return OpenFolder(MakeFullPath(folder_, item->name));
    if (name.IsNullOrEmpty())
        return;
    const String path = MakeFullPath(folder_, name);
    if (IO::Directory::Exists(path)) {
        nameBox_->SetText(U"");
        return OpenFolder(path);
    }
    request_.purpose == Purpose::Open ? ConfirmOpen(path) : ConfirmSave(path);
}

void FileDialog::OpenFolder(const String& path) {
    if (!EnterFolder(path))
        Warn(GetPhrase(U"FileDialog", U"NotReadable", U"'{0}' can't be opened."), path);
}

void FileDialog::ConfirmOpen(const String& path) {
    if (!IO::File::Exists(path))
        Warn(GetPhrase(U"FileDialog", U"NotFound", U"'{0}' was not found."), path);
    else if (!IO::File(path).OpenRead())
        Warn(GetPhrase(U"FileDialog", U"NotReadable", U"'{0}' can't be opened."), path);
    else
        Answer(path);
}

void FileDialog::ConfirmSave(String path) {
    const FileFilter* const filter = GetFilter();
    // What stands behind the last point may be a part of the name: "Scene 1.2".
    const bool hasExtension = std::ranges::any_of(request_.filters, [&](const FileFilter& known) {
        return !known.GetExtension().IsNullOrEmpty() && known.Matches(path);
    });
    if (!hasExtension && filter && !filter->GetExtension().IsNullOrEmpty())
        path = Types::Format(U"{0}.{1}", path, filter->GetExtension());
    const String folder = GetParentFolder(path);
    if (!IO::Directory::Exists(folder))
        return Warn(GetPhrase(U"FileDialog", U"NotFound", U"'{0}' was not found."), folder);
    if (!Platform::CanReplaceFile(path.ToStdString()))
        return Warn(GetPhrase(U"FileDialog", U"NotWritable", U"'{0}' can't be written."), path);
    if (IO::File::Exists(path)) {
        const String question =
            GetPhrase(U"FileDialog", U"Replace", U"'{0}' exists already. Do you want to replace it?");
        if (Ask(question, IO::File::GetNamePart(path), AnswerYes | AnswerNo, MessageIcon::Question) !=
            AnswerYes)
            return;
    }
    Answer(path);
}

void FileDialog::Answer(const String& path) {
    const Controls::ComboBoxItem* const item = filterBox_->GetSelectedItem();
    request_.filter = item ? static_cast<uint32_t>(item->GetIndex()) : request_.filter;
    request_.path = path;
    request_.isAnswered = true;
    lastFolder = GetParentFolder(path);
    EndModal();
}

void FileDialog::Warn(const String& phrase, const String& path) {
    Ask(phrase, path, AnswerOk, MessageIcon::Warning);
}

uint32_t FileDialog::Ask(const String& phrase, const String& name, uint32_t answers, MessageIcon icon) {
    const String title = String::FromUtf8(Platform::Windows::GetText(handle_));
    return ShowMessageBox(*this, Types::Format(phrase, name), title, answers, icon,
                          answers & AnswerNo ? AnswerNo : AnswerOk);
}

// Rows

intptr_t FileDialog::DefaultProcedure(const Message& message) {
    if (message.code != ControlCode::DrawRow)
        return Window::DefaultProcedure(message);
    PaintContext context(*message.canvas);
    if (itemList_ == message.sender)
        DrawItem(context, message);
    else
        DrawPlace(context, message);
    return 0;
}

void FileDialog::DrawItem(PaintContext& context, const Message& row) const {
    const auto& item = *static_cast<const FolderItem*>(row.pointer);
    const auto color = FillRow(context.canvas, row);
    const int padding = Theme::Scale(CellPadding, context.canvas.Dpi());
    const auto draw = [&](int column, const String& text, int indent, TextAlignment alignment) {
        Rect cell = ListView::GetCellPlace(row.sender, static_cast<int>(row.value), column);
        cell.left += padding + indent;
        cell.right -= padding;
        context.DrawText(text, ToRectangle(cell), alignment);
    };
    const auto weakColor = color == Theme::Text ? Theme::GreyText : color;
    context.canvas.SetTextColor(color);
    draw(0, item.name, Theme::Scale(FolderMarkWidth + CellPadding, context.canvas.Dpi()),
         TextAlignment::Left);
    if (item.isFolder)
        DrawFolderMark(context.canvas, row.rect, weakColor);
    context.canvas.SetTextColor(weakColor);
    draw(1, item.GetSizeText(), 0, TextAlignment::Right);
    draw(2, item.GetTimeText(), 0, TextAlignment::Left);
}

void FileDialog::DrawPlace(PaintContext& context, const Message& row) const {
    context.canvas.SetTextColor(FillRow(context.canvas, row));
    Rect text = row.rect;
    text.left += Theme::Scale(CellPadding, context.canvas.Dpi());
    context.DrawText(static_cast<const FolderPlace*>(row.pointer)->title, ToRectangle(text));
}

} // namespace Core::Windows::Dialogs
