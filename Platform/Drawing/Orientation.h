#pragma once

namespace Platform::Drawing {

/// How a picture lies in its file. A camera stores what its sensor sees, and notes how it was held.
struct Orientation {
    bool fromRight = false;    ///< each row ends with the pixel that should be its first
    bool fromBottom = false;   ///< the last row should be the first
    bool isTransposed = false; ///< then rows are columns, and columns are rows
};

} // namespace Platform::Drawing
