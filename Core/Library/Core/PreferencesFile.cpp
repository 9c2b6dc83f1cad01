/*
 * Keeps settings in memory as bytes by section and key, and stores them as text with one line for
 * each value. The first character of a line tells its kind: c opens a section, 0 and 1 are truth
 * values, s is text and x is hexadecimal bytes. Load chooses a complete file and feeds its lines
 * through the same write methods that callers use. FilePreferences is a view of one section; the
 * values themselves stay in the PreferencesFile, where Put and Remove note changes in dirty_.
 */
#include "Core/PreferencesFile.h"

#include "Core/IO/File.h"
#include "Core/IO/FileStreamReader.h"
#include "Core/IO/FileStreamWriter.h"

#include <algorithm>
#include <cstring>
#include <string_view>
#include <tuple>

namespace Core {

using IO::File;
using Types::String;

namespace {

/// A file that was cut has no end line.
bool IsComplete(const String& path) {
    File file(path);
    IO::FileStreamReader reader(file);
    while (!reader.IsFailed() && reader.GetRemaining() > 0) {
        // No value can be mistaken for the end line, since the lines of values begin with their
        // kind.
        if (reader.ReadUtf8Line().Trim() == U"#")
            return true;
    }
    return false;
}

/// Whoever can read the file can read the copy, and nobody else.
void KeepCopy(const String& path) {
    const String copy = path + String(U".old");
    // An empty file has nothing to keep, and must not push out an earlier copy.
    if (File::GetSize(path) == 0)
        return;
    File::Delete(copy);
    // A failed copy is ignored, so that it doesn't keep the settings from being loaded.
    std::ignore = File::Copy(path, copy);
}

void WriteText(IO::StreamWriter& writer, const char* text) {
    writer.Write(text, static_cast<uint32_t>(std::strlen(text)));
}

} // namespace

void PreferencesFile::Load(const String& path) {
    const String backup = path + String(U".bak");
    const bool complete = IsComplete(path);
    // Done before anything else and even when the .bak is complete, because the next Save replaces
    // the damaged file.
    if (!complete)
        KeepCopy(path);
    // With neither file complete nothing is parsed, and the values in memory stay as they are.
    if (!complete && !IsComplete(backup))
        return;
    File file(complete ? path : backup);
    IO::FileStreamReader reader(file);
    Parse(reader);
    // A complete main file makes the .bak superfluous. When the values came from the .bak, it
    // stays until a Save has succeeded.
    if (complete)
        File::Delete(backup);
}

bool PreferencesFile::Save(const String& path) const {
    // On failure the .bak is left alone, as it may be the only complete file.
    if (!IO::FileStreamWriter::Replace(path, [this](IO::StreamWriter& writer) { Write(writer); }))
        return false;
    File::Delete(path + String(U".bak"));
    return true;
}

void PreferencesFile::Parse(IO::StreamReader& reader) {
    // The first line must be exactly 1, or nothing is loaded.
    if (reader.ReadUtf8Line() != String(U"1"))
        return;
    String section;
    while (!reader.IsFailed() && reader.GetRemaining() > 0) {
        const String line = reader.ReadUtf8Line();
        if (line.IsNullOrEmpty())
            continue;
        // A lone c opens the unnamed section, and "c Audio" opens Audio. The line still goes on to
        // ParseValue, which ignores it like comments, the end line and unknown kinds.
        if (line[0] == U'c')
            section = line.GetLength() < 2 ? String() : line.SubstringFrom(1).Trim();
        FilePreferences preferences(this, section);
        ParseValue(preferences, line);
    }
}

void PreferencesFile::ParseValue(FilePreferences& section, const String& line) {
    const char32_t kind = line[0];
    // Truth values have no "=": the line "1 Muted" stores true under Muted.
    if (kind == U'0' || kind == U'1') {
        section.WriteBool(line.SubstringFrom(1).Trim(), kind == U'1');
        return;
    }
    // The first "=" divides the line. Keys hold none, so a value may: "s Name=a=b" has the value
    // a=b.
    const size_t equals = line.GetView().find(U'=');
    if ((kind != U's' && kind != U'x') || equals == std::u32string_view::npos)
        return;
    const String key = line.Substring(1, static_cast<uint32_t>(equals)).Trim();
    // Unlike the key, the value isn't trimmed, so spaces at either end of a text survive.
    const String value = line.SubstringFrom(static_cast<uint32_t>(equals) + 1);
    if (kind == U's') {
        section.WriteString(key, value);
        return;
    }
    uint32_t size = 0;
    const auto bytes = value.DecodeHex(&size);
    section.WriteBinary(key, bytes.get(), size);
}

void PreferencesFile::Write(IO::StreamWriter& writer) const {
    // The 1 must come first, because Parse checks it before all else.
    WriteText(writer, "1\n\n! Don't manually edit this file\n\n");
    for (const auto& [name, entries] : sections_) {
        WriteText(writer, name.IsNullOrEmpty() ? "\nc" : "\nc ");
        writer.WriteUtf8(name);
        WriteText(writer, "\n");
        for (const auto& [key, entry] : entries)
            WriteEntry(writer, key, entry);
    }
    // Written last, so that a file cut at an earlier point lacks it and fails IsComplete.
    WriteText(writer, "\n#\n");
}

void PreferencesFile::WriteEntry(IO::StreamWriter& writer, const String& key, const Entry& entry) {
    const auto& bytes = entry.bytes;
    // A single byte of 0 or 1 is written as a truth value, whichever method stored it, and is
    // loaded as the same byte. The text "1" isn't affected, as its byte is 0x31.
    if (bytes.size() == 1 && bytes[0] <= 1) {
        WriteText(writer, bytes[0] ? "1 " : "0 ");
        writer.WriteUtf8(key);
        WriteText(writer, "\n");
        return;
    }
    // A line break inside a text would split its line, so texts with control characters are
    // written in hexadecimal: a, line feed, b becomes 610A62. After loading they no longer count
    // as text, but ReadString works on the bytes and gives the same result.
    const bool plain = entry.isText && std::ranges::none_of(bytes, [](uint8_t byte) { return byte < 0x20; });
    WriteText(writer, plain ? "s " : "x ");
    writer.WriteUtf8(key);
    WriteText(writer, "=");
    if (plain) {
        writer.Write(bytes.data(), static_cast<uint32_t>(bytes.size()));
    } else {
        for (const uint8_t byte : bytes) {
            // The upper four bits come first, so 0x2F becomes 2F. The array has no closing zero,
            // hence the explicit length.
            const char digits[] = {"0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
            writer.Write(digits, 2);
        }
    }
    WriteText(writer, "\n");
}

// The pointer leads into sections_, so it is meant for use at once, before the next change.
const PreferencesFile::Entry* PreferencesFile::Find(const String& section, const String& key) const {
    const auto entries = sections_.find(section);
    if (entries == sections_.end())
        return nullptr;
    const auto entry = entries->second.find(key);
    return entry == entries->second.end() ? nullptr : &entry->second;
}

void PreferencesFile::Put(const String& section, const String& key, std::vector<uint8_t> bytes, bool isText) {
    const auto [entry, isNew] = sections_[section].try_emplace(key);
    // A new entry starts without bytes, so an empty value would look unchanged in the comparison
    // below, although the key has been added.
    if (isNew)
        dirty_ = true;
    // Writing the same bytes again doesn't count as a change, and leaves isText as it was.
    if (entry->second.bytes == bytes)
        return;
    entry->second = {std::move(bytes), isText};
    dirty_ = true;
}

bool PreferencesFile::Remove(const String& section, const String& key) {
    const auto entries = sections_.find(section);
    if (entries == sections_.end())
        return false;
    dirty_ = true;
    const bool removed = entries->second.erase(key) > 0;
    // A section without values is dropped, so that Write gives it no line of its own.
    if (entries->second.empty())
        sections_.erase(entries);
    return removed;
}

bool PreferencesFile::FilePreferences::Has(const String& key) const {
    return file_->Find(section_, key) != nullptr;
}

bool PreferencesFile::FilePreferences::ReadBinary(const String& key, std::vector<uint8_t>& bytes) const {
    const Entry* entry = file_->Find(section_, key);
    if (entry)
        bytes = entry->bytes;
    return entry != nullptr;
}

bool PreferencesFile::FilePreferences::ReadBinaryInto(const String& key, void* buffer, uint32_t size) const {
    const Entry* entry = file_->Find(section_, key);
    // The size is checked before copying, so the buffer is either filled completely or not
    // touched.
    if (!entry || entry->bytes.size() != size)
        return false;
    std::ranges::copy(entry->bytes, static_cast<uint8_t*>(buffer));
    return true;
}

bool PreferencesFile::FilePreferences::ReadBool(const String& key, bool& value) const {
    const Entry* entry = file_->Find(section_, key);
    // Any kind of value can be read this way: it is false when empty or when its first byte is 0.
    // The text "0" therefore reads as true, its byte being 0x30.
    if (entry)
        value = !entry->bytes.empty() && entry->bytes[0] != 0;
    return entry != nullptr;
}

bool PreferencesFile::FilePreferences::ReadString(const String& key, String& value) const {
    const Entry* entry = file_->Find(section_, key);
    if (!entry)
        return false;
    const auto* text = reinterpret_cast<const char*>(entry->bytes.data());
    // A stored empty text comes back as an empty String, not as null, which WriteString takes for
    // a deletion.
    value = entry->bytes.empty() ? String(U"") : String::FromUtf8({text, entry->bytes.size()});
    return true;
}

bool PreferencesFile::FilePreferences::WriteBinary(const String& key, const void* bytes, uint32_t size) {
    const auto* first = static_cast<const uint8_t*>(bytes);
    file_->Put(section_, key, {first, first + size}, false);
    return true;
}

bool PreferencesFile::FilePreferences::WriteBool(const String& key, bool value) {
    // Makes one byte, 0 or 1, which is the form that WriteEntry saves as a truth value.
    file_->Put(section_, key, {value}, false);
    return true;
}

bool PreferencesFile::FilePreferences::WriteString(const String& key, const String& value) {
    // Null removes the value, and the result is that of Delete: false when there was nothing to
    // remove.
    if (value.IsNull())
        return Delete(key);
    const std::string text = value.ToStdString();
    file_->Put(section_, key, {text.begin(), text.end()}, true);
    return true;
}

bool PreferencesFile::FilePreferences::Delete(const String& key) {
    return file_->Remove(section_, key);
}

} // namespace Core
