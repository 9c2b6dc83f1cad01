#include "Platform/Gx/ShaderSource.h"

#include <algorithm>

namespace Platform::Gx {

namespace {

/// The name in a line of the form #include "name"; empty in any other line.
std::string GetIncluded(std::string_view line) {
    constexpr std::string_view directive = "#include \"";
    line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
    if (!line.starts_with(directive))
        return {};
    line.remove_prefix(directive.size());
    return std::string(line.substr(0, line.find('"')));
}

/// Without std140 the device may lay out blocks in its own way. The extension lets vertex programs choose the
/// layer of the target, where the device can do that.
constexpr std::string_view Head = "#version 450 core\n"
                                  "#extension GL_ARB_shader_viewport_layer_array : enable\n"
                                  "layout(std140) uniform;\n";

} // namespace

ShaderSource::ShaderSource(std::string_view source, const ReadFile& read) : text(Head), files{""} {
    Add(source, 0, read);
}

void ShaderSource::Add(std::string_view part, size_t file, const ReadFile& read) {
    const auto mark = [&](size_t line) {
        text += "#line " + std::to_string(line) + " " + std::to_string(file) + "\n";
    };
    mark(1);
    for (size_t number = 1; !part.empty(); ++number) {
        const size_t end = std::min(part.find('\n'), part.size());
        const std::string_view line = part.substr(0, end);
        part.remove_prefix(std::min(end + 1, part.size()));
        if (const std::string name = GetIncluded(line); !name.empty()) {
            Include(name, read);
            mark(number + 1);
        } else {
            text.append(line) += '\n';
        }
    }
}

void ShaderSource::Include(const std::string& name, const ReadFile& read) {
    if (std::ranges::find(files, name) != files.end())
        return;
    std::string included;
    if (!read(name, included)) {
        missing = missing.empty() ? name : missing;
        return;
    }
    files.push_back(name);
    Add(included, files.size() - 1, read);
}

} // namespace Platform::Gx
