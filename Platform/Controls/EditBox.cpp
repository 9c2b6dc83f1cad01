/*
 * Lets the user edit, select and scroll text in a box of one line or several. Messages enter at
 * Field::OnMessage, which hands keys, characters and the pointer to small actions that work on an
 * EditedText by byte places. Actions that may alter the text report to Changed, which stores it in
 * the window, lays it out, shows the caret and then sends TextEdited; cursor keys go through Move
 * instead. Painting and pointer hits rely on the same line beginnings and measurements, so Arrange
 * has to run after a change before anything asks where a character lies.
 */
#include "Platform/Controls/EditBox.h"

#include "Platform/Controls/EditedText.h"
#include "Platform/Controls/LongLine.h"
#include "Platform/Controls/ScrollBar.h"
#include "Platform/Controls/WrappedText.h"
#include "Platform/Drawing/Theme.h"

#include <algorithm>

namespace Platform::Controls::EditBox {

namespace {

namespace Theme = Drawing::Theme;
using Drawing::TextRange;

constexpr int Margin = 5; ///< from the edge of the box to the letters
constexpr int TopMargin = 3;

constexpr uint32_t BlinkTimer = 1;
constexpr int BlinkTime = 530;
constexpr uint32_t DragTimer = 2; ///< goes on scrolling while the pointer rests outside
constexpr int DragTime = 40;

/// What Ctrl with a letter types.
enum Character : char32_t {
    // Each code is the letter's place in the alphabet: A is 1, C is 3, Z is 26. Backspace and
    // Enter thereby share 8 and 13 with Ctrl+H and Ctrl+M.
    SelectAllCharacter = 1,
    CopyCharacter = 3,
    BackspaceCharacter = 8,
    EnterCharacter = 13,
    PasteCharacter = 22,
    CutCharacter = 24,
    UndoCharacter = 26,
    // Lower codes without a case of their own are dropped by TypeCharacter.
    FirstPrintable = 32
};

// Two layouts share these methods. With lines, wrapped_ holds where they begin and the window's
// scroll range holds the position; without, onlyLine_ measures and offset_ holds the position. An
// index is a byte place in text_, while a point in the text is in pixels from its top left corner,
// before scrolling.
class Field : public Control {
public:
    // style_ must stay declared before text_, because HasLines() reads it while text_ is being
    // built.
    explicit Field(uint32_t style) : style_(style), text_(HasLines()) {}

    void SetReadOnly(bool readOnly);
    void Select(size_t from, size_t to);
    TextRange Selection() const { return text_.Selection(); }

protected:
    intptr_t OnMessage(const Message& message) override;
    void Paint(Canvas& canvas) override;

private:
    bool HasLines() const { return style_ & Style::HasLines; }
    bool CanWrite() const { return !(style_ & IsReadOnly); }

    // Where things are
    Rect TextPlace() const;
    Canvas& Measure() const;                                              ///< with the control's font
    const std::vector<size_t>& Lines() const { return wrapped_.Lines(); } ///< where they begin
    // The view points into text_, so it holds only until the text changes.
    std::string_view Line(size_t line) const;                             ///< without the break at its end
    const LongLine& OnlyLine() const;                                     ///< of a box without lines
    size_t LineOf(size_t index) const;
    int OffsetOf(size_t line, size_t index) const;
    Point PlaceOf(size_t index) const; ///< in the whole text, scrolled or not
    size_t IndexAt(Point inText) const;
    Point Scrolled() const;
    void ScrollTo(Point corner);
    void ShowCaret(); ///< brings it into view, and lets it blink anew
    void Arrange();   ///< lines and scroll bar, after text or room changed

    // What the user does
    bool PressKey(const Message& message);
    void TypeCharacter(char32_t character);
    void Move(size_t index, bool extend);
    void MoveLines(int by, bool extend);
    void BeginDrag(const Message& message);
    void DragTo(Point point);
    void EndDrag();
    void Copy() const;
    void Cut();
    void PasteClipboard();
    void Changed(bool isChanged);

    void PaintEdge(Canvas& canvas);
    void PaintText(Canvas& canvas, const Rect& place) const;

