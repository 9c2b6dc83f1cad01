/*
 * Turns the two ends of a zoom range into project records, texts for users and beam profiles with
 * their images. One list of plain fields drives cloning, writing and reading, while the two ends
 * and the zoom curve are handled by hand after it, in an order that writer and reader must share.
 * Profiles come from the photometric data when both ends yield images, and otherwise from the
 * fall-off of the aperture type. The images are taken from the project's cache, or from a
 * short-lived one when there is no project.
 */
#include "Model/Base/Optics/LightingFixtureOptics.h"

#include "Core/Types/Composite/Angles.h"
#include "Core/Types/Expression.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Optics/ApertureType.h"
#include "Model/Base/Optics/LuminosityImageCache.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {

using Core::Types::Format;
using Core::Types::String;
using Core::Types::Composite::Degree;

namespace {

using BeamProfile = LightingFixtureOptics::BeamProfile;
using FallOff = ApertureType::FallOff;
using Field = LightingFixtureOptics::Field;
using Optics = LightingFixtureOptics;
using Photometric = LuminosityImage::Photometric;

// Half of it is 89.5 degrees, whose tangent is about 115. At 180 degrees the tangent of the half
// would no longer be usable, so angles are capped before they get there.
constexpr float LargestAngle = 179;

// Records

namespace Since {
constexpr uint32_t FieldOfTwoAngles = 230000021;
constexpr uint32_t RotationFactor = 2021000007;
constexpr uint32_t Shift = 2022000007;
constexpr uint32_t LensAngle = 2023000010;
constexpr uint32_t ZoomCurve = 2024000013;
} // namespace Since

// The order is that of the record, not of the versions: the shifts come before the rotation factor
// although their version is higher.
void ListFields(const auto& fields) {
    fields(&Optics::libraryIdentity, &Optics::name, &Optics::rating);
    fields.Since(Since::Shift, &Optics::largestHorizontalShift, &Optics::largestVerticalShift);
    fields.Since(Since::RotationFactor, &Optics::rotationFactor);
    fields.Since(Since::LensAngle, &Optics::lensAngle);
}

// An older version has room for one angle only, so an oval of 20 by 40 degrees is written as 30
// and comes back as a round field of 30.
void WriteField(ProjectSerializationContext& context, Core::IO::StreamWriter& writer, const Field& field) {
    if (context.version >= Since::FieldOfTwoAngles) {
        writer.Write<float>(field.horizontalAngle);
        writer.Write<float>(field.verticalAngle);
    } else {
        writer.Write<float>(field.GetMeanAngle());
    }
    writer.Write<float>(field.flux);
    // Tells the reader whether photometric data follow; without it the start of the next field
    // could not be found.
    writer.Write<bool>(!!field.iesData);
    if (field.iesData)
        field.iesData->Serialize(writer);
}

// Must take the values in the order in which WriteField puts them and under the same version test.
// One read too many or too few would shift everything after it.
Field ReadField(ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
    Field field;
    field.horizontalAngle = reader.Read<float>();
    field.verticalAngle =
        context.version >= Since::FieldOfTwoAngles ? reader.Read<float>() : field.horizontalAngle;
    field.flux = reader.Read<float>();
    if (reader.Read<bool>())
        field.iesData = IesData::Deserialize(context, reader);
    return field;
}

/// The names of the children begin with "Min" or "Max".
Field ReadField(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block, const String& prefix) {
    const auto read = [&](const String& name, float& value) {
        block.GetValue(context, prefix + name, value);
    };
    Field field;
    read(U"FieldAngle", field.horizontalAngle);
    // One angle may stand for both axes. The copy has to come before the next two reads, so that a
    // value for one axis overrides it: MinFieldAngle 30 with MinFieldVerticalAngle 20 gives 30 by
    // 20.
    field.verticalAngle = field.horizontalAngle;
    read(U"FieldHorizontalAngle", field.horizontalAngle);
    read(U"FieldVerticalAngle", field.verticalAngle);
    read(U"FieldLumen", field.flux);
    if (const Core::IO::BlockTree* const data = block.FindChild(prefix + U"FieldIesData"))
        field.iesData = IesData::DeserializeBlockTree(context, *data);
    return field;
}

// Beam profiles

/// Without images when the data hold no light.
BeamProfile MeasureProfile(LuminosityImageCache& cache, const IesData::Handle& data, float flux,
                           const FallOff& fallOff) {
    const auto getAngle = [&data](float level) {
        return std::min(data->GetSpreadAngle(level), LargestAngle);
    };
    // The field angle is the spread at one tenth of the brightest, whatever the aperture type. The
    // extent below uses the type's own threshold, but is never narrower than the field.
    BeamProfile profile{
        .fieldAngle = getAngle(0.1f), .flux = flux, .extentThreshold = fallOff.extentThreshold};
    profile.extentAngle = std::max(profile.fieldAngle, getAngle(fallOff.extentThreshold));
    // Left without the cap of getAngle, since the comparison below limits it anyway.
    profile.cutOffAngle = data->GetSpreadAngle(fallOff.cutOffThreshold);
    profile.cutOffLevel = fallOff.cutOffThreshold;
    // The cut-off image spans the cut-off angle, so a very wide one would leave few pixels for the
    // beam itself. An extent of 30 degrees allows 60: a spread of 80 is brought down to 60, and
    // its level is sampled 30 degrees from the axis.
    const float largestCutOff = std::min(2 * profile.extentAngle, LargestAngle);
    if (profile.cutOffAngle > largestCutOff) {
        const float brightest = data->GetMaximumIntensity();
        profile.cutOffAngle = largestCutOff;
        // Sampling counts from the axis, hence the half. Dark data would divide by zero, so their
        // level is set to 0.
        profile.cutOffLevel = brightest == 0 ? 0 : data->Sample(0, largestCutOff / 2) / brightest;
    }
    profile.image = cache.GetPhotometricImage({.data = data,
                                               .extentAngle = profile.extentAngle,
                                               .edgeAngle = profile.extentAngle,
                                               .shaping = fallOff.shaping});
    // The same light in a wider window: the edges of this picture lie at the cut-off angle, and
    // the light fades between the extent and there.
    profile.cutOffImage = cache.GetPhotometricImage({.data = data,
                                                     .extentAngle = profile.extentAngle,
                                                     .edgeAngle = profile.cutOffAngle,
                                                     .shaping = Photometric::Shaping::Spill});
    return profile;
}

BeamProfile GetBuiltInProfile(LuminosityImageCache& cache, uint32_t apertureType, float fieldAngle,
                              float flux, float aspect = 1) {
    const FallOff& fallOff = ApertureType::Get(apertureType).fallOff;
    // The cut-off is widened from this extent and not from the field, so the two ratios multiply:
    // 1.5 and 2 make the cut-off picture three times as wide as the field, unless the cap steps
    // in.
    const float extentAngle = Optics::Widen(fieldAngle, fallOff.extentRatio);
    return {.fieldAngle = fieldAngle,
            .extentAngle = extentAngle,
            .flux = flux,
            .extentThreshold = fallOff.builtInExtentThreshold,
            .image = cache.GetBuiltInImage({apertureType, aspect, 0}),
            .cutOffAngle = Optics::Widen(extentAngle, fallOff.cutOffRatio),
            .cutOffLevel = fallOff.builtInCutOffLevel,
            .cutOffImage = cache.GetBuiltInImage({apertureType, aspect, 1})};
}

/// Whether the beam is an oval that doesn't change.
bool IsFixedOval(const ApertureType& type, const Field& narrow, const Field& wide) {
    // The flux has to agree as well, because one profile then serves for both ends.
    return type.canBeOval && narrow.horizontalAngle != narrow.verticalAngle &&
           narrow.horizontalAngle == wide.horizontalAngle && narrow.verticalAngle == wide.verticalAngle &&
           narrow.flux == wide.flux;
}

// Texts

String FormatAngle(float angle) {
    return Core::Types::Expression::FormatValue(angle, Core::Types::Expression::Kind::Angle, false, false);
}

/// The distance by the width of the beam there.
float GetThrowRatio(const Field& field) {
    // At a distance d the beam is 2 d tan(angle / 2) wide. 90 degrees give a ratio of 0.5, about
    // 53.1 degrees give 1.
    return 0.5f / std::tan(field.GetMeanAngle() / 2 * Degree);
}

String GetText(const Field& field, bool asRatio) {
    using namespace Core::Types::Expression;
    // The ratio rests on the mean angle, so an oval shows a single ratio but two angles.
    if (asRatio)
        return FormatValue(GetThrowRatio(field), Kind::Ratio, false, false);
    const String horizontal = FormatAngle(field.horizontalAngle);
    return field.horizontalAngle == field.verticalAngle
               ? horizontal
               : Format(U"{0} x {1}", horizontal, FormatAngle(field.verticalAngle));
}

} // namespace

