/*
 * Drops materials, objects, console fixtures, lamp parts, layers and symbols on the view and
 * checks what becomes of the project. The drags are called directly on the view: hover, drop if
 * the answer allows it, then leave. Where a menu opens, the test chooses from it by keys, and the
 * change is made only then. Most tests begin with an empty undo history, so that one undo for a
 * drop and nothing left after it prove that the drop was a single step. The last test sends random
 * input to a view at the default editing level and expects no change to the objects.
 */
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "ExpectNear.h"
#include "LiveSources.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Resources/Gobo.h"
#include "Model/Base/Resources/Services.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Symbol.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Wizards/Actor.h"
#include "PackedLibrary.h"
#include "ProjectFileWriter.h"
#include "SimulatorViewFixture.h"
#include "UI/Support/View/ItemDragAndDrop.h"

#include <random>

using namespace Model::Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2i;
using Core::Types::Composite::Vector3f;
using Core::Windows::DropEffect;
using UI::Support::ItemDragAndDrop;
using UI::Support::SelectablesDragAndDrop;

namespace {

/// Looks from the front, where a metre is 36.2 pixels.
class GxSimulatorViewDrop : public GxSimulatorView {
protected:
    // Objects can be changed at this level. The history is cleared because tests take any undo
    // step as a trace of their own drop.
    GxSimulatorViewDrop() : GxSimulatorView(EditingLevel::Everything) { project->GetUndo().Clear(); }

