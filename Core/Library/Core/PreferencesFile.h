#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Preferences.h"
#include "Core/Types/Ref.h"

#include <map>

namespace Core {

/// Settings in sections, kept in memory and stored as a small UTF-8 text file. One thread at a time.
///
///   1                      the version
///   ! any text             a comment
///   c Window               the section of what follows; "c" alone is the one with the null name
///   1 Maximized            a truth value, here true
///   s Title=a text
///   x Colour=00FF7F        bytes, and texts with control characters
///   #                      the end of what was saved: a file without it was cut, and counts for nothing.
///                          What people add behind it counts, too
class PreferencesFile : public ReferenceCounted {
public:
    class FilePreferences;

    static Types::Ref<PreferencesFile> Create() { return Types::MakeRef<PreferencesFile>(); }

    /// Adds what the file holds, or its ".bak" copy when the file is not complete. Neither: nothing. One that
    /// was cut is kept as ".old".
    void Load(const Types::String& path);
    /// The file changes as a whole or, with the result false, not at all.
    [[nodiscard]] bool Save(const Types::String& path) const;

    /// Set by every change, loading included, and cleared by the owner only.
    bool IsDirty() const { return dirty_; }
    void SetDirty(bool dirty) { dirty_ = dirty; }

    void Parse(IO::StreamReader& reader);
    void Write(IO::StreamWriter& writer) const;

private:
    struct Entry {
        std::vector<uint8_t> bytes;
        bool isText = true;
    };
    using Section = std::map<Types::String, Entry>;

    const Entry* Find(const Types::String& section, const Types::String& key) const;
    void Put(const Types::String& section, const Types::String& key, std::vector<uint8_t> bytes, bool isText);
    bool Remove(const Types::String& section, const Types::String& key);

    static void ParseValue(FilePreferences& section, const Types::String& line);
    static void WriteEntry(IO::StreamWriter& writer, const Types::String& key, const Entry& entry);

    std::map<Types::String, Section> sections_;
    bool dirty_ = false;
};

/// One section of a settings file, which it shares.
class PreferencesFile::FilePreferences : public Preferences {
public:
    FilePreferences(Types::Ref<PreferencesFile> file, Types::String section)
        : file_(std::move(file)), section_(std::move(section)) {}

    bool Has(const Types::String& key) const override;
    bool ReadBinary(const Types::String& key, std::vector<uint8_t>& bytes) const override;
    bool ReadBinaryInto(const Types::String& key, void* buffer, uint32_t size) const override;
    bool ReadBool(const Types::String& key, bool& value) const override;
    bool ReadString(const Types::String& key, Types::String& value) const override;
    bool WriteBinary(const Types::String& key, const void* bytes, uint32_t size) override;
    bool WriteBool(const Types::String& key, bool value) override;
    /// The null String deletes the value.
    bool WriteString(const Types::String& key, const Types::String& value) override;
    bool Delete(const Types::String& key) override;

private:
    Types::Ref<PreferencesFile> file_;
    Types::String section_;
};

} // namespace Core