std::unique_ptr<Optics> LightingFixtureOptics::Clone(Project* project) const {
    auto clone = std::make_unique<LightingFixtureOptics>(project);
    // Covers just the fields in the list. A new member that is neither there nor copied below
    // would silently keep its default in the clone.
    ListFields(CopyFields(*this, *clone));
    // Not part of the record: after reading it is false until it is set, and descriptions show the
    // angles till then.
    clone->hasDistinctName = hasDistinctName;
    clone->minimumField = minimumField;
    clone->maximumField = maximumField;
    clone->zoomCurve = zoomCurve;
    return clone;
}

// Twice as wide as 90 degrees is not 180: the tangent of 45 is 1, doubled it is 2, and its arc
// tangent of 63.4 gives 126.9 degrees. The first cap keeps the tangent finite, the second keeps
// the result within the same limit.
float LightingFixtureOptics::Widen(float angle, float factor) {
    const float slope = std::tan(std::min(angle, LargestAngle) / 2 * Degree);
    return std::min(2 / Degree * std::atan(slope * factor), LargestAngle);
}

Optics::BeamProfiles LightingFixtureOptics::ComputeBeamProfiles(uint32_t apertureType) const {
    // The images outlive a cache made for this call alone, as the profiles hold references to
    // them.
    const Core::Types::Ref<LuminosityImageCache> cache =
        GetProject() ? GetProject()->luminosityImageCache : Core::Types::MakeRef<LuminosityImageCache>();
    const ApertureType& type = ApertureType::Get(apertureType);
    const Field& narrow = minimumField;
    const Field& wide = maximumField;

    IesData::Handle narrowData = narrow.iesData;
    IesData::Handle wideData = wide.iesData;
    float wideFlux = wide.flux;
    // The negations turn the handles into flags, so this holds when exactly one end has data. At
    // equal mean angles they fit the other end too, and the flux of the narrow end goes with both.
    if (!narrowData != !wideData && narrow.GetMeanAngle() == wide.GetMeanAngle()) {
        narrowData = wideData = narrowData ? narrowData : wideData;
        wideFlux = narrow.flux;
    }
    // Measured and typical profiles are never mixed. Data at one end of a real zoom, or an end
    // without an image, lead to typical profiles for both.
    if (narrowData && wideData) {
        BeamProfiles measured{MeasureProfile(*cache, narrowData, narrow.flux, type.fallOff),
                              MeasureProfile(*cache, wideData, wideFlux, type.fallOff)};
        if (measured.narrow.image && measured.wide.image)
            return measured;
    }

    if (IsFixedOval(type, narrow, wide)) {
        // The longer axis sets the size and the aspect narrows the other one: 20 by 40 degrees
        // become a field angle of 40 with an aspect of 0.5.
        const BeamProfile oval =
            GetBuiltInProfile(*cache, apertureType, std::max(narrow.horizontalAngle, narrow.verticalAngle),
                              narrow.flux, narrow.horizontalAngle / narrow.verticalAngle);
        return {oval, oval};
    }
    // An oval that changes with the zoom, or that the type can't have, is treated as round: 20 by
    // 40 degrees as 30.
    return {GetBuiltInProfile(*cache, apertureType, narrow.GetMeanAngle(), narrow.flux),
            GetBuiltInProfile(*cache, apertureType, wide.GetMeanAngle(), wide.flux)};
}