    void ShowFrame() {
        Settle();
        RunFrames(2);
    }
    /// As the pointer does that ends a drag there. The answer is that of the view.
    int32_t Drop(Core::Windows::DragAndDrop& drag, Vector2i point, uint32_t modifiers = 0) {
        // The first hover is elsewhere, so the second is a move within the view. The effects are
        // ordered: what is above Refuse may be dropped. The leave follows in either case and
        // cleans up what hovering has shown. The answer is that of the hover, hence it can be
        // Accept even when a menu is closed later and nothing changes.
        view->OnDragHover(drag, {1, 1}, modifiers);
        const int32_t effect = view->OnDragHover(drag, point, modifiers);
        if (effect > DropEffect::Refuse)
            view->OnDrop(drag, point, modifiers);
        view->OnDragLeave();
        return effect;
    }
    // The whole project as it would be saved. Two results can be compared to find any stored
    // difference, without a list of properties. The version and the machine are fixed, so that
    // they do not differ between calls.
    std::vector<uint8_t> GetBytes() const {
        ProjectSerializationContext context(ProjectStream::NewestVersion);
        context.machine = 0;
        const ProjectFileWriter::Bytes bytes = ProjectFileWriter::GetBytes(*project, context);
        return {bytes.begin(), bytes.end()};
    }
    // The box is selected, since the drag takes the selection of its project. It stands far out at
    // x = 20, which tells its old place from any place under the pointer.
    std::unique_ptr<Project> MakeOtherProject() const {
        auto other = Project::Create();
        auto box = Builder::MakeBox(*other, {1, 1, 1}, Matrix4f::CreateTranslation(20, 0, 0));
        box->selected.Store(true);
        other->objects.AppendWithoutUndo(std::move(box));
        return other;
    }
    /// From the one that opens after the drop. 0 closes it.
    void ChooseInMenu(int item) {
        // Nothing is marked when the menu opens, so the first press marks the first item and item
        // 3 takes three presses.
        for (int i = 0; i < item; ++i)
            display->Press(Key::Down);
        display->Press(item > 0 ? Key::Enter : Key::Escape);
        ShowFrame();
    }
};

TEST_F(GxSimulatorViewDrop, PeopleGetMaterialsForEachOfTheirClothes) {
    using Model::Wizards::Actor;
    auto& actor = static_cast<Actor&>(*project->objects.Append(std::make_unique<Actor>(project.get())));
    actor.SetTransformation(Matrix4f::CreateTranslation(0, -0.9f, 3), false);
    Material& velvet = *project->materials.Append(std::make_unique<Material>(project.get()));
    project->GetUndo().Clear();
    ShowFrame();
    ItemDragAndDrop drag(ItemDragAndDrop::Material, velvet);
    // The pointer is on the left box at -1.5 * 36.2 + 200 = 146. A box has one material and needs
    // no menu, and its highlight from the hover must be gone after the drop.
    EXPECT_EQ(Drop(drag, {146, 150}), DropEffect::Accept);
    EXPECT_TRUE(left.material.material.Get()) << "at once";
    EXPECT_FALSE(left.highlighted.Get());
    EXPECT_EQ(Drop(drag, {20, 20}), DropEffect::Refuse);

    EXPECT_EQ(Drop(drag, {200, 150}), DropEffect::Accept);
    // The actor has several materials, so the view asks which one is meant.
    ChooseInMenu(3); // Hair, skin, shirt.
    int covered = 0;
    for (Model::Wizards::WizardPart* const part : actor.GetParts()) {
        const Material* const material = part->material.material.Get();
        // The comparison adds 0 or 1. In the end the count must be 1, for the other clothes keep
        // what they had.
        covered += material && material->GetIdentity() == velvet.GetIdentity();
        EXPECT_TRUE(part->partId != Actor::ShirtId || covered == 1);
    }
    EXPECT_EQ(covered, 1);
    EXPECT_FALSE(actor.highlighted.Get());
}

TEST_F(GxSimulatorViewDrop, ASelectionLeavesNothingBehindWhenItGoes) {
    const std::vector<uint8_t> before = GetBytes();
    const auto other = MakeOtherProject();
    SelectablesDragAndDrop drag(*other, 0, false);
    for (int i = 0; i < 100; ++i) {
        // These columns pass to the left of the boxes, between them and to the right.
        for (const int x : {40, 200, 360}) {
            EXPECT_EQ(view->OnDragHover(drag, {x, 40 + i}, 0), DropEffect::Accept);
            GetSavedView().camera->LookAt({0, 0, 10}, {}); // As frames do that play a snapshot.
            if (i % 20 == 0)
                ShowFrame();
        }
        // While it hovers, the selection is a real object of the project, the third one beside the
        // two boxes. The leave has to take it out again.
        EXPECT_EQ(project->objects.GetCount(), 3);
        view->OnDragLeave();
    }
    EXPECT_FALSE(project->GetUndo().CanUndo());
    // Neither an undo step nor any stored byte may tell of the hundred visits.
    EXPECT_TRUE(GetBytes() == before);
}

TEST_F(GxSimulatorViewDrop, ASelectionStandsWhereItIsDropped) {
    const auto other = MakeOtherProject();
    SelectablesDragAndDrop drag(*other, 0, false);
    const struct {
        int choice;
        Vector3f place;
    } cases[] = {{1, {4.42f, 2.21f, 0}}, {2, {20, 0, 0}}};
    for (const auto& [choice, place] : cases) {
        EXPECT_EQ(Drop(drag, {360, 70}, Platform::Windows::ModifierCtrl), DropEffect::Accept);
        ChooseInMenu(choice);
        ASSERT_EQ(project->objects.GetCount(), 3);
        const Object& copy = *project->objects.At(2);
        ExpectNear(copy.GetTransformation().GetTranslation(), place, 0.02f);
        EXPECT_TRUE(copy.IsSelected() && !copy.marked.Get());
        // Putting in, placing and selecting the copy must be one step together, so that one undo
        // leaves the two boxes and an empty history.
        project->GetUndo().Undo();
        EXPECT_EQ(project->objects.GetCount(), 2);
        EXPECT_FALSE(project->GetUndo().CanUndo());
        ShowFrame();
    }
    EXPECT_EQ(Drop(drag, {360, 70}), DropEffect::Accept);
    // Closing the menu also has to remove what was shown while hovering, though the drop itself
    // was accepted.
    ChooseInMenu(0);
    EXPECT_EQ(project->objects.GetCount(), 2);
}

TEST_F(GxSimulatorViewDrop, NewThingsTakeThePlaceOfTheSelection) {
    const auto library = Project::Create();
    auto sample = std::make_unique<Truss>(library.get());
    // Without this the drag would have nothing to carry.
    sample->selected.Store(true);
    library->objects.AppendWithoutUndo(std::move(sample));
    SelectablesDragAndDrop drag(*library, 0, true);
    left.selected.Set(true, false);
    right.selected.Set(true, false);
    ShowFrame();
    // In this mode a drop needs an object to replace, so an empty place refuses it.
    view->SetEditMode(UI::Windows::SimulatorViewWindow::EditMode::Replace);
    EXPECT_EQ(Drop(drag, {200, 20}), DropEffect::Refuse);
    // The pointer is on the right box alone, but all that is selected gets replaced. The other
    // effect tells this from an ordinary insertion.
    EXPECT_EQ(Drop(drag, {254, 150}), DropEffect::AcceptSecond) << "both";
    ShowFrame();
    ASSERT_EQ(project->objects.GetCount(), 2);
    for (const Object* const object : project->objects)
        EXPECT_TRUE(object->GetKind() == Object::Kind::Truss && object->IsSelected());
    // Both boxes come back with one undo, as they went in one step.
    project->GetUndo().Undo();
    EXPECT_EQ(project->objects.At(0)->GetKind(), Object::Kind::Static);
    EXPECT_FALSE(project->GetUndo().CanUndo());
}

TEST_F(GxSimulatorViewDrop, GroupsTakeUpWhatIsDroppedOnThem) {
    auto& group = static_cast<Group&>(*project->objects.Append(std::make_unique<Group>(project.get())));
    // The group now has one member, the right box, while the left one stays outside and is
    // selected for the drag.
    project->objects.MoveTo(project->objects.IndexOf(&right), group.members);
    left.selected.Set(true, false);
    // Making the group has left steps of its own, which must not be counted as those of the drop.
    project->GetUndo().Clear();
    ShowFrame();
    const std::vector<uint8_t> before = GetBytes();
    SelectablesDragAndDrop drag(*project, 0, false);
    // The drag comes from the same project, and its object already stands there on its own. An
    // empty place has nothing to offer it.
    EXPECT_EQ(Drop(drag, {200, 20}), DropEffect::Refuse);
    EXPECT_FALSE(project->GetUndo().CanUndo());
    EXPECT_EQ(Drop(drag, {254, 150}), DropEffect::Accept);
    // The pointer is on the right box, which stands for its group. The dragged object is moved and
    // not copied, so the group has two members and is the new owner.
    EXPECT_EQ(left.GetOwner(), &group);
    EXPECT_EQ(group.members.GetCount(), 2);
    project->GetUndo().Undo();
    EXPECT_TRUE(GetBytes() == before);
    EXPECT_FALSE(project->GetUndo().CanUndo());
}

TEST_F(GxSimulatorViewDrop, FixturesOfAConsoleStandSideBySide) {
    using Communication::Base::FixtureData;
    using UI::Support::ConsolePatch;
    PackedLibrary library;
    const auto lamp = LightingFixture::Create(project.get(), LightingFixture::FixtureTypes::MovingHead);
    auto controller = std::make_unique<FixtureController>(*lamp);
    // Two modes with 1 and 8 parameters. The console describes 8 channels, so the second mode,
    // index 1, is the one that fits.
    for (const size_t size : {1, 8}) {
        FixtureControllerMode& mode = controller->modes.emplace_back();
        mode.identity = Core::Types::Uuid::Create();
        mode.parameters.resize(size);
    }
    lamp->controllers.AppendWithoutUndo(std::move(controller));
    library.Add(Library::TableEntry::Kind::Object, *lamp).libraryIdentity = Core::Types::Uuid::Create();
    library.Save();
    const LiveManager manager(std::array{TestProvider::Create});
    const TestUniverse console(*manager->GetProviders()[0], 1);
    DmxUniverse& universe =
        *project->universes.AppendWithoutUndo(std::make_unique<DmxUniverse>(project.get()));
    // The universe of the project has to be bound to that of the console, as the descriptions
    // below refer to it.
    universe.BindExternalUniverse(console->GetIdentity(), nullptr);
    std::vector<FixtureData> described(3);
    for (uint16_t i = 0; i < 3; ++i) {
        described[i].consoleIdentifier = 100u + i;
        // By this identity the fixture is found in the library. It was given to the entry above.
        described[i].libraryIdentifier = library.table.entries[0]->libraryIdentity;
        described[i].universe = universe.GetExternalUniverse();
        described[i].patchChannel = static_cast<uint16_t>(20 * i);
        described[i].channelCount = 8;
        described[i].channel = static_cast<uint16_t>(i + 1);
        described[i].unit = Core::Types::Format(U"Spot {0}", i + 1);
    }
    ConsolePatch patch(described);
    EXPECT_EQ(Drop(patch, {100, 20}), DropEffect::Refuse) << "there is no library";
    // The same drop is refused before this and accepted after it, as the fixtures are made from
    // the entries of the library.
    GetServices().library = &library.table;
    EXPECT_EQ(Drop(patch, {100, 20}), DropEffect::Accept);
    ShowFrame();
    // Two boxes and three fixtures, which follow in the order of their descriptions.
    ASSERT_EQ(project->objects.GetCount(), 5);
    for (uint32_t i = 0; i < 3; ++i) {
        const auto& fixture = static_cast<const Fixture&>(*project->objects.At(2 + i));
        EXPECT_TRUE(fixture.IsSelected());
        EXPECT_EQ(fixture.unit.Get(), described[i].unit);
        const FixtureController& patched = *fixture.controllers.At(0);
        EXPECT_EQ(patched.patch.universe.Get(), &universe);
        EXPECT_EQ(patched.patch.channel.Get(), 20 * i);
        EXPECT_EQ(patched.activeMode.Get(), 1u);
        // The row begins under the pointer at {100, 20}, which is 100 pixels left of the middle
        // and 130 above it. The next ones follow at 30 pixels, or 0.83 m.
        ExpectNear(fixture.GetTransformation().GetTranslation(),
                   {(-100 + 30 * static_cast<float>(i)) / 36.2f, 130 / 36.2f, 0}, 0.05f);
    }
    // The table belongs to a local object, so the pointer to it is taken back before that goes.
    GetServices().library = nullptr;

    // Those that are there get what they lack, in the order of their channels.
    auto& last = static_cast<Fixture&>(*project->objects.At(4));
    auto& first = static_cast<Fixture&>(*project->objects.At(2));
    described[0].unit = U"Wash 1";
    described[0].patchChannel = 300;
    // The fixtures are given in reverse, yet the first one gets the first description and the last
    // one the second. Hence its console identifier is 100 + 1 and no longer 102. The first keeps
    // its name Spot 1 because it has one already, but its patch channel becomes 300.
    ConsolePatch::Assign(*project, {&last, &first}, described);
    EXPECT_EQ(first.unit.Get(), U"Spot 1");
    EXPECT_EQ(first.controllers.At(0)->patch.channel.Get(), 300);
    EXPECT_EQ(last.consoleIdentifier.Get(), 101);
    // One undo is for the assignment and one for the drop of all three.
    project->GetUndo().Undo();
    project->GetUndo().Undo();
    EXPECT_FALSE(project->GetUndo().CanUndo());
    // The project outlives the manager and the console, which are locals here, so the universe
    // lets go of them first.
    universe.BindExternalUniverse({}, nullptr);
}

TEST_F(GxSimulatorViewDrop, LampsTakeWhatTheyHaveRoomFor) {
    using Types = LightingFixture::FixtureTypes;
    Builder builder;
    Project& library = *builder.project;
    Gobo& gobo = builder.AddNamed(library.gobos, U"Horizon");
    Filter& filter = builder.AddNamed(library.filters, U"Straw");
    const std::unique_ptr<LightingFixture> host = SampleFixtures::CreateHost(builder);
    // The place in front has to be empty, or the mirror would be refused at once.
    host->frontMount.Store(nullptr);
    auto& lamp = static_cast<LightingFixture&>(*project->objects.Append(host->Clone(*project)));
    // At a height of 3 m the lamp appears at 150 - 3 * 36.2 = 41 pixels, which is where the drops
    // go.
    lamp.SetTransformation(Matrix4f::CreateTranslation(0, 3, 0), false);
    auto mirror = SampleFixtures::CreateSimple(builder, Types::FrontMountMirror);
    mirror->selected.Store(true);
    library.objects.AppendWithoutUndo(std::move(mirror));
    project->GetUndo().Clear();
    ShowFrame();

    ItemDragAndDrop filterDrag(ItemDragAndDrop::Filter, filter);
    ItemDragAndDrop goboDrag(ItemDragAndDrop::Gobo, gobo);
    SelectablesDragAndDrop mirrorDrag(library, 0, true);
    const Vector2i place{200, 41};
    const uint32_t frames = lamp.slotFrames->frames.GetCount();
    // The three drags have different types, so the list holds pointers to their common base.
    for (Core::Windows::DragAndDrop* const drag :
         std::initializer_list<Core::Windows::DragAndDrop*>{&filterDrag, &goboDrag, &mirrorDrag}) {
        EXPECT_EQ(Drop(*drag, {146, 150}), DropEffect::Refuse) << "a box";
        EXPECT_EQ(Drop(*drag, place), DropEffect::Accept);
        ShowFrame();
    }
    // Filter and gobo take a new frame each. The mirror takes none, for it goes to the front of
    // the lamp.
    EXPECT_EQ(lamp.slotFrames->frames.GetCount(), frames + 2);
    EXPECT_TRUE(lamp.frontMount.Get());
    // There is room for one thing in front, so the same drag that was accepted before is now
    // refused.
    EXPECT_EQ(Drop(mirrorDrag, place), DropEffect::Refuse) << "it has one";
    // Three drops need three undos, one for each.
    for (int i = 0; i < 3; ++i)
        project->GetUndo().Undo();
    EXPECT_FALSE(lamp.frontMount.Get() || project->GetUndo().CanUndo());
}

TEST_F(GxSimulatorViewDrop, ViewsAndObjectsReferToWhatTheirProjectHas) {
    const auto other = Project::Create();
    Layer& layer = *project->layers.Append(std::make_unique<Layer>(project.get()));
    FilterSet& filterSet = *project->filterSets.Append(std::make_unique<FilterSet>(project.get()));
    using Model::Plots::PlotStyle;
    PlotStyle& style = *project->plotStyles.Append(std::make_unique<PlotStyle>(project.get()));
    // This layer belongs to another project. An object that referred to it would point out of its
    // own project, so the drop must leave the layer of the box as it is.
    Layer& strange = *other->layers.Append(std::make_unique<Layer>(other.get()));
    ItemDragAndDrop layerDrag(ItemDragAndDrop::Layer, layer);
    EXPECT_EQ(Drop(layerDrag, {146, 150}), DropEffect::Accept);
    EXPECT_EQ(left.layer.Get(), &layer);
    ItemDragAndDrop strangeDrag(ItemDragAndDrop::Layer, strange);
    // Anything up to Refuse counts as a refusal, just as Drop treats it.
    EXPECT_LE(Drop(strangeDrag, {146, 150}), DropEffect::Refuse);
    EXPECT_EQ(left.layer.Get(), &layer);
    ItemDragAndDrop styleDrag(ItemDragAndDrop::PlotStyle, style);
    // Nothing stands at this place, so the style goes to the view itself, and so does the filter
    // set below.
    EXPECT_GT(Drop(styleDrag, {20, 20}), DropEffect::Refuse);
    EXPECT_EQ(GetSavedView().plotStyle.Get(), &style);
    ItemDragAndDrop setDrag(ItemDragAndDrop::FilterSet, filterSet);
    EXPECT_GT(Drop(setDrag, {20, 20}), DropEffect::Refuse);
    EXPECT_EQ(GetSavedView().layerSet.Get(), &filterSet);
}

TEST_F(GxSimulatorViewDrop, SymbolsStandAloneOrForALamp) {
    PlotSymbol& outlet = *project->plotSymbols.AppendWithoutUndo(std::make_unique<PlotSymbol>(project.get()));
    ItemDragAndDrop drag(ItemDragAndDrop::PlotSymbol, outlet);
    // The pointer is between the boxes, where the symbol becomes an object of its own. 72 pixels
    // above the middle are 72 / 36.2 = 1.99 m.
    EXPECT_EQ(Drop(drag, {200, 78}), DropEffect::Accept);
    ShowFrame();
    ASSERT_EQ(project->objects.GetCount(), 3);
    const Object& symbol = *project->objects.At(2);
    EXPECT_EQ(symbol.GetKind(), Object::Kind::Symbol);
    EXPECT_TRUE(symbol.IsSelected());
    ExpectNear(symbol.GetTransformation().GetTranslation(), {0, 1.99f, 0}, 0.03f);
    project->GetUndo().Undo();
    EXPECT_FALSE(project->GetUndo().CanUndo());
}

/// With all that a hand can do, in any order.
TEST_F(GxSimulatorView, NobodyChangesObjectsInAPresentation) {
    constexpr int Events = 5000; // Of a hundred thousand, none did any harm.
    // The seed is fixed, so a failure comes back with the same numbers.
    std::minstd_rand random(1);
    // Gives 0 to count - 1, so count must be above zero.
    const auto pick = [&random](int count) {
        return static_cast<int>(random() % static_cast<uint32_t>(count));
    };
    Material& velvet = *project->materials.Append(std::make_unique<Material>(project.get()));
    project->objects.AppendWithoutUndo(std::make_unique<Group>(project.get()));
    left.selected.Set(true, false);
    SelectablesDragAndDrop objects(*project, 0, false);
    ItemDragAndDrop material(ItemDragAndDrop::Material, velvet);
    // The material and the group were added before this. From here on, any step in the history is
    // a change that should not have happened.
    project->GetUndo().Clear();
    for (int i = 0; i < Events; ++i) {
        // From -10 to 409 and from -10 to 309, so some points are up to ten pixels outside the
        // view of 400 by 300.
        const Point point{pick(420) - 10, pick(320) - 10};
        // Half of the time the first factor is 0 and no modifier is held. Otherwise it is any
        // combination of the lowest four bits.
        const uint32_t modifiers = static_cast<uint32_t>(pick(2) * pick(16));
        Core::Windows::DragAndDrop& drag =
            pick(2) ? static_cast<Core::Windows::DragAndDrop&>(objects) : material;
        switch (pick(6)) {
        case 0:
            display->Press(static_cast<Button>(pick(3)), modifiers);
            break;
        case 1:
            display->Release(static_cast<Button>(pick(3)), modifiers);
            display->Press(Key::Escape); // A menu may open.
            break;
        case 2:
            display->Press(pick(2) ? Key::Delete : Key::Escape, modifiers);
            break;
        case 3:
            // As a real drag does, this drops only what the hover has accepted. The leave comes in
            // any case, or the next hover would begin in the middle of this one.
            if (view->OnDragHover(drag, {point.x, point.y}, modifiers) > DropEffect::Refuse)
                view->OnDrop(drag, {point.x, point.y}, modifiers);
            view->OnDragLeave();
            break;
        // 4 and 5 both come here, so a third of the events are moves. Presses need them to become
        // drags.
        default:
            PointAt(point, modifiers);
        }
        // Frames are drawn now and then, 25 times in all, so that input meets both fresh and
        // outdated pictures.
        if (i % 200 == 0)
            RunFrames();
    }
    EXPECT_FALSE(project->GetUndo().CanUndo());
    // The two boxes and the group. Nothing was deleted, and nothing that hovered was left behind.
    EXPECT_EQ(project->objects.GetCount(), 3);
    ExpectNear(left.GetTransformation().GetTranslation(), {-1.5f, 0, 0}, 0);
    ExpectNear(right.GetTransformation().GetTranslation(), {1.5f, 0, 0}, 0);
    EXPECT_FALSE(left.material.material.Get() || right.material.material.Get());
}

} // namespace
