#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Platform::Gx {

/// A shader as the compiler gets it: version and layout first, and every #include "name" replaced by that
/// file, once. Marks keep the line numbers true; the compiler's messages name the file by its number.
struct ShaderSource {
    /// False when there is no such file.
    using ReadFile = std::function<bool(const std::string& name, std::string& text)>;

    ShaderSource(std::string_view text, const ReadFile& read);

    std::string text;
    std::vector<std::string> files; ///< by number; 0 is the text itself
    std::string missing;            ///< the file that wasn't there; empty when all were

private:
    void Add(std::string_view part, size_t file, const ReadFile& read);
    void Include(const std::string& name, const ReadFile& read);
};

} // namespace Platform::Gx
