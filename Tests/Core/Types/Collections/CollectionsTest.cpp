/*
 * Tests the containers and small helpers of Core, mainly for who owns an element and when it dies.
 * Tracked counts its living instances, so a test sees a leak or an early deletion as a wrong
 * number. The lists are also changed while they are walked, and the buffers are fed with their own
 * elements. The last tests cover the critical section, the failing assertion and the source of
 * phrases.
 */
#include "Core/CriticalSection.h"
#include "Core/IndexedSlotTable.h"
#include "Core/Phrases.h"
#include "Core/Types/Collections/PtrArrayList.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/Collections/RefList.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Collections/ValPtrMap.h"
#include "Core/Types/String.h"

#include <gtest/gtest.h>

using namespace Core::Types;
using namespace Core::Types::Collections;

namespace {

/// Counts how many of its kind are alive.
struct Tracked : Core::ReferenceCounted {
    explicit Tracked(int trackedNumber = 0) : number(trackedNumber) { ++alive; }
    ~Tracked() override { --alive; }

    int number;
    // Shared by the tests here, which compare it with fixed numbers, so each of them must leave it
    // at zero.
    static inline int alive = 0;
};

} // namespace

TEST(Ref, SharesAndReleases) {
    Ref<Tracked> a = MakeRef<Tracked>(1);
    Ref<Tracked> b = a;
    // Assigns the reference to itself. Releasing the old target before taking the new one could
    // destroy the object.
    a = static_cast<const Ref<Tracked>&>(a);
    EXPECT_EQ(a->GetReferenceCount(), 2);
    a = nullptr;
    // Moving hands the reference over, so the count stays 1. A copy would make it 2, since b is
    // still in scope.
    const Ref<Core::ReferenceCounted> base = std::move(b);
    EXPECT_EQ(Tracked::alive, 1);
    EXPECT_EQ(base->GetReferenceCount(), 1);
}

TEST(ValBuffer, Grows) {
    ValBuffer<uint8_t> bytes;
    bytes.Add(1);
    EXPECT_EQ(bytes.GetCapacity(), 8u);
    bytes.SetCount(7);
    const uint8_t more[20] = {};
    // Seven and three elements no longer fit into 8 places, so the capacity goes to 16.
    bytes.Append(more, 3);
    EXPECT_EQ(bytes.GetCapacity(), 16u);
    EXPECT_EQ(ValBuffer<uint32_t>{1}.GetCapacity(), 1u) << "a range gets exactly its size";

    // An element of its own survives the growth.
    ValBuffer<String> texts;
    texts.Add(String::FromLatin1("first"));
    // Doubles the count from 1 to 32 with a source that lies in the very buffer that has to grow.
    // The Add below does the same with a single element.
    for (int i = 0; i < 5; ++i)
        texts.Append(texts.GetData(), texts.GetCount());
    texts.Add(texts[0]);
    EXPECT_EQ(texts.GetCount(), 33u);
    EXPECT_EQ(texts[0], U"first");
    EXPECT_EQ(texts[32], U"first");

    ValBuffer<int> numbers{1, 2, 3, 4};
    numbers.Insert(1, 9);
    // The insertion gave 1, 9, 2, 3, 4. The arguments are an index and a count, so 2 and 3 go.
    numbers.RemoveAt(2, 2);
    EXPECT_EQ(numbers, (ValBuffer<int>{1, 9, 4}));
    EXPECT_TRUE(numbers.Remove(9) && !numbers.Remove(9));
}

TEST(PtrList, WalksSurviveAnyRemoval) {
    {
        PtrList<Tracked> list;
        Tracked* elements[5];
        for (int i = 0; i < 5; ++i)
            elements[i] = list.Add(std::make_unique<Tracked>(i));

        std::string visited;
        for (Tracked* element : list) {
            visited += std::to_string(element->number);
            if (element->number != 1)
                continue;
            // The element being visited leaves the list first, so the walk can't rely on it to
            // find the next one. The pointer isn't followed after this.
            list.Remove(element);
            list.Remove(elements[2]);   // the next one
            for (Tracked* inner : list) // a walk within the walk
                visited += std::to_string(inner->number);
            list.Remove(elements[3]);
        }
        // The outer walk sees 0 and 1, the inner one 0, 3 and 4. Then 3 goes as well, and the
        // outer walk continues with 4.
        EXPECT_EQ(visited, "010344");
        EXPECT_EQ(list.GetCount(), 2u);
        EXPECT_EQ(list.GetFirst()->number, 0);
        EXPECT_EQ(list.GetLast()->number, 4);
    }
    EXPECT_EQ(Tracked::alive, 0);

    // The visited element destroys the list.
    auto list = std::make_unique<PtrList<Tracked>>();
    list->Add(std::make_unique<Tracked>());
    list->Add(std::make_unique<Tracked>());
    int visits = 0;
    // The second element must not be visited: the walk has to notice that its list is gone.
    for ([[maybe_unused]] Tracked* element : *list) {
        ++visits;
        list = nullptr;
    }
    EXPECT_EQ(visits, 1);
    EXPECT_EQ(Tracked::alive, 0);
}

