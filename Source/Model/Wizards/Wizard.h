#pragma once

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/MeshKey.h"
#include "Model/Base/Scenery/Object.h"
#include "Model/Base/Scenery/UnitAnnotation.h"
#include "Model/Wizards/WizardClass.h"
#include "Model/Wizards/WizardPart.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace Model::Wizards {

/// Scenery that a project keeps as a few numbers, and that builds its own meshes from them.
///
/// A class has its numbers and its parts as properties, and lists them once, in the order of its record
/// (`WizardClass`). From the list come the record and its readers, the copy, the keys of the meshes, and when
/// they are built anew. The record is
///
///   u32 object kind | u32 type | common fields | label | the fields of the class
class Wizard : public Base::Object {
public:
    using Type = WizardClass::Type;

    enum PropertyId : uint32_t { AnnotationId = 0x1E0004 };

    /// Of all classes.
    static const WizardClass* const Classes[];

    Type GetType() const { return class_.type; }
    const std::vector<WizardPart*>& GetParts() const { return parts_; }

    /// What a picture gets that is laid on anew.
    virtual Core::Types::Composite::Matrix4f GetDefaultMappingTransformation() const { return {}; }

    // Records

    bool CanSerialize(const Base::ProjectSerializationContext& context) const override;
    void Serialize(Base::ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Base::Object> Deserialize(Base::ProjectDeserializationContext& context,
                                                     Core::IO::StreamReader& reader, Base::Project& project);
    /// Null without a failure when the block is none of these.
    static std::unique_ptr<Base::Object> DeserializeBlockTree(Base::ProjectDeserializationContext& context,
                                                              const Core::IO::BlockTree& block,
                                                              Base::Project& project);

    // Of objects

    std::unique_ptr<Base::Object> Clone(Base::Project& project) const override;
    void CopyFrom(const Base::Object& source, uint32_t flags) override;
    void SetSelected(const Base::DocumentWriteTransactionLock& context, bool state, bool cascade) override;
    void VisitParts(Base::Visitor& visitor) override;
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;
    void EmitGeometry(Base::GeometrySink& sink) const override;
    void TransformMaterialMapping(const Core::Types::Composite::Matrix4f& matrix, bool undo) override;
    void SetMaterialMappingTransformation(const Core::Types::Composite::Matrix4f& matrix, bool fit,
                                          bool undo) override;
    void ResetMaterialMappingTransformation(bool undo) override;
    std::vector<Core::Types::Composite::Matrix4f>
    GetPicturePlaces(const Base::MappingRegion* region) const override;

    void Attach(Base::DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void PropertyChanged(uint32_t propertyId, Base::ChangeFlags flags) override;
    void ChildItemPropertyChanged(Base::DocumentNode& child, uint32_t propertyId,
                                  Base::ChangeFlags flags) override;

    Base::DocumentNodeProperty<Base::UnitAnnotation> annotation{this, AnnotationId};

protected:
    using Vector3f = Core::Types::Composite::Vector3f;

    /// In degrees: where faces meet at more than this, there is an outline.
    static constexpr float CreaseAngle = 0.1f;
    /// From a file it may be any number.
    static uint32_t GetSectionCount(int32_t sections) {
        return static_cast<uint32_t>(std::clamp(sections, 0, 1000));
    }

    /// The description lives as long as the program.
    Wizard(Base::Project* project, const WizardClass& description);

    /// For constructors, in the order of the parts.
    void AddPart(Base::DocumentNodeProperty<WizardPart>& property, uint32_t partId, uint32_t flags,
                 const FixedLook& look = {});

    /// All numbers that shape the meshes. By default in the order of the fields.
    virtual void AddToKey(Base::MeshKey& key) const;
    /// False for parts that aren't there with these numbers. The first one always is.
    virtual bool HasMesh(const WizardPart&) const { return true; }
    /// False while something is missing that the meshes need: nobody else should get these.
    virtual bool SharesMeshes() const { return true; }
    virtual void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const = 0;

    void VisitSelf(Base::ProjectVisitor& visitor) override;
    void AcceptParts(Base::ProjectVisitor& visitor) override;

private:
    using Meshes = std::vector<Base::StoredBodyModel::Handle>;

    /// One for each part; null for those that aren't there. Any thread may come while the numbers stay.
    Meshes MakeMeshes() const;
    void Build();
    void ReadLook(Base::ProjectDeserializationContext& context, const Core::IO::BlockTree& block,
                  const WizardField& field);
    void SetColor(Base::ProjectDeserializationContext& context, WizardPart& part, Core::Types::Color color,
                  const Base::Material* source = nullptr, float transparency = 0);

    const WizardClass& class_;
    std::vector<WizardPart*> parts_; ///< The class owns them.
};

} // namespace Model::Wizards