String LightingFixtureOptics::GetFieldText(bool asRatio) const {
    const String narrow = GetText(minimumField, asRatio);
    const String wide = GetText(maximumField, asRatio);
    // Compares the texts and not the values, so ends that differ by less than the format shows
    // appear once.
    return narrow == wide ? narrow : Format(U"{0} - {1}", narrow, wide);
}

String LightingFixtureOptics::GetDescription(const DescriptionOptions& options) const {
    String description;
    const auto add = [&description](const String& text) {
        if (!text.IsNullOrEmpty())
            description = description.IsNullOrEmpty() ? text : Format(U"{0}, {1}", description, text);
    };
    // Light that goes in all directions has no beam to describe, so its angles are left out, but
    // only when both ends are like that.
    const auto isAllAround = [](const Field& field) {
        return field.horizontalAngle == 360 && field.verticalAngle == 360;
    };
    // A name that is missing or shared with other optics can't tell them apart, so the angles are
    // then added even if nobody asked for them.
    const bool isNamed = !name.IsNullOrEmpty() && hasDistinctName;
    add(name);
    if ((options.angles || !isNamed) && !(isAllAround(minimumField) && isAllAround(maximumField)))
        add(GetFieldText(options.asRatio));
    if (options.flux)
        add(Core::Types::Expression::FormatValue(std::max(minimumField.flux, maximumField.flux),
                                                 Core::Types::Expression::Kind::LuminousFlux, false, false));
    if (minimumField.iesData || maximumField.iesData)
        add(options.photometricText);
    return description;
}

