/*
 * Paints shown windows into the pixels of their root and hands the result to the display. Invalid
 * parts gather in a region at the root; PaintNow goes through the surfaces, and PaintSurface sends
 * Erase and Paint to the touched windows from back to front. Graphics views have a flag instead of
 * a region and get Paint with a canvas of no pixels. Handlers may invalidate or paint again
 * meanwhile, so Invalidate first asks the running passes.
 */
#include "Platform/Drawing/Theme.h"
#include "Platform/Windows/Tree.h"

#include <algorithm>

namespace Platform::Windows {

namespace {

/// One surface being painted: its windows from back to front, each cut to the region.
struct Pass {
    Handle root = 0;
    std::vector<Handle> order;
    size_t next = 0; ///< the window that is being painted
    Region region;
};

// The innermost comes last, since a handler that calls PaintNow nests the pass of another surface.
// The pointers lead to locals of PaintSurface.
std::vector<Pass*> passes;

void AddInOrder(const Node& node, std::vector<Handle>& order) {
    if (!node.shown || node.kind == Node::Kind::GraphicsView)
        return;
    order.push_back(node.handle);
    for (Handle child : node.children)
        AddInOrder(*Find(child), order);
}

/// Some lists invalidate an inner control whenever they paint. Taken into this pass, that has an end.
bool Absorb(Handle window, Handle root, const Rect& rect) {
    const auto pass = std::ranges::find(passes, root, &Pass::root);
    if (pass == passes.end())
        return false;
    // Windows before `next` are finished and must wait for another pass. With `next` at 2, window
    // 1 is refused, window 4 adds its part to this pass, and window 2 is swallowed, or painting
    // itself would make it invalid without end.
    const auto begin = (*pass)->order.begin() + static_cast<ptrdiff_t>((*pass)->next);
    const auto found = std::find(begin, (*pass)->order.end(), window);
    if (found == (*pass)->order.end())
        return false;
    if (found != begin)
        (*pass)->region.Add(rect);
    return true;
}

void InvalidatePart(const Node& node, const Rect& rect) {
    const auto root = FindRoot(node.handle);
    if (!root || rect.IsEmpty() || !IsShown(node.handle))
        return;
    if (!Absorb(node.handle, root->handle, rect))
        root->invalid.Add(rect);
}

void SendWithCanvas(Handle window, uint32_t code, Drawing::Canvas& canvas) {
    Message message;
    message.code = code;
    message.canvas = &canvas;
    canvas.Save();
    Send(window, std::move(message));
    canvas.Restore();
}

// A handler earlier in the pass may have destroyed the window. Its visible part is empty then, and
// the function returns before it uses `node`.
void PaintWindow(Handle window, Drawing::Canvas& canvas, const Region& region) {
    const auto node = Find(window);
    const Rect visible = node ? VisiblePart(*node) : Rect{};
    const auto isTouched = [&](const Rect& rect) { return !rect.Cut(visible).IsEmpty(); };
    if (std::ranges::none_of(region.Rects(), isTouched))
        return;
    canvas.Save();
    canvas.Clip(region);
    canvas.Clip(visible);
    canvas.Move(Corner(*node));
    if (node->scrollBars[0] && node->scrollBars[1]) // shows in the corner between them
        canvas.Fill(Rect::At({}, node->place.Size()), Drawing::Theme::DisabledFace);
    if (node->border)
        canvas.Frame(Rect::At({}, node->place.Size()), Drawing::Theme::Border);
    // The clip comes before the move, because `client` counts from the corner of the whole window.
    canvas.Clip(node->client);
    canvas.Move(node->client.Corner());
    canvas.SetFont(GetFont(window));
    SendWithCanvas(window, Code::Erase, canvas);
    SendWithCanvas(window, Code::Paint, canvas);
    canvas.Restore();
}

/// The handlers may do anything meanwhile; `root` stays whole as long as it is held here.
void PaintSurface(const std::shared_ptr<Node>& root) {
    const Size size = root->place.Size();
    if (root->pixelSize != size) {
        root->pixels.assign(static_cast<size_t>(size.width) * static_cast<size_t>(size.height), 0);
        root->pixelSize = size;
        root->invalid = Region(Rect::At({}, size));
    }
    Pass pass;
    pass.root = root->handle;
    // Taken out before handlers run, so what they invalidate in finished windows stays for the
    // next pass.
    pass.region = std::exchange(root->invalid, {});
    AddInOrder(*root, pass.order);
    // Keeps a nested PaintNow from painting, or even reallocating, the same pixels.
    root->painting = true;
    passes.push_back(&pass);
    const Pixels pixels{root->pixels.data(), size.width, size.height, size.width};
    {
        Drawing::Canvas canvas(pixels, GetTree().dpi);
        for (; pass.next < pass.order.size(); ++pass.next)
            PaintWindow(pass.order[pass.next], canvas, pass.region);
    }
    passes.pop_back();
    root->painting = false;
    // A handler may have destroyed the window. `root` still carries its old surface then, so the
    // tree is asked too.
    if (root->surface && FindSurface(root->surface) == root)
        GetTree().display->Present(root->surface, pixels, pass.region);
}

bool NeedsPaint(const Node& node) {
    if (node.kind == Node::Kind::GraphicsView)
        return node.uncovered && IsShown(node.handle);
    return node.HasPixels() && node.shown && node.surface && !node.painting && !node.invalid.IsEmpty();
}

} // namespace

void InvalidateWhole(const Node& node) {
    InvalidatePart(node, VisiblePart(node));
}

bool HasInvalid() {
    return std::ranges::any_of(GetTree().surfaces, [](const auto& entry) {
        const auto node = Find(entry.second);
        return node && NeedsPaint(*node);
    });
}

void Invalidate(Handle window) {
    const auto node = Find(window);
    if (!node)
        return;
    if (node->kind == Node::Kind::GraphicsView) {
        node->uncovered = true;
        return;
    }
    InvalidateWhole(*node);
}

void Invalidate(Handle window, const Rect& client) {
    const auto node = Find(window);
    if (!node)
        return;
    if (node->kind == Node::Kind::GraphicsView) {
        node->uncovered = true;
        return;
    }
    const Point origin = Corner(*node) + node->client.Corner();
    InvalidatePart(*node, client.Moved(origin).Cut(VisiblePart(*node)));
}

void PaintNow() {
    // A copy, since handlers may add or remove surfaces during the loop.
    std::vector<Handle> windows;
    for (const auto& [surface, window] : GetTree().surfaces)
        windows.push_back(window);
    for (Handle window : windows) {
        const auto node = Find(window);
        if (!node || !NeedsPaint(*node))
            continue;
        if (node->kind == Node::Kind::GraphicsView) {
            // Cleared first, so that an Invalidate from the handler asks for another Paint.
            node->uncovered = false;
            Drawing::Canvas canvas(GetTree().dpi);
            SendWithCanvas(window, Code::Paint, canvas);
        } else {
            PaintSurface(node);
        }
    }
}

} // namespace Platform::Windows
