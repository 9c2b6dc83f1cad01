/*
 * Writes the summary of a selection as text, one labelled line for each kind of information.
 * AddFilter gathers filters beforehand, and ToText puts the lines together from the Format
 * methods, which leave the gathered data unchanged.
 */
#include "Model/Base/Information/SelectionInformation.h"

#include "Core/Phrases.h"
#include "Core/Types/Expression.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Resources/Filter.h"

#include <algorithm>

namespace Model::Base::Information {

using Core::GetPhrase;
using Core::Types::Format;
using Core::Types::String;

namespace {

String Join(const std::vector<String>& texts) {
    String list;
    // A null list means that nothing has been added yet, so the first text gets no comma.
    for (const String& text : texts)
        list = list.IsNull() ? text : Format(U"{0}, {1}", list, text);
    return list;
}

// Takes the first of code, name and origin that has text. The part number is the last resort and
// may be empty itself.
const String& GetLabel(const Filter& filter) {
    for (const auto* const text : {&filter.code, &filter.name, &filter.origin}) {
        if (!text->Get().IsNullOrEmpty())
            return text->Get();
    }
    return filter.partNumber.Get();
}

} // namespace

// Filters with equal codes share one entry, which keeps a pointer to the first of them, so that
// filter must outlive the entry.
void SelectionInformation::AddFilter(const Filter& filter) {
    const auto known = std::ranges::find_if(filters, [&filter](const FilterCount& entry) {
        return entry.filter->code.Get() == filter.code.Get();
    });
    if (known == filters.end())
        filters.push_back({&filter});
    else
        ++known->count;
}

// Fixtures, channels, patches and filters get a line only when there are some. Layers, weight and
// rating are always listed, with the phrase for none in place of an empty list or a zero sum.
String SelectionInformation::ToText() const {
    const String none = GetPhrase(U"Common", U"No");
    String text;
    const auto addLine = [&text](const String& label, const String& value) {
        const String line = Format(U"{0}: {1}", label, value);
        text = text.IsNull() ? line : Format(U"{0}\n{1}", text, line);
    };
    if (fixtureCount)
        addLine(GetPhrase(U"Selection", U"Fixtures"), Format(U"{0}", fixtureCount));
    if (!channels.empty())
        addLine(GetPhrase(U"Selection", U"ChannelsUsed"), FormatChannels());
    if (!patches.empty())
        addLine(GetPhrase(U"Selection", U"PatchUsed"), FormatPatches());
    addLine(GetPhrase(U"Selection", U"LayersUsed"), layers.empty() ? none : FormatLayers());
    if (!filters.empty())
        addLine(GetPhrase(U"Selection", U"FiltersUsed"), FormatFilters());

    const auto formatSum = [&none](float sum, Core::Types::Expression::Kind kind) {
        return sum ? FormatValue(sum, kind, false, false) : none;
    };
    addLine(GetPhrase(U"Selection", U"TotalWeight"), formatSum(weight, Core::Types::Expression::Kind::Mass));
    addLine(GetPhrase(U"Selection", U"TotalRating"), formatSum(rating, Core::Types::Expression::Kind::Power));
    return text;
}

// Joins neighbouring numbers into runs, which needs them in ascending order: 1, 2, 3, 7 becomes
// "1-3, 7".
String SelectionInformation::FormatChannels() const {
    std::vector<String> runs;
    for (auto first = channels.begin(); first != channels.end();) {
        auto next = std::next(first);
        uint32_t last = *first;
        for (; next != channels.end() && *next == last + 1; ++next)
            last = *next;
        runs.push_back(last == *first ? Format(U"{0}", last) : Format(U"{0}-{1}", *first, last));
        first = next;
    }
    return Join(runs);
}

String SelectionInformation::FormatPatches() const {
    std::vector<String> texts;
    // Within a universe the channel counts from 0 and is shown from 1, so universe 2 with channel
    // 0 gives "2.1". Universe 0 stands for none, and the number is shown as it is.
    for (const auto& [universe, channel] : patches)
        texts.push_back(universe ? Format(U"{0}.{1}", universe, channel + 1) : Format(U"{0}", channel));
    return Join(texts);
}

String SelectionInformation::FormatLayers() const {
    std::vector<String> names;
    for (const Layer* const layer : layers)
        names.push_back(layer->name.Get());
    std::ranges::sort(names, [](const String& a, const String& b) { return a.Compare(b, false) < 0; });
    return Join(names);
}

String SelectionInformation::FormatFilters() const {
    // A copy, since the method is const. The stable sort keeps filters with equal labels in the
    // order they were added.
    std::vector<FilterCount> sorted = filters;
    std::ranges::stable_sort(sorted, [](const FilterCount& a, const FilterCount& b) {
        return GetLabel(*a.filter).CompareNatural(GetLabel(*b.filter)) < 0;
    });
    std::vector<String> texts;
    for (const auto& [filter, count] : sorted)
        texts.push_back(count > 1 ? Format(U"{0} x {1}", GetLabel(*filter), count) : GetLabel(*filter));
    return Join(texts);
}

} // namespace Model::Base::Information