void LightingFixtureOptics::Serialize(ProjectSerializationContext& context,
                                      Core::IO::StreamWriter& writer) const {
    ListFields(WriteFields(context, writer, *this));
    WriteField(context, writer, minimumField);
    WriteField(context, writer, maximumField);
    if (context.version >= Since::ZoomCurve)
        zoomCurve.Serialize(writer);
}

std::unique_ptr<Optics> LightingFixtureOptics::Deserialize(ProjectDeserializationContext& context,
                                                           Core::IO::StreamReader& reader, Project* project) {
    auto optics = std::make_unique<LightingFixtureOptics>(project);
    ListFields(ReadFields(context, reader, *optics));
    optics->minimumField = ReadField(context, reader);
    optics->maximumField = ReadField(context, reader);
    // Earlier records hold no curve, and the optics keep the default one.
    if (context.version >= Since::ZoomCurve)
        optics->zoomCurve = ResponseCurve::Deserialize(context, reader);
    return CompleteRecord(context, reader, std::move(optics));
}

std::unique_ptr<Optics> LightingFixtureOptics::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                                    const Core::IO::BlockTree& block,
                                                                    Project* project) {
    // Another name is no failure: the context stays as it is.
    if (block.GetName() != U"Optics")
        return nullptr;
    auto optics = std::make_unique<LightingFixtureOptics>(project);
    // Blocks supply just the values read here. The shifts, the rotation factor, the lens angle and
    // the zoom curve keep their defaults.
    block.GetUuid(context, U"LibraryIdentifier", optics->libraryIdentity);
    block.GetString(context, U"Name", optics->name);
    block.GetValue(context, U"Rating", optics->rating);
    optics->minimumField = ReadField(context, block, U"Min");
    optics->maximumField = ReadField(context, block, U"Max");
    // Failure is checked once, after all the reads. The move is needed because the pointer is part
    // of a larger expression, where it would otherwise be copied, which unique_ptr forbids.
    return context.IsFailed() ? nullptr : std::move(optics);
}

} // namespace Model::Base
