#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/Types/Color.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/String.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"

namespace Model::Plots {

class Plot;

/// Plots of older projects have title blocks: items with a fixed layout. Each is read as nine texts that look
/// the same. Its record, behind the kind:
///
///   f x, y | f width, height | u32 order | u8 border | rgba foreground | rgba background
///          | str name of the document | str description
class OldTitleBlock {
public:
    // These add the texts to the page.

    static void Read(Base::ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                     Plot& plot);
    /// False for a block of another name.
    static bool Read(Base::ProjectDeserializationContext& context, const Core::IO::BlockTree& block,
                     Plot& plot);

private:
    using Vector2f = Core::Types::Composite::Vector2f;

    struct Cell;

    void AddTexts(Plot& plot) const;
    void AddText(Plot& plot, const Cell& cell) const;

    Vector2f position_;
    Vector2f size_;
    uint32_t zOrder_ = 1;
    Core::Types::Color foreground_;
    Core::Types::Color background_ = 0xFFFFFF;
    Core::Types::String documentName_;
    Core::Types::String description_;
};

} // namespace Model::Plots
