#pragma once

#include <cstdint>
#include <vector>

class Builder;

/// Some objects of the collection that belong together.
struct CollectionRow {
    const char* name; ///< In lower case and without blanks: people ask for it by name.
    /// At which the records of its objects change. Tests write the row for each, and for the one before it.
    std::vector<uint32_t> versions;
    /// Adds them to the venue, in the order in which they will stand in the row. Where they stand until then
    /// doesn't matter.
    void (*add)(Builder& builder);
    bool hasSideView = false; ///< Also from the right: after the views of all rows.
};

/// What one part of the program contributes to the sample projects. Each theme has a source file of its own
/// in "Themes".
struct Theme {
    void (*addResources)(Builder& builder) = nullptr; ///< What objects refer to, for all sample projects.
    void (*addToDemo)(Builder& builder) = nullptr;
    std::vector<CollectionRow> rows;
};

extern const Theme Resources;
extern const Theme Basics;
extern const Theme Statics;
extern const Theme Trusses;
extern const Theme Haze;
extern const Theme Underlays;
extern const Theme Wizards;
extern const Theme LightingFixtures;
extern const Theme Motion;
extern const Theme Plan;
extern const Theme Media;
extern const Theme Snapshots;
extern const Theme Paperwork;

/// In the order in which they are built: a theme may refer to what those before it have added.
constexpr const Theme* Themes[] = {
    // Each on a line of its own, so that several people can add theirs.
    // clang-format off
    &Resources,
    &Basics,
    &Statics,
    &Trusses,
    &Haze,
    &Underlays,
    &Wizards,
    &LightingFixtures,
    &Motion,
    &Plan,
    &Media,
    &Snapshots,
    &Paperwork,
    // clang-format on
};
