#pragma once

#include "Core/Types/String.h"

#include <vector>

namespace Core::Windows::Dialogs {

/// The files of one format: "*.jpg;*.jpeg", in either case. "*.*" means all.
class FileFilter {
public:
    FileFilter(Types::String title, const Types::String& patterns);

    /// From pairs of title and patterns, each ended by "#". An odd part at the end counts for nothing.
    static std::vector<FileFilter> Parse(const Types::String& text);

    const Types::String& GetTitle() const { return title_; }
    bool Matches(const Types::String& name) const;
    /// That of the first pattern: "jpg". Empty when it has none, or when it may be any.
    const Types::String& GetExtension() const { return extension_; }

private:
    Types::String title_;
    Types::String extension_;
    std::vector<Types::String> patterns_; ///< in small letters
};

} // namespace Core::Windows::Dialogs
