/*
 * Holds what all kinds of generated scenery share, while each kind adds its parts, a list of
 * fields and BuildPart. The field list drives the mesh keys, the copies, the records and the block
 * trees, so a new property mostly needs just an entry there. A changed shape field leads from
 * PropertyChanged to Build, which sets new models on the bodies of the parts; these report back
 * through ChildItemPropertyChanged, which announces the new shape. Loading and cloning fill in the
 * fields first and build once at the end.
 */
#include "Model/Wizards/Wizard.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/ConvertedMaterials.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Project/Visitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Wizards/Actor.h"
#include "Model/Wizards/Arch.h"
#include "Model/Wizards/BlackBox.h"
#include "Model/Wizards/Box.h"
#include "Model/Wizards/Curtain.h"
#include "Model/Wizards/Cylinder.h"
#include "Model/Wizards/CylinderHull.h"
#include "Model/Wizards/FlatScreen.h"
#include "Model/Wizards/Panel.h"
#include "Model/Wizards/Polygon.h"
#include "Model/Wizards/Proscenium.h"
#include "Model/Wizards/Speaker.h"
#include "Model/Wizards/SphereHull.h"
#include "Model/Wizards/StageDeck.h"
#include "Model/Wizards/Staircase.h"
#include "Model/Wizards/Triangle.h"

#include <algorithm>

namespace Model::Wizards {

using namespace Base;
using Core::Types::Color;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;

namespace {

namespace Since {
constexpr uint32_t MaterialsOfAllParts = 240000018; ///< Before, some had a colour alone.
constexpr uint32_t MaterialsAlone =
    200000000; ///< Before, objects had a colour and were transparent by themselves.
} // namespace Since

} // namespace

// The parts can't be made here, since the properties that hold them belong to the derived class
// and don't exist yet. Its constructor calls AddPart for them. The description is kept by
// reference and has to outlive the object.
Wizard::Wizard(Project* project, const WizardClass& description)
    : Object(Kind::Wizard, OnPlots::Movable, project, description.typeValue), class_(description) {
    affectsLight.Store(true);
    annotation.Store(std::make_unique<UnitAnnotation>(TypeValue::WizardAnnotation, *this));
}

// The order of the calls fixes the index of each part, by which look fields find theirs and
// CopyFrom pairs them. The property holds the part, and parts_ only refers to it.
void Wizard::AddPart(DocumentNodeProperty<WizardPart>& property, uint32_t partId, uint32_t flags,
                     const FixedLook& look) {
    property.Store(std::make_unique<WizardPart>(GetProject(), partId, flags, look));
    parts_.push_back(property.Get());
}

// A kind that is missing here can be created but not loaded, because both readers look it up in
// this table. It stores addresses alone, so it doesn't depend on the order in which the
// descriptions are initialized.
const WizardClass* const Wizard::Classes[] = {
    &Actor::Description,      &Arch::Description,      &BlackBox::Description,     &Box::Description,
    &Curtain::Description,    &Cylinder::Description,  &CylinderHull::Description, &FlatScreen::Description,
    &Panel::Description,      &Polygon::Description,   &Proscenium::Description,   &Speaker::Description,
    &SphereHull::Description, &StageDeck::Description, &Staircase::Description,    &Triangle::Description,
};

// Meshes

void Wizard::AddToKey(MeshKey& key) const {
    // Each field that influences BuildPart has to be marked as shape. Otherwise two objects of
    // different form would get equal keys, and PropertyChanged would not rebuild.
    for (const WizardField& field : class_.fields) {
        if (!field.isShape || !field.get)
            continue;
        // The getter gives 32 bits for every type. Floats are turned back into numbers, 0x3F800000
        // into 1, and flags into true or false.
        const uint32_t bits = field.get(*this);
        if (field.isFloat)
            key.Add(std::bit_cast<float>(bits));
        else if (field.IsFlag())
            key.Add(bits != 0);
        else
            key.Add(bits);
    }
}

Wizard::Meshes Wizard::MakeMeshes() const {
    BodyModelStore* const store = SharesMeshes() ? Project::GetBodyModelStore(GetProject()) : nullptr;
    // The seed keeps kinds apart whose fields happen to hold the same values.
    MeshKey shape(class_.seed);
    AddToKey(shape);
    Meshes meshes;
    for (const WizardPart* const part : parts_) {
        // The empty entry stays in the list, for Build pairs meshes and parts by index.
        if (!HasMesh(*part)) {
            meshes.emplace_back();
            continue;
        }
        // A fresh copy for every part, or the ids of the earlier parts would add up in it. The id
        // is needed where the parts of one object differ in form.
        MeshKey key = shape;
        if (class_.isPartInKey)
            key.Add(part->partId);
        const auto build = [&] {
            BodyModelBuilder builder;
            BuildPart(*part, builder);
            return builder.Finish();
        };
        meshes.push_back(StoredBodyModel::Generate(key, store, build));
    }
    return meshes;
}

void Wizard::Build() {
    const DocumentWriteTransactionLock transaction(GetDocument());
    // All meshes are made before the first is set. They follow from the properties, so they are
    // set without an undo step of their own.
    const Meshes meshes = MakeMeshes();
    for (size_t i = 0; i < parts_.size(); ++i)
        parts_[i]->body->model.Set(meshes[i], false);
}

/// A new one has none yet.
void Wizard::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    // Build sets all parts together, so the first one answers for the rest. It runs before the
    // base class attaches the object, while ChildItemPropertyChanged still announces nothing. An
    // object that comes back with its meshes keeps them.
    if (!parts_.front()->body->model.Get())
        Build();
    Object::Attach(owner, byUndo, reparentOnly);
}

