#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/Types/Color.h"
#include "Core/Types/Property.h"

#include <functional>

namespace Core::Types {

/// A colour. Preferences and blocks keep it as the bytes red, green, blue, alpha.
class ColorProperty : public Property, public IO::BlockTree::Unstreamable {
public:
    /// Lets the user change the colour in a dialog. True: it was changed.
    using Chooser = std::function<bool(const Windows::WindowHandle& parent, Color& color)>;

    ColorProperty(String name, Color color, Chooser chooser = {});

    Color GetValue() const { return color_; }

    int32_t MeasureValue(PaintContext& context) const override;
    void DrawValue(PaintContext& context, const Rectangle& cell) const override;
    /// Runs the chooser, and always gives false. The owner keeps the property meanwhile.
    bool BeginEdit(InlineEditingHost& host, const Rectangle& cell) override;
    bool SaveTo(Preferences& preferences, const String& key) const override;
    bool LoadFrom(const Preferences& preferences, const String& key) override;
    bool ReadFromBlock(IO::StreamingContext& context, const IO::BlockTree& block) override;

private:
    Color color_;
    Chooser chooser_;
};

} // namespace Core::Types
