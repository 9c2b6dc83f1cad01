/*
 * Opens a window with a menu bar and a child view, and prints the ids of chosen items and the
 * client size. Open hands the window's program a shared MenuWindow and fills in its handles once
 * the view and the bar exist. Run keeps the view as large as the client area and answers the menus
 * and keys. Fill opens the window from a button, while Pose also queues keys and the picture
 * callback before it starts the menu.
 */
#include "Gallery/Page.h"
#include "Platform/Drawing/Theme.h"
#include "Platform/Windows/Menu.h"

#include <cstdio>

namespace Gallery {

using namespace Platform;
using namespace Platform::Windows;
using Drawing::Theme::Scale;

namespace {

Menu::Item MakeItem(std::string text, std::string keys = {}, uint32_t id = 0) {
    Menu::Item item;
    item.text = std::move(text);
    item.keys = std::move(keys);
    item.id = id;
    return item;
}

// The submenu is shared and const, so copies of the item point to the same one. The item's own id
// stays 0.
Menu::Item MakeSubmenu(std::string text, std::vector<Menu::Item> items) {
    Menu::Item item = MakeItem(std::move(text));
    item.submenu = std::make_shared<const Menu>(Menu{std::move(items)});
    return item;
}

Menu::Item Separator() {
    Menu::Item item;
    item.isSeparator = true;
    return item;
}

// Builds a new menu at each call. The ids must differ, as they are all that Run prints: 1 to 4 in
// File, 20 and 21 in Recent, 10 to 12 in View, and 101 to 180 for the universes.
std::shared_ptr<const Menu> MakeMenu() {
    Menu::Item disabled = MakeItem("Save", "Ctrl+S", 3);
    disabled.isEnabled = false;
    Menu::Item checked = MakeItem("Grid", "G", 10);
    checked.isChecked = true;
    std::vector<Menu::Item> many;
    for (uint32_t i = 1; i <= 80; ++i)
        many.push_back(MakeItem("Universe " + std::to_string(i), {}, 100 + i));
    return std::make_shared<const Menu>(
        Menu{{MakeSubmenu("File", {MakeItem("New", "Ctrl+N", 1), MakeItem("Open…", "Ctrl+O", 2),
                                   MakeSubmenu("Recent", {MakeItem("Opening night", {}, 20),
                                                          MakeItem("Tour & more", {}, 21)}),
                                   Separator(), disabled, Separator(), MakeItem("Quit", "Ctrl+Q", 4)}),
              MakeSubmenu("View", {checked, MakeItem("Full screen", "F11", 11), MakeItem("Beams", {}, 12)}),
              MakeSubmenu("Universes", many)}});
}

/// A view that fills the client area and tells its size.
intptr_t RunView(Handle window, const Message& message) {
    if (message.code == Code::Paint) {
        const Size size = GetClientSize(window);
        message.canvas->Fill(Rect::At({}, size), Drawing::Theme::Workspace);
        message.canvas->Text(std::to_string(size.width) + " x " + std::to_string(size.height),
                             Rect::At({}, size),
                             Drawing::TextCentred | Drawing::TextMiddle | Drawing::TextOneLine);
        return 0;
    }
    return CallDefault(window, message);
}

// Open fills these in after the window is created, so a message that arrives before that finds 0
// in both.
struct MenuWindow {
    Handle bar = 0;
    Handle view = 0;
};

/// The context menu and a key take the bar off and put it back.
intptr_t Run(const std::shared_ptr<MenuWindow>& parts, Handle window, const Message& message) {
    const auto note = [](uint32_t id) {
        std::printf("chosen %u\n", id);
        std::fflush(stdout);
    };
    switch (message.code) {
    case Code::SizeChanged:
        SetPlace(parts->view, Rect::At({}, message.size));
        // The text is centred and names the size, so the whole view has to be painted again, not
        // just a strip that was uncovered.
        Invalidate(parts->view);
        std::printf("client %d x %d\n", message.size.width, message.size.height);
        std::fflush(stdout);
        return 0;
    case Code::MenuChosen:
        note(message.id);
        return 0;
    case Code::ContextMenu:
        // Item 0 is File, so its entries make up the context menu; another order in MakeMenu would
        // change this one too. The chosen id is the result of ShowMenu, so it is noted here.
        note(ShowMenu(window, MakeMenu()->items[0].submenu, message.screen).id);
        return 0;
    case Code::KeyDown:
        // Ten keys after F1 is F11, as long as the function keys are numbered in sequence. Repeats
        // are ignored, or the bar would flicker while the key is held. The handle stays in
        // parts->bar, so the same bar comes back.
        if (message.key == static_cast<Key>(static_cast<int>(Key::F1) + 10) && !message.repeated)
            SetMenuBar(window, GetMenuBar(window) ? 0 : parts->bar);
        return 0;
    default:
        return CallDefault(window, message);
    }
}

Handle Open(Size size) {
    const int dpi = GetDpi(0);
    const auto parts = std::make_shared<MenuWindow>();
    WindowRequest request;
    request.text = "Menus";
    request.positioned = true;
    request.size = {Scale(size.width, dpi), Scale(size.height, dpi)};
    // The lambda holds a share of parts, so the handles live on after Open has returned.
    request.program = [parts](Handle window, const Message& message) { return Run(parts, window, message); };
    const Handle window = Create(std::move(request));
    WindowRequest view;
    view.kind = WindowRequest::Kind::Child;
    view.parent = window;
    view.shown = true;
    view.program = RunView;
    parts->view = Create(std::move(view));
    parts->bar = CreateMenuBar(window, MakeMenu());
    SetMenuBar(window, parts->bar);
    Show(window, true);
    return window;
}

void Fill(Handle page) {
    AddButton(page, "Open", {12, 12, 92, 37}, [] { Open({400, 300}); });
}

/// With a submenu open, by the keys that a user would press.
void Pose(const std::function<void()>& shoot) {
    const Handle window = Open({500, 220});
    const auto press = [&](Key key) {
        Message message;
        message.code = Code::KeyDown;
        message.key = key;
        Post(window, message);
    };
    // Recent is the third entry of File, so three times Down reaches it and Right opens it.
    for (const Key key : {Key::Down, Key::Down, Key::Down, Key::Right})
        press(key);
    // The keys and this call are queued before the menu is started below, so that they are already
    // waiting when it opens, with the picture last.
    PostCall(window, shoot);
    Message start;
    start.code = Code::MenuKey;
    start.key = Key::F10;
    Send(GetMenuBar(window), start);
}

const AddPage menus{{"menus", {104, 49}, Fill, Pose}};

} // namespace

} // namespace Gallery
