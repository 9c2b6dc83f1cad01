/*
 * Decides what a drag over the view would do and carries it out when the user lets go. Hover picks
 * a branch by the kind of drag, marks the objects that would be changed and answers with a
 * DropEffect; Drop takes the same branch and works on those marked objects, so it needs the Hover
 * before it. The highlight in the project and its count in `highlighted_` are what the two steps
 * share. Where a menu has to be asked first, the work is posted to the window and `isAsking_`
 * keeps highlight and preview alive until the answer is there.
 */
#include "UI/Windows/Dragging/SimulatorViewDropTarget.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Menu.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Highlight/SetVisitor.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/Gobo.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Symbol.h"
#include "Model/Base/Selection/Commands.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Selection/SetVisitor.h"
#include "Model/Operations/Copies/ReplaceOperation.h"
#include "Model/Operations/Fixtures/EquipOperation.h"
#include "Model/Operations/Materials/SetMaterialOperation.h"
#include "Model/Operations/Selection/AssignOperation.h"
#include "Model/Operations/Selection/GetSelectionOperation.h"
#include "Model/Operations/Selection/SelectionOperationMask.h"
#include "UI/Support/View/ItemDragAndDrop.h"
#include "UI/Windows/SimulatorViewWindow.h"

#include <algorithm>