void Wizard::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    const auto isChanged = [&](const WizardField& field) {
        return field.isShape && field.getId(*this) == propertyId;
    };
    // Without an owner nothing is rebuilt, so that loading, which stores one field after another,
    // doesn't make a mesh for each. Whoever fills in a detached object calls Build afterwards or
    // leaves it to Attach. The mesh is replaced before the base class hears of the change.
    if (IsAttached() && std::ranges::any_of(class_.fields, isChanged))
        Build();
    Object::PropertyChanged(propertyId, flags);
}

void Wizard::ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) {
    Object::ChildItemPropertyChanged(child, propertyId, flags);
    if (!IsAttached())
        return;
    // Models set by Build arrive here. Another material or a change within one alters only the
    // drawing, and the name of a material not even that.
    if (propertyId == Body::ModelId)
        AnnounceNewShape(flags);
    else if (propertyId == WizardPart::MaterialId ||
             (child.GetTypeValue() == TypeValue::Material && propertyId != Material::NameId))
        PropertyChanged(DrawingChanged, flags);
}

// Copies and visitors

std::unique_ptr<Object> Wizard::Clone(Project& project) const {
    std::unique_ptr<Wizard> clone = class_.create(&project);
    // Brings over what Object knows, the materials and the annotation. The values of the fields
    // are not among them and follow in the loop, where a field with a copy function of its own
    // goes first. A field that has a setter needs a getter too.
    clone->CopyFrom(*this, CopyContent | CopyState);
    for (const WizardField& field : class_.fields) {
        if (field.own.copy)
            field.own.copy(*clone, *this);
        else if (field.store)
            field.store(*clone, field.get(*this));
    }
    // The clone has no owner yet, so storing its fields has built nothing.
    clone->Build();
    return clone;
}

void Wizard::CopyFrom(const Object& source, uint32_t flags) {
    const DocumentWriteTransactionLock transaction(GetDocument());
    Object::CopyFrom(source, flags);
    // Other objects can be a source as well; from them only the common part is taken.
    if (source.GetKind() != Kind::Wizard)
        return;
    const auto& other = static_cast<const Wizard&>(source);
    // Kinds may differ in their number of parts. They are paired by index up to the shorter list,
    // so from an object with one part only the first material is taken. Parts without a material
    // of their own are passed over.
    for (size_t i = 0; flags & CopyState && i < std::min(parts_.size(), other.parts_.size()); ++i) {
        if (parts_[i]->HasOwnMaterial())
            parts_[i]->material.CopyFrom(other.parts_[i]->material);
    }
    annotation->CopyFrom(*other.annotation.Get(), flags);
}

void Wizard::SetSelected(const DocumentWriteTransactionLock& context, bool state, bool cascade) {
    // The annotation is told first and without cascading, and it stays as it is when only the
    // object itself is meant.
    if (cascade)
        annotation->SetSelected(context, state, false);
    Object::SetSelected(context, state, cascade);
}

void Wizard::VisitParts(Visitor& visitor) {
    visitor.VisitObject(*annotation.Get());
}

void Wizard::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitWizard(*this);
}

void Wizard::AcceptParts(ProjectVisitor& visitor) {
    // The materials need the full scope and a matching filter, the annotation any scope but
    // Nothing.
    if (visitor.scope == ProjectVisitor::Scope::Everything && Matches(visitor.filterMode)) {
        for (const WizardPart* const part : parts_)
            part->material.Accept(visitor);
    }
    if (visitor.scope != ProjectVisitor::Scope::Nothing)
        annotation->Accept(visitor);
}

