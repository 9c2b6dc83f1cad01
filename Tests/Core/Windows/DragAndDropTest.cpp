/*
 * Drags are played with the pointer over three windows side by side, each 100 wide: the source
 * from 0, a from 100 and b from 200. The windows and the drop handler append their calls to one
 * string, and the tests compare it with the expected sequence. The fixture's constructor has
 * already begun a drag from the source, with the button held, when a test starts.
 */
#include "Core/Windows/DragAndDrop.h"

#include "Core/Windows/WindowFixture.h"

#include <string>
#include <vector>

namespace Core::Windows {

using Platform::Windows::Key;

// "a? " is a question to a while hovering, "a! 10 " a drop on it at x = 10 within the window, and
// "a. " its being left. One string for all, so that the order between windows and handler shows
// too.
std::string notes;

struct Target : Window {
    int32_t OnDragHover(DragAndDrop&, Vector2i, uint32_t) override {
        notes += name + "? ";
        return effect;
    }
    void OnDrop(DragAndDrop&, Vector2i point, uint32_t) override {
        notes += name + "! " + std::to_string(point.x) + " ";
    }
    void OnDragLeave() override { notes += name + ". "; }
    std::string name;
    int32_t effect = DropEffect::RefuseOnce;
};

struct Handler : DragAndDrop::DropHandler {
    void OnDropped(DragAndDrop&) override { notes += "dropped "; }
    void OnDragEnded(DragAndDrop&) override { notes += "ended "; }
};

class Dragging : public WindowFixture {
protected:
    Dragging() {
        int left = 0;
        for (Target** const target : {&source, &a, &b}) {
            *target = Open<Target>();
            (*target)->Move({left, 0}, {100, 100});
            left += 100;
        }
        source->name = "source";
        a->name = "a";
        b->name = "b";
        Begin();
    }
    // The members of this class are destroyed before those of its base, so without the reset the
    // handler would be gone by the time the window system ends such a drag.
    ~Dragging() override { system.reset(); } // a drag that still runs tells the handler

    void Begin() {
        notes.clear();
        display->PointAt({50, 50});
        display->Press();
        // The press has to be handled before the drag starts.
        Settle();
        auto drag = std::make_unique<DragAndDrop>(1);
        drag->SetDropHandler(&handler);
        source->StartDrag(std::move(drag));
    }

    std::string Move(std::initializer_list<int> places) {
        notes.clear();
        for (const int x : places) {
            display->PointAt({x, 50});
            Settle();
        }
        return notes;
    }

    std::string Release() {
        notes.clear();
        display->Release();
        Settle();
        return notes;
    }

    Handler handler;
    Target* source = nullptr;
    Target* a = nullptr;
    Target* b = nullptr;
};

TEST_F(Dragging, AsksTargetsOnceOrOnEachMove) {
    a->effect = DropEffect::AcceptOnce;
    b->effect = DropEffect::Accept;
    // Three moves over a, but one question, since its answer holds until the pointer leaves. Plain
    // Accept is asked for anew on each move, as b shows.
    EXPECT_EQ(Move({110, 120, 130}), "source. a? ");
    EXPECT_EQ(Move({210, 220, 230}), "a. b? b? b? ");
    // 230 on the screen is 30 within b. The handler hears of the drop and the end before b is
    // left.
    EXPECT_EQ(Release(), "b! 30 dropped ended b. ");
    EXPECT_TRUE(b->HasFocus());
    EXPECT_FALSE(source->IsDragging());
    EXPECT_EQ(Move({110}), "");
}

TEST_F(Dragging, EndsWithoutADropWhereItIsRefused) {
    EXPECT_EQ(Move({110, 120}), "source. a? ");
    // Leaving a ends its one refusal, so it is asked again on return.
    EXPECT_EQ(Move({1000, 110}), "a. a? "); // the desktop in between
    EXPECT_EQ(Release(), "ended a. ");
}

TEST_F(Dragging, DropsWhereTheHandWasBeforeItBegan) {
    Release();
    a->effect = DropEffect::Accept;
    Move({110});
    source->StartDrag(std::make_unique<DragAndDrop>(1));
    // The drag starts from its source although the pointer is over a already, so the release first
    // makes up for leaving the one and asking the other, and then drops. This drag has no handler,
    // hence no "dropped" or "ended".
    EXPECT_EQ(Release(), "source. a? a! 10 a. ");
}

TEST_F(Dragging, EndsWithoutADropWhenEscapeIsPressed) {
    a->effect = DropEffect::Accept;
    Move({110});
    notes.clear();
    Press(Key::Escape);
    EXPECT_EQ(notes, "ended a. ");
    EXPECT_FALSE(source->IsDragging());
    EXPECT_EQ(Move({120}), "");
    EXPECT_EQ(Release(), "");
}

TEST_F(Dragging, EndsWithItsSource) {
    a->effect = DropEffect::Accept;
    Move({110});
    notes.clear();
    // The drag must not outlive its source: it ends, a is left, and the mouse capture is given up.
    source->Destroy();
    EXPECT_EQ(notes, "ended a. ");
    EXPECT_EQ(Platform::Windows::GetCapture(), 0u);
}

TEST_F(Dragging, AsksAgainWhenAModifierChanges) {
    a->effect = DropEffect::Accept;
    Move({110});
    notes.clear();
    display->Press(Key::Ctrl, Platform::Windows::ModifierCtrl);
    // The same key pressed again leaves the modifiers as they were, so three key events bring two
    // questions.
    display->Press(Key::Ctrl, Platform::Windows::ModifierCtrl, {}, true);
    display->Release(Key::Ctrl);
    Settle();
    EXPECT_EQ(notes, "a? a? ");
}

} // namespace Core::Windows
