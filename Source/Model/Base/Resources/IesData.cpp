#include "Model/Base/Resources/IesData.h"

#include "Core/SuperFastHash.h"
#include "Core/Types/Composite/Angles.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <utility>
#include <vector>

namespace Model::Base {

namespace {

/// The entries of a table around an angle, and how far it lies between them: 0 at the lower one.
struct Bracket {
    uint32_t low = 0;
    uint32_t high = 0;
    double part = 0;
};

std::optional<Bracket> FindBracket(const IesData::Values& angles, double angle) {
    for (uint32_t i = 0; i < angles.GetCount(); ++i) {
        if (angle == angles[i])
            return Bracket{i, i, 0};
        if (i + 1 < angles.GetCount() && angles[i] < angle && angle < angles[i + 1])
            return Bracket{i, i + 1, (angle - angles[i]) / (double{angles[i + 1]} - angles[i])};
    }
    return std::nullopt;
}

double Interpolate(double low, double high, double part) {
    return low * (1 - part) + high * part;
}

void UpdateHash(uint32_t& hash, const IesData::Values& values) {
    Core::UpdateSuperFastHash(hash, values.GetData(),
                              static_cast<int32_t>(values.GetCount() * sizeof(float)));
}

} // namespace

IesData::Handle IesData::Create(int32_t photometricType, Values verticalAngles, Values horizontalAngles,
                                Values samples) {
    if (uint64_t{verticalAngles.GetCount()} * horizontalAngles.GetCount() != samples.GetCount())
        return nullptr;
    return Handle(new IesData(photometricType, std::move(verticalAngles), std::move(horizontalAngles),
                              std::move(samples)));
}

IesData::IesData(int32_t photometricType, Values verticalAngles, Values horizontalAngles, Values samples)
    : photometricType_(photometricType), verticalAngles_(std::move(verticalAngles)),
      horizontalAngles_(std::move(horizontalAngles)), samples_(std::move(samples)), hash_(ComputeHash()) {}

uint32_t IesData::ComputeHash() const {
    uint32_t hash = Core::SuperFastHashSeed;
    Core::UpdateSuperFastHash(hash, &photometricType_, sizeof(photometricType_));
    UpdateHash(hash, horizontalAngles_);
    UpdateHash(hash, verticalAngles_);
    UpdateHash(hash, samples_);
    return hash;
}

float IesData::GetMaximumIntensity() const {
    return samples_.IsEmpty() ? 0 : *std::ranges::max_element(samples_);
}

float IesData::GetFlux() const {
    using Core::Types::Composite::Degree;
    const uint32_t rowSize = verticalAngles_.GetCount();
    const uint32_t rowCount = horizontalAngles_.GetCount();
    // The mean over the horizontal angles. Those that are missing mirror the others.
    std::vector<double> means(rowSize);
    for (uint32_t row = 0; row < rowCount; ++row) {
        const float first = horizontalAngles_[row == 0 ? 0 : row - 1];
        const float last = horizontalAngles_[row + 1 == rowCount ? row : row + 1];
        const double weight =
            rowCount == 1 ? 1 : (last - first) / 2 / (horizontalAngles_.GetLast() - horizontalAngles_[0]);
        for (uint32_t i = 0; i < rowSize; ++i)
            means[i] += weight * double{samples_[row * rowSize + i]};
    }
    double flux = 0;
    for (uint32_t i = 1; i < rowSize; ++i) {
        const double a = double{verticalAngles_[i - 1]} * Degree;
        const double b = double{verticalAngles_[i]} * Degree;
        if (b > a)
            flux += means[i - 1] * std::cos(a) - means[i] * std::cos(b) +
                    (means[i] - means[i - 1]) * (std::sin(b) - std::sin(a)) / (b - a);
    }
    return static_cast<float>(2 * std::numbers::pi * flux);
}

float IesData::Sample(double horizontalAngle, double verticalAngle) const {
    const std::optional<Bracket> horizontal = FindBracket(horizontalAngles_, horizontalAngle);
    const std::optional<Bracket> vertical = FindBracket(verticalAngles_, verticalAngle);
    if (!horizontal || !vertical)
        return 0;
    const auto interpolateAt = [&](uint32_t v) {
        const uint32_t rowSize = verticalAngles_.GetCount();
        return Interpolate(samples_[horizontal->low * rowSize + v], samples_[horizontal->high * rowSize + v],
                           horizontal->part);
    };
    return static_cast<float>(
        Interpolate(interpolateAt(vertical->low), interpolateAt(vertical->high), vertical->part));
}

float IesData::GetSpreadAngle(float fraction) const {
    const uint32_t rowSize = verticalAngles_.GetCount();
    if (rowSize == 0)
        return 0;
    float sum = 0;
    uint32_t count = 0;
    for (const float* row = samples_.begin(); row != samples_.end(); row += rowSize) {
        const float limit = *std::max_element(row, row + rowSize) * fraction;
        const float* const darker =
            std::find_if(row, row + rowSize, [limit](float sample) { return limit > sample; });
        if (darker == row + rowSize)
            continue;
        const auto index = static_cast<uint32_t>(darker - row);
        // Half the angle is the mean of the two that the light passes the limit between.
        sum += verticalAngles_[index == 0 ? 0 : index - 1] + verticalAngles_[index];
        ++count;
    }
    return count ? sum / static_cast<float>(count) : verticalAngles_.GetLast();
}

void IesData::Serialize(Core::IO::StreamWriter& writer) const {
    writer.Write<int32_t>(photometricType_);
    writer.WriteBuffer(verticalAngles_);
    writer.WriteBuffer(horizontalAngles_);
    writer.WriteBuffer(samples_);
}

IesData::Handle IesData::Deserialize(Core::IO::StreamingContext& context, Core::IO::StreamReader& reader) {
    const auto photometricType = reader.Read<int32_t>();
    Values verticalAngles;
    Values horizontalAngles;
    Values samples;
    context.ReadBuffer(reader, verticalAngles);
    context.ReadBuffer(reader, horizontalAngles);
    context.ReadBuffer(reader, samples);
    Handle data;
    if (!reader.IsFailed() && !context.IsFailed())
        data = Create(photometricType, std::move(verticalAngles), std::move(horizontalAngles),
                      std::move(samples));
    if (!data)
        context.SetFailure({});
    return data;
}

IesData::Handle IesData::DeserializeBlockTree(Core::IO::StreamingContext& context,
                                              const Core::IO::BlockTree& block) {
    int32_t photometricType = 0;
    Values verticalAngles;
    Values horizontalAngles;
    Values samples;
    Handle data;
    if (block.GetInt32(context, U"PhotometricType", photometricType) &&
        block.GetArray(context, U"VerticalAngles", verticalAngles) &&
        block.GetArray(context, U"HorizontalAngles", horizontalAngles) &&
        block.GetArray(context, U"Samples", samples))
        data = Create(photometricType, std::move(verticalAngles), std::move(horizontalAngles),
                      std::move(samples));
    if (!data)
        context.SetFailure({});
    return data;
}

} // namespace Model::Base
