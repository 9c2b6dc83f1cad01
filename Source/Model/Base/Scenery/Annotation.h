#pragma once

#include "Model/Base/Scenery/LabelDrawing.h"
#include "Model/Base/Scenery/Object.h"

namespace Model::Base {

/// The label that plots draw beside an object. It belongs to that object, follows its layer and place, and
/// can be moved in each view of a plot by itself.
///
/// A label is laid out in a plane of its own: x runs to the right and y runs down the screen, in all views.
///
///   u8 shown | u32 style | f32 * 16 top | f32 * 16 front | f32 * 16 section
class Annotation : public Object {
public:
    enum PropertyId : uint32_t {
        AnnotatedObjectId = 0x3B0001,
        ShownId = 0x3B0002,
        StyleId = 0x3B0003,
    };

    /// Any but the first draws the box of fixture labels.
    enum class Styles : uint32_t { Plain = 0 };

    /// How a class lays its labels out.
    struct Layout {
        uint8_t index = 0; ///< Which of its object's labels this is.
        float size = 0;
        uint8_t style = 0;
        float horizontalMargin = 0.23f; ///< In text heights.
        float verticalMargin = 0.11f;
    };

    Annotation(uint32_t typeValue, Object& annotated, const Layout& layout);

    const Layout& GetLayout() const { return layout_; }

    /// What plots of the request's style draw of it: nothing where it has nothing to say.
    virtual LabelDrawing GetDrawing(const BoundsRequest& request) const = 0;
    Core::Types::Composite::Extent GetLabelBounds(const BoundsRequest& request,
                                                  const Core::Types::Composite::Matrix4f& plane) const {
        return GetDrawing(request).GetBounds(plane);
    }

    /// From the plane of the label into the world.
    Core::Types::Composite::Matrix4f GetLabelPlane(PlotView view, const Plots::PlotStyle* style = nullptr,
                                                   const Scene* scene = nullptr) const {
        return GetLabelPlane(view, GetPlotOffset(view), style, scene);
    }
    /// The same where nothing was moved on the plot.
    Core::Types::Composite::Matrix4f GetOriginalLabelPlane(PlotView view, const Plots::PlotStyle* style,
                                                           const Scene* scene = nullptr) const {
        return GetLabelPlane(view, {}, style, scene);
    }
    /// The same for a label that goes where its object is moved on the plot: there the line to it begins.
    Core::Types::Composite::Matrix4f GetObjectPlane(PlotView view, const Plots::PlotStyle* style,
                                                    const Scene* scene = nullptr) const;
    /// From around a point of this plane into the world, for what is read there: it is turned about the point
    /// so that people read it from below or from the right, and it is never mirrored.
    static Core::Types::Composite::Matrix4f
    GetLabelMatrix(PlotView view, const Core::Types::Composite::Matrix4f& plane,
                   const Core::Types::Composite::Vector2f& middle = {});

    /// From the object's position to where the label is anchored. The style may be null.
    virtual Core::Types::Composite::Vector3f GetAnchorOffset(const Plots::PlotStyle* style) const;
    /// Turns the label into the heading that the object has in a view.
    virtual Core::Types::Composite::Matrix4f GetPlotPlacement(PlotView view,
                                                              const Scene* scene = nullptr) const;

    // The size of what stands around a text. Without metrics the text has no width.

    /// Of a rectangle, with both margins.
    Core::Types::Composite::Vector2f MeasureBox(const TextMetrics* metrics, const Core::Types::String& text,
                                                float textHeight) const;
    /// Of a hexagon.
    Core::Types::Composite::Vector2f MeasureLabel(const TextMetrics* metrics, const Core::Types::String& text,
                                                  float textHeight) const;

    Object& GetAnnotated() const { return annotated_; }
    /// Takes its layer and place. Nobody hears of it: the label is new, or the project is being loaded.
    void FollowObject();

    void Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       ChangeFlags flags) override;
    void CopyFrom(const Object& source, uint32_t flags) override;
    void Transform(PlotSpace space, const Core::Types::Composite::Matrix4f& matrix, TransformMode mode,
                   bool undo) override;
    void ResetPlotTransformation(PlotSpace space, bool undo) override;
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;

    // Owners keep the records of their labels inside their own.

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    void Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
    /// From an old project. The keys in the owner's block begin with the prefix.
    void DeserializeTransformations(ProjectDeserializationContext& context, const Core::IO::BlockTree& block,
                                    const Core::Types::String& prefix);

    DocumentNodeReferenceProperty<Object> annotatedObject{this, AnnotatedObjectId};
    DocumentProperty<bool> shown{this, ShownId, true};
    DocumentProperty<Styles> style{this, StyleId, Styles::Plain};

protected:
    static float GetTextHeight(const Plots::PlotStyle* style);
    /// Where the text runs in the world, if not along the x axis of its object.
    virtual Core::Types::Composite::Vector3f GetTextDirection(const Scene*) const { return {}; }

    void VisitSelf(ProjectVisitor& visitor) override;

private:
    Core::Types::Composite::Matrix4f GetLabelPlane(PlotView view,
                                                   const Core::Types::Composite::Matrix4f& offset,
                                                   const Plots::PlotStyle* style, const Scene* scene) const;

    Object& annotated_; ///< Owns the label.
    const Layout layout_;
};

} // namespace Model::Base