TEST(PtrList, LeavesUnownedElementsAlive) {
    Tracked element;
    {
        PtrList<Tracked> list;
        // The element lives on the stack, so a list that deleted it would free memory that never
        // came from the heap.
        list.AddUnowned(&element);
        EXPECT_TRUE(list.Contains(&element));
    }
    EXPECT_EQ(Tracked::alive, 1);
}

TEST(RefList, HoldsReferences) {
    RefList<Tracked> list;
    const Ref<Tracked> first = MakeRef<Tracked>(1);
    list.Add(first);
    list.Add(MakeRef<Tracked>(3));
    // Inserts before the given node, so 2 lands between 1 and 3.
    list.Insert(MakeRef<Tracked>(2), list.GetLastNode());
    std::string order;
    for (const Tracked* element : std::as_const(list))
        order += std::to_string(element->number);
    EXPECT_EQ(order, "123");
    list.Clear();
    EXPECT_EQ(Tracked::alive, 1);
    // The list has given up its reference, and only the one held by this test remains.
    EXPECT_EQ(first->GetReferenceCount(), 1);
}

TEST(ValPtrMap, FindsByValue) {
    ValPtrMap<String, Tracked> map;
    map.Add(U"a", std::make_unique<Tracked>(1));
    map.Add(nullptr, std::make_unique<Tracked>(2));
    EXPECT_EQ(map.Find(String::FromLatin1("a"))->number, 1);
    EXPECT_EQ(map.Find(nullptr)->number, 2);
    // A null key and an empty key are different keys.
    EXPECT_FALSE(map.Find(U""));
    EXPECT_TRUE(map.Remove(U"a") && !map.Remove(U"a"));
    EXPECT_EQ(Tracked::alive, 1);
}

TEST(PtrArrayList, SortsAndRemoves) {
    PtrArrayList<Tracked> list;
    for (const int number : {3, 1, 2})
        list.Add(std::make_unique<Tracked>(number));
    Tracked unowned(0);
    // Added last but sorted to the front: the mark that it is unowned must move along with the
    // pointer, or Clear would delete an object on the stack.
    list.AddUnowned(&unowned);
    list.Sort(Core::FunctionComparer<Tracked>([](const Tracked& a, const Tracked& b) {
        return Core::NativeComparer<int>().Compare(a.number, b.number);
    }));
    // Sorted, the numbers are 0, 1, 2, 3, so this removes number 2.
    EXPECT_TRUE(list.Remove(list[2]));
    std::string order;
    for (const Tracked* element : list)
        order += std::to_string(element->number);
    EXPECT_EQ(order, "013");
    list.Clear();
    EXPECT_EQ(Tracked::alive, 1);
}

TEST(IndexedSlotTable, ReusesFreedIndicesLast) {
    Core::IndexedSlotTable table;
    int keys[40];
    EXPECT_EQ(table.Add(&keys[0]), 0u);
    EXPECT_EQ(table.Add(&keys[1]), 1u);
    EXPECT_EQ(table.Add(&keys[2]), 2u);
    table.Remove(1);
    // Index 1 is free, but new indices come first. It returns only after 15 has been given out,
    // and then 16 follows.
    EXPECT_EQ(table.Add(&keys[3]), 3u);
    std::string order;
    for (uint32_t index = table.GetFirst(); index != table.None; index = table.GetNext(index))
        order += std::to_string(index);
    EXPECT_EQ(order, "023");
    for (int i = 4; i < 16; ++i)
        table.Add(&keys[i]);
    EXPECT_EQ(table.Add(&keys[16]), 1u);
    EXPECT_EQ(table.Add(&keys[17]), 16u);
    table.Remove(16);
    // Removing the highest index lowers the mark to the next one in use.
    EXPECT_EQ(table.GetHighest(), 15u);
    EXPECT_FALSE(table.GetKey(16));
}

TEST(CriticalSection, WaitsUntilWoken) {
    Core::CriticalSection section;
    bool ready = false;
    std::thread other([&] {
        const Core::CriticalSectionGuard guard(section);
        ready = true;
        section.WakeAll();
    });
    {
        const Core::CriticalSectionGuard guard(section);
        // The other thread may have set the flag before this one got the section, and then nobody
        // would wake it. Wait has to leave the section meanwhile, or the other thread could never
        // enter.
        while (!ready)
            section.Wait();
    }
    other.join();
    const Core::CriticalSectionGuard guard(section);
    // Nobody wakes the section any more, so the wait runs out and returns false.
    EXPECT_FALSE(section.Wait(1));
}

TEST(FailAssertion, NamesThePlaceAndEndsTheProcess) {
    EXPECT_DEATH(Core::FailAssertion("a", 7, "x"), "^a:7 x\n");
}

TEST(Phrases, ComeFromTheirSource) {
    // No source is set yet, so the third argument serves as the phrase.
    EXPECT_EQ(Core::GetPhrase(U"Common", U"Ok", U"OK"), U"OK");
    Core::SetPhraseSource([](const String& section, const String& key) { return section + U"." + key; });
    EXPECT_EQ(Core::GetPhrase(U"Common", U"Ok"), U"Common.Ok");
    // The source outlives this test unless it is taken back. Without a source and without a
    // default the phrase is null.
    Core::SetPhraseSource(nullptr);
    EXPECT_TRUE(Core::GetPhrase(U"Common", U"Ok").IsNull());
}