namespace UI::Windows {

using Core::GetPhrase;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Windows::DropEffect;
using Core::Windows::UserAction;
using Model::Base::DocumentNode;
using Model::Base::DocumentNodePointer;
using Model::Base::DocumentWriteTransactionLock;
using Model::Base::FilterMode;
using Model::Base::Fixture;
using Model::Base::Object;
using Model::Base::Project;
using Model::Operations::AssignOperation;
using Model::Operations::EquipOperation;
using Model::Operations::GetSelectionOperation;
using Model::Operations::SetMaterialOperation;
using Support::ConsolePatch;
using Support::ItemDragAndDrop;
using Support::SelectablesDragAndDrop;
using EditMode = SimulatorViewWindow::EditMode;
using Mask = Model::Operations::SelectionOperationMask;

namespace {

// Null goes in and comes out as null, so callers can test the kind and the pointer at once.
const Fixture* AsFixture(const Object* object) {
    return object && object->GetKind() == Object::Kind::Fixture ? static_cast<const Fixture*>(object)
                                                                : nullptr;
}

// For Highlight: over anything but a fixture there is no target, and nothing is highlighted.
Object* FindFixture(Object& object) {
    return AsFixture(&object) ? &object : nullptr;
}

Object* FindAny(Object& object) {
    return &object;
}

/// It is mounted on a lamp.
bool IsAccessory(const Object& object) {
    // Only lighting fixtures have the type that is asked for, so the fixture kind is checked
    // before the cast.
    const Fixture* const fixture = AsFixture(&object);
    return fixture && fixture->GetFixtureKind() == Fixture::FixtureKind::Lighting &&
           Model::Base::LightingFixture::IsAccessory(
               static_cast<const Model::Base::LightingFixture*>(fixture)->GetType());
}

/// What takes up the selection of its own project: a motion fixture, or the outermost group.
Object* FindCarrier(Object& object) {
    const Fixture* const fixture = AsFixture(&object);
    // A selected object cannot take up the selection that it is part of. As no selected object is
    // ever returned, Highlight marks the carrier alone and does not widen it to the selection.
    if (object.IsSelected())
        return nullptr;
    // Comes before the search for groups: a motion fixture inside a group is itself the target.
    if (fixture && fixture->GetFixtureKind() == Fixture::FixtureKind::Motion)
        return &object;
    // Each group on the way up replaces the last one, so the outermost remains. For an object in
    // group B inside group A, it is first B and then A.
    Object* group = nullptr;
    for (DocumentNode* node = &object; node && node != object.GetProject(); node = node->GetOwner()) {
        if (node->GetTypeValue() == Model::Base::TypeValue::Group)
            group = static_cast<Object*>(node);
    }
    // Only the outermost group counts: if that is selected there is no carrier, even when a group
    // further in is not selected.
    return group && !group->IsSelected() ? group : nullptr;
}

// Turns the id of a material part into a title for the menu. Several ids may share one phrase:
// 0x210002 and 0x280002 both give the one for walls.
String GetPartName(uint32_t id) {
    const struct {
        uint32_t id;
        String section, key;
    } names[] = {
        {0x1E0001, U"Common", U"Common"},     {0x1F0001, U"Actor", U"Hair"},
        {0x1F0002, U"Actor", U"Skin"},        {0x1F0005, U"Actor", U"Shirt"},
        {0x1F0006, U"Actor", U"Pants"},       {0x1F0007, U"Actor", U"Shoes"},
        {0x210001, U"Common", U"Floor"},      {0x210002, U"Common", U"Walls"},
        {0x270001, U"Common", U"Common"},     {0x280001, U"Common", U"Floor"},
        {0x280002, U"Common", U"Walls"},      {0x290001, U"Speaker", U"Cabinet"},
        {0x290002, U"Speaker", U"Front"},     {0x2B0001, U"StageDeck", U"Deck"},
        {0x2B0002, U"StageDeck", U"Support"}, {0x510001, U"Polygon", U"Top"},
        {0x510002, U"Polygon", U"Bottom"},    {0x510003, U"Polygon", U"Side"},
    };
    const auto* const name = std::ranges::find(names, id, [](const auto& each) { return each.id; });
    if (name != std::end(names))
        return GetPhrase(name->section, name->key);
    // An id that is not in the table still gets a title, its hexadecimal number, so that the user
    // can choose it.
    return Core::Types::StringFormatter(U"{0}").AppendPrintfArgument("0x%X", id).ToString();
}

/// Opens at the pointer. The index of the title, or none.
std::optional<size_t> Ask(const Core::Windows::WindowHandle& window, const std::vector<String>& titles) {
    // The choice is recognized by the address of its action, so each one lives on the heap and
    // stays put while the vector grows. Declared before the menu, the actions also outlive it.
    std::vector<std::unique_ptr<UserAction>> actions;
    Core::Windows::Menu menu;
    for (const String& title : titles) {
        actions.push_back(std::make_unique<UserAction>(title, true));
        menu.AddAction(*actions.back());
    }
    const auto pointer = Platform::Windows::GetPointer();
    const UserAction* const chosen = menu.TrackPopup(window, {pointer.x, pointer.y});
    // A pointer that matches no action, null included, falls through to the empty result.
    for (size_t i = 0; i < actions.size(); ++i) {
        if (actions[i].get() == chosen)
            return i;
    }
    return std::nullopt;
}

} // namespace

// Items

/// One of the kinds of `ItemDragAndDrop`.
struct SimulatorViewDropTarget::ItemKind {
    // As `GetKind` of the drag returns it; FindKind searches for it.
    uint32_t kind;
    Object* (*findTarget)(Object&); ///< Null: the view takes it.
    Mask::Command command;          ///< What the target has to support.
    // Null for a material, which DropItem passes to AssignMaterial instead, because the user may
    // have to choose a part.
    void (*apply)(SimulatorViewWindow& window, DocumentNode& item);
    bool isShared = false; ///< It is referred to, so it has to be of the same project.
};

// The table is static, so the returned pointer stays good after the call. Null means that the view
// does not take this kind.
const SimulatorViewDropTarget::ItemKind* SimulatorViewDropTarget::FindKind(uint32_t kind) {
    using Window = SimulatorViewWindow;
    // The operations find their targets by the highlight that Hover has left in the project, which
    // is why the functions in the table get only the window and the item.
    constexpr FilterMode Targets = FilterMode::Highlighted;
    static const ItemKind Kinds[] = {
        {ItemDragAndDrop::FilterSet,
         nullptr,
         {},
         [](Window& window, DocumentNode& item) {
             window.GetView().layerSet.Set(static_cast<Model::Base::FilterSet*>(&item), true);
         },
         true},
        {ItemDragAndDrop::PlotStyle,
         nullptr,
         {},
         [](Window& window, DocumentNode& item) {
             window.GetView().plotStyle.Set(static_cast<Model::Plots::PlotStyle*>(&item), true);
         },
         true},
        {ItemDragAndDrop::Layer, FindAny, Mask::Change,
         [](Window& window, DocumentNode& item) {
             AssignOperation::SetLayer(window.GetProject(), Targets, static_cast<Model::Base::Layer*>(&item));
         },
         true},
        {ItemDragAndDrop::Material, FindAny, Mask::AssignMaterial, nullptr},
        {ItemDragAndDrop::Filter, FindFixture, Mask::AddFilter,
         [](Window& window, DocumentNode& item) {
             EquipOperation(window.GetProject(), Targets).AddFilter(static_cast<Model::Base::Filter&>(item));
         }},
        {ItemDragAndDrop::Gobo, FindFixture, Mask::AddGobo,
         [](Window& window, DocumentNode& item) {
             EquipOperation(window.GetProject(), Targets).AddGobo(static_cast<Model::Base::Gobo&>(item));
         }},
        {ItemDragAndDrop::FrameList, FindFixture, Mask::ReplaceDropped,
         [](Window& window, DocumentNode& item) {
             EquipOperation(window.GetProject(), Targets)
                 .ReplaceFrameList(static_cast<Model::Base::FrameList&>(item));
         }},
        {ItemDragAndDrop::PlotSymbol, FindFixture, Mask::ChangeFixture,
         [](Window& window, DocumentNode& item) {
             EquipOperation(window.GetProject(), Targets)
                 .SetPlotSymbol(static_cast<Model::Base::PlotSymbol&>(item));
         }},
    };
    const auto* const found = std::ranges::find(Kinds, kind, &ItemKind::kind);
    return found != std::end(Kinds) ? found : nullptr;
}

// The answers that end in Once are given before the point is looked at: they depend on the item
// and the window only, not on where the pointer is.
int32_t SimulatorViewDropTarget::HoverItem(const ItemKind& kind, DragAndDrop& drag, Vector2i point) {
    const DocumentNode* const item = static_cast<ItemDragAndDrop&>(drag).GetItem();
    Project& project = window_.GetProject();
    if (!item || window_.GetEditMode() != EditMode::None ||
        (kind.isShared && item->GetDocument() != &project))
        return DropEffect::RefuseOnce;
    // The view itself is the target, so there is no object to highlight and no mask to ask.
    if (!kind.findTarget)
        return DropEffect::AcceptOnce;
    if (Highlight(point, kind.findTarget) == 0) // A symbol can stand alone.
        return kind.kind == ItemDragAndDrop::PlotSymbol ? DropEffect::Accept : DropEffect::Refuse;
    // Taken after Highlight, whose own write transaction has ended by then.
    const Model::Base::DocumentReadLock lock(&project);
    // The mask judges the highlighted objects together with the dragged item, so it can be built
    // only once the highlight is up to date.
    const Mask mask(project, {.filterMode = FilterMode::Highlighted,
                              .droppedItem = static_cast<const Model::Base::ProjectItem*>(item)});
    // A gobo over one of three selected fixtures highlights all three; if the mask allows it, the
    // answer is AcceptSecond, and for a single fixture it is Accept.
    return !mask.Allows(kind.command) ? DropEffect::Refuse
           : highlighted_ > 1         ? DropEffect::AcceptSecond
                                      : DropEffect::Accept;
}

// Does not pick again: `highlighted_` and the highlight are those of the last Hover.
void SimulatorViewDropTarget::DropItem(const ItemKind& kind, DragAndDrop& drag, Vector2i point) {
    DocumentNode* const item = static_cast<ItemDragAndDrop&>(drag).GetItem();
    if (!item)
        return;
    // The counterpart of the exception in HoverItem: with no fixture under the pointer, the plot
    // symbol becomes an object of its own.
    if (kind.kind == ItemDragAndDrop::PlotSymbol && highlighted_ == 0)
        AddSymbol(*item, point);
    else if (kind.kind == ItemDragAndDrop::Material)
        AssignMaterial(*item);
    else
        kind.apply(window_, *item);
}

void SimulatorViewDropTarget::AddSymbol(const DocumentNode& plotSymbol, Vector2i point) {
    Project& project = window_.GetProject();
    auto symbol = std::make_unique<Model::Base::Symbol>(&project);
    // The new object gets its own clone, so the dragged plot symbol stays where it belongs.
    symbol->plotSymbol.Set(static_cast<const Model::Base::PlotSymbol&>(plotSymbol).Clone(&project), false);
    symbol->layer.Set(project.currentDrawingLayer.Get(), false);
    // A translation alone: the symbol stands at the drop point, neither turned nor scaled.
    symbol->SetTransformation(Matrix4f::CreateTranslation(window_.GetDropPoint(point)), false);
    // Changing the selection and adding the symbol share one transaction. Up to here only the new
    // object was set up, which is not yet in the project.
    const DocumentWriteTransactionLock transaction(&project);
    Model::Base::Selection::SetVisitor(transaction, false, true).VisitProject(project);
    // `symbol` is empty after the move, so the selection goes through the pointer that Append
    // returns.
    project.objects.Append(std::move(symbol))->SetSelected(transaction, true, true);
    window_.OfferInsertionPoint();
}

// Materials

void SimulatorViewDropTarget::AssignMaterial(DocumentNode& material) {
    std::vector<uint32_t> parts =
        SetMaterialOperation::GetParts(window_.GetProject(), FilterMode::Highlighted);
    // With no part or just one there is nothing to choose, and the material is set at once.
    if (parts.size() < 2) {
        SetMaterialOperation::Run(window_.GetProject(), FilterMode::Highlighted,
                                  static_cast<Model::Base::Material*>(&material));
        return;
    }
    isAsking_ = true; // When the drag has ended: the menu needs the mouse.
    // The material could be deleted before the menu opens, so a DocumentNodePointer is kept rather
    // than the reference, and it is tested again before use. The list of parts is copied because
    // this function has returned by then.
    window_.Post([this, pointer = DocumentNodePointer(&material), parts] { AskForPart(pointer, parts); });
}

// Runs from the posted call, with the highlight still in place because `isAsking_` stops Leave
// from clearing it.
void SimulatorViewDropTarget::AskForPart(const DocumentNodePointer& material,
                                         const std::vector<uint32_t>& parts) {
    std::vector<String> titles;
    // The titles have the order of `parts`, with one more for all of them at the end. With three
    // parts, the answers 0 to 2 are indices into `parts`, and 3 means AllParts.
    for (const uint32_t part : parts)
        titles.push_back(Core::Types::Format(GetPhrase(U"Common", U"AssignTo"), GetPartName(part)));
    titles.push_back(GetPhrase(U"Common", U"AssignToAll"));
    // A copy on the stack: the window can be closed while the menu is open, and then no member may
    // be touched, not even to ask whether the window is there.
    const Core::Windows::WindowHandle view = window_;
    const std::optional<size_t> chosen = Ask(view, titles);
    if (!view.Exists())
        return;
    if (chosen && material)
        SetMaterialOperation::Run(window_.GetProject(), FilterMode::Highlighted,
                                  static_cast<Model::Base::Material*>(material.Get()),
                                  *chosen < parts.size() ? parts[*chosen] : SetMaterialOperation::AllParts);
    // Reached after a cancelled menu too. The highlight goes only now, since the operation above
    // finds its targets by it.
    isAsking_ = false;
    ClearHighlight();
}

// Fixtures of a console

int32_t SimulatorViewDropTarget::HoverConsolePatch(const ConsolePatch& patch, Vector2i point) {
    // An empty patch is turned down here, so the code below can count on at least one fixture.
    if (window_.GetEditMode() != EditMode::None || patch.fixtures.empty())
        return DropEffect::RefuseOnce;
    // Away from any fixture the drop would create new ones, if the patch permits it; over a
    // fixture it links those that are there.
    if (Highlight(point, FindFixture) == 0)
        return ConsolePatch::CanCreate(patch.fixtures) ? DropEffect::Accept : DropEffect::Refuse;
    const std::vector<Object*> targets = GetSelectionOperation::GetHighlighted(window_.GetProject());
    // True also for what is no fixture, so a mixed selection is refused. DropConsolePatch relies
    // on this when it casts every target. An identifier of -1 stands for a fixture that has none
    // yet.
    const auto isKnown = [](const Object* object) {
        return !AsFixture(object) || AsFixture(object)->consoleIdentifier.Get() != -1;
    };
    // Fixtures are paired with those of the patch, so the counts must agree: four from the console
    // over three highlighted ones are refused.
    if (targets.size() != patch.fixtures.size() || std::ranges::any_of(targets, isKnown))
        return DropEffect::Refuse;
    return targets.size() > 1 ? DropEffect::AcceptSecond : DropEffect::Accept;
}

void SimulatorViewDropTarget::DropConsolePatch(const ConsolePatch& patch, Vector2i point) {
    Project& project = window_.GetProject();
    // The same choice as in HoverConsolePatch: link the highlighted fixtures, or create new ones
    // if there are none.
    if (highlighted_ > 0) {
        std::vector<Fixture*> targets;
        for (Object* const object : GetSelectionOperation::GetHighlighted(project))
            targets.push_back(static_cast<Fixture*>(object));
        ConsolePatch::Assign(project, std::move(targets), patch.fixtures);
        return;
    }
    // Added to the point in the view, before GetDropPoint turns that into a place in the scene.
    // The fixture with index 0 stands at the pointer, the one with index 2 is 60 further along x.
    constexpr int32_t Distance = 30;
    ConsolePatch::Create(project, patch.fixtures, [&](const auto&, int32_t index) {
        return Matrix4f::CreateTranslation(window_.GetDropPoint({point.x + index * Distance, point.y}));
    });
    window_.OfferInsertionPoint();
}

// Objects

int32_t SimulatorViewDropTarget::HoverSelection(const SelectablesDragAndDrop& drag, Vector2i point,
                                                uint32_t modifiers) {
    // In replace mode only a drag that copies is accepted; any other edit mode refuses objects
    // altogether.
    const bool replaces = window_.GetEditMode() == EditMode::Replace && drag.isCopy;
    const std::vector<Object*> objects = drag.GetObjects();
    if (objects.empty() || (window_.GetEditMode() != EditMode::None && !replaces))
        return DropEffect::RefuseOnce;
    const bool isFromHere = &drag.project == &window_.GetProject();
    // Only a single accessory is mounted. Several objects are placed like any others, even if they
    // are all accessories.
    const bool isMounted = objects.size() == 1 && IsAccessory(*objects.front());
    // Objects of this project are already in it, so they can only go into a carrier. An accessory
    // needs a lamp, and a replacement something to replace. The rest may stand anywhere.
    const bool needsTarget = isFromHere || isMounted || replaces;
    // Without the need for a target, Highlight is not called at all. The project comes first in
    // the choice: objects from here look for a carrier, even if it is a lone accessory.
    if (needsTarget && Highlight(point, isFromHere ? FindCarrier : isMounted ? FindFixture : FindAny) > 0) {
        const Model::Base::DocumentReadLock lock(&window_.GetProject());
        const Fixture* const fixture = AsFixture(objects.front());
        const Mask mask(window_.GetProject(),
                        {.filterMode = FilterMode::Highlighted, .droppedFixture = fixture});
        // A dragged fixture replaces fixtures and other objects replace scenery, so the two have
        // separate commands.
        const Mask::Command command = !replaces ? Mask::MountDropped
                                      : fixture ? Mask::ReplaceByDropped
                                                : Mask::ReplaceScenery;
        // For objects from here FindCarrier has already made the choice, and the mask is not
        // consulted.
        if (isFromHere || mask.Allows(command))
            return highlighted_ > 1 ? DropEffect::AcceptSecond : DropEffect::Accept;
    }
    // No usable target: the preview follows the pointer, even when the answer is to refuse. It is
    // made on the first such Hover and moved on later ones; holding Ctrl turns the last argument
    // to false.
    if (selection_)
        selection_->MoveTo(point, !(modifiers & Platform::Windows::ModifierCtrl));
    else
        selection_ = std::make_unique<DroppedSelection>(window_, drag, point);
    return needsTarget ? DropEffect::Refuse : DropEffect::Accept;
}

void SimulatorViewDropTarget::DropSelection(const SelectablesDragAndDrop& drag) {
    Project& project = window_.GetProject();
    // Nothing is highlighted, so the objects are to be placed. The preview is kept for
    // AskForPlace, and the menu waits until the drag is over.
    if (highlighted_ == 0) {
        isAsking_ = true;
        window_.Post([this] { AskForPlace(); });
        return;
    }
    selection_ = nullptr;
    const std::vector<Object*> objects = drag.GetObjects();
    // At least one is highlighted here. For objects of this project it is the only one, since
    // FindCarrier returns nothing that is selected.
    Object* const target = GetSelectionOperation::GetHighlighted(project).front();
    if (&drag.project != &project) {
        // One object stands in for all the highlighted ones, so only the first of the dragged
        // objects counts.
        if (window_.GetEditMode() == EditMode::Replace)
            Model::Operations::ReplaceOperation::Run(project, *objects.front());
        else
            EquipOperation(project, FilterMode::Highlighted)
                .MountAccessories(
                    [&objects](const auto&) {
                        // Every highlighted lamp gets the same accessory. The cast holds because
                        // HoverSelection accepts a target outside replace mode only for a single
                        // accessory, which is a lighting fixture.
                        return static_cast<const Model::Base::LightingFixture*>(objects.front());
                    },
                    true);
    } else if (target->GetKind() == Object::Kind::Group) {
        // Works on the selection of the project, so the list of objects is not passed.
        Model::Base::Selection::AddToGroup(project, static_cast<Model::Base::Group&>(*target));
    } else {
        // One transaction around the loop, so that all objects are attached in a single change.
        // The target is a motion fixture, the only other thing that FindCarrier returns.
        const DocumentWriteTransactionLock transaction(&project);
        for (Object* const object : objects)
            AssignOperation::SetMotionFixture(*object, static_cast<Model::Base::MotionFixture*>(target));
    }
}

void SimulatorViewDropTarget::AskForPlace() {
    // Kept outside the object for the same reason as in AskForPart: the window may be gone when
    // the menu closes.
    const Core::Windows::WindowHandle view = window_;
    const std::optional<size_t> chosen =
        Ask(view, {GetPhrase(U"Common", U"PlaceHere"), GetPhrase(U"Common", U"PlaceAtOriginalPosition")});
    if (!view.Exists())
        return;
    if (chosen) {
        using Place = DroppedSelection::Place;
        // Answer 0 is the first title, the place under the pointer; the other one is the original
        // position. An insertion point is offered only for the former.
        selection_->Keep(*chosen == 0 ? Place::Here : Place::Original);
        if (*chosen == 0)
            window_.OfferInsertionPoint();
    }
    isAsking_ = false;
    // Also after a cancelled menu: what was not kept disappears along with the preview.
    selection_ = nullptr;
}

// The drag

int32_t SimulatorViewDropTarget::Hover(DragAndDrop& drag, Vector2i point, uint32_t modifiers) {
    // While a question is open, the highlight and the preview belong to it, and another drag must
    // not change them.
    if (!window_.CanEdit() || isAsking_)
        return DropEffect::RefuseOnce;
    // The kind is compared before each cast, as it alone tells the type of the drag.
    if (drag.GetKind() == SelectablesDragAndDrop::Kind)
        return HoverSelection(static_cast<SelectablesDragAndDrop&>(drag), point, modifiers);
    if (drag.GetKind() == ConsolePatch::Kind)
        return HoverConsolePatch(static_cast<ConsolePatch&>(drag), point);
    const ItemKind* const kind = FindKind(drag.GetKind());
    return kind ? HoverItem(*kind, drag, point) : DropEffect::RefuseOnce;
}

// A kind that is not known does nothing. Selections need no point, because their preview has
// already been moved there by Hover.
void SimulatorViewDropTarget::Drop(DragAndDrop& drag, Vector2i point) {
    if (drag.GetKind() == SelectablesDragAndDrop::Kind)
        DropSelection(static_cast<SelectablesDragAndDrop&>(drag));
    else if (drag.GetKind() == ConsolePatch::Kind)
        DropConsolePatch(static_cast<ConsolePatch&>(drag), point);
    else if (const ItemKind* const kind = FindKind(drag.GetKind()))
        DropItem(*kind, drag, point);
}

void SimulatorViewDropTarget::Leave() {
    // The functions that ask clean up by themselves once the user has answered.
    if (isAsking_)
        return;
    selection_ = nullptr;
    ClearHighlight();
}

// Replaces the whole highlight in one pass over the project, so what the last call marked needs no
// clearing first. Without a target every object is unmarked and the result is 0.
uint32_t SimulatorViewDropTarget::Highlight(Vector2i point, const FindTarget& findTarget) {
    const auto hits = window_.PickObjects(point, point, false).result.items;
    // Only the first hit counts; what lies behind it is not tried, even if `findTarget` returns
    // null.
    Object* const target = hits.empty() ? nullptr : findTarget(*hits.front().object);
    // Pointing at one selected object means all of them; pointing at any other means that one
    // alone.
    const bool isSelected = target && target->IsSelected();
    highlighted_ = 0;
    const DocumentWriteTransactionLock transaction(&window_.GetProject());
    Model::Base::Selection::ObjectVisitor([&](Object& object) {
        const bool isMeant = isSelected ? object.IsSelected() : &object == target;
        // Labels and handles are highlighted with the rest but not counted: two selected lamps and
        // a label give 2, which decides between Accept and AcceptSecond.
        highlighted_ += isMeant && !object.IsLabelOrHandle();
        // Set only where it differs, as this runs on each movement of the pointer and mostly
        // nothing changes.
        if (object.highlighted.Get() != isMeant)
            object.highlighted.Set(isMeant, false);
    }).VisitProject(window_.GetProject());
    return highlighted_;
}

void SimulatorViewDropTarget::ClearHighlight() {
    // Resets the count and tests the old one in one step; at zero no transaction is opened.
    if (std::exchange(highlighted_, 0) == 0)
        return;
    const DocumentWriteTransactionLock transaction(&window_.GetProject());
    Model::Base::Highlight::SetVisitor(false).VisitProject(window_.GetProject());
}

} // namespace UI::Windows
