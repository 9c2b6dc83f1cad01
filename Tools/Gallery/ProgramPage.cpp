/*
 * Opens a window with a menu bar, key bindings, a full screen mode and nested modal dialogs, and
 * prints what happens to standard output. An action arrives in OnUserAction, which notes its title
 * and then runs a dialog or switches full screen. The check mark of the full screen action is the
 * only record of that mode, and both the key handler and the switch go by it. Fill offers a button
 * that opens the window, while Pose puts a window and a dialog below each other and then calls
 * shoot.
 */
#include "Core/Clock.h"
#include "Core/Process.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Menu.h"
#include "Core/Windows/MessageBox.h"
#include "Core/Windows/UserAction.h"
#include "Core/Windows/Window.h"
#include "Gallery/Page.h"
#include "Platform/Controls/PushButton.h"

#include <cstdio>

namespace Gallery {

using namespace Core;
using namespace Core::Windows;
using Core::Types::Format;
using Core::Types::String;

namespace {

constexpr uint32_t DialogId = 101;

void Note(const String& text) {
    std::printf("%s\n", text.ToStdString().c_str());
    // Output into a pipe or a file is buffered in blocks, so without the flush the lines would
    // come late, or not at all if the program is killed.
    std::fflush(stdout);
}

// The place is given in unscaled units and is scaled here together with the size of 80 by 25.
void AddPushButton(const WindowHandle& parent, const char* caption, uint32_t id, Vector2i place) {
    const WindowHandle button = Platform::Controls::PushButton::Create(parent.GetHandle(), caption, id);
    button.Move(ScaleSize(place, parent), ScaleSize({80, 25}, parent));
}

/// Each one may open the next.
class Dialog : public Window {
public:
    static void Run(const WindowHandle& parent) {
        RunModal(std::make_unique<Dialog>(), parent, U"Dialog", WindowFlags::CentreOnParent, 300, 100);
    }

    bool OnCreate(Event&) override {
        AddPushButton(*this, "OK", AnswerOk, {12, 12});
        AddPushButton(*this, "Cancel", AnswerCancel, {98, 12});
        AddPushButton(*this, "Another", DialogId, {184, 12});
        // The last button ends at 184 + 80 = 264, and a margin of 12 makes 276. The height is 12 +
        // 25 + 12 = 49. A function is given instead of a value, so the scale is read whenever the
        // size is asked for.
        SetMinimumSizeProvider([this] { return ScaleSize({276, 49}, *this); });
        return true;
    }
    void OnCommand(Event&, const WindowHandle&, uint32_t, uint32_t id) override {
        // The next dialog has this one as its parent, and this one stays open when the next has
        // ended. Any other command ends it.
        if (id == DialogId)
            return Run(*this);
        Note(Format(U"command {0}", id));
        EndModal();
    }
};

/// Fills the client area, and tells its size.
class View : public Window {
public:
    void OnSize(Event&, uint32_t width, uint32_t height) override {
        // The text is kept because OnPaint draws it later, so it must be set before Repaint.
        size_ = Format(U"view {0} x {1}", width, height);
        Note(size_);
        Repaint();
    }
    void OnMouse(Event& event, MouseKind kind, Vector2i, Vector2f, uint32_t) override {
        // The click is only noted, and the event still counts as not handled.
        event.handled = false;
        if (kind == MouseKind::LeftDown)
            Note(U"click");
    }
    void OnPaint(Event&, PaintContext& context) override {
        const Vector2i size = GetContentSize();
        context.DrawText(size_, {0, 0, size.x - 1, size.y - 1, true}, TextAlignment::Centred);
    }

private:
    String size_;
};

/// Menu bar, key bindings, dialogs and full screen, as in the main window.
class ProgramWindow : public Window {
public:
    ProgramWindow() {
        Menu* const actions = menu_.AddSubMenu(U"Actions");
        for (UserAction* const action : {&dialog_, &count_, &disabled_})
            actions->AddAction(*action);
        actions->AddSeparator();
        actions->AddAction(fullScreen_);
    }