// Geometry

Extent Wizard::GetBounds(const BoundsRequest& request) const {
    // One matrix serves all parts, and the result encloses them all.
    const Matrix4f matrix = GetBoundsMatrix(request);
    Extent bounds;
    for (const WizardPart* const part : parts_)
        bounds.Include(part->body->GetBounds(matrix));
    return bounds;
}

void Wizard::EmitGeometry(GeometrySink& sink) const {
    for (const WizardPart* const part : parts_)
        part->body->EmitGeometry({}, sink);
}

void Wizard::TransformMaterialMapping(const Matrix4f& matrix, bool undo) {
    for (WizardPart* const part : parts_) {
        if (part->HasMapping())
            part->material.TransformMapping(GetTransformation(), matrix, undo);
    }
}

void Wizard::SetMaterialMappingTransformation(const Matrix4f& matrix, bool fit, bool undo) {
    for (WizardPart* const part : parts_) {
        if (part->HasMapping())
            part->material.SetMappingTransformation(GetTransformation(), matrix, fit, undo);
    }
}

void Wizard::ResetMaterialMappingTransformation(bool undo) {
    for (WizardPart* const part : parts_) {
        // A part without a material has nothing to map, so its transformation stays untouched.
        if (part->HasMapping() && part->material.material.Get())
            part->material.mappingTransformation.Set(GetDefaultMappingTransformation(), undo);
    }
}

std::vector<Matrix4f> Wizard::GetPicturePlaces(const MappingRegion* region) const {
    std::vector<Matrix4f> places;
    for (const WizardPart* const part : parts_) {
        const std::optional<Matrix4f> place = part->material.GetPicturePlace(GetTransformation(), region);
        // Parts without a picture place or without mapping are left out, so an index in the result
        // is not the index of a part.
        if (place && part->HasMapping())
            places.push_back(*place);
    }
    return places;
}

// Records

bool Wizard::CanSerialize(const ProjectSerializationContext& context) const {
    // Older formats don't know this kind, and a reader that doesn't know a type can't skip its
    // record.
    return context.version >= class_.since;
}

// Deserialize has to take the same steps in the same order, from the type on: common fields,
// annotation, then the field list with the same version tests. No names or lengths are written, so
// any difference shifts all that follows.
void Wizard::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    SerializeKind(context, writer);
    writer.Write<Type>(GetType());
    SerializeFields(context, writer);
    annotation->Serialize(context, writer);
    for (const WizardField& field : class_.fields) {
        if (context.version < field.since)
            continue;
        if (field.own.write) {
            field.own.write(*this, context, writer);
            continue;
        }
        if (!field.IsLook()) {
            // A flag takes one byte from shortSince on and four before, like a number.
            if (field.IsFlag() && context.version >= field.shortSince)
                writer.Write<uint8_t>(field.get(*this) != 0);
            else
                writer.Write<uint32_t>(field.get(*this));
            continue;
        }
        const MaterialProperty& look = parts_[static_cast<size_t>(field.part)]->material;
        // Looks that had a material early on are always written in full. The others are a bare
        // colour in formats before 240000018, and their default colour if no material is set.
        if (!field.oldLook.material.IsNull() || context.version >= Since::MaterialsOfAllParts)
            look.Serialize(context, writer);
        else
            WriteColor(writer, look.material.Get() ? look.material->baseColor.Get().ToRgb8()
                                                   : field.oldLook.defaultColor);
    }
}

