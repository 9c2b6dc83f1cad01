/*
 * Fills the About page in one go: the bytes of the page become text, colours become CSS, and a
 * single Format call puts the values into the numbered places. The order of the arguments there is
 * the page's contract, so a new value belongs behind the last one.
 */
#include "Application/AboutPage.h"

#include "Core/Types/StringFormatter.h"
#include "UI/Program.h"

#include <cstring>
#include <vector>

namespace Application {

using Core::Types::Format;
using Core::Types::String;

namespace {

namespace Theme = Core::Windows::Theme;

String Decode(std::span<const uint8_t> bytes) {
    if (bytes.size() < 2 || bytes[0] != 0xFF || bytes[1] != 0xFE)
        return String::FromLatin1(reinterpret_cast<const char*>(bytes.data()),
                                  static_cast<int32_t>(bytes.size()));
    // The mark takes one unit off: 10 bytes give 4 units, 7 bytes give 2 and the odd last byte is
    // dropped.
    std::vector<char16_t> text(bytes.size() / 2 - 1);
    // Copied, not cast, since the bytes needn't be aligned for char16_t.
    std::memcpy(text.data(), bytes.data() + 2, text.size() * sizeof(char16_t));
    return String::FromUtf16(text.data(), static_cast<int32_t>(text.size()));
}

String ToCss(Platform::Drawing::Color color) {
    // Zeros fill up to six digits, as CSS needs: 0xFF10 becomes #00ff10.
    return Core::Types::StringFormatter(U"#{0}").AppendPrintfArgument("%06x", color).ToString();
}

} // namespace

String FillAboutPage(std::span<const uint8_t> page, const Core::Windows::GxAdapter::DriverInfo& graphics) {
    const String running =
        graphics.valid ? Format(U"Running on {0}<br />Driver version: {1}<br />Driver date: {2}",
                                graphics.description, graphics.driverVersion, graphics.driverDate.ToString())
                       : Format(U"Running on {0}", graphics.description);
    const String empty;
    return Format(Decode(page), String(U"10"), ToCss(Theme::Window), ToCss(Theme::Text),
                  String(UI::ProductTitle), String(U"2024.0.31"), empty, empty, empty, running);
}

} // namespace Application
