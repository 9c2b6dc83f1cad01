#pragma once

#include "Core/Types/Color.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Cameras/CameraControl.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Scenery/PatchedObject.h"

#include <vector>

namespace Model::Base {

class CameraHandler;

/// Stands where its transformation says, and looks along -z of it, with y up. Each saved view has one; others
/// stand in the venue. Its record:
///
///   u32 0 | object | f32 focal distance, field of view | u32 aspect ratio, aspect fill | u8 0
///         | f32 colour temperature, effect level, bloom | u8 laser flicker | u8 1, f32 effect strength
///         | f32 ambient lighting | rgba ambient colour | u8 automatic exposure | f32 exposure
///         | patch | u32 patch mode | f32 patch range, rotation range, smallest and greatest field of view
class Camera : public PatchedObject {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    enum PropertyId : uint32_t {
        VerticalFieldOfViewId = 0x10001,
        AspectRatioId = 0x10002,
        ColorTemperatureId = 0x10004,
        EffectLevelId = 0x10005,
        BloomAmountId = 0x10006,
        LaserFlickerEffectId = 0x10007,
        AutomaticExposureId = 0x10008,
        ExposureId = 0x10009,
        AmbientLightingId = 0x1000A,
        AmbientColorId = 0x1000A, // Some share an id.
        EffectStrengthId = 0x1000B,
        PatchId = 0x1000C,
        PatchModeId = 0x1000D,
        BodyId = 0x1000E,
        PatchRangeId = 0x1000E,
        PatchRotationRangeId = 0x1000F,
        PatchFieldOfViewMinimumId = 0x10010,
        PatchFieldOfViewMaximumId = 0x10011,
        AspectFillId = 0x10012,
    };

    /// Width to height.
    enum class AspectRatios : uint32_t {
        Free, ///< That of the view.
        Ratio4To3,
        Ratio16To9,
        Ratio1_85,
        Ratio2_1,
        Ratio21To9,
    };
    /// Of what the aspect leaves free.
    enum class AspectFills : uint32_t { Grey, Black };

    /// What the channels of a patched camera do. The extended modes also choose what is seen of the project.
    enum class PatchMode : uint32_t {
        Legacy8BitStandard,
        Legacy8BitExtended,
        Legacy16BitStandard,
        Legacy16BitExtended,
        Standard, ///< From here on, the channels recall stored positions.
        Extended,
    };

    /// Without a body: for readers. Everybody else calls `CreateDefault`.
    explicit Camera(Project* project);
    static std::unique_ptr<Camera> CreateDefault(Project* project);

    // For numbers from files and consoles: with any others the view would be empty.

    static float GetValidFocalDistance(float distance);
    static float GetValidFieldOfView(float angle);

    // Navigation, without undo. What would bring the focus point nearer than 0.1 m or farther than 2 km does
    // nothing.

    /// Looks at a point from a distance.
    void SetFocus(const Matrix4f& rotation, const Vector3f& focusPoint, float distance);
    /// Upright.
    void LookAt(const Vector3f& eye, const Vector3f& target);
    /// Backwards, away from the focus point.
    void Dolly(float distance);
    /// Backwards, with the focus point.
    void MoveAlongAxis(float distance);
    /// Towards a point that is given as the way there from the focus point.
    void MoveTowards(float distance, const Vector3f& fromFocusPoint);
    /// Within the view plane.
    void Pan(const Vector2f& offset);

    // Straight down with -z at the top, along -z, and along +x. The focus point stays.

    void SetTopView();
    void SetFrontView();
    void SetSideView();
    /// Straight at the nearest side of something that stands turned like this, and never upside down.
    void SetViewOfNearestSide(const Matrix4f& orientation);
    bool IsTopView() const;
    bool IsFrontView() const;
    bool IsSideView() const;
    bool IsOrthogonalView() const { return IsTopView() || IsFrontView() || IsSideView(); }

    Vector3f GetFocusPoint() const;
    /// From the world into the view.
    Matrix4f GetFocusTransformation() const;

