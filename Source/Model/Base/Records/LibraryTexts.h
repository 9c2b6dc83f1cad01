#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/String.h"
#include "Model/Base/Records/BlockProperties.h"

/// The texts that filters and gobos have in common. Their record:
///
///   str make, code, name, part number, origin
namespace Model::Base::LibraryTexts {

/// Calls the function with the name of the text in old blocks, and a pointer to the member.
template <typename Item, typename Function>
void ForEach(Function function) {
    function(U"Make", &Item::make);
    function(U"Code", &Item::code);
    function(U"Name", &Item::name);
    function(U"PartNo", &Item::partNumber);
    function(U"Origin", &Item::origin);
}

template <typename Item>
bool AreEqual(const Item& a, const Item& b) {
    bool equal = true;
    ForEach<Item>([&](const auto&, auto text) { equal = equal && (a.*text).Get() == (b.*text).Get(); });
    return equal;
}

// Into new items, which nobody knows yet.

template <typename Item>
void Copy(const Item& source, Item& target) {
    ForEach<Item>([&](const auto&, auto text) { (target.*text).Store((source.*text).Get()); });
}

template <typename Item>
void Serialize(const Item& item, Core::IO::StreamWriter& writer) {
    ForEach<Item>([&](const auto&, auto text) { writer.WriteString((item.*text).Get()); });
}

template <typename Item>
void Deserialize(Item& item, Core::IO::StreamReader& reader) {
    ForEach<Item>([&](const auto&, auto text) { (item.*text).Store(reader.ReadString()); });
}

template <typename Item>
void DeserializeBlockTree(Item& item, Core::IO::StreamingContext& context, const Core::IO::BlockTree& block) {
    ForEach<Item>([&](const auto& name, auto text) { ReadProperty(context, block, name, item.*text); });
}

} // namespace Model::Base::LibraryTexts