    bool OnCreate(Event&) override {
        view_ = Create(std::make_unique<View>(), *this, {},
                       WindowFlags::Child | WindowFlags::Plain | WindowFlags::WorkspaceBackground);
        SetMenu(&menu_);
        // A null pointer becomes false, so a view that could not be created is reported as a
        // failed OnCreate.
        return view_;
    }
    void OnSize(Event&, uint32_t width, uint32_t height) override {
        view_->Move({0, 0}, {static_cast<int>(width), static_cast<int>(height)});
    }
    /// Without the menu bar no action has a key.
    void OnKey(Event& event, uint32_t keyCode, bool pressed, uint32_t) override {
        // While the menu bar is there, the press stays unhandled here and is left to the menu's
        // binding. The release of the key is not taken in either mode.
        event.handled = pressed && keyCode == fullScreen_.binding.keyCode && fullScreen_.checked;
        if (event.handled)
            SwitchFullScreen();
    }

    void UpdateUserActions(Event&, Window&) override {
        // The action disabled_ is not in this list, so nothing here enables it.
        for (UserAction* const action : {&dialog_, &count_, &fullScreen_}) {
            action->updated = true;
            action->SetEnabled(true);
        }
    }
    // Actions are told apart by address. Count has no branch, so its note is all that it does.
    bool OnUserAction(UserAction& action) override {
        Note(Format(U"action {0}", action.title));
        if (&action == &dialog_)
            RunDialog();
        if (&action == &fullScreen_)
            SwitchFullScreen();
        return true;
    }

private:
    void RunDialog() {
        Process process;
        uint32_t frames = 0;
        // Counts the frames that pass while the dialog is open. The line printed afterwards also
        // tells whether this window is enabled again.
        process.SetFrameHandler([&] { ++frames; });
        const uint32_t begin = GetMilliseconds();
        Dialog::Run(*this);
        Note(Format(U"{0} frames in {1} ms, {2}", frames, GetMilliseconds() - begin,
                    IsEnabled() ? String(U"enabled") : String(U"disabled")));
    }
    void SwitchFullScreen() {
        // The new mode is the opposite of the check mark, which is updated last. The menu bar goes
        // away in full screen and comes back after it.
        const bool isOn = !fullScreen_.checked;
        SetFullScreen(isOn);
        SetMenu(isOn ? nullptr : &menu_);
        fullScreen_.SetChecked(isOn);
    }

    UserAction dialog_{U"Dialog", false, KeyBinding::FromCharacter(U'd', Platform::Windows::ModifierCtrl)};
    // Function keys have successive codes, so F1 + 2 is F3, F1 + 3 is F4 and F1 + 10 is F11.
    UserAction count_{U"Count", false,
                      KeyBinding::FromKey(KeyCode::F1 + 2, Platform::Windows::ModifierShift |
                                                               Platform::Windows::ModifierCtrl)};
    UserAction disabled_{U"Disabled", false, KeyBinding::FromKey(KeyCode::F1 + 3)};
    UserAction fullScreen_{U"Full screen", false, KeyBinding::FromKey(KeyCode::F1 + 10)};
    // Declared after the actions, so it is destroyed before them and does not outlive what was
    // added to it.
    Menu menu_;
    View* view_ = nullptr;
};

void Fill(Handle page) {
    AddButton(page, "Open", {12, 12, 92, 37}, [] {
        Window::Create(std::make_unique<ProgramWindow>(), {}, U"Program window", 0, Window::Default,
                       Window::Default, 400, 300)
            ->Show();
    });
}

void Pose(const std::function<void()>& shoot) {
    auto* const window =
        Window::Create(std::make_unique<ProgramWindow>(), {}, U"Program window", 0, 0, 0, 400, 200);
    window->Show();
    // Taken from the window as shown, so the dialog stands 12 pixels below its real lower edge.
    const int below = window->GetRectangle().bottom + 12;
    Window::Create(std::make_unique<Dialog>(), {}, U"Dialog", 0, 0, below, 300, 60)->Show();
    shoot();
}

// The button ends at 92 by 37, and a margin of 12 gives 104 by 49.
const AddPage program{{"program windows", {104, 49}, Fill, Pose}};

} // namespace

} // namespace Gallery
