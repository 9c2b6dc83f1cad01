/*
 * Stores typed settings as bytes under keys in a small file. The readers and writers for bools and
 * strings only convert; ReadBinary, WriteBinary and Delete do the work on the file, each with a
 * PreferencesFile that lives for one call. Writing and deleting hold a lock shared by all objects
 * from loading to saving.
 */
#include "Core/NativePreferences.h"

#include "Core/PreferencesFile.h"
#include "Core/Process.h"
#include "Core/Types/StringFormatter.h"

#include <algorithm>
#include <mutex>

namespace Core {

using Types::String;

namespace {

/// Between reading a file and writing it, no other thread may do the same.
std::mutex changing;

} // namespace

String NativePreferences::GetPath(bool create) const {
    // Only a null section means "none": then the file lies in the company's folder and bears the
    // product's name. Otherwise the product has a folder of its own, with a file for the section.
    String folder = Process::GetUserDataFolder(company_, create);
    if (folder.IsNull() || section_.IsNull())
        return folder.IsNull() ? folder : Types::Format(U"{0}/{1}.cfg", folder, product_);
    folder = Process::GetUserDataFolder(Types::Format(U"{0}/{1}", company_, product_), create);
    return folder.IsNull() ? folder : Types::Format(U"{0}/{1}.cfg", folder, section_);
}

bool NativePreferences::Has(const String& key) const {
    std::vector<uint8_t> bytes;
    return ReadBinary(key, bytes);
}

bool NativePreferences::ReadBinary(const String& key, std::vector<uint8_t>& bytes) const {
    const String path = GetPath(false);
    if (path.IsNull())
        return false;
    const auto file = PreferencesFile::Create();
    file->Load(path);
    return PreferencesFile::FilePreferences(file, nullptr).ReadBinary(key, bytes);
}

bool NativePreferences::ReadBinaryInto(const String& key, void* buffer, uint32_t size) const {
    std::vector<uint8_t> bytes;
    // The size must match exactly. The buffer stays untouched on failure, so a caller may put a
    // default there beforehand.
    if (!ReadBinary(key, bytes) || bytes.size() != size)
        return false;
    std::ranges::copy(bytes, static_cast<uint8_t*>(buffer));
    return true;
}

bool NativePreferences::ReadBool(const String& key, bool& value) const {
    uint8_t byte = 0;
    if (!ReadBinaryInto(key, &byte, 1))
        return false;
    value = byte != 0;
    return true;
}

bool NativePreferences::ReadString(const String& key, String& value) const {
    std::vector<uint8_t> bytes;
    // Strings are stored as UTF-16 units with a closing 0, so fewer than two bytes or an odd
    // number can't be one.
    if (!ReadBinary(key, bytes) || bytes.size() < 2 || bytes.size() % 2)
        return false;
    std::vector<char16_t> text(bytes.size() / 2);
    std::memcpy(text.data(), bytes.data(), bytes.size());
    // FromUtf16 gets no length; without this closing 0 it would read past the end.
    if (text.back() != 0)
        return false;
    value = String::FromUtf16(text.data());
    return true;
}

bool NativePreferences::WriteBinary(const String& key, const void* bytes, uint32_t size) {
    // Without the lock, two threads could load the same state, and the later save would undo the
    // other's change. It isn't recursive, so a caller must not hold it already.
    const std::lock_guard lock(changing);
    const String path = GetPath(true);
    if (path.IsNull())
        return false;
    const auto file = PreferencesFile::Create();
    file->Load(path);
    PreferencesFile::FilePreferences(file, nullptr).WriteBinary(key, bytes, size);
    return file->Save(path);
}

bool NativePreferences::WriteBool(const String& key, bool value) {
    const uint8_t byte = value;
    return WriteBinary(key, &byte, 1);
}

bool NativePreferences::WriteString(const String& key, const String& value) {
    const auto text = (value.IsNull() ? String(U"") : value).ToUtf16();
    if (!text)
        return false;
    // The closing 0 is stored too, since ReadString insists on it: "de" makes three units, or 6
    // bytes.
    const size_t units = std::char_traits<char16_t>::length(text.get()) + 1;
    return WriteBinary(key, text.get(), static_cast<uint32_t>(2 * units));
}

bool NativePreferences::Delete(const String& key) {
    const std::lock_guard lock(changing);
    const String path = GetPath(false);
    if (path.IsNull())
        return false;
    const auto file = PreferencesFile::Create();
    file->Load(path);
    // The file is written only when Delete reports success.
    return PreferencesFile::FilePreferences(file, nullptr).Delete(key) && file->Save(path);
}

} // namespace Core
