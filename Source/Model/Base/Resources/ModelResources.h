#pragma once

#include "Communication/Base/LaserImage.h"
#include "Core/Destructable.h"
#include "Core/Imaging/Image.h"
#include "Core/Types/Composite/Mesh.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Model/Wizards/BodyResource.h"

#include <array>
#include <memory>

namespace Model::Base {

/// What the program brings along for all projects. It is made once, at start-up, and never changes. Projects
/// take clones of its materials and symbols.
class ModelResources : public Core::Destructable {
public:
    template <typename T>
    using Ref = Core::Types::Ref<T>;
    using Mesh = Core::Types::Composite::Mesh;

    /// What actors are put together from.
    enum class ActorPart {
        HeadBase,
        HeadEyes,
        HeadLips,
        HeadHairShort,
        HeadHairLong,
        HeadMoustache,
        HeadBeard,
        HandOpenRight,
        HandClosedLeft,
        ShoePlainRight,
        ShoePlainRightFoot,
        ShoePlainRightHeel,
        ShoeHighHeelRight,
        ShoeHighHeelRightFoot,
        HeadFeatures,
        Count,
    };

    /// Null when the asset pack lacks something that the program can't do without.
    static std::unique_ptr<const ModelResources> Create();

    /// For streams without a picture.
    const Ref<Core::Imaging::Image>& GetVideoTestCard() const { return videoTestCard_; }
    const Ref<Communication::Base::LaserImage>& GetLaserTestCard() const { return laserTestCard_; }

    /// Marks the side of a fixture where its power comes in.
    const PlotSymbol& GetPowerBolt() const { return *powerBolt_; }
    /// Of fixtures that pump water; may be null.
    const PlotSymbol* GetCentrifugalPump() const { return centrifugalPump_.get(); }

    const BodyModel& GetActorPart(ActorPart part) const {
        return actorParts_[static_cast<size_t>(part)]->GetModel();
    }

    // With a radius of 1 around the origin. They may be null.

    const Ref<const Mesh>& GetSphere() const { return sphere_; }
    /// For bounds and exports.
    const Ref<const Mesh>& GetSimpleSphere() const { return simpleSphere_; }

    const Material& GetTrussMaterial() const { return *trussMaterial_; }
    const Material& GetDarkMaterial() const { return *darkMaterial_; }

private:
    ModelResources();

    bool IsComplete() const;

    const Ref<Core::Imaging::Image> videoTestCard_;
    const Ref<Communication::Base::LaserImage> laserTestCard_;
    const std::unique_ptr<const PlotSymbol> powerBolt_;
    const std::unique_ptr<const PlotSymbol> centrifugalPump_;
    const Ref<const Mesh> sphere_;
    const Ref<const Mesh> simpleSphere_;
    std::array<Ref<const Wizards::BodyResource>, static_cast<size_t>(ActorPart::Count)> actorParts_;
    const std::unique_ptr<const Material> trussMaterial_;
    const std::unique_ptr<const Material> darkMaterial_;
};

} // namespace Model::Base
