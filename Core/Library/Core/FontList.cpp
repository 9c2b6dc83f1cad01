/*
 * Builds ordered lists of faces and picks the one that draws a text. The loaders turn a pack item
 * or a system file into a face that knows its languages, and Add stores it with a compact index of
 * its character codes. Searches score the items through FindBest, which moves on to the next list
 * when nothing here scores above 0. The order of a list settles equal scores, and its first item
 * serves characters that no list has.
 */
#include "Core/FontList.h"

#include "Core/FontDataCache.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/Resource.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/StringFormatter.h"
#include "Platform/SystemFonts.h"

#include <algorithm>
#include <initializer_list>

namespace Core {
namespace {

using Types::Format;
using Types::MakeRef;
using Types::Ref;
using Types::String;
using Types::Collections::ValBuffer;

/// Enough for every language where each script has a font of its own.
constexpr size_t MaxSystemFaces = 32;

String GetStyle(bool bold) {
    return bold ? String(U"Bold") : String(U"Regular");
}

/// A face of the pack with the languages that the text beside it names: "Fonts/NotoSans.pb" holds those of
/// "Fonts/NotoSans-Bold.ttf".
Ref<FreeTypeFace> LoadPackFace(const String& item) {
    const Ref<FreeTypeFace> face = FreeTypeFace::CreateFromResource(item);
    if (!face)
        return nullptr;
    const String metadata = item.Split(U"-.", false, false)[0] + U".pb";
    // Metadata is optional: without it the face still gets the scripts that Finish reads from its
    // characters.
    if (const Resource::Item* const found = Resource::Find(metadata.ToStdString().c_str())) {
        IO::MemoryStreamReader reader(found->Bytes());
        face->LoadMetadata(reader);
    }
    face->Finish();
    return face;
}

Ref<FreeTypeFace> CreateSystemFace(hb_blob_t* file, const std::string& family, bool bold) {
    const Ref<FreeTypeFace> face = FreeTypeFace::CreateFromBlob(file, String::FromUtf8(family));
    if (!face)
        return nullptr;
    face->SetAxes(face->GetStyleAxes(GetStyle(bold)));
    if (!face->HasLanguages())
        face->Finish();
    return face;
}

} // namespace

FontListItem::FontListItem(Ref<FreeTypeFace> face, float scale, std::span<const uint32_t> codes)
    : face_(std::move(face)), scale_(scale) {
    // The codes 0x41, 0x9000, 0x9001 and 0x9003 set one bit and give the ranges 0x9000-0x9001 and
    // 0x9003-0x9003. A code out of order would break the binary search in CoversHigh.
    for (const uint32_t code : codes) {
        if (code < lowCodes_.size())
            lowCodes_.set(code);
        else if (!ranges_.empty() && ranges_.back().last + 1 == code)
            ranges_.back().last = code;
        else
            ranges_.push_back({code, code});
    }
    ranges_.shrink_to_fit();
}

uint32_t FontListItem::CountCharacters() const {
    size_t count = lowCodes_.count();
    for (const Range& range : ranges_)
        count += range.last - range.first + 1;
    return static_cast<uint32_t>(count);
}

bool FontListItem::CoversHigh(uint32_t code) const {
    // Finds the first range that ends at or after the code. With 0x9000-0x9001 and 0x9003-0x9003,
    // 0x9002 finds the second, which begins too late, so it is not covered.
    const auto range = std::ranges::lower_bound(ranges_, code, {}, &Range::last);
    return range != ranges_.end() && range->first <= code;
}

Ref<FontList> FontList::CreatePackList(bool bold) {
    const auto list = MakeRef<FontList>();
    list->AddPackFaces(bold);
    return list;
}

Ref<FontList> FontList::CreateSystemList(FontDataCache& cache, bool bold) {
    const auto list = MakeRef<FontList>();
    list->Add(LoadPackFace(Format(U"Fonts/NotoSans-{0}.ttf", GetStyle(bold))), 1);
    // Add drops a null face and one without characters, so an empty list covers both failures.
    if (list->items_.empty())
        return nullptr;
    for (const Platform::SystemFont& font : Platform::FindSystemFonts(bold)) {
        // The program's own face counts too, which leaves room for 31 from the system.
        if (list->items_.size() == MaxSystemFaces)
            break;
        hb_blob_t* const file = cache.Load(font.path);
        if (file && !list->HasFile(file))
            list->Add(CreateSystemFace(file, font.family, bold), 1);
    }
    list->AddPackFaces(bold); // for a system without such fonts
    return list;
}

void FontList::AddPackFaces(bool bold) {
    for (const String& item : std::initializer_list<String>{
             U"Fonts/NotoSans-{0}.ttf", U"Fonts/NotoSansArmenian-{0}.ttf", U"Fonts/NotoSansJP-{0}.otf",
             U"Fonts/NotoSansKR-{0}.otf", U"Fonts/NotoSansThai-{0}.ttf", U"Fonts/NotoSansSC-{0}.otf",
             U"Fonts/NotoSansTC-{0}.otf", U"Fonts/NotoSansHK-{0}.otf"}) {
        const Ref<FreeTypeFace> face = LoadPackFace(Format(item, GetStyle(bold)));
        // In a system list this skips the program's face, which is already at the front.
        if (face && !HasFile(face->GetBytes()))
            Add(face, 1);
    }
}

void FontList::Add(Ref<FreeTypeFace> face, float scale) {
    if (!face)
        return;
    ValBuffer<uint32_t> codes;
    face->GetCharacterCodes(codes);
    if (!codes.IsEmpty())
        items_.push_back(std::make_unique<FontListItem>(std::move(face), scale, codes));
}

bool FontList::HasFile(hb_blob_t* file) const {
    // Compares bytes, not pointers, because the blobs of pack faces don't come from the cache.
    return std::ranges::any_of(
        items_, [&](const auto& item) { return HaveSameBytes(item->GetFace().GetBytes(), file); });
}

/// The first of the items with the highest score above 0, in the first list that has one.
template <typename Function>
const FontListItem* FontList::FindBest(Function getScore) const {
    for (const FontList* list = this; list; list = list->next_.Get()) {
        const FontListItem* best = nullptr;
        uint32_t bestScore = 0;
        for (const auto& item : list->items_) {
            const uint32_t score = getScore(*item);
            // An equal score doesn't replace the earlier item.
            if (score > bestScore) {
                best = item.get();
                bestScore = score;
            }
        }
        if (best)
            return best;
    }
    return nullptr;
}

const FontListItem* FontList::FindFaceForCharacter(const LanguageTag::Script& script,
                                                   const LanguageTag& language, uint32_t code) const {
    const FontListItem* const best = FindBest([&](const FontListItem& item) {
        // The 1 lets a face that has the character but scores 0 for the language still win over
        // those that lack the character.
        return item.Covers(code) ? 1 + item.GetFace().ScoreLanguage(script, language) : 0;
    });
    // A match from a later list counts as best too; the fallback comes from this list and lacks
    // the character.
    return best || items_.empty() ? best : items_.front().get();
}

const FontListItem* FontList::FindFaceForLanguage(const LanguageTag::Script& script,
                                                  const LanguageTag& language) const {
    return FindBest([&](const FontListItem& item) { return item.GetFace().ScoreLanguage(script, language); });
}

} // namespace Core
