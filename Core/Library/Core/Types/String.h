#pragma once

#include "Core/Comparer.h"

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace Core {

struct FreeOwnedBuffer {
    void operator()(void* buffer) const { std::free(buffer); }
};

/// A buffer from the C heap that frees itself.
template <typename T>
using OwnedBuffer = std::unique_ptr<T[], FreeOwnedBuffer>;

} // namespace Core

namespace Core::Types {

namespace Collections {
template <typename T>
class ValBuffer;
}

/// The one text type: code points of 32 bits, ended by a 0 and never changed while shared.
///
/// Copies share one counted block; a literal (U"...") is referenced where it stands. The null String is no
/// text at all and differs from the empty one. Copies may live on different threads; a single String object
/// is not locked.
class String {
public:
    /// As a length: up to the first 0 unit.
    static constexpr int32_t UntilZero = -1;

    constexpr String() = default;
    constexpr String(std::nullptr_t) {}
    template <size_t Size>
    constexpr String(const char32_t (&literal)[Size]) : characters_(literal) {}
    String(const String& other);
    String(String&& other) noexcept;
    ~String() { Release(); }
    String& operator=(const String& other);
    String& operator=(String&& other) noexcept;

    // Conversion. A null pointer gives the null String. -- From text without a 0 at its end, pass the length.

    static String FromLatin1(const char* text, int32_t length = UntilZero);
    /// Malformed text, also a sequence cut by the length, gives the null String.
    static String FromUtf8(const char* text, int32_t length = UntilZero);
    static String FromUtf8(std::string_view text);
    /// The text ends before a surrogate without its partner.
    static String FromUtf16(const char16_t* text, int32_t length = UntilZero);
    static String FromUcs2(const char16_t* text, int32_t length = UntilZero);
    static String FromUtf32(const char32_t* text, int32_t length = UntilZero);

    /// The buffers end in a 0. The null String gives none; so does `ToUtf16` for what UTF-16 can't carry.
    /// What the narrow forms can't hold becomes a blank.
    OwnedBuffer<char> ToAscii() const;
    OwnedBuffer<char> ToUcs1() const;
    OwnedBuffer<char16_t> ToUcs2() const;
    OwnedBuffer<char16_t> ToUtf16() const;
    /// The size counts the 0 at the end.
    OwnedBuffer<char> ToUtf8(uint32_t* size = nullptr) const;
    OwnedBuffer<char32_t> ToUtf32() const;
    /// Bytes that `WriteUtf8` writes, the 0 included; 0 for the null String.
    uint32_t GetUtf8Size() const;
    void WriteUtf8(char* destination) const;
    /// For the platform layer. The null String becomes an empty text: test it first where that matters.
    std::string ToStdString() const;

    // Queries

    bool IsNull() const { return !characters_; }
    bool IsNullOrEmpty() const { return !characters_ || !*characters_; }
    uint32_t GetLength() const;
    /// 0 beyond the end is not checked: the index is at most the length, where the 0 stands.
    char32_t operator[](uint32_t index) const { return characters_[index]; }
    /// Null for the null String.
    const char32_t* GetCharacters() const { return characters_; }
    std::u32string_view GetView() const;

    bool StartsWith(const String& prefix) const;
    /// Decimal digits of an unsigned 32-bit number; white space around them and a "+" are fine.
    bool IsUInt32() const { return ParseUInt32(nullptr); }
    /// The same rules. The value is left alone when the text is no number.
    bool ParseUInt32(uint32_t* value) const;
    /// The decimal number that a text begins with, behind white space and a sign; 0 without digits. What 64
    /// bits can't hold becomes the nearest number that they can. `end` is behind the last digit, 0 without
    /// one.
    static int64_t ParseInteger(std::u32string_view text, size_t* end = nullptr);
    int64_t ParseInteger() const { return ParseInteger(GetView()); }
    /// The number at the beginning of the text, with "." as decimal mark in every locale; 0 without one.
    float ParseFloat() const;
    /// From any place of the text. The end is where the number ends, and the start when there is none.
    double ParseDouble(uint32_t start = 0, uint32_t* end = nullptr) const;
    /// Pairs of hexadecimal digits. Null for an odd number of them.
    OwnedBuffer<uint8_t> DecodeHex(uint32_t* size) const;

    /// -1, 0 or 1. The null String comes first.
    int Compare(const String& other, bool caseSensitive = true) const;
    /// Numbers inside the texts count by their value: "item2" comes before "item10".
    int CompareNatural(const String& other, bool allowDecimal = false) const;
    void UpdateHash(uint32_t& state) const;

    // Editing in place

    void Append(const String& other);
    void Insert(uint32_t index, const String& text);
    void Remove(uint32_t index, uint32_t count);
    void ReplaceCharacter(char32_t from, char32_t to);
    void ReplaceAll(const String& find, const String& with);
    /// Cuts off and returns the first word. Without a blank behind it the result is null, and nothing
    /// changes.
    String SplitAtBlank();

    // Editing into a new String

    /// The code points from `start` up to `end`; null when there is no such range.
    String Substring(uint32_t start, uint32_t end) const;
    String SubstringFrom(uint32_t start) const;
    String TrimStart() const;
    String TrimEnd() const;
    String Trim() const { return TrimEnd().TrimStart(); }
    /// The fields between the separators, each of which is one character. With `quotes`, a field may stand in
    /// double quotes and hold separators; two quotes stand for one. Without `keepEmpty`, separators in a row
    /// count as one. A separator at the very end opens no field.
    Collections::ValBuffer<String> Split(const String& separators, bool quotes, bool keepEmpty) const;
    String Transform(const std::function<char32_t(char32_t)>& function) const;
    String ToLower() const;

    friend String operator+(String a, const String& b) {
        a.Append(b);
        return a;
    }
    /// Equal when both are null, or both hold the same code points.
    friend bool operator==(const String& a, const String& b) { return a.Compare(b) == 0; }
    friend bool operator<(const String& a, const String& b) { return a.Compare(b) < 0; }

    class Comparer;

private:
    static String Allocate(uint32_t length, char32_t** characters);
    static String Concatenate(std::u32string_view a, std::u32string_view b, std::u32string_view c = {});
    void MakeUnique();
    void Release();
    std::atomic<int32_t>& Count() const;

    const char32_t* characters_ = nullptr;
    bool counted_ = false;
};

/// The order of `String::Compare`.
class String::Comparer : public Core::Comparer<String> {
public:
    explicit Comparer(bool caseSensitive) : caseSensitive_(caseSensitive) {}

    int Compare(const String& a, const String& b) const override { return a.Compare(b, caseSensitive_); }

private:
    bool caseSensitive_;
};

} // namespace Core::Types

template <>
struct std::hash<Core::Types::String> {
    size_t operator()(const Core::Types::String& text) const {
        return std::hash<std::u32string_view>()(text.GetView());
    }
};
