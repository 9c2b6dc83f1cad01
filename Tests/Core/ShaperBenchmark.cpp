/*
 * Measures the shaping of one label by Shaper, the same text shaped by HarfBuzz directly on one
 * face, and the creation of font lists. The second figure is a base line for the first: the
 * difference is roughly what Shaper adds. A Fonts object in each benchmark starts FreeType and the
 * resources before the timed loop and stops them afterwards.
 */
#include "Core/Shaper.h"

#include "Assets/Pack.h"
#include "Core/FontDataCache.h"
#include "Core/Resource.h"

#include <benchmark/benchmark.h>

#include <hb.h>

using namespace Core;
using Types::Ref;
using Types::String;

namespace {

const String Label = U"Front truss, position 12: fixture 3 of 8"; // 40 characters

struct Fonts {
    Fonts() {
        FreeTypeFace::StartLibrary();
        Resource::Initialize(Assets::Pack());
    }
    ~Fonts() {
        // Let go first, because the members are destroyed only after this body, when the library
        // has already stopped.
        list = nullptr;
        Resource::Shutdown();
        FreeTypeFace::StopLibrary();
    }

    FontDataCache cache;
    Ref<FontList> list;
};

} // namespace

static void ShapeLabel(benchmark::State& state) {
    Fonts fonts;
    fonts.list = FontList::CreateSystemList(fonts.cache, false);
    const auto language = LanguageTag::Parse(U"en", LanguageTag::FourLetters::Language);
    Types::Collections::ValBuffer<ShapedRun> runs;
    for (auto _ : state) {
        runs.Clear();
        Shaper().ShapeParagraph({Label, 64, 16, 16, &language, fonts.list}, runs);
        benchmark::DoNotOptimize(runs.GetData());
    }
}
BENCHMARK(ShapeLabel);

static void ShapeLabelWithHarfBuzzAlone(benchmark::State& state) {
    Fonts fonts;
    // Declared after fonts and therefore released before the library stops.
    const Ref<FreeTypeFace> face = FreeTypeFace::CreateFromResource(U"Fonts/NotoSans-Regular.ttf");
    // The same numbers as in ShapeLabel, 64 units for each em at 16 pixels, so both do comparable
    // work.
    hb_font_set_scale(face->GetHarfBuzzFont(), 64, 64);
    hb_font_set_ppem(face->GetHarfBuzzFont(), 16, 16);
    hb_buffer_t* const buffer = hb_buffer_create();
    for (auto _ : state) {
        // This also drops direction, script and language, so they have to be guessed again in each
        // round.
        hb_buffer_clear_contents(buffer);
        // The length of -1 makes HarfBuzz read up to the terminating zero.
        hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(Label.GetCharacters()), -1, 0, -1);
        hb_buffer_guess_segment_properties(buffer);
        hb_shape(face->GetHarfBuzzFont(), buffer, nullptr, 0);
        benchmark::DoNotOptimize(hb_buffer_get_length(buffer));
    }
    hb_buffer_destroy(buffer);
}
BENCHMARK(ShapeLabelWithHarfBuzzAlone);

static void CreateFourFontLists(benchmark::State& state) {
    Fonts fonts;
    for (auto _ : state) {
        // A new cache in each round keeps fonts found earlier from shortening the work. The two
        // weights of a round share it.
        FontDataCache cache;
        for (const bool bold : {false, true}) {
            benchmark::DoNotOptimize(FontList::CreatePackList(bold));
            benchmark::DoNotOptimize(FontList::CreateSystemList(cache, bold));
        }
    }
}
BENCHMARK(CreateFourFontLists)->Unit(benchmark::kMillisecond);
