/*
 * Matches file names against wildcard patterns such as "*.jpg;*.jpeg". The constructor lowers the
 * patterns once and Matches lowers each name, so the comparison ignores case. Parse makes one
 * filter from each pair of parts; a filter without patterns matches nothing.
 */
#include "Core/Windows/Dialogs/FileFilter.h"

#include "Core/Types/Collections/ValBuffer.h"

#include <algorithm>
#include <string_view>

namespace Core::Windows::Dialogs {

using Types::String;

namespace {

constexpr std::u32string_view Everything = U"*.*";

/// "*" stands for any characters, "?" for one.
bool Fits(std::u32string_view name, std::u32string_view pattern) {
    size_t at = 0;
    size_t next = 0;
    size_t star = pattern.size(); // the last one that was passed, and how far its part of the name goes
    size_t taken = 0;
    while (at < name.size()) {
        if (next < pattern.size() && pattern[next] == U'*') {
            star = next++;
            taken = at;
        } else if (next < pattern.size() && (pattern[next] == U'?' || pattern[next] == name[at])) {
            ++next;
            ++at;
        } else if (star < pattern.size()) {
            // The last star takes one more character and the rest of the pattern starts again
            // after it: with "a.b.jpg" and "*.jpg" the first dot fits, "b" fails against "j", and
            // the star grows until it holds "a.b".
            next = star + 1;
            at = ++taken;
        } else {
            return false;
        }
    }
    // The name is used up, so only stars, which may stand for nothing, can be left.
    return pattern.find_first_not_of(U'*', next) == std::u32string_view::npos;
}

} // namespace

FileFilter::FileFilter(String title, const String& patterns) : title_(std::move(title)) {
    for (const String& pattern : patterns.Split(U";", false, false))
        if (!pattern.IsNullOrEmpty())
            patterns_.push_back(pattern.ToLower());
    if (patterns_.empty())
        return;
    // Drops the "*." in front: "*.jpg" gives "jpg", while "*.*" leaves "*" and so no extension.
    const String first = patterns_.front().SubstringFrom(std::min(patterns_.front().GetLength(), 2u));
    if (first.GetView().find_first_of(U"*?") == std::u32string_view::npos)
        extension_ = first;
}

std::vector<FileFilter> FileFilter::Parse(const String& text) {
    const auto parts = text.Split(U"#", false, true);
    std::vector<FileFilter> filters;
    for (uint32_t i = 0; i + 1 < parts.GetCount(); i += 2)
        filters.emplace_back(parts[i], parts[i + 1]);
    return filters;
}

bool FileFilter::Matches(const String& name) const {
    const String lower = name.ToLower();
    return std::ranges::any_of(patterns_, [&](const String& pattern) {
        return pattern.GetView() == Everything || Fits(lower.GetView(), pattern.GetView());
    });
}

} // namespace Core::Windows::Dialogs