    /// The handler must outlive the camera.
    void AddHandler(CameraHandler* handler) { handlers_.insert(handlers_.begin(), handler); }
    /// Tells the handlers. A console chooses without undo.
    void ChooseFilterSet(FilterSet& filterSet, bool undo);

    Core::Types::String GetModel() const override { return U"Camera"; }
    Core::Types::Uuid GetModeIdentifier() const override { return control_.GetModeIdentifier(); }
    uint16_t GetChannelCount() const override { return static_cast<uint16_t>(GetChannels().size()); }
    std::vector<Channel> GetChannels() const override { return control_.GetChannels(); }

    void Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void Detach(bool byUndo) override;
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void CopyFrom(const Object& source, uint32_t flags) override;
    /// The same in all views.
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;

    /// Older versions don't know all patch modes; then the camera is stored unpatched.
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);
    /// For views, with the kind: an object of another one fails the context, and gives null.
    static std::unique_ptr<Camera> DeserializeOfView(ProjectDeserializationContext& context,
                                                     Core::IO::StreamReader& reader, Project& project);
    /// Null for a block of another name.
    static std::unique_ptr<Camera> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                        const Core::IO::BlockTree& block, Project& project);

    DocumentProperty<float> verticalFieldOfView{this, VerticalFieldOfViewId, 45}; ///< In degrees.
    DocumentProperty<AspectRatios> aspectRatio{this, AspectRatioId};
    DocumentProperty<AspectFills> aspectFill{this, AspectFillId};

    // How the renderer draws what the camera sees

    DocumentProperty<float> colorTemperature{this, ColorTemperatureId, 6500};
    DocumentProperty<float> effectLevel{this, EffectLevelId, 0.25f};
    DocumentProperty<float> bloomAmount{this, BloomAmountId, 0.1f};
    DocumentProperty<bool> laserFlickerEffect{this, LaserFlickerEffectId, true};
    DocumentProperty<bool> automaticExposure{this, AutomaticExposureId, true};
    DocumentProperty<float> exposure{this, ExposureId}; ///< A correction in EV.
    DocumentProperty<float> ambientLighting{this, AmbientLightingId};
    DocumentProperty<Core::Types::Color> ambientColor{this, AmbientColorId, 0xFFFFFFFF};
    DocumentProperty<float> effectStrength{this, EffectStrengthId, 1};

    // Control by a universe

    DocumentProperty<PatchMode> patchMode{this, PatchModeId, PatchMode::Standard};
    DocumentProperty<float> patchRange{this, PatchRangeId, 100}; ///< Of x, y and z, in metres.
    DocumentProperty<float> patchRotationRange{this, PatchRotationRangeId, 360}; ///< In degrees, as below.
    DocumentProperty<float> patchFieldOfViewMinimum{this, PatchFieldOfViewMinimumId, 5};
    DocumentProperty<float> patchFieldOfViewMaximum{this, PatchFieldOfViewMaximumId, 90};

    DocumentNodeProperty<Body> body{this, BodyId};

    float focalDistance = 20; ///< From the eye to the focus point.
    /// Width to height of the view that shows the camera, which writes it here.
    float viewportAspect = 1;
    /// Whether it belongs to a saved view. Others announce no changes of the drawing.
    bool isOfView = false;
    Core::Types::String name; ///< That of its view.

protected:
    void VisitSelf(ProjectVisitor& visitor) override;
    void ApplyLevels(const DmxUniverse::Levels& levels) override { control_.ApplyLevels(levels); }

private:
    void CreateBody();
    /// Of the transformation: 0 right, 1 up, 2 backwards.
    Vector3f GetAxis(int row) const;
    bool LooksFrom(const Vector3f& direction, const Vector3f& up) const;
    void LookFrom(const Vector3f& direction);

    std::vector<CameraHandler*> handlers_; ///< The latest first.
    CameraControl control_{*this};
};

} // namespace Model::Base
