/*
 * Keeps the tree of windows and carries each change of it to the display and to the windows'
 * handlers. Start supplies the display, without which Create refuses; Create enters a node, lays
 * it out and sends its first messages, and Destroy undoes this from the children up. Places change
 * through MoveTo, which calls LayOut to divide a window into bars and client area. ApplySurface
 * passes the state on for windows with a surface; plain children exist just as nodes and share the
 * pixels of their root. Handlers may destroy windows during a Send, so functions hold nodes by
 * shared pointer and check afterwards whether they still exist.
 */
#include "Platform/Windows/Window.h"

#include "Platform/Controls/ScrollBar.h"
#include "Platform/Drawing/Theme.h"
#include "Platform/Windows/Icons.h"
#include "Platform/Windows/Tree.h"

#include <algorithm>

namespace Platform::Windows {

namespace {

using Kind = WindowRequest::Kind;
using Drawing::Theme::Scale;

constexpr int LongestSide = 32767;
constexpr int Cascade = 24;

// Counts up and is not reset by Stop, so an old handle does not come to mean a new window. 0 stays
// free for "none". The order of handles is the order of creation, on which GetChildren relies.
Handle lastHandle = 0;

/// A top-level that is larger than all monitors together would only cost memory.
Size Limit(const Node& node, Size size) {
    Size most{LongestSide, LongestSide};
    if (node.kind == Kind::TopLevel) {
        Region screens;
        for (const Monitor& monitor : GetTree().monitors)
            screens.Add(monitor.whole);
        most = {std::min(LongestSide, screens.Bounds().Width()),
                std::min(LongestSide, screens.Bounds().Height())};
    }
    // Windows with pixels need at least one pixel each way; children may be empty.
    Size least{node.HasPixels() ? 1 : 0, node.HasPixels() ? 1 : 0};
    // `leastSize` is that of the client area, so the frame is added. With a place of 400 x 300 and
    // a client area of 398 x 278, a least size of 300 x 200 becomes 302 x 222.
    if (node.kind == Kind::TopLevel && node.sizable && node.leastSize != Size{}) {
        const Size frame{node.place.Width() - node.client.Width(),
                         node.place.Height() - node.client.Height()};
        least = {node.leastSize.width + frame.width, node.leastSize.height + frame.height};
    }
    // The upper limit wins: a least width of 3000 on monitors 1920 wide gives 1920. Without
    // monitors `most` is 0, and the size becomes 1 x 1.
    return {std::min(std::max(size.width, least.width), std::max(most.width, 1)),
            std::min(std::max(size.height, least.height), std::max(most.height, 1))};
}

bool IsTaken(Point corner) {
    return std::ranges::any_of(GetTree().nodes, [&](const auto& entry) {
        const Node& node = *entry.second;
        return node.kind == Kind::TopLevel && node.shown && node.place.Corner() == corner;
    });
}

/// Centred on the monitor where the owner is, or the pointer.
Rect FindPlace(const Node& node, Size size) {
    const auto owner = Find(node.owner);
    const Rect room = GetMonitorAt(owner ? owner->place.Centre() : GetPointer()).room;
    // In a room 1920 wide, a window of 800 begins 560 from the left. One that is larger than the
    // room begins at its top left corner, not outside.
    Point corner{room.left + std::max((room.Width() - size.width) / 2, 0),
                 room.top + std::max((room.Height() - size.height) / 2, 0)};
    const int step = Scale(Cascade, GetTree().dpi);
    // New windows would otherwise hide older ones exactly. With a step of 24, a taken corner at
    // 560, 240 gives 584, 264. The search ends when the next corner would leave the room, even if
    // the last one is taken.
    while (IsTaken(corner) && room.Contains(corner + Point{step, step}))
        corner = corner + Point{step, step};
    return Rect::At(corner, size);
}

// Children get what was asked for, with negative sizes as 0. A popup takes the requested position
// even if `positioned` is not set; a top-level without one is centred. Sizable top-levels also
// shrink to the room of their monitor.
Rect FirstPlace(const Node& node, const WindowRequest& request) {
    if (!node.HasPixels()) {
        return Rect::At(request.position,
                        {std::max(request.size.width, 0), std::max(request.size.height, 0)});
    }
    Size size = Limit(node, request.size);
    if (node.kind == Kind::TopLevel && node.sizable) {
        const Rect room = GetMonitorAt(request.positioned ? request.position : GetPointer()).room;
        size = {std::min(size.width, room.Width()), std::min(size.height, room.Height())};
    }
    return request.positioned || node.kind == Kind::Popup ? Rect::At(request.position, size)
                                                          : FindPlace(node, size);
}

/// What takes all input must not lie below a window that stays on top.
bool IsTopMost(const WindowRequest& request) {
    return request.topMost || (request.modal && std::ranges::any_of(GetTree().nodes, [](const auto& entry) {
                                   return entry.second->topMost;
                               }));
}

// Moves the text and the procedures out of the request, so the caller can use just its other
// fields afterwards. Windows with pixels get an owner, which is the root of the requested parent,
// and no parent; the others get a parent and no owner. Walks up the parents therefore end at a
// root.
std::shared_ptr<Node> MakeNode(WindowRequest& request) {
    auto node = std::make_shared<Node>();
    node->handle = ++lastHandle;
    node->kind = request.kind;
    if (node->HasPixels())
        node->owner = GetRoot(request.parent);
    else
        node->parent = request.parent;
    node->id = request.id;
    node->text = std::move(request.text);
    node->border = request.border;
    node->captioned = request.captioned;
    node->sizable = request.sizable;
    node->minMaxBoxes = request.minMaxBoxes;
    node->topMost = IsTopMost(request);
    node->modal = request.modal;
    node->tabStop = request.tabStop;
    node->transparent = request.transparent;
    node->visual = request.visual;
    node->background = request.background;
    if (request.program)
        node->program = std::make_shared<const Procedure>(std::move(request.program));
    if (request.control)
        node->control = std::make_shared<const Procedure>(std::move(request.control));
    return node;
}

// The bar gets its place from the next LayOut. `upright` serves as the index: 0 is level, 1
// upright.
void AddScrollBar(const std::shared_ptr<Node>& node, bool upright) {
    const Handle bar = Controls::CreateScrollBar(node->handle, upright);
    if (const auto added = Find(bar)) {
        added->isBar = true;
        node->scrollBars[upright] = bar;
    }
}

// Both ends of the range count. From 0 to 99 there are 100 steps, so a page of 100 needs no bar
// and one of 99 does. The wider type keeps the difference from overflowing.
bool NeedsScrollBar(const ScrollRange& range) {
    return range.maximum > range.minimum && range.page < int64_t{range.maximum} - range.minimum + 1;
}

// The caller must hold the node, since the tree gives up its own pointer here. The parent can be
// gone already, if a handler of this window destroyed it meanwhile.
void Remove(const Node& node) {
    Tree& tree = GetTree();
    if (const auto parent = Find(node.parent))
        std::erase(parent->children, node.handle);
    if (node.surface) {
        tree.surfaces.erase(node.surface);
        tree.display->Destroy(node.surface);
    }
    tree.nodes.erase(node.handle);
}

void DestroyAll(const std::vector<Handle>& windows) {
    for (Handle window : windows)
        Destroy(window);
}

std::vector<Handle> OwnedBy(Handle window) {
    std::vector<Handle> owned;
    for (const auto& [handle, node] : GetTree().nodes)
        if (window && node->owner == window)
            owned.push_back(handle);
    return owned;
}

/// Graphics views have windows of their own, which follow their ancestors.
void ApplyViews(const Node& node) {
    for (Handle child : node.children) {
        const auto found = Find(child);
        if (found && found->surface)
            ApplySurface(*found);
        if (found)
            ApplyViews(*found);
    }
}

/// Its own, or those of the window that it belongs to.
std::shared_ptr<const std::vector<Icon>> FindIcons(const Node& node) {
    const auto owner = node.icons ? nullptr : Find(node.owner);
    return owner ? FindIcons(*owner) : node.icons;
}

// Nothing is told while the window is being created, so the LayOut at the end of Create reports
// the first size.
void TellSize(const std::shared_ptr<Node>& node) {
    const Size size = node->client.Size();
    if (node->creating || node->dying || size == node->toldSize)
        return;
    // Noted before the Send, so a handler that causes another LayOut is not told the same size
    // again.
    node->toldSize = size;
    Message message;
    message.code = Code::SizeChanged;
    message.size = size;
    Send(node->handle, std::move(message));
}

void SendValue(Handle window, uint32_t code, intptr_t value) {
    Message message;
    message.code = code;
    message.value = value;
    Send(window, std::move(message));
}

} // namespace

Tree& GetTree() {
    static Tree tree;
    return tree;
}

// The pointer keeps the node's data whole even after the window has left the tree. That it is not
// null therefore says nothing about the window after a later Send.
std::shared_ptr<Node> Find(Handle window) {
    const auto& nodes = GetTree().nodes;
    const auto found = nodes.find(window);
    return found == nodes.end() ? nullptr : found->second;
}

std::shared_ptr<Node> FindSurface(Surface surface) {
    const auto& surfaces = GetTree().surfaces;
    const auto found = surfaces.find(surface);
    return found == surfaces.end() ? nullptr : Find(found->second);
}

std::shared_ptr<Node> FindRoot(Handle window) {
    auto node = Find(window);
    while (node && !node->HasPixels())
        node = Find(node->parent);
    return node;
}

// Stops at the nearest graphics view or root. The result is 0 if that has no surface yet.
Surface SurfaceOf(Handle window) {
    auto node = Find(window);
    while (node && node->kind == Node::Kind::Child)
        node = Find(node->parent);
    return node ? node->surface : 0;
}

// Adds up the places from the window to its root, whose own corner is 0, 0. If the client area of
// the root begins at 1, 21, a child placed at 5, 5 has its corner at 6, 26; a bar placed at 1, 1
// stays at 1, 1.
Point Corner(const Node& node) {
    if (node.HasPixels())
        return {};
    const auto parent = Find(node.parent);
    if (!parent)
        return {};
    return Corner(*parent) + (node.isBar ? Point{} : parent->client.Corner()) + node.place.Corner();
}

// Cuts the window by the client area of its parent, then by what the parent itself shows, and so
// on up to the root. A bar is cut by the whole parent instead, as it lies outside the client area.
// Hidden ancestors and covering siblings are not considered.
Rect VisiblePart(const Node& node) {
    const Rect whole = Rect::At(Corner(node), node.place.Size());
    const auto parent = node.HasPixels() ? nullptr : Find(node.parent);
    if (!parent)
        return whole;
    const Rect room =
        node.isBar ? Rect::At(Corner(*parent), parent->place.Size()) : parent->client.Moved(Corner(*parent));
    return whole.Cut(room).Cut(VisiblePart(*parent));
}

void MakeSurface(Node& node) {
    Tree& tree = GetTree();
    if (node.surface || !tree.display || node.kind == Kind::Child)
        return;
    SurfaceRequest request;
    request.place = node.place;
    request.visual = node.visual;
    request.background = node.background;
    if (node.kind == Kind::GraphicsView) {
        const auto root = FindRoot(node.handle);
        // The view is created inside the surface of its root, so that one must be made first, even
        // if the root has not been shown yet.
        MakeSurface(*root);
        request.kind = SurfaceRequest::Kind::GraphicsView;
        request.parent = root->surface;
        request.place = Rect::At(Corner(node), node.place.Size());
    } else if (node.kind == Kind::Popup) {
        request.kind = SurfaceRequest::Kind::Popup;
    }
    node.surface = tree.display->Create(request);
    if (node.surface)
        tree.surfaces[node.surface] = node.handle;
}

// Hands over the complete state, so a setter can change one field and call this. Before there is a
// surface it does nothing; Show makes one and then applies what has gathered in the node.
void ApplySurface(const Node& node) {
    if (!node.surface)
        return;
    SurfaceState state;
    state.place = node.HasPixels() ? node.place : Rect::At(Corner(node), node.place.Size());
    // The display gets at least one pixel each way. An empty graphics view is therefore sent as 1
    // x 1, but not as shown.
    state.place.right = std::max(state.place.right, state.place.left + 1);
    state.place.bottom = std::max(state.place.bottom, state.place.top + 1);
    state.shown = node.HasPixels() ? node.shown : IsShown(node.handle) && !node.place.IsEmpty();
    state.activate = node.activates;
    state.title = node.text;
    if (const auto owner = Find(node.owner))
        state.owner = owner->surface;
    state.modal = node.modal;
    state.topMost = node.topMost;
    state.captioned = node.captioned;
    state.sizable = node.sizable;
    state.minMaxBoxes = node.minMaxBoxes;
    if (node.leastSize != Size{}) {
        state.leastSize = {node.leastSize.width + node.place.Width() - node.client.Width(),
                           node.leastSize.height + node.place.Height() - node.client.Height()};
    }
    state.state = node.state;
    state.icons = FindIcons(node);
    RenewPlaced(node.surface, state);
    GetTree().display->Apply(node.surface, state);
}

// Takes the border, the menu bar and the scroll bars off the place, in this order; the rest is the
// client area. For 200 x 100 with a border of 1 and an upright bar of 17, it runs from 1, 1 to
// 182, 99. Whether a bar is needed depends on its range alone, not on the room.
void LayOut(const std::shared_ptr<Node>& node) {
    const int dpi = GetTree().dpi;
    Rect room{0, 0, node->place.Width(), node->place.Height()};
    if (node->border)
        room = room.Shrunk(Drawing::Theme::LineWidth(dpi));
    if (const auto bar = Find(node->menuBar)) {
        Message message;
        message.code = BarHeight;
        message.size = room.Size();
        const int height = std::min(static_cast<int>(Send(node->menuBar, std::move(message))), room.Height());
        MoveTo(bar, {room.left, room.top, room.right, room.top + height});
        room.top += height;
    }
    const int width = Scale(Controls::ScrollBarWidth, dpi);
    const auto level = Find(node->scrollBars[0]);
    const auto upright = Find(node->scrollBars[1]);
    const bool isLevel = level && NeedsScrollBar(node->scrollRanges[0]);
    const bool isUpright = upright && NeedsScrollBar(node->scrollRanges[1]);
    const Rect inner{room.left, room.top, room.right - (isUpright ? width : 0),
                     room.bottom - (isLevel ? width : 0)};
    // A bar that isn't needed gets an empty place but stays a shown window, so it comes back by
    // layout alone. With both bars, each ends where the other begins, which leaves the corner
    // free.
    if (level)
        MoveTo(level, isLevel ? Rect{inner.left, inner.bottom, inner.right, room.bottom} : Rect{});
    if (upright)
        MoveTo(upright, isUpright ? Rect{inner.right, inner.top, room.right, inner.bottom} : Rect{});
    // A window narrower than its bar would get a negative width: 10 less 17 puts the right side at
    // -7, and it is set back to the left side at 0.
    const Rect client{inner.left, inner.top, std::max(inner.right, inner.left),
                      std::max(inner.bottom, inner.top)};
    if (client != node->client) {
        node->client = client;
        InvalidateWhole(*node);
        ApplyViews(*node);
    }
    TellSize(node);
}

// For top-levels and popups the caller has to call ApplySurface if the display should follow;
// graphics views are applied here.
void MoveTo(const std::shared_ptr<Node>& node, const Rect& place) {
    if (place == node->place)
        return;
    const bool isMoved = place.Corner() != node->place.Corner();
    const bool isResized = place.Size() != node->place.Size();
    // Inside a root, both the old and the new area need paint, so this is called before and after
    // the place changes. Moving a root leaves its pixels as they are.
    if (!node->HasPixels())
        InvalidateWhole(*node);
    node->place = place;
    if (isResized || !node->HasPixels()) {
        InvalidateWhole(*node);
        ApplyViews(*node);
    }
    if (node->kind == Kind::GraphicsView)
        ApplySurface(*node);
    if (isResized)
        LayOut(node);
    // LayOut may have sent SizeChanged, and the handler may have destroyed the window.
    if (isMoved && !node->creating && Exists(node->handle)) {
        Message message;
        message.code = Code::Moved;
        message.point = node->place.Corner() + node->client.Corner();
        Send(node->handle, std::move(message));
    }
}

// Ends an earlier run first, with its windows. A null display is accepted: the dpi is 96 then, and
// there are no monitors.
void Start(std::unique_ptr<Display> display) {
    Stop();
    Tree& tree = GetTree();
    tree.display = std::move(display);
    tree.dpi = tree.display ? tree.display->Dpi() : 96;
    tree.monitors = tree.display ? tree.display->Monitors() : std::vector<Monitor>();
    OpenQueue();
}

void Stop() {
    Tree& tree = GetTree();
    // Destroy takes children and owned windows along, and handlers may create others, so the tree
    // is asked anew each time. The display goes last, because removing a node still destroys its
    // surface there.
    while (!tree.nodes.empty())
        Destroy(tree.nodes.begin()->first);
    CloseQueue();
    ForgetInput();
    tree.display.reset();
}

Display* GetDisplay() {
    return GetTree().display.get();
}

// Returns 0 without a display, for a part whose parent is missing or dying, when the handler
// answers -1 to Create, or when a handler destroys the window on the way.
Handle Create(WindowRequest request) {
    Tree& tree = GetTree();
    const auto parent = Find(request.parent);
    const bool isPart = request.kind == Kind::Child || request.kind == Kind::GraphicsView;
    if (!tree.display || (isPart && (!parent || parent->dying)))
        return 0;
    const auto node = MakeNode(request);
    // Entered before the first message, so that its handler can already use the handle.
    tree.nodes[node->handle] = node;
    if (isPart)
        parent->children.push_back(node->handle);
    node->place = FirstPlace(*node, request);
    // Gives the window a client area before the Create message. The second LayOut, after it, makes
    // room for the scroll bars and reports the size.
    LayOut(node);
    if (request.scrollLevel)
        AddScrollBar(node, false);
    if (request.scrollUpright)
        AddScrollBar(node, true);
    const bool isRefused = Send(node->handle, Code::Create) == -1;
    if (isRefused || !Exists(node->handle)) {
        // A refused window gets Destroy and Destroyed too, so its handler can clean up in the same
        // way as otherwise.
        Destroy(node->handle);
        return 0;
    }
    node->creating = false;
    LayOut(node);
    if (request.shown)
        Show(node->handle, true);
    return Exists(node->handle) ? node->handle : 0;
}

// Other threads only leave a request. The window hears Destroy while its children still exist, and
// Destroyed when they and the windows it owns have been destroyed; after that its timers and its
// node go.
void Destroy(Handle window) {
    if (!IsMainThread()) {
        RequestDestroy(window);
        return;
    }
    const auto node = Find(window);
    if (!node || node->dying)
        return;
    // Set first: it turns away a nested Destroy, new children, and a Show that would bring the
    // window back.
    node->dying = true;
    Show(window, false);
    // Show returns early for a window that was hidden already, so focus and capture are taken here
    // in any case.
    LetGo(node);
    Send(window, Code::Destroy);
    // A copy, because Remove takes each child out of the original list.
    DestroyAll(std::vector<Handle>(node->children));
    DestroyAll(OwnedBy(window));
    Send(window, Code::Destroyed);
    DropTimers(window);
    Remove(*node);
}

bool Exists(Handle window) {
    return Find(window) != nullptr;
}

void SetObject(Handle window, void* object) {
    if (const auto node = Find(window))
        node->object = object;
}

void* GetObject(Handle window) {
    const auto node = Find(window);
    return node ? node->object : nullptr;
}

bool IsControl(Handle window) {
    const auto node = Find(window);
    return node && node->control;
}

void SetProgram(Handle window, Procedure program) {
    if (const auto node = Find(window))
        node->program = program ? std::make_shared<const Procedure>(std::move(program)) : nullptr;
}

// A captioned top-level gives 0 even if it has an owner; GetOwner tells that one.
Handle GetParent(Handle window) {
    const auto node = Find(window);
    if (!node)
        return 0;
    if (!node->HasPixels())
        return node->parent;
    return node->kind == Kind::Popup || !node->captioned ? node->owner : 0;
}

Handle GetOwner(Handle window) {
    const auto node = Find(window);
    return node ? node->owner : 0;
}

Handle GetRoot(Handle window) {
    const auto root = FindRoot(window);
    return root ? root->handle : 0;
}

// A window is inside itself. Owners don't count, so a popup is not inside the window that it
// belongs to.
bool IsInside(Handle window, Handle ancestor) {
    for (auto node = Find(window); node; node = Find(node->parent))
        if (node->handle == ancestor)
            return true;
    return false;
}

// Sorted by handle, so in order of creation: BringToTop changes the order of painting, but not
// this one. Bars are left out.
std::vector<Handle> GetChildren(Handle window) {
    const auto node = Find(window);
    if (!node)
        return {};
    std::vector<Handle> children;
    std::ranges::copy_if(node->children, std::back_inserter(children),
                         [](Handle child) { return !Find(child)->isBar; });
    std::ranges::sort(children);
    return children;
}

std::vector<Handle> GetTopLevels() {
    std::vector<Handle> windows;
    for (const auto& [handle, node] : GetTree().nodes)
        if (node->kind == Kind::TopLevel)
            windows.push_back(handle);
    return windows;
}

// Searches below a child before it goes on to the next one. Of several windows with the same id,
// the first on this way wins.
Handle FindChild(Handle window, uint32_t id) {
    for (Handle child : GetChildren(window)) {
        if (GetId(child) == id)
            return child;
        if (const Handle found = FindChild(child, id))
            return found;
    }
    return 0;
}

uint32_t GetId(Handle window) {
    const auto node = Find(window);
    return node ? node->id : 0;
}

bool IsTabStop(Handle window) {
    const auto node = Find(window);
    return node && node->tabStop;
}

void SetText(Handle window, std::string text) {
    StoreText(window, std::move(text));
    Send(window, Code::TextChanged);
}

void StoreText(Handle window, std::string text) {
    if (const auto node = Find(window)) {
        node->text = std::move(text);
        ApplySurface(*node);
    }
}

std::string GetText(Handle window) {
    const auto node = Find(window);
    return node ? node->text : std::string();
}

void SetFont(Handle window, const Drawing::Font& font) {
    if (const auto node = Find(window)) {
        node->font = font;
        Send(window, Code::FontChanged);
    }
}

// Without a font of its own, a window gets the system font, not that of its parent.
Drawing::Font GetFont(Handle window) {
    const auto node = Find(window);
    return node && node->font ? *node->font : Drawing::Font::System(GetTree().dpi);
}

int GetDpi(Handle) {
    return GetTree().dpi;
}

void Show(Handle window, bool shown, bool activate) {
    const auto node = Find(window);
    if (!node || node->shown == shown || (shown && node->dying))
        return;
    // InvalidatePart ignores hidden windows, so the area must be marked while the window still
    // counts as shown. When showing, it is marked after the change for the same reason.
    if (!shown)
        InvalidateWhole(*node);
    node->shown = shown;
    node->activates = shown && activate && node->kind == Kind::TopLevel;
    if (shown) {
        MakeSurface(*node);
        InvalidateWhole(*node);
    } else {
        LetGo(node);
    }
    ApplySurface(*node);
    ApplyViews(*node);
    if (node->activates)
        Activate(node);
    SendValue(window, Code::Shown, shown);
}

// A window counts as shown when it and its ancestors up to the root are. While a destroyed parent
// breaks the chain, the answer is false.
bool IsShown(Handle window) {
    auto node = Find(window);
    while (node && node->shown && !node->HasPixels())
        node = Find(node->parent);
    return node && node->shown;
}

bool IsShownItself(Handle window) {
    const auto node = Find(window);
    return node && node->shown;
}

void Enable(Handle window, bool enabled) {
    const auto node = Find(window);
    if (!node || node->enabled == enabled)
        return;
    // Children keep their own flag and get no message; IsEnabled finds the disabled ancestor.
    node->enabled = enabled;
    if (!enabled)
        LetGo(node);
    SendValue(window, Code::Enabled, enabled);
}

bool IsEnabled(Handle window) {
    auto node = Find(window);
    while (node && node->enabled && !node->HasPixels())
        node = Find(node->parent);
    return node && node->enabled;
}

bool IsEnabledItself(Handle window) {
    const auto node = Find(window);
    return node && node->enabled;
}

void SetState(Handle window, WindowState state) {
    const auto node = Find(window);
    if (!node || node->kind != Kind::TopLevel || node->state == state)
        return;
    // Noted just when leaving Normal. From maximised to minimised the remembered place stays, so a
    // later return to Normal still finds the right one.
    if (node->state == WindowState::Normal)
        node->normalPlace = node->place;
    node->state = state;
    if (state == WindowState::Normal)
        MoveTo(node, node->normalPlace);
    ApplySurface(*node);
}

WindowState GetState(Handle window) {
    const auto node = Find(window);
    return node ? node->state : WindowState::Normal;
}

void SetIcon(Handle window, const Pixels& picture) {
    if (const auto node = Find(window)) {
        node->icons = std::make_shared<const std::vector<Icon>>(MakeIcons(picture));
        ApplySurface(*node);
    }
}

void BringToTop(Handle window) {
    const auto node = Find(window);
    if (!node)
        return;
    if (node->HasPixels()) {
        if (node->state == WindowState::Minimised)
            SetState(window, WindowState::Normal);
        if (node->surface)
            GetTree().display->Raise(node->surface, false);
        return;
    }
    const auto parent = Find(node->parent);
    if (!parent) // It is being destroyed, and its parent went first.
        return;
    auto& siblings = parent->children;
    // The last in the list is painted last, so it lies on top of its siblings.
    std::erase(siblings, window);
    siblings.push_back(window);
    InvalidateWhole(*node);
}

// Acts on the root of the window, and unlike BringToTop also makes it active. Hidden roots are
// left alone.
void BringToForeground(Handle window) {
    const auto root = FindRoot(window);
    if (!root || root->kind != Kind::TopLevel || !root->shown)
        return;
    if (root->state == WindowState::Minimised)
        SetState(root->handle, WindowState::Normal);
    GetTree().display->Raise(root->surface, true);
    Activate(root);
}

void SetPlace(Handle window, const Rect& place) {
    const auto node = Find(window);
    if (!node || node->isBar)
        return;
    const Rect limited = Rect::At(place.Corner(), Limit(*node, place.Size()));
    // A minimised or maximised window stays as it is; the new place is used when SetState returns
    // it to Normal.
    if (node->state != WindowState::Normal) {
        node->normalPlace = limited;
        return;
    }
    MoveTo(node, limited);
    if (node->HasPixels())
        ApplySurface(*node);
}

Rect GetPlace(Handle window) {
    const auto node = Find(window);
    return node ? node->place : Rect{};
}

Rect GetNormalPlace(Handle window) {
    const auto node = Find(window);
    return !node ? Rect{} : node->state == WindowState::Normal ? node->place : node->normalPlace;
}

Rect GetPlaceOnScreen(Handle window) {
    const auto node = Find(window);
    return node ? Rect::At(ToScreen(window, {}) - node->client.Corner(), node->place.Size()) : Rect{};
}

Size GetClientSize(Handle window) {
    const auto node = Find(window);
    return node ? node->client.Size() : Size{};
}

// With the root at 100, 100, the window's corner at 6, 26 and its client area from 1, 1, the
// client point 3, 3 is at 110, 130 on the screen. Without a root the point comes back unchanged.
Point ToScreen(Handle window, Point client) {
    const auto node = Find(window);
    const auto root = FindRoot(window);
    return root ? root->place.Corner() + Corner(*node) + node->client.Corner() + client : client;
}

Point ToClient(Handle window, Point screen) {
    return screen - ToScreen(window, {});
}

// Doesn't enlarge a window that is smaller already; Limit applies the new size at the next
// SetPlace.
void SetLeastSize(Handle window, Size client) {
    const auto node = Find(window);
    if (!node || node->leastSize == client)
        return;
    node->leastSize = client;
    ApplySurface(*node);
}

// Gives the monitor that holds the point, at distance 0, or else the nearest. The right and bottom
// sides lie outside, hence the + 1: on a monitor from 0 to 1920, x = 1919 gives 0 and x = 1920
// gives 1. Without monitors the result is an empty Monitor.
Monitor GetMonitorAt(Point screen) {
    const auto distance = [&](const Monitor& monitor) {
        const Rect& whole = monitor.whole;
        const int64_t x = std::max({whole.left - screen.x, screen.x - whole.right + 1, 0});
        const int64_t y = std::max({whole.top - screen.y, screen.y - whole.bottom + 1, 0});
        return x * x + y * y;
    };
    const std::vector<Monitor>& monitors = GetTree().monitors;
    const auto nearest = std::ranges::min_element(monitors, {}, distance);
    return nearest == monitors.end() ? Monitor{} : *nearest;
}

Rect KeepOnMonitor(Rect place, bool hasFrame) {
    const Monitor monitor = GetMonitorAt(place.Centre());
    const Rect work = hasFrame ? monitor.room : monitor.work;
    // Bottom and right come before top and left, so a place that is too large keeps its top left
    // corner in view. In a height of 1080, a place from 1000 to 1200 moves up by 120; one from 0
    // to 1200 moves up and then back to 0.
    place = place.Moved({0, std::min(work.bottom - place.bottom, 0)});
    place = place.Moved({0, std::max(work.top - place.top, 0)});
    place = place.Moved({std::min(work.right - place.right, 0), 0});
    return place.Moved({std::max(work.left - place.left, 0), 0});
}

void SetMenuBar(Handle window, Handle bar) {
    const auto node = Find(window);
    if (!node || node->menuBar == bar)
        return;
    // The old bar is hidden, not destroyed, and can be set again.
    const auto old = Find(node->menuBar);
    node->menuBar = bar;
    if (old)
        Show(old->handle, false);
    if (const auto added = Find(bar)) {
        added->isBar = true;
        Show(bar, true);
    }
    LayOut(node);
    ApplySurface(*node);
}

Handle GetMenuBar(Handle window) {
    const auto node = Find(window);
    return node && Exists(node->menuBar) ? node->menuBar : 0;
}

void SetScroll(Handle window, bool upright, const ScrollRange& range) {
    const auto node = Find(window);
    if (!node)
        return;
    ScrollRange& stored = node->scrollRanges[upright];
    stored = range;
    // The last position still fills a page: from 0 to 99 with a page of 10 it is 90, so 95 becomes
    // 90. A page below 1 counts as 1, and one larger than the range leaves just the minimum.
    const int64_t last =
        std::max<int64_t>(range.minimum, int64_t{range.maximum} - std::max(range.page, 1) + 1);
    stored.position = static_cast<int>(std::clamp<int64_t>(range.position, range.minimum, last));
    // The new range may make the bar appear or vanish, which changes the client area.
    LayOut(node);
    Invalidate(node->scrollBars[upright]);
}

ScrollRange GetScroll(Handle window, bool upright) {
    const auto node = Find(window);
    return node ? node->scrollRanges[upright] : ScrollRange{};
}

NativeView GetNativeView(Handle view) {
    const auto node = Find(view);
    if (!node || !GetTree().display)
        return {};
    // Makes the surface even for a view that is still hidden, so its native window can be had
    // before the first Show. A plain child has none and gives an empty result.
    MakeSurface(*node);
    ApplySurface(*node);
    return node->surface ? GetTree().display->Native(node->surface) : NativeView{};
}

} // namespace Platform::Windows
