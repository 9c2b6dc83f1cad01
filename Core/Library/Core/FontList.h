#pragma once

#include "Core/FreeTypeFace.h"
#include "Core/LanguageTag.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"

#include <bitset>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Core {

class FontDataCache;

/// A face of a list, with a quick answer to whether it has a character.
class FontListItem {
public:
    /// The codes in ascending order.
    FontListItem(Types::Ref<FreeTypeFace> face, float scale, std::span<const uint32_t> codes);

    bool Covers(uint32_t code) const { return code < lowCodes_.size() ? lowCodes_[code] : CoversHigh(code); }
    uint32_t CountCharacters() const;

    FreeTypeFace& GetFace() const { return *face_; }
    /// Every size asked of the face is multiplied by this.
    float GetScale() const { return scale_; }

private:
    struct Range {
        uint32_t first;
        uint32_t last;
    };

    bool CoversHigh(uint32_t code) const;

    Types::Ref<FreeTypeFace> face_;
    float scale_;
    std::bitset<0x8000> lowCodes_; ///< the scripts that most text uses
    std::vector<Range> ranges_;    ///< the codes above, ascending, with gaps between them
};

/// Faces in the order in which they are asked: the first one that serves a text best draws it.
///
/// Start-up builds the lists; from then on they are only read, which needs no lock.
class FontList : public ReferenceCounted {
public:
    /// The faces of the asset pack, regular or bold; those that the pack lacks are left out.
    static Types::Ref<FontList> CreatePackList(bool bold);
    /// The program's own face first, so that texts look alike on every machine, and then the system's faces
    /// for all other scripts. Null when the pack lacks the program's face.
    static Types::Ref<FontList> CreateSystemList(FontDataCache& cache, bool bold);

    /// `next` is searched for what this list lacks.
    explicit FontList(Types::Ref<FontList> next = nullptr) : next_(std::move(next)) {}

    /// Leaves out null and a face without any character.
    void Add(Types::Ref<FreeTypeFace> face, float scale);

    /// Of the items that have the character, the one that serves the script and the language best. The
    /// first item when no list has the character; null when this list is empty.
    const FontListItem* FindFaceForCharacter(const LanguageTag::Script& script, const LanguageTag& language,
                                             uint32_t code) const;
    /// The item that serves the script and the language best, whatever its characters; null when none does.
    const FontListItem* FindFaceForLanguage(const LanguageTag::Script& script,
                                            const LanguageTag& language) const;

    std::span<const std::unique_ptr<FontListItem>> GetItems() const { return items_; }

private:
    /// Those that the list lacks.
    void AddPackFaces(bool bold);
    bool HasFile(hb_blob_t* file) const;
    template <typename Function>
    const FontListItem* FindBest(Function getScore) const;

    Types::Ref<FontList> next_;
    std::vector<std::unique_ptr<FontListItem>> items_;
};

} // namespace Core