    uint32_t style_;
    EditedText text_;
    WrappedText wrapped_;
    mutable LongLine onlyLine_;
    int offset_ = 0;    ///< what is scrolled away at the left
    Handle bar_ = 0;    ///< of a box with lines
    int column_ = -1;   ///< where a walk through lines keeps the caret; -1: no walk
    // A single place after a click, a whole word after a double click. DragTo keeps it selected
    // whichever way the pointer goes.
    TextRange pressed_; ///< what the drag began with
    bool dragging_ = false;
    // Flipped by the blink timer; Paint also asks for focus, a writable box and an empty
    // selection.
    bool caretShown_ = false;
    mutable std::unique_ptr<Canvas> measure_;
};

// Bars only the user's changes, since those actions ask CanWrite first. A new window text still
// comes in through TextChanged, and selecting and copying go on working.
void Field::SetReadOnly(bool readOnly) {
    style_ = readOnly ? style_ | IsReadOnly : style_ & ~IsReadOnly;
    Repaint();
}

/// What can be seen stays: so a long text that is selected whole shows its beginning.
void Field::Select(size_t from, size_t to) {
    // EditedText brings places past the end or within a character to a valid one. The kept column
    // is then dropped, as the caret no longer stands where a walk through lines left it.
    text_.Select(from, to);
    column_ = -1;
    Repaint();
}

// Keeps one canvas for measuring and replaces it only when the DPI differs. The font is set at
// each call, so a changed window font counts at once.
Canvas& Field::Measure() const {
    const int dpi = Windows::GetDpi(Window());
    if (!measure_ || measure_->Dpi() != dpi)
        measure_ = std::make_unique<Canvas>(dpi);
    measure_->SetFont(Windows::GetFont(Window()));
    return *measure_;
}

Rect Field::TextPlace() const {
    const Rect client = Client();
    const int side = Scale(Margin);
    if (HasLines()) {
        const int top = Scale(TopMargin);
        const int line = Measure().LineHeight();
        // With a client height of 100, a top of 3 and lines of 16, 94 / 16 gives 5 lines, so the
        // place is 80 high and no line is cut at the bottom. A box too low for one line still gets
        // one.
        const int lines = std::max((client.bottom - 2 * top) / line, 1); // whole ones
        // Room for the scroll bar is left even while it is hidden. Otherwise showing it would
        // narrow the text, which could wrap anew and change whether the bar is needed. The outer
        // max keeps the width from going below zero.
        return {side, top, std::max(client.right - side - Scale(ScrollBarWidth), side), top + lines * line};
    }
    const int top = LineTop(Measure());
    return {side, top, std::max(client.right - side, side), top + Measure().LineHeight()};
}

// Lines() must belong to the present text: a beginning past its end would make substr throw. The
// last line has no successor and ends with the text.
std::string_view Field::Line(size_t line) const {
    const std::string_view text = text_.Get();
    const size_t end = line + 1 < Lines().size() ? Lines()[line + 1] : text.size();
    const std::string_view whole = text.substr(Lines()[line], end - Lines()[line]);
    return whole.ends_with('\n') ? whole.substr(0, whole.size() - 1) : whole;
}

const LongLine& Field::OnlyLine() const {
    onlyLine_.Set(text_.Get(), Measure());
    return onlyLine_;
}

size_t Field::LineOf(size_t index) const {
    return static_cast<size_t>(std::ranges::upper_bound(Lines(), index) - Lines().begin()) - 1;
}

int Field::OffsetOf(size_t line, size_t index) const {
    const std::string_view text = Line(line);
    // An index on the line break, or past it, counts as the end of the visible text.
    const size_t inLine = std::min(index - Lines()[line], text.size());
    return HasLines() ? Measure().OffsetOf(text, inLine) : OnlyLine().OffsetOf(inLine, Measure());
}

Point Field::PlaceOf(size_t index) const {
    const size_t line = LineOf(index);
    return {OffsetOf(line, index), static_cast<int>(line) * Measure().LineHeight()};
}

// Turns a point into the nearest valid place: above the text counts as the first line, below it as
// the last, left of it as the line's start. This lets a drag go on outside the box.
size_t Field::IndexAt(Point inText) const {
    if (!HasLines())
        return std::min(OnlyLine().IndexAt(std::max(inText.x, 0), Measure()), Line(0).size());
    const int wanted = inText.y < 0 ? 0 : inText.y / Measure().LineHeight();
    const size_t line = std::min(static_cast<size_t>(wanted), Lines().size() - 1);
    // If lines begin at 0 and 10 without a break between them, a point far right in the first
    // gives 10, which LineOf puts in the second; stepping back one character stays in the first.
    // With a break at 9, the line's end is 9 and needs no step.
    const size_t index = Lines()[line] + Measure().IndexAt(Line(line), std::max(inText.x, 0));
    // After the last character of a wrapped line the caret would stand in the next one.
    return LineOf(index) == line ? index : Drawing::PreviousCharacter(text_.Get(), index);
}

// The window holds the vertical position, so a Scrolled message needs nothing but a repaint.
Point Field::Scrolled() const {
    return {offset_, HasLines() ? Windows::GetScroll(Window(), true).position : 0};
}

void Field::ScrollTo(Point corner) {
    if (HasLines()) {
        Windows::ScrollRange range = Windows::GetScroll(Window(), true);
        range.position = corner.y;
        Windows::SetScroll(Window(), true, range);
        // The bar is a window of its own and has to be redrawn to show the new position.
        Windows::Invalidate(bar_);
    } else {
        // The caret's width is added so that it can still be seen after the last letter. With a
        // text of 300, a caret of 1 and a place of 200, the offset may reach 101, just what
        // ShowCaret asks for at the end.
        const int width = OnlyLine().Width() + Theme::LineWidth(Windows::GetDpi(Window()));
        offset_ = std::clamp(corner.x, 0, std::max(width - TextPlace().Width(), 0));
    }
    Repaint();
}

void Field::ShowCaret() {
    const Rect place = TextPlace();
    const Point caret = PlaceOf(text_.Caret());
    Point corner = Scrolled();
    if (!HasLines()) {
        const int line = Theme::LineWidth(Windows::GetDpi(Window()));
        // With 100 scrolled away, a place of 200 and the caret at 80, the corner goes to 80 - 50 =
        // 30. A result below zero is put right by ScrollTo.
        if (caret.x <= corner.x) // also shows what is before it
            corner.x = caret.x - place.Width() / 4;
        // A caret at 350 with a width of 1 in a place of 200 needs a corner of at least 151. The
        // inner max covers a place narrower than the caret itself.
        corner.x = std::max(corner.x, caret.x + line - std::max(place.Width(), line));
    }
    corner.y = std::min(corner.y, caret.y);
    // Comes after the upper limit, so both edges are respected: the caret's line is brought in at
    // the top or at the bottom, and a line already in view moves nothing.
    corner.y = std::max(corner.y, caret.y + Measure().LineHeight() - place.Height());
    // Shown at once and with the timer started again, so the caret doesn't vanish while the user
    // types or moves it.
    caretShown_ = true;
    if (HasFocus())
        Windows::StartTimer(Window(), BlinkTimer, BlinkTime);
    ScrollTo(corner);
}

void Field::Arrange() {
    if (HasLines()) {
        const Rect place = TextPlace();
        // Wrapping comes first, because the height below is counted from the new lines.
        wrapped_.Set(text_.Get(), Windows::GetFont(Window()), place.Width());
        const int height = static_cast<int>(Lines().size()) * Measure().LineHeight();
        // The range ends at the last pixel row: 10 lines of 16 give 0 to 159, with the height of
        // the place as the page.
        Windows::SetScroll(Window(), true,
                           {0, height - 1, place.Height(), Windows::GetScroll(Window(), true).position});
        // Keeps the bar inside the ring that PaintEdge draws for the focus.
        const int ring = Theme::FocusWidth(Windows::GetDpi(Window()));
        const Rect client = Client().Shrunk(ring);
        Windows::SetPlace(bar_,
                          {client.right - Scale(ScrollBarWidth), client.top, client.right, client.bottom});
        Windows::Show(bar_, height > place.Height());
    }
    // Scrolls to where it already was, so that an offset too large for a shortened text or a
    // widened box is limited again.
    ScrollTo(Scrolled());
}

intptr_t Field::OnMessage(const Message& message) {
    switch (message.code) {
    case Code::Create:
        // The bar needs this window as its parent, so it can't be made before Create arrives.
        bar_ = HasLines() ? CreateScrollBar(Window(), true) : 0;
        text_.Set(Windows::GetText(Window()));
        return 0;
    case Code::KeysWanted:
        return Windows::NeedsArrows | Windows::NeedsCharacters | Windows::SelectsAll |
               (HasLines() ? Windows::NeedsEnter : Windows::KeyNeeds{});
    case Code::SelectAll:
        Select(0, text_.Get().size());
        return 0;
    case Code::TextChanged:
        text_.Set(Windows::GetText(Window()));
        // Set may have mended the text or its line breaks. Writing the result back keeps the byte
        // places in text_ and in the window's text the same.
        Windows::StoreText(Window(), text_.Get());
        Arrange();
        ShowCaret();
        return 0;
    case Code::SizeChanged:
    case Code::FontChanged:
    case Code::DpiChangedBeforeParent:
        Arrange();
        return 0;
    // Changed sends this to the box itself, and only its arrival here leads to the notice. Whoever
    // handles the message earlier thus sees it first.
    case ControlCode::TextEdited:
        Notify(Notice::Edited);
        return 0;
    case Code::KeyDown:
        if (PressKey(message))
            return 0;
        break;
    case Code::Character:
        TypeCharacter(message.character);
        return 0;
    case Code::LeftDown:
    case Code::LeftDoubleClick:
        Control::OnMessage(message);
        BeginDrag(message);
        return 0;
    case Code::PointerMoved:
        if (dragging_)
            DragTo(message.point);
        break;
    case Code::LeftUp:
    case Code::CaptureLost:
        EndDrag();
        break;
    case Code::Wheel:
        if (HasLines() && Windows::IsShownItself(bar_)) {
            // A turn of 120 moves three lines: with lines of 16, 48 pixels up. Multiplying before
            // dividing lets a turn of 60 still move 24.
            ScrollTo({0, Scrolled().y - 3 * Measure().LineHeight() * message.wheel / 120});
            return 0;
        }
        break;
    case Code::Scrolled:
        Repaint();
        return 0;
    case Code::CursorWanted:
        Windows::SetCursor({Windows::Cursor::Kind::Text, nullptr});
        return 1;
    case Code::FocusGained:
        caretShown_ = true;
        Windows::StartTimer(Window(), BlinkTimer, BlinkTime);
        break;
    case Code::FocusLost:
        Windows::StopTimer(Window(), BlinkTimer);
        break;
    case Code::Timer:
        if (message.id == DragTimer) {
            // A resting pointer sends no moves, so its present position is asked for. ShowCaret in
            // DragTo then scrolls a bit further each time.
            DragTo(Windows::ToClient(Window(), Windows::GetPointer()));
        } else {
            caretShown_ = !caretShown_;
            Repaint();
        }
        return 0;
    default:
        break;
    }
    return Control::OnMessage(message);
}

bool Field::PressKey(const Message& message) {
    const bool ctrl = message.modifiers & Windows::ModifierCtrl;
    const bool shift = message.modifiers & Windows::ModifierShift;
    const std::string& text = text_.Get();
    const size_t caret = text_.Caret();
    const TextRange selection = text_.Selection();
    // Left or Right alone goes to the edge of the selection instead of one character on from the
    // caret. With Ctrl the walk by words starts at the caret, and with Shift the selection grows
    // or shrinks.
    const bool leavesSelection = !selection.IsEmpty() && !shift && !ctrl;
    const auto next = [&] {
        return ctrl ? Drawing::NextWord(text, caret) : Drawing::NextCharacter(text, caret);
    };
    const auto previous = [&] {
        return ctrl ? Drawing::PreviousWord(text, caret) : Drawing::PreviousCharacter(text, caret);
    };
    const size_t line = LineOf(caret);
    switch (message.key) {
    case Key::Left:
        Move(leavesSelection ? selection.from : previous(), shift);
        return true;
    case Key::Right:
        Move(leavesSelection ? selection.to : next(), shift);
        return true;
    case Key::Home:
        Move(ctrl ? 0 : Lines()[line], shift);
        return true;
    case Key::End:
        // An x far to the right makes IndexAt answer the line's end; on a line wrapped without a
        // break, that is the place before its last character.
        Move(ctrl ? text.size() : IndexAt({INT32_MAX / 4096, PlaceOf(caret).y}), shift);
        return true;
    case Key::Up:
    case Key::Down:
        MoveLines(message.key == Key::Up ? -1 : 1, shift);
        // A box without lines leaves the key to Control, as MoveLines did nothing.
        return HasLines();
    case Key::PageUp:
    case Key::PageDown: {
        // One line of the old page stays in view: five visible lines move by four. The lower limit
        // of 1 keeps the key working in a box one line high.
        const int page = std::max(TextPlace().Height() / Measure().LineHeight() - 1, 1);
        MoveLines(message.key == Key::PageUp ? -page : page, shift);
        return HasLines();
    }
    case Key::Delete:
        if (shift)
            Cut();
        else
            Changed(CanWrite() && text_.Erase(next()));
        return true;
    case Key::Backspace: // Alone it comes as a character.
        Changed(ctrl && CanWrite() && text_.Erase(previous()));
        return ctrl;
    case Key::Insert:
        if (shift)
            PasteClipboard();
        else if (ctrl)
            Copy();
        return true;
    default:
        return false;
    }
}

void Field::TypeCharacter(char32_t character) {
    switch (character) {
    case SelectAllCharacter:
        Select(0, text_.Get().size());
        return;
    case CopyCharacter:
        Copy();
        return;
    case CutCharacter:
        Cut();
        return;
    case PasteCharacter:
        PasteClipboard();
        return;
    case UndoCharacter:
        // In these calls && stops before text_ is touched if the box is read-only, and
        // Changed(false) does nothing.
        Changed(CanWrite() && text_.Undo());
        return;
    case BackspaceCharacter:
        Changed(CanWrite() && text_.Erase(Drawing::PreviousCharacter(text_.Get(), text_.Caret())));
        return;
    case EnterCharacter:
        Changed(CanWrite() && HasLines() && text_.Type('\n'));
        return;
    default:
        Changed(CanWrite() && character >= FirstPrintable && text_.Type(character));
        return;
    }
}

// Carries out what has to follow a change. Arrange must precede ShowCaret, which looks up the
// caret in the new lines, and the message goes last so that its receiver finds text, layout and
// caret finished.
void Field::Changed(bool isChanged) {
    if (!isChanged)
        return;
    column_ = -1;
    Windows::StoreText(Window(), text_.Get());
    Arrange();
    ShowCaret();
    Windows::Send(Window(), ControlCode::TextEdited);
}

void Field::Move(size_t index, bool extend) {
    text_.MoveTo(index, extend);
    column_ = -1;
    ShowCaret();
}

// Walks by pixels, not characters: from x = 80 through a short line, the caret returns to about 80
// in the next long one, since column_ remembers the x at which the walk began.
void Field::MoveLines(int by, bool extend) {
    if (!HasLines())
        return;
    const Point caret = PlaceOf(text_.Caret());
    const int column = column_ < 0 ? caret.x : column_;
    Move(IndexAt({column, caret.y + by * Measure().LineHeight()}), extend);
    // Must come after Move, which sets column_ back to -1.
    column_ = column;
}

void Field::BeginDrag(const Message& message) {
    const Point inText = message.point - TextPlace().Corner() + Scrolled();
    size_t index = IndexAt(inText);
    pressed_ = {index, index};
    if (message.code == Code::LeftDoubleClick) {
        // IndexAt may answer the gap behind the letter that was hit. Without the step back, a
        // double click on the right half of a word's last letter would look for a word behind it.
        if (index > 0 && PlaceOf(index).x > inText.x) // the right half of a letter
            index = Drawing::PreviousCharacter(text_.Get(), index);
        pressed_ = Drawing::FindWord(text_.Get(), index);
        Select(pressed_.from, pressed_.to);
    } else {
        const bool extend = message.modifiers & Windows::ModifierShift;
        Move(index, extend);
        const TextRange selection = text_.Selection();
        // Keeps the end that doesn't move. With the anchor at 3, a Shift click at 8 selects 3 to 8
        // and keeps 3; one at 1 selects 1 to 3 and keeps 3 too. A plain click keeps its own place.
        pressed_.from = pressed_.to = selection.from == index ? selection.to : selection.from;
    }
    dragging_ = true;
    Windows::StartTimer(Window(), DragTimer, DragTime);
}

void Field::DragTo(Point point) {
    const size_t index = IndexAt(point - TextPlace().Corner() + Scrolled());
    // For a word from 4 to 9, a pointer at 2 selects from 9 back to 2, one at 6 leaves 4 to 9, and
    // one at 12 selects 4 to 12. The anchor changes sides so that the word stays included.
    if (index < pressed_.from)
        Select(pressed_.to, index);
    else
        Select(pressed_.from, std::max(index, pressed_.to));
    ShowCaret();
}

void Field::EndDrag() {
    dragging_ = false;
    Windows::StopTimer(Window(), DragTimer);
}

void Field::Copy() const {
    if (!text_.Selection().IsEmpty())
        Windows::GetDisplay()->WriteClipboard(text_.Selected());
}

// In a read-only box this still copies. The check for a selection matters: without one, Erase(0)
// would take everything before the caret.
void Field::Cut() {
    Copy();
    Changed(CanWrite() && !text_.Selection().IsEmpty() && text_.Erase(0));
}

void Field::PasteClipboard() {
    Changed(CanWrite() && text_.Paste(Windows::GetDisplay()->ReadClipboard()));
}

void Field::Paint(Canvas& canvas) {
    // Goes first, as it fills the whole box and sets the colours that the text and caret are
    // painted with.
    PaintEdge(canvas);
    const Rect place = TextPlace();
    canvas.Save();
    const int line = Theme::LineWidth(canvas.Dpi());
    // Wider by one caret at the left, because the caret at the start of the text stands partly
    // before it. Clipping is done in the box's coordinates, before Move shifts them to those of
    // the text.
    canvas.Clip({place.left - line, place.top, place.right, place.bottom});
    canvas.Move(place.Corner() - Scrolled());
    PaintText(canvas, place);
    if (HasFocus() && caretShown_ && CanWrite() && text_.Selection().IsEmpty()) {
        const Point caret = PlaceOf(text_.Caret()) - Point{(line + 1) / 2, 0}; // in the gap between letters
        canvas.Fill(Rect::At(caret, {line, canvas.LineHeight()}), canvas.TextColor());
    }
    canvas.Restore();
}

void Field::PaintEdge(Canvas& canvas) {
    const Rect client = Client();
    const int radius = Scale(Theme::FieldRadius);
    const int dpi = canvas.Dpi();
    const bool hasEdge = style_ & HasEdge;
    if (hasEdge)
        FillFromParent(canvas, Code::LabelColors); // shows at the corners
    // A box that can't be written in takes the colours of a label, whether disabled or read-only.
    AskForColors(canvas, IsEnabled() && CanWrite() ? Code::FieldColors : Code::LabelColors);
    canvas.FillRound(client, hasEdge ? radius : 0, canvas.Background());
    if (HasFocus())
        canvas.FrameRound(client, radius, Theme::FocusWidth(dpi), Theme::Highlight);
    else if (hasEdge)
        canvas.FrameRound(client, radius, Theme::LineWidth(dpi), IsEnabled() ? Theme::Border : Theme::Line);
    if (!IsEnabled())
        canvas.SetTextColor(Theme::DisabledText);
}

void Field::PaintText(Canvas& canvas, const Rect& place) const {
    const int height = canvas.LineHeight();
    const int top = Scrolled().y;
    const size_t first = static_cast<size_t>(top / height);
    // With lines of 16, 24 scrolled away and a place of 80, first is 1 and end is 104 / 16 + 1 =
    // 7, so lines partly in view are painted as well. The clip in Paint cuts what juts out.
    const size_t end = std::min(static_cast<size_t>((top + place.Height()) / height + 1), Lines().size());
    const TextRange selection = HasFocus() ? text_.Selection() : TextRange{};
    for (size_t line = first; line < end; ++line) {
        const std::string_view text = Line(line);
        const Point corner{0, static_cast<int>(line) * height};
        const auto paint = [&] { HasLines() ? canvas.Text(text, corner) : OnlyLine().Paint(canvas); };
        paint();
        const size_t from = std::max(selection.from, Lines()[line]);
        const size_t to = std::min(selection.to, Lines()[line] + text.size());
        // A line outside the selection ends here, and so does an empty one within it: its break
        // isn't part of text and gets no mark.
        if (from >= to)
            continue;
        const int left = OffsetOf(line, from);
        const int right = OffsetOf(line, to);
        // In right-to-left text the later index can lie further left, hence min and max.
        const Rect marked{std::min(left, right), corner.y, std::max(left, right), corner.y + height};
        canvas.Save();
        canvas.Clip(marked);
        canvas.Fill(marked, Theme::Highlight);
        canvas.SetTextColor(Theme::HighlightText);
        // The whole line is painted again under the clip, not just the selected piece, so its
        // letters fall exactly on those painted before.
        paint();
        canvas.Restore();
    }
}

} // namespace

Handle Create(Handle parent, uint32_t style, uint32_t id) {
    return Control::Create(std::make_shared<Field>(style), parent, id);
}

void SetReadOnly(Handle box, bool readOnly) {
    Do<Field>(box, &Field::SetReadOnly, readOnly);
}

void Select(Handle box, size_t from, size_t to) {
    Do<Field>(box, &Field::Select, from, to);
}

void SelectAll(Handle box) {
    // Ends in Select with the whole range, so the caret goes to the end while the view stays where
    // it was.
    Windows::Send(box, Code::SelectAll);
}

TextRange GetSelection(Handle box) {
    return With<Field>(box, TextRange{}, &Field::Selection);
}

} // namespace Platform::Controls::EditBox
