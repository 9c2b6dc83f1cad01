/*
 * Copies objects into a project in an order that matters: layers and the resources that the
 * objects use come first, then the objects, and last the links from copies to copied motion
 * fixtures. SupplyVisitor collects the resources by visiting the originals, and a Supplement for
 * each list leaves out what the target already has by identity. All of it happens within one write
 * transaction on the target.
 */
#include "Model/Operations/Copies/CloneSelectionOperation.h"

#include "Model/Base/Marking/SetVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Resources/FrameList.h"
#include "Model/Base/Resources/Gobo.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Model/Base/Resources/TextureGenerator.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Selection/SetVisitor.h"
#include "Model/Operations/Placement/TransformOperation.h"

#include <map>
#include <set>

namespace Model::Operations {

using Base::DocumentNodeList;
using Base::Object;
using Base::Project;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using Objects = std::vector<Object*>;

namespace {

/// Adds items to the list of a project that has none of their identity.
template <typename T>
class Supplement {
public:
    // The identities are taken once, so an item that reaches the list by another way later on
    // isn't known here.
    explicit Supplement(DocumentNodeList<T>& list) : list_(list) {
        for (const T* const item : list)
            known_.insert(item->GetIdentity());
    }

    // Takes a function instead of a finished clone, so that nothing is cloned for an identity that
    // is already there.
    template <typename Clone>
    void Add(const T& item, Clone clone) {
        // The insertion also records the identity, so a material shared by ten objects is added
        // once.
        if (known_.insert(item.GetIdentity()).second)
            list_.Append(clone());
    }

private:
    DocumentNodeList<T>& list_;
    std::set<Uuid> known_;
};

/// Copies what the visited objects use into the lists of the target.
class SupplyVisitor : public Base::ProjectVisitor {
public:
    SupplyVisitor(const Project* source, Project& target) : source_(source), target_(target) {}

    void VisitMaterial(Base::Material& material) override {
        // The generator goes first, so that it is already in the target when the material that
        // refers to it is cloned. Materials are added without asking the source, unlike the
        // resources below.
        if (const Base::TextureGenerator* const generator = material.textureGenerator.Get())
            generators_.Add(*generator, [&] { return generator->Clone(&target_, false); });
        materials_.Add(material, [&] { return material.Clone(&target_); });
    }
    void VisitGobo(Base::Gobo& gobo) override {
        // Copies only what stands in the source's own list. Within a project there is no source,
        // and nothing is added.
        if (source_ && source_->gobos.Find(gobo.GetIdentity()))
            gobos_.Add(gobo, [&] { return gobo.Clone(&target_); });
    }
    void VisitFrameList(Base::FrameList& list) override {
        if (source_ && source_->frameLists.Find(list.GetIdentity()))
            frameLists_.Add(list, [&] { return list.Clone(&target_, {}); });
    }
    void VisitPlotSymbol(Base::PlotSymbol& symbol) override {
        if (source_ && source_->plotSymbols.Find(symbol.GetIdentity()))
            symbols_.Add(symbol, [&] { return symbol.Clone(&target_); });
    }

private:
    const Project* const source_;
    // Must stay above the supplements, whose initialisers use it and run in the order of
    // declaration.
    Project& target_;
    Supplement<Base::TextureGenerator> generators_{target_.textureGenerators};
    Supplement<Base::Material> materials_{target_.materials};
    Supplement<Base::Gobo> gobos_{target_.gobos};
    Supplement<Base::FrameList> frameLists_{target_.frameLists};
    Supplement<Base::PlotSymbol> symbols_{target_.plotSymbols};
};

void SupplyLayers(Project& source, Project& target, bool mustBeUsed) {
    std::set<const Base::Layer*> used;
    if (mustBeUsed)
        Base::Selection::ObjectVisitor([&used](const Object& object) {
            // An object without a layer adds null, which matches no layer in the list.
            used.insert(object.layer.Get());
        }).VisitProject(source);
    Supplement<Base::Layer> layers(target.layers);
    for (const Base::Layer* const layer : source.layers) {
        if (!mustBeUsed || used.contains(layer))
            layers.Add(*layer, [&] {
                auto clone = layer->Clone(&target, true);
                // Runs only for layers that are really added, since Supplement calls this function
                // for nothing else.
                Base::FilterSet::AddLayerToFlaggedSets(target.filterSets, *clone);
                return clone;
            });
    }
}

/// With all their parts.
template <typename Function>
void ForEachPart(const Objects& objects, Function function) {
    Base::Selection::ObjectVisitor visitor(function);
    for (Object* const object : objects)
        visitor.VisitObject(*object);
}

// Expects in fixtures the identity of each original rider with that of its fixture, and relies on
// GetOrigin giving the identity of the original. If A rides on M and both were copied, fixtures
// leads from A to M, byOrigin leads from M to its copy, and the copy of A is set to ride on that.
void RideOnCopies(const Objects& copies, const std::map<Uuid, Uuid>& fixtures) {
    std::map<Uuid, Object*> byOrigin;
    ForEachPart(copies, [&byOrigin](Object& copy) { byOrigin.emplace(copy.GetOrigin(), &copy); });
    for (const auto& [origin, copy] : byOrigin) {
        const auto fixture = fixtures.find(origin);
        // The end stands for both misses: the original rode on nothing, or its fixture wasn't
        // copied. The copy then keeps what Clone gave it.
        const auto found = fixture == fixtures.end() ? byOrigin.end() : byOrigin.find(fixture->second);
        if (found != byOrigin.end() && found->second->GetTypeValue() == Base::TypeValue::MotionFixture)
            copy->motionFixture.Set(found->second, true);
    }
}

} // namespace

void CloneSelectionOperation::Run(const Objects& objects, Project& target, const Options& options) {
    const Base::DocumentWriteTransactionLock transaction(&target);
    if (options.source && options.layers != Layers::None)
        SupplyLayers(*options.source, target, options.layers == Layers::Used);
    SupplyVisitor supply(options.source, target); // What is copied looks for it.
    for (Object* const object : objects)
        object->Accept(supply);
    std::map<Uuid, Uuid> fixtures; // by who rides on them
    // Taken from the originals with all their parts, as a part may ride on a fixture of its own.
    ForEachPart(objects, [&fixtures](const Object& object) {
        if (const Object* const fixture = object.motionFixture.Get())
            fixtures.emplace(object.GetIdentity(), fixture->GetIdentity());
    });

    Objects copies;
    TransformOperation move({.matrix = options.matrix, .undo = false}, Base::FilterMode::All);
    for (const Object* const object : objects) {
        std::unique_ptr<Object> copy = object->Clone(target);
        // Copies can thus be shorter than objects, so the two must not be matched by index.
        if (!copy)
            continue;
        // Done before the copy is appended, so it enters the project at its final place. The
        // default matrix means no move.
        if (options.matrix != Matrix4f())
            move.VisitObject(*copy);
        // The list takes ownership; copies holds plain pointers to what it owns.
        copies.push_back(target.objects.Append(std::move(copy)));
        if (options.flag == Flag::Selected)
            Base::Selection::SetVisitor(transaction, true, true).VisitObject(*copies.back());
        else if (options.flag == Flag::Marked)
            Base::Marking::SetVisitor(true, true).VisitObject(*copies.back());
    }
    // Has to wait until all copies exist, because a fixture may come after its rider in the
    // selection.
    RideOnCopies(copies, fixtures);
}

} // namespace Model::Operations
