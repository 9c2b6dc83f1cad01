#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/IO/StreamingContext.h"
#include "Core/Types/Composite/Vector2f.h"

#include <vector>

namespace Model::Base {

/// What a control has to be set to, and what then comes of it: straight lines between points, which ascend in
/// both directions. Before the first point and after the last one nothing changes any more. Its record:
///
///   u32 count | { f input | f output } ...
class ResponseCurve {
public:
    using Point = Core::Types::Composite::Vector2f; ///< The input, and the output.

    float GetOutput(float input) const;
    /// The lowest input that gives this output.
    float GetInput(float output) const;

    void Serialize(Core::IO::StreamWriter& writer) const;
    /// With fewer than two whole points the context has failed.
    static ResponseCurve Deserialize(Core::IO::StreamingContext& context, Core::IO::StreamReader& reader);

    friend bool operator==(const ResponseCurve&, const ResponseCurve&) = default;

private:
    const std::vector<Point>& GetPoints() const;

    std::vector<Point> points_; ///< None: one line from (0, 0) to (1, 1), as nearly all have it.
};

} // namespace Model::Base