std::unique_ptr<Object> Wizard::Deserialize(ProjectDeserializationContext& context,
                                            Core::IO::StreamReader& reader, Project& project) {
    const auto type = reader.Read<Type>();
    // The type is read first, because it decides which class to create and so which fields follow.
    const auto found = std::ranges::find(Classes, type, &WizardClass::type);
    if (found == std::end(Classes)) { // Nobody knows where its record ends.
        context.SetFailure(
            Core::Types::Format(U"Unknown kind of generated scenery {0}.", static_cast<uint32_t>(type)));
        return nullptr;
    }
    std::unique_ptr<Wizard> wizard = (*found)->create(&project);
    wizard->DeserializeFields(context, reader);
    wizard->annotation->Deserialize(context, reader);
    for (const WizardField& field : wizard->class_.fields) {
        if (context.version < field.since)
            continue;
        if (field.own.read) {
            field.own.read(*wizard, context, reader);
        } else if (field.IsLook()) {
            WizardPart& part = *wizard->parts_[static_cast<size_t>(field.part)];
            // The same test as in Serialize. An old colour is turned into a material here.
            if (!field.oldLook.material.IsNull() || context.version >= Since::MaterialsOfAllParts)
                part.material.Deserialize(context, reader);
            else
                wizard->SetColor(context, part, ReadColor(reader));
        } else if (field.IsFlag() && context.version >= field.shortSince) {
            field.store(*wizard, reader.Read<uint8_t>());
        } else if (const auto bits = reader.Read<uint32_t>(); field.store) {
            // The four bytes are consumed even if the field has no setter, or the next field would
            // start in the wrong place.
            field.store(*wizard, bits);
        }
    }
    // When objects are attached later, the mesh is left to a function that runs afterwards.
    // Otherwise it is built at once, unless reading has failed and the values are incomplete.
    if (context.attachesLater)
        context.meshMakers.push_back([pointer = DocumentNodePointer(wizard.get())] {
            // The object may be gone by then, hence the document pointer and the test. One that
            // doesn't share its meshes yields an empty list here, and Attach builds it when it
            // finds no model.
            const auto* const waiting = static_cast<const Wizard*>(pointer.Get());
            return waiting && waiting->SharesMeshes() ? waiting->MakeMeshes() : Meshes();
        });
    else if (!reader.IsFailed() && !context.IsFailed())
        wizard->Build();
    return CompleteRecord<Object>(context, reader, std::move(wizard));
}

// A property holds a material and never a bare colour, so one is fetched for the colour. A source
// material and a transparency are passed along where the old data has them.
void Wizard::SetColor(ProjectDeserializationContext& context, WizardPart& part, Color color,
                      const Material* source, float transparency) {
    part.material.material.Set(context.convertedMaterials->Get(GetProject(), source, color, transparency),
                               false);
}

std::unique_ptr<Object> Wizard::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                     const Core::IO::BlockTree& block, Project& project) {
    // In block trees the name of the block tells the kind. An unknown one gives null without a
    // failure in the context, unlike in Deserialize. Kinds without a name don't exist in this
    // format.
    const auto found = std::ranges::find(Classes, block.GetName(), &WizardClass::name);
    if (found == std::end(Classes) || (*found)->name.IsNull())
        return nullptr;
    std::unique_ptr<Wizard> wizard = (*found)->create(&project);
    wizard->DeserializeFields(context, block);
    wizard->annotation->DeserializeTransformations(context, block, U"UnitAnnotation");
    for (const WizardField& field : wizard->class_.fields) {
        // Fields are found by name, so their order in the block doesn't matter, and one that isn't
        // found keeps the value from the constructor. A flag that can't be read as a boolean is
        // tried as a number.
        uint32_t bits = 0;
        bool flag = false;
        if (field.own.readBlock)
            field.own.readBlock(*wizard, context, block);
        else if (field.IsLook())
            wizard->ReadLook(context, block, field);
        else if (field.IsFlag() && block.GetBool(context, field.name, flag))
            field.store(*wizard, flag);
        else if (field.store && !field.name.IsNull() && block.GetValue(context, field.name, bits))
            field.store(*wizard, bits);
    }
    // Checked once after all fields, so that no mesh is made from a block that was read in part.
    if (context.IsFailed())
        return nullptr;
    wizard->Build();
    return wizard;
}

// Handles three states of old data: a material alone, a colour alone, or both, where the colour
// and transparency of the object have to be worked into its material.
void Wizard::ReadLook(ProjectDeserializationContext& context, const Core::IO::BlockTree& block,
                      const WizardField& field) {
    WizardPart& part = *parts_[static_cast<size_t>(field.part)];
    const WizardField::OldLook& old = field.oldLook;
    if (!old.material.IsNull()) {
        const Core::IO::BlockTree* const child = block.FindChild(old.material);
        if (child && !part.material.DeserializeBlockTree(context, *child))
            context.SetFailure({});
        // A material is enough by itself from version 200000000 on, or if the field never had a
        // colour. A block of version 190000000 with names for both goes on to the colour.
        if (old.color.IsNull() || context.version >= Since::MaterialsAlone)
            return;
    }
    // The default stands for a block that has no colour.
    Color color = old.defaultColor;
    float transparency = 0;
    block.GetUInt32(context, old.color, color.value);
    if (!old.material.IsNull())
        block.GetValue(context, U"Transparency", transparency);
    // The material read above is the source for the converted one; it is null if the block had
    // none.
    SetColor(context, part, color, part.material.material.Get(), transparency);
}

} // namespace Model::Wizards
