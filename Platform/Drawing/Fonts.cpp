/*
 * Turns font bytes or the system's fonts into Pango contexts with fixed smoothing and hinting,
 * shared by all canvases. SetFonts puts the bytes into memory files, builds a fontconfig
 * configuration that knows them, and swaps in a new font map only if a font was found. Load makes
 * one context for each height and weight on first use and keeps it. A swap frees all these
 * contexts, so no LoadedFont may be kept across it.
 */
#include "Platform/Drawing/Fonts.h"

#include <map>
#include <string>
#include <utility>

#include <fontconfig/fontconfig.h>
#include <pango/pangocairo.h>
#include <pango/pangofc-fontmap.h>
#include <sys/mman.h>
#include <unistd.h>

namespace Platform::Drawing {

namespace {

/// Our faces get a name of their own, so that no installed font and no rule of the user's can stand in for
/// them.
constexpr const char* OwnFamily = "Interface";
constexpr const char* SystemFamily = "sans-serif";

/// fontconfig reads fonts only from files, and they must stay readable as long as the font is in use.
class MemoryFile {
public:
    // One write may take only part of the bytes, hence the loop. If memfd_create fails, the
    // descriptor is -1, write fails on it too, and the loop ends at once.
    explicit MemoryFile(std::span<const uint8_t> bytes) : descriptor_(memfd_create("font", MFD_CLOEXEC)) {
        while (!bytes.empty()) {
            const ssize_t count = write(descriptor_, bytes.data(), bytes.size());
            if (count <= 0)
                return;
            bytes = bytes.subspan(static_cast<size_t>(count));
        }
    }
    // The other one keeps -1, so the descriptor is closed only once. Its number stays the same,
    // and with it the path that fontconfig was given.
    MemoryFile(MemoryFile&& other) noexcept : descriptor_(std::exchange(other.descriptor_, -1)) {}
    MemoryFile& operator=(MemoryFile&& other) noexcept {
        std::swap(descriptor_, other.descriptor_);
        return *this;
    }
    ~MemoryFile() {
        if (descriptor_ >= 0)
            close(descriptor_);
    }

    // Means this file only within this process, and only while the descriptor is open.
    std::string Path() const { return "/proc/self/fd/" + std::to_string(descriptor_); }

private:
    int descriptor_;
};

/// The system's fonts and its rules for missing letters, but smoothing and hinting are always ours.
FcConfig* MakeConfiguration(const std::vector<MemoryFile>& files) {
    std::string rules = R"(<?xml version="1.0"?><!DOCTYPE fontconfig SYSTEM "fonts.dtd"><fontconfig>
<match target="pattern">
<edit name="antialias" mode="assign"><bool>true</bool></edit>
<edit name="hinting" mode="assign"><bool>true</bool></edit>
<edit name="hintstyle" mode="assign"><const>hintslight</const></edit>
<edit name="autohint" mode="assign"><bool>false</bool></edit>
<edit name="rgba" mode="assign"><const>none</const></edit>
</match>)";
    // Rules for "scan" work while a font file is read, so they must be in the configuration before
    // SetFiles adds the files.
    for (const MemoryFile& file : files) {
        rules += "<match target=\"scan\"><test name=\"file\"><string>" + file.Path() +
                 "</string></test><edit name=\"family\" mode=\"assign\"><string>" + OwnFamily +
                 "</string></edit></match>";
    }
    rules += "</fontconfig>";

    FcConfig* configuration = FcInitLoadConfig();
    FcConfigParseAndLoadFromMemory(configuration, reinterpret_cast<const FcChar8*>(rules.c_str()), FcFalse);
    FcConfigBuildFonts(configuration);
    return configuration;
}

class FontStore {
public:
    static FontStore& Get() {
        static FontStore store;
        return store;
    }

    // Builds the new configuration completely before it touches the old state, so a failure leaves
    // the fonts as they were. One usable file is enough. No files at all count as success and lead
    // to the system's fonts.
    bool SetFiles(std::vector<MemoryFile> files) {
        FcConfig* configuration = MakeConfiguration(files);
        bool found = files.empty();
        for (const MemoryFile& file : files) {
            const std::string path = file.Path();
            found |= FcConfigAppFontAddFile(configuration, reinterpret_cast<const FcChar8*>(path.c_str())) ==
                     FcTrue;
        }
        if (found) {
            // The old contexts and map go first, because they may still read the old files, which
            // the next line closes.
            Clear();
            files_ = std::move(files);
            map_ = pango_cairo_font_map_new_for_font_type(CAIRO_FONT_TYPE_FT);
            pango_fc_font_map_set_config(PANGO_FC_FONT_MAP(map_), configuration);
        }
        FcConfigDestroy(configuration); // The map holds it too.
        return found;
    }

    // The first call without SetFonts sets up the system's fonts. A map does not move its entries
    // when others are added, so references handed out stay valid until Clear.
    const LoadedFont& Load(const Font& font) {
        if (!map_)
            SetFiles({});
        const auto [place, isNew] = fonts_.try_emplace({font.height, font.bold});
        if (isNew)
            place->second = Make(font);
        return place->second;
    }

private:
    FontStore() = default;
    // Runs before the members go, so the files are still open while contexts and map are released.
    ~FontStore() { Clear(); }

    void Clear() {
        for (auto& [key, font] : fonts_)
            g_object_unref(font.context);
        fonts_.clear();
        if (map_)
            g_object_unref(std::exchange(map_, nullptr));
    }

    // The context belongs to the store, which releases it in Clear.
    LoadedFont Make(const Font& font) {
        PangoContext* context = pango_font_map_create_context(map_);
        cairo_font_options_t* options = cairo_font_options_create();
        cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
        cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_SLIGHT);
        cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_ON);
        pango_cairo_context_set_font_options(context, options);
        cairo_font_options_destroy(options);

        PangoFontDescription* description = pango_font_description_new();
        pango_font_description_set_family_static(description, files_.empty() ? SystemFamily : OwnFamily);
        // An absolute size is in pixels, not in points, so no resolution enters into it.
        pango_font_description_set_absolute_size(description, font.height * PANGO_SCALE);
        pango_font_description_set_weight(description, font.bold ? PANGO_WEIGHT_BOLD : PANGO_WEIGHT_NORMAL);
        pango_context_set_font_description(context, description);
        PangoFontMetrics* metrics = pango_context_get_metrics(context, description, nullptr);
        // Both are rounded up one by one, so that no letter is cut: 10.2 and 2.6 become 11 and 3,
        // a line height of 14.
        const LoadedFont loaded{context, PANGO_PIXELS_CEIL(pango_font_metrics_get_ascent(metrics)),
                                PANGO_PIXELS_CEIL(pango_font_metrics_get_descent(metrics))};
        pango_font_metrics_unref(metrics);
        pango_font_description_free(description);
        return loaded;
    }

    std::vector<MemoryFile> files_;
    PangoFontMap* map_ = nullptr;
    std::map<std::pair<int, bool>, LoadedFont> fonts_;
};

} // namespace

bool SetFonts(std::span<const uint8_t> regular, std::span<const uint8_t> bold) {
    std::vector<MemoryFile> files;
    // If both are empty, the list stays empty and the system's fonts come back.
    for (const std::span<const uint8_t> bytes : {regular, bold})
        if (!bytes.empty())
            files.emplace_back(bytes);
    return FontStore::Get().SetFiles(std::move(files));
}

const LoadedFont& Load(const Font& font) {
    return FontStore::Get().Load(font);
}

} // namespace Platform::Drawing
