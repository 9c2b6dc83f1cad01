/*
 * Holds text as 32-bit characters ended by a 0, in blocks that strings share by count. `Allocate`
 * makes each block, and its caller fills it before anybody else sees it. Edits build a new block
 * with `Concatenate` and assign it; `ReplaceCharacter` alone writes in place, after `MakeUnique`.
 * No length is stored, so `GetView` measures the text on each call. Null and empty differ: a null
 * pointer converts to a null string, an empty text to an empty one.
 */
#include "Core/Types/String.h"

#include "Core/FailAssertion.h"
#include "Core/SuperFastHash.h"
#include "Core/Types/Collections/ValBuffer.h"

#include <cerrno>
#include <clocale>
#include <cwchar>
#include <cwctype>
#include <new>

#include <unicode/uchar.h>

namespace Core::Types {

namespace {

using View = std::u32string_view;

/// A counted block: the number of holders, then the characters and their 0.
struct BlockHead {
    std::atomic<int32_t> count;
};
// The characters start right behind the head, so `Count` finds it by stepping back by one head.
static_assert(sizeof(BlockHead) == sizeof(char32_t));

/// Numbers are read alike in every country.
locale_t NumberLocale() {
    // Made once, on first use, and kept until the program ends.
    static const locale_t locale = newlocale(LC_ALL_MASK, "C", nullptr);
    return locale;
}

/// The C library's wide characters have 32 bits here, too.
const wchar_t* AsWide(const char32_t* text) {
    static_assert(sizeof(wchar_t) == sizeof(char32_t));
    return reinterpret_cast<const wchar_t*>(text);
}

template <typename T>
OwnedBuffer<T> MakeBuffer(size_t count) {
    // Null when `malloc` fails; callers check or assert it.
    return OwnedBuffer<T>(static_cast<T*>(std::malloc(count * sizeof(T))));
}

/// The text with a 0 at its end, and blanks for characters from the limit on.
template <typename T>
OwnedBuffer<T> Narrow(View text, char32_t limit) {
    auto buffer = MakeBuffer<T>(text.size() + 1);
    if (!buffer)
        return nullptr;
    T* const end = std::transform(text.begin(), text.end(), buffer.get(), [limit](char32_t character) {
        // One character gives one unit, so indexes stay the same in the narrowed text.
        return static_cast<T>(character < limit ? character : U' ');
    });
    *end = 0;
    return buffer;
}

bool IsBlank(char32_t character) {
    return character == U'\t' || character == U'\n' || character == U'\r' || character == U' ';
}

bool IsDigit(char32_t character) {
    return character >= U'0' && character <= U'9';
}

char32_t Lower(char32_t character) {
    // A simple mapping of one character to one, so lowering never changes the length of a text.
    return static_cast<char32_t>(u_tolower(static_cast<UChar32>(character)));
}

/// The text in the quotes that begin at the index, which moves past their end.
std::u32string ReadQuoted(View text, size_t& index) {
    std::u32string field;
    for (++index; index < text.size(); ++index) {
        // A doubled quote stands for one: the index moves to the second quote, which is then added
        // as text. Any other quote ends the field, with the index just behind it. So "a""b" gives
        // a"b. Without a closing quote the field runs to the end of the text.
        if (text[index] == U'"' && !text.substr(++index).starts_with(U'"'))
            break;
        field += text[index];
    }
    return field;
}

bool IsHighSurrogate(char32_t unit) {
    return unit >= 0xD800 && unit <= 0xDBFF;
}

bool IsLowSurrogate(char32_t unit) {
    return unit >= 0xDC00 && unit <= 0xDFFF;
}

/// Bytes of the sequence that a lead byte begins; 0 for a byte that can't begin one.
int SequenceLength(uint8_t lead) {
    if (lead < 0x80 || lead >= 0xFE)
        return 1;
    if (lead < 0xC0)
        return 0;
    return lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : lead < 0xF8 ? 4 : lead < 0xFC ? 5 : 6;
}

/// Decodes the sequence at `text`, which is known to be whole.
char32_t DecodeSequence(const uint8_t* text, int length) {
    if (length == 1)
        return text[0] < 0x80 ? text[0] : 0;
    // The mask keeps the lead byte's payload, and each further byte adds six bits. For E2 82 AC
    // the lead gives 2, then 2 << 6 | 2 is 0x82, and 0x82 << 6 | 0x2C is 0x20AC.
    char32_t value = text[0] & (0x7F >> length);
    for (int i = 1; i < length; ++i)
        value = value << 6 | (text[i] & 0x3F);
    return value;
}

/// Code points of a UTF-8 text up to its end or first 0, or -1 when it is malformed.
int64_t CountUtf8(const uint8_t* text, size_t end, size_t* bytes) {
    size_t position = 0;
    int64_t count = 0;
    while (position < end && text[position]) {
        const int size = SequenceLength(text[position]);
        // This check comes before the bytes behind the lead are read, so a sequence cut off at the
        // end is never read past it.
        if (size == 0 || static_cast<size_t>(size) > end - position)
            return -1;
        for (int i = 1; i < size; ++i) {
            // Each further byte must have the form 10xxxxxx. A 0 inside a sequence fails here too.
            if ((text[position + i] & 0xC0) != 0x80)
                return -1;
        }
        position += size;
        ++count;
    }
    *bytes = position;
    return count;
}

uint32_t Utf8Length(char32_t character) {
    return character <= 0x7F        ? 1
           : character <= 0x7FF     ? 2
           : character <= 0xFFFF    ? 3
           : character <= 0x1FFFFF  ? 4
           : character < 0x4000000  ? 5
           : character < 0x80000000 ? 6
                                    : 0;
}

char* EncodeUtf8(char32_t character, char* destination) {
    // Must agree with `GetUtf8Size`, which sizes the buffer by the same function. A character of
    // length 0 writes nothing.
    const uint32_t length = Utf8Length(character);
    if (length == 1)
        *destination = static_cast<char>(character);
    if (length <= 1)
        return destination + length;
    // Fills from the back, six bits at a time, until only the lead byte's bits are left in
    // `character`.
    for (uint32_t i = length - 1; i > 0; --i) {
        destination[i] = static_cast<char>(0x80 | (character & 0x3F));
        character >>= 6;
    }
    // The low byte of the shifted mask has as many leading ones as the sequence has bytes: 0xFF00
    // >> 3 ends in 0xE0. For U+20AC, 2 is left, and the lead byte becomes 0xE2.
    destination[0] = static_cast<char>(0xFF00 >> length | character);
    return destination + length;
}

/// A number begins with a digit, or with a minus sign before one.
bool StartsNumber(const char32_t* text) {
    return IsDigit(text[0]) || (text[0] == U'-' && IsDigit(text[1]));
}

View NextToken(const char32_t* text, bool allowDecimal) {
    // The text must not be at its end. Starting at 1 takes in a minus sign, and makes sure that
    // `CompareNatural` always moves on.
    size_t length = 1;
    if (!StartsNumber(text)) {
        while (text[length] && !StartsNumber(text + length))
            ++length;
        return {text, length};
    }
    // Only the first point belongs to the number: "1.2.3" gives "1.2", then ".", then "3". Without
    // decimals the flag is set from the start, and the number ends before any point.
    for (bool decimal = !allowDecimal; IsDigit(text[length]) || (text[length] == U'.' && !decimal); ++length)
        decimal |= text[length] == U'.';
    return {text, length};
}

template <typename T>
int CompareValues(T a, T b) {
    return a < b ? -1 : b < a ? 1 : 0;
}

int CompareNumbers(View a, View b) {
    if (a == b)
        return 0;
    // The tokens are views into longer texts, with no 0 behind them, but the C functions need one.
    const std::u32string textA(a), textB(b);
    const wchar_t* wideA = AsWide(textA.c_str());
    const wchar_t* wideB = AsWide(textB.c_str());
    if (a.find(U'.') != View::npos || b.find(U'.') != View::npos)
        return CompareValues(wcstod_l(wideA, nullptr, NumberLocale()),
                             wcstod_l(wideB, nullptr, NumberLocale()));
    // Signed only when one of them is negative, so that positive numbers can use all 64 bits.
    // "007" and "7" are equal here.
    if (a[0] == U'-' || b[0] == U'-')
        return CompareValues(std::wcstoll(wideA, nullptr, 10), std::wcstoll(wideB, nullptr, 10));
    return CompareValues(std::wcstoull(wideA, nullptr, 10), std::wcstoull(wideB, nullptr, 10));
}

int CompareTexts(View a, View b) {
    for (size_t i = 0; i < std::min(a.size(), b.size()); ++i) {
        if (const int order = CompareValues(Lower(a[i]), Lower(b[i])))
            return order;
    }
    // When one text begins the other, the shorter comes first.
    return CompareValues(a.size(), b.size());
}

uint8_t HexValue(char32_t character) {
    if (IsDigit(character))
        return static_cast<uint8_t>(character - U'0');
    // Setting this bit turns A to F into a to f. What is no hex digit counts as 0.
    const char32_t letter = character | 0x20;
    return letter >= U'a' && letter <= U'f' ? static_cast<uint8_t>(letter - U'a' + 10) : 0;
}

constexpr char32_t Empty[] = U"";

} // namespace

// Ownership

std::atomic<int32_t>& String::Count() const {
    // Only for counted strings: other characters have no head before them.
    auto* head = reinterpret_cast<BlockHead*>(const_cast<char32_t*>(characters_)) - 1;
    return head->count;
}

/// A private block for `length` characters. The caller fills them in; the 0 stands already.
String String::Allocate(uint32_t length, char32_t** characters) {
    // One character more than the length, for the closing 0.
    void* block = ::operator new(sizeof(BlockHead) + (static_cast<size_t>(length) + 1) * sizeof(char32_t));
    // The count starts at 1, for the string returned below.
    new (block) BlockHead{1};
    *characters = reinterpret_cast<char32_t*>(static_cast<BlockHead*>(block) + 1);
    (*characters)[length] = 0;
    String result;
    result.characters_ = *characters;
    result.counted_ = true;
    return result;
}

void String::Release() {
    // `fetch_sub` returns the count before the subtraction, so 1 means that this was the last
    // holder. The ordering lets that holder see what the others did with the block before it frees
    // it.
    if (counted_ && Count().fetch_sub(1, std::memory_order_acq_rel) == 1)
        ::operator delete(&Count());
    characters_ = nullptr;
    counted_ = false;
}

String::String(const String& other) : characters_(other.characters_), counted_(other.counted_) {
    // Relaxed is enough: `other` holds the block during the copy, so the count can't fall to 0
    // meanwhile.
    if (counted_)
        Count().fetch_add(1, std::memory_order_relaxed);
}

String::String(String&& other) noexcept
    : characters_(std::exchange(other.characters_, nullptr)), counted_(std::exchange(other.counted_, false)) {
}

String& String::operator=(const String& other) {
    // Strings that share a block, or are the same object, need no change of the count.
    if (characters_ != other.characters_)
        *this = String(other);
    return *this;
}

String& String::operator=(String&& other) noexcept {
    // Works for a move to itself too: the content goes to `taken` and comes back with the swaps.
    // Otherwise `taken` leaves with the old content.
    String taken(std::move(other)); // The source is left null.
    std::swap(characters_, taken.characters_);
    std::swap(counted_, taken.counted_);
    return *this;
}

void String::MakeUnique() {
    // Uncounted characters are copied as well, since they belong to no block that could be written
    // to. Null stays null.
    if (characters_ && (!counted_ || Count().load(std::memory_order_acquire) > 1))
        *this = Concatenate(GetView(), {});
}

String String::Concatenate(View a, View b, View c) {
    // The views may lie in the block of the string that is about to be assigned: they are read in
    // full before the result replaces it.
    char32_t* out;
    String result = Allocate(static_cast<uint32_t>(a.size() + b.size() + c.size()), &out);
    out = std::ranges::copy(a, out).out;
    out = std::ranges::copy(b, out).out;
    std::ranges::copy(c, out);
    return result;
}

// Conversion

String String::FromLatin1(const char* text, int32_t length) {
    if (!text)
        return {};
    // Text ends at its first 0 even when the length reaches further; a negative length means up to
    // the 0.
    const size_t count = length < 0 ? std::strlen(text) : strnlen(text, static_cast<size_t>(length));
    char32_t* out;
    String result = Allocate(static_cast<uint32_t>(count), &out);
    // Through `uint8_t`, so that 0xE9 becomes U+00E9 and not a number with its upper bits set.
    std::transform(text, text + count, out, [](char byte) { return static_cast<uint8_t>(byte); });
    return result;
}

String String::FromUtf8(const char* text, int32_t length) {
    if (!text)
        return {};
    return FromUtf8(std::string_view(text, length < 0 ? std::strlen(text) : static_cast<size_t>(length)));
}

String String::FromUtf8(std::string_view text) {
    if (!text.data())
        return {};
    const auto* bytes = reinterpret_cast<const uint8_t*>(text.data());
    size_t size = 0;
    // The first pass checks the text and counts its characters. That gives the block its exact
    // size, and lets the second pass decode without checks.
    const int64_t count = CountUtf8(bytes, text.size(), &size);
    // A malformed text gives null as a whole, not the part before the error.
    if (count < 0)
        return {};
    char32_t* out;
    String result = Allocate(static_cast<uint32_t>(count), &out);
    for (size_t position = 0; position < size;) {
        const int step = SequenceLength(bytes[position]);
        *out++ = DecodeSequence(bytes + position, step);
        position += step;
    }
    return result;
}

String String::FromUtf16(const char16_t* text, int32_t length) {
    if (!text)
        return {};
    const size_t end = length < 0 ? SIZE_MAX : static_cast<size_t>(length);
    size_t size = 0;
    uint32_t count = 0;
    // Counts characters and units apart, for a pair of surrogates is two units but one character.
    // The text ends before the first surrogate without a partner, and what stands before it is
    // kept.
    for (; size < end && text[size] && !IsLowSurrogate(text[size]); ++size, ++count) {
        if (!IsHighSurrogate(text[size]))
            continue;
        if (size + 1 >= end || !IsLowSurrogate(text[size + 1]))
            break;
        ++size;
    }
    char32_t* out;
    String result = Allocate(count, &out);
    for (size_t i = 0; i < size; ++i) {
        char32_t unit = text[i];
        // D83D DE00 gives 0x3D << 10 | 0x200, which is 0xF600, and with 0x10000 added U+1F600. The
        // next unit is surely there: the first pass stopped before any lone surrogate.
        if (IsHighSurrogate(unit))
            unit = ((unit & 0x3FF) << 10 | (text[++i] & 0x3FF)) + 0x10000;
        *out++ = unit;
    }
    return result;
}

String String::FromUcs2(const char16_t* text, int32_t length) {
    if (!text)
        return {};
    uint32_t count = 0;
    // Each unit is a character of its own: surrogates are copied, not joined as in `FromUtf16`.
    while ((length < 0 || count < static_cast<uint32_t>(length)) && text[count])
        ++count;
    char32_t* out;
    String result = Allocate(count, &out);
    std::copy(text, text + count, out);
    return result;
}

String String::FromUtf32(const char32_t* text, int32_t length) {
    if (!text)
        return {};
    uint32_t count = 0;
    while ((length < 0 || count < static_cast<uint32_t>(length)) && text[count])
        ++count;
    return Concatenate({text, count}, {});
}

OwnedBuffer<char> String::ToAscii() const {
    if (!characters_)
        return nullptr;
    auto asciiString = Narrow<char>(GetView(), 0x80);
    CORE_ASSERT(asciiString);
    return asciiString;
}

OwnedBuffer<char> String::ToUcs1() const {
    if (!characters_)
        return nullptr;
    auto ucs1String = Narrow<char>(GetView(), 0x100);
    CORE_ASSERT(ucs1String);
    return ucs1String;
}

OwnedBuffer<char16_t> String::ToUcs2() const {
    if (!characters_)
        return nullptr;
    auto ucs2String = Narrow<char16_t>(GetView(), 0x10000);
    CORE_ASSERT(ucs2String);
    return ucs2String;
}

OwnedBuffer<char16_t> String::ToUtf16() const {
    if (!characters_)
        return nullptr;
    // Starts at 1 for the closing 0.
    size_t units = 1;
    for (const char32_t character : GetView()) {
        // These have no form in UTF-16. One of them makes the whole result null, before anything
        // is allocated.
        if (IsHighSurrogate(character) || IsLowSurrogate(character) || character > 0x10FFFF)
            return nullptr;
        units += character > 0xFFFF ? 2 : 1;
    }
    auto result = MakeBuffer<char16_t>(units);
    CORE_ASSERT(result);
    char16_t* out = result.get();
    for (const char32_t character : GetView()) {
        // U+1F600 less 0x10000 is 0xF600: its upper ten bits, 0x3D, give D83D, and its lower ten,
        // 0x200, give DE00. The subtraction doesn't touch the lower ten bits, so the second unit
        // does without it.
        if (character > 0xFFFF) {
            *out++ = static_cast<char16_t>(0xD800 | ((character - 0x10000) >> 10 & 0x3FF));
            *out++ = static_cast<char16_t>(0xDC00 | (character & 0x3FF));
        } else {
            *out++ = static_cast<char16_t>(character);
        }
    }
    *out = 0;
    return result;
}

OwnedBuffer<char> String::ToUtf8(uint32_t* size) const {
    // Counts the closing 0, and is 0 for null alone.
    const uint32_t needed = GetUtf8Size();
    if (size)
        *size = needed;
    if (!characters_)
        return nullptr;
    auto result = MakeBuffer<char>(needed);
    CORE_ASSERT(result);
    WriteUtf8(result.get());
    return result;
}

OwnedBuffer<char32_t> String::ToUtf32() const {
    if (!characters_)
        return nullptr;
    const View view = GetView();
    auto result = MakeBuffer<char32_t>(view.size() + 1);
    CORE_ASSERT(result);
    std::copy_n(characters_, view.size() + 1, result.get());
    return result;
}

uint32_t String::GetUtf8Size() const {
    if (!characters_)
        return 0;
    uint32_t size = 1;
    for (const char32_t character : GetView())
        size += Utf8Length(character);
    return size;
}

// The destination must have room for `GetUtf8Size` bytes, the closing 0 included.
void String::WriteUtf8(char* destination) const {
    if (!characters_)
        return;
    for (const char32_t character : GetView())
        destination = EncodeUtf8(character, destination);
    *destination = 0;
}

std::string String::ToStdString() const {
    // The size without the closing 0. `WriteUtf8` puts its 0 where the `std::string` keeps its
    // own. Null gives an empty string.
    std::string result(characters_ ? GetUtf8Size() - 1 : 0, '\0');
    if (!result.empty())
        WriteUtf8(result.data());
    return result;
}

// Queries

uint32_t String::GetLength() const {
    return static_cast<uint32_t>(GetView().size());
}

View String::GetView() const {
    return characters_ ? View(characters_) : View();
}

bool String::StartsWith(const String& prefix) const {
    // A null prefix matches nothing, an empty one every text but null.
    return characters_ && prefix.characters_ && GetView().starts_with(prefix.GetView());
}

bool String::ParseUInt32(uint32_t* value) const {
    if (IsNullOrEmpty())
        return false;
    const wchar_t* text = AsWide(characters_);
    wchar_t* end = nullptr;
    // The C library sets `errno` on an error but doesn't clear it on success, so an old ERANGE
    // would be taken for a new one.
    errno = 0;
    const unsigned long long number = std::wcstoull(text, &end, 10);
    if (end == text || errno == ERANGE || number > UINT32_MAX)
        return false;
    // The C library turns -18446744073709551615 into 1: only minus zero is a number here.
    if (number != 0 && std::find(text, static_cast<const wchar_t*>(end), L'-') != end)
        return false;
    // Only white space may follow the number: "80 " is read, "80x" is not. The value is written
    // after all checks, and stays as it was when one fails.
    while (*end) {
        if (!std::iswspace(static_cast<wint_t>(*end++)))
            return false;
    }
    if (value)
        *value = static_cast<uint32_t>(number);
    return true;
}

int64_t String::ParseInteger(View text, size_t* end) {
    size_t next = std::min(text.find_first_not_of(U" \t\n\v\f\r"), text.size());
    const bool isNegative = text.substr(next).starts_with(U'-');
    // At most one sign is taken, so "+-5" has no digits where they are expected, and gives 0 with
    // `end` 0.
    if (isNegative || text.substr(next).starts_with(U'+'))
        ++next;
    const size_t firstDigit = next;
    int64_t number = 0; // Negative, for there is one more of these.
    for (; next < text.size() && text[next] >= U'0' && text[next] <= U'9'; ++next) {
        const int64_t digit = text[next] - U'0';
        // The test asks whether the next step would fall below INT64_MIN, without making that
        // step. Once there, the number stays there, while the loop still runs over the remaining
        // digits so that `end` lies behind them.
        number = number < (INT64_MIN + digit) / 10 ? INT64_MIN : number * 10 - digit;
    }
    if (end)
        *end = next > firstDigit ? next : 0;
    // INT64_MIN has no positive counterpart, so it is raised by one before the sign turns:
    // "9223372036854775808" gives INT64_MAX, and with a minus sign exactly INT64_MIN.
    return isNegative ? number : -std::max(number, -INT64_MAX);
}

double String::ParseDouble(uint32_t start, uint32_t* end) const {
    if (!characters_)
        return 0;
    wchar_t* behind = nullptr;
    // `start` must not lie beyond the text. The end is counted from the beginning of the text, not
    // from `start`, and equals `start` when no number stands there.
    const double number = wcstod_l(AsWide(characters_ + start), &behind, NumberLocale());
    if (end)
        *end = static_cast<uint32_t>(behind - AsWide(characters_));
    return number;
}

float String::ParseFloat() const {
    return static_cast<float>(ParseDouble());
}

OwnedBuffer<uint8_t> String::DecodeHex(uint32_t* size) const {
    *size = 0;
    const View view = GetView();
    // Two digits make a byte, so an odd length is refused, with a size of 0. "4fA0" gives 0x4F and
    // 0xA0.
    if (view.empty() || view.size() % 2)
        return nullptr;
    auto bytes = MakeBuffer<uint8_t>(view.size() / 2);
    if (!bytes)
        return nullptr;
    *size = static_cast<uint32_t>(view.size() / 2);
    for (uint32_t i = 0; i < *size; ++i)
        bytes[i] = static_cast<uint8_t>(HexValue(view[2 * i]) << 4 | HexValue(view[2 * i + 1]));
    return bytes;
}

int String::Compare(const String& other, bool caseSensitive) const {
    if (characters_ == other.characters_)
        return 0;
    // Null comes before every text, the empty one included. Two nulls were equal above.
    if (!characters_ || !other.characters_)
        return characters_ ? 1 : -1;
    const char32_t* a = characters_;
    const char32_t* b = other.characters_;
    if (caseSensitive) {
        // Stops at the first difference or where both end. The closing 0 is less than any
        // character, so the shorter text comes first.
        while (*a && *a == *b)
            ++a, ++b;
        return CompareValues(*a, *b);
    }
    // No check for the end of `b` is needed: its 0 differs from any character of `a`, and that
    // returns.
    for (; *a; ++a, ++b) {
        if (const int order = CompareValues(Lower(*a), Lower(*b)))
            return order;
    }
    return *b ? -1 : 0;
}

int String::CompareNatural(const String& other, bool allowDecimal) const {
    const char32_t* a = characters_ ? characters_ : Empty;
    const char32_t* b = other.characters_ ? other.characters_ : Empty;
    while (*a && *b) {
        const bool numberA = StartsNumber(a);
        // Where one has a number and the other has text, the text comes first.
        if (numberA != StartsNumber(b))
            return numberA ? 1 : -1;
        const View tokenA = NextToken(a, allowDecimal);
        const View tokenB = NextToken(b, allowDecimal);
        // For "a10" and "a9" the tokens "a" are equal, then 10 is compared with 9 and decides,
        // where a comparison by character would put "a10" first.
        if (const int order = numberA ? CompareNumbers(tokenA, tokenB) : CompareTexts(tokenA, tokenB))
            return order;
        a += tokenA.size();
        b += tokenB.size();
    }
    return *a ? 1 : *b ? -1 : 0;
}

// Editing

void String::Append(const String& other) {
    // Leaves a null string null. When this one is null and the other has text, the two share its
    // block.
    if (other.IsNullOrEmpty())
        return;
    *this = characters_ ? Concatenate(GetView(), other.GetView()) : other;
}

void String::Insert(uint32_t index, const String& text) {
    const View view = GetView();
    // An index equal to the length appends; one beyond it changes nothing.
    if (text.IsNullOrEmpty() || index > view.size())
        return;
    *this = characters_ ? Concatenate(view.substr(0, index), text.GetView(), view.substr(index)) : text;
}

void String::Remove(uint32_t index, uint32_t count) {
    const View view = GetView();
    // A count that reaches beyond the end takes the rest. The sum below is made in `size_t`, so
    // that a count of 0xFFFFFFFF doesn't wrap round.
    if (index >= view.size() || count == 0)
        return;
    *this =
        Concatenate(view.substr(0, index), view.substr(std::min<size_t>(view.size(), size_t{index} + count)));
}

void String::ReplaceCharacter(char32_t from, char32_t to) {
    // Searching first saves the copy when there is nothing to replace.
    const size_t first = GetView().find(from);
    if (first == View::npos)
        return;
    MakeUnique();
    auto* characters = const_cast<char32_t*>(characters_); // Nobody else holds the block now.
    std::replace(characters + first, characters + GetLength(), from, to);
}

void String::ReplaceAll(const String& find, const String& with) {
    const View view = GetView();
    const View wanted = find.GetView();
    // An empty search text is found everywhere without moving on, so the loop below would not end.
    if (wanted.empty() || view.find(wanted) == View::npos)
        return;
    std::u32string result;
    size_t position = 0;
    // The search goes on behind each match and not in the replacement: "aa" to "b" makes "ba" of
    // "aaa".
    for (size_t found; (found = view.find(wanted, position)) != View::npos;
         position = found + wanted.size()) {
        result += view.substr(position, found - position);
        result += with.GetView();
    }
    *this = Concatenate(result, view.substr(position));
}

String String::SplitAtBlank() {
    const View view = GetView();
    const size_t start = view.find_first_not_of(U' ');
    const size_t blank = start == View::npos ? View::npos : view.find(U' ', start);
    // Without a blank behind the first word nothing is split off: the result is null and the text
    // stays whole.
    if (blank == View::npos)
        return {};
    // "  ab cd" gives "ab" and leaves "cd". Only one blank is dropped behind the word; further
    // ones stay in front of the rest.
    String word = Substring(static_cast<uint32_t>(start), static_cast<uint32_t>(blank));
    *this = SubstringFrom(static_cast<uint32_t>(blank) + 1);
    return word;
}

Collections::ValBuffer<String> String::Split(const String& separators, bool quotes, bool keepEmpty) const {
    const View text = GetView();
    const View marks = separators.GetView();
    Collections::ValBuffer<String> fields;
    for (size_t index = 0; index < text.size(); ++index) {
        if (!keepEmpty)
            index = std::min(text.find_first_not_of(marks, index), text.size());
        if (quotes && text.substr(index).starts_with(U'"')) {
            const std::u32string field = ReadQuoted(text, index);
            fields.Add(FromUtf32(field.data(), static_cast<int32_t>(field.size())));
            // The index stands right behind the closing quote, and the loop's step skips the
            // character there, normally the separator.
            continue;
        }
        const size_t end = std::min(text.find_first_of(marks, index), text.size());
        const View field =
            text.substr(index, end - index); // Asking `Substring` would measure the text each time.
        fields.Add(field.size() == text.size() ? *this : field.empty() ? Empty : Concatenate(field, {}));
        // The index is left on the separator, and the loop's step goes past it.
        index = end;
    }
    return fields;
}

String String::Substring(uint32_t start, uint32_t end) const {
    const View view = GetView();
    // The end is exclusive. A range that doesn't fit gives null, while an empty range that fits
    // gives an empty text.
    if (!characters_ || start > end || end > view.size())
        return {};
    if (start == 0 && end == view.size())
        return *this;
    if (start == end)
        return Empty;
    return Concatenate(view.substr(start, end - start), {});
}

String String::SubstringFrom(uint32_t start) const {
    return start == 0 ? *this : Substring(start, GetLength());
}

String String::TrimStart() const {
    const View view = GetView();
    const auto first = std::ranges::find_if_not(view, IsBlank);
    return SubstringFrom(static_cast<uint32_t>(first - view.begin()));
}

String String::TrimEnd() const {
    const View view = GetView();
    const auto last = std::find_if_not(view.rbegin(), view.rend(), IsBlank);
    // The distance from the last character kept to the reverse end is the length to keep: 3 for "
    // ab ", 0 when all are blanks.
    return Substring(0, static_cast<uint32_t>(view.rend() - last));
}

String String::Transform(const std::function<char32_t(char32_t)>& function) const {
    const View view = GetView();
    for (size_t i = 0; i < view.size(); ++i) {
        const char32_t changed = function(view[i]);
        // As long as nothing changes, nothing is allocated, and an unchanged text is returned with
        // its block shared.
        if (changed == view[i])
            continue;
        char32_t* out;
        String result = Allocate(static_cast<uint32_t>(view.size()), &out);
        std::copy_n(view.begin(), i, out);
        out[i] = changed;
        // Goes on behind the changed character, so the function is called once for each one.
        // `std::cref` saves a copy of the function object.
        std::transform(view.begin() + i + 1, view.end(), out + i + 1, std::cref(function));
        return result;
    }
    return *this;
}

String String::ToLower() const {
    return Transform(Lower);
}

void String::UpdateHash(uint32_t& state) const {
    uint32_t size = 0;
    // The hash is taken over the UTF-8 bytes, and the size includes the closing 0, so that byte is
    // hashed too. Null hands over no bytes.
    const OwnedBuffer<char> text = ToUtf8(&size);
    UpdateSuperFastHash(state, text.get(), static_cast<int32_t>(size));
}

} // namespace Core::Types
