#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/Types/Color.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"

#include <memory>
#include <optional>

namespace Model::Base {
class ProjectVisitor;
}

namespace Model::Plots {

class Plot;

/// Stands on a page: a view of the venue, a text, a legend. Its record:
///
///   u32 kind | f x, y | f width, height | u32 order | f border | f corner radius | rgba foreground
///            | rgba background | rgba border | what the class adds
///
/// Before 2021000003 the border was a flag. The radius came with 2021000005, the border's colour with
/// 2021000028.
class PlotItem : public Base::ProjectItem {
public:
    using BlockTree = Core::IO::BlockTree;
    using StreamReader = Core::IO::StreamReader;
    using StreamWriter = Core::IO::StreamWriter;
    using Reading = Base::ProjectDeserializationContext;
    using Writing = Base::ProjectSerializationContext;
    using Vector2f = Core::Types::Composite::Vector2f;

    enum PropertyId : uint32_t {
        SelectedId = 0x170001,
        PositionId = 0x170002,
        SizeId = 0x170003,
        ZOrderId = 0x170004,
        BorderId = 0x170005,
        CornerRadiusId = 0x170006,
        BackgroundColorId = 0x170007,
        BorderColorId = 0x170008,
        ForegroundColorId = 0x170009,

        /// Announced with every change of what is seen.
        ItemChanged = 0x17F001,
    };
    static constexpr bool IsAppearanceId(uint32_t id) { return PositionId <= id && id <= ForegroundColorId; }

    enum class Kind : uint32_t {
        View = 0,
        OldTitleBlock = 1, ///< Read as several texts.
        Image = 2,
        Text = 3,
        LayerKey = 4,
        SymbolKey = 5,
        Frame = 6,
        Report = 7,
        ReferenceGrid = 8,
    };

    static constexpr float Point = 0.00035277777f; ///< In metres.

    /// In metres from the top left corner of the page.
    struct Area {
        Vector2f minimum;
        Vector2f maximum;

        /// Areas that only touch don't overlap.
        bool Overlaps(const Area& other) const;
        Area Grow(float length) const;
    };

    /// A copy on that page, above everything there. What it refers to is looked up in the page's project.
    std::unique_ptr<PlotItem> Clone(Plot& plot) const;
    virtual void Accept(Base::ProjectVisitor& visitor);

    /// The place that the item leaves for others; null when there is none.
    virtual std::optional<Area> GetContentRectangle() const { return std::nullopt; }
    virtual float GetMaximumCornerRadius() const;
    /// Of the page. An item that stays where it is takes no step of undo.
    void ApplyTransformation(const Core::Types::Composite::Matrix4f& matrix, bool undo);
    /// Whether the query touches the item; with `contained`, whether all of the item lies in the query.
    virtual bool HitTest(const Area& query, bool contained) const;

    void Detach(bool byUndo) override;
    void PropertyChanged(uint32_t propertyId, Base::ChangeFlags flags) override;

    /// False when the target version has no such item.
    virtual bool CanSerialize(const Writing&) const { return true; }
    void Serialize(Writing& context, StreamWriter& writer) const;
    // Null when the context has failed, for a block of another name, and for old title blocks: these add
    // their texts to the page themselves.
    static std::unique_ptr<PlotItem> Deserialize(Reading& context, StreamReader& reader, Plot& plot);
    static std::unique_ptr<PlotItem> DeserializeBlockTree(Reading& context, const BlockTree& block,
                                                          Plot& plot);
    /// When all of the project is there. False when something that the item refers to isn't.
    [[nodiscard]] virtual bool ResolveReferences(const Reading&) { return true; }

    Base::DocumentProperty<bool> selected{this, SelectedId};
    Base::DocumentProperty<Vector2f> position{this, PositionId}; ///< Of the top left corner.
    Base::DocumentProperty<Vector2f> size{this, SizeId};
    Base::DocumentProperty<uint32_t> zOrder{this, ZOrderId, 1}; ///< Higher ones cover lower ones.
    Base::DocumentProperty<float> border{this, BorderId, 1};    ///< In points, as all sizes of texts.
    Base::DocumentProperty<float> cornerRadius{this, CornerRadiusId};
    Base::DocumentProperty<Core::Types::Color> backgroundColor{this, BackgroundColorId, 0xFFFFFF};
    Base::DocumentProperty<Core::Types::Color> borderColor{this, BorderColorId};
    Base::DocumentProperty<Core::Types::Color> foregroundColor{this, ForegroundColorId};

protected:
    PlotItem(Base::Project* project, uint32_t typeValue, Kind kind)
        : ProjectItem(project, typeValue), kind_(kind) {}

    /// Whether the item looks different after a change of the property. All properties of the class count,
    /// unless it says otherwise.
    virtual bool IsSeen(uint32_t propertyId) const;

    /// Also when the item was drawn up from its lower right corner.
    Area GetArea() const;
    /// The band lies along the edge, inside of the border.
    bool IsEdgeHit(const Area& query, float bandWidth) const;

    /// The same node, or the one that stands for it in the project of a copy.
    template <typename T>
    static T* FindCounterpart(T* node, const Base::DocumentNodeList<T>& list) {
        return node && node->GetDocument() != list.GetOwner().GetDocument() ? list.Find(node->GetIdentity())
                                                                            : node;
    }

    // What the class adds to the record, to blocks of old projects, and to copies.

    virtual void SerializeContent(Writing&, StreamWriter&) const {}
    virtual void DeserializeContent(Reading&, StreamReader&) {}
    virtual void DeserializeContent(Reading&, const BlockTree&) {}
    /// From an item of the same class.
    virtual void CopyContent(const PlotItem&) {}

private:
    void DeserializeBase(Reading& context, StreamReader& reader);
    void DeserializeBase(Reading& context, const BlockTree& block);

    const Kind kind_;
};

} // namespace Model::Plots
