#pragma once

#include "Model/Base/Document/DocumentNode.h"

#include <memory>
#include <vector>

namespace UI::Gx {

template <typename Instance>
class InstanceList;

/// Hangs on a node, and belongs to a renderer until the node leaves the document.
template <typename Derived>
class ListedInstance : public Model::Base::DocumentNodeExtension {
public:
    ListedInstance(Kind kind, Model::Base::DocumentNode& node) : DocumentNodeExtension(kind), node_(node) {}

    void OnNodeReleased(Model::Base::DocumentNode&) final { list_->Remove(static_cast<Derived&>(*this)); }

private:
    friend class InstanceList<Derived>;

    Model::Base::DocumentNode& node_;
    InstanceList<Derived>* list_ = nullptr;
    size_t index_ = 0;
};

/// The instances of a renderer, in any order.
template <typename Instance>
class InstanceList {
public:
    InstanceList() = default;
    InstanceList(const InstanceList&) = delete;
    InstanceList& operator=(const InstanceList&) = delete;
    /// Nodes that are still there let go of their instances.
    ~InstanceList() {
        while (!instances_.empty())
            instances_.back()->node_.ReleaseExtensions(instances_.back()->GetKind());
    }

    void Add(std::unique_ptr<Instance> instance) {
        instance->list_ = this;
        instance->index_ = instances_.size();
        instances_.push_back(std::move(instance));
        instances_.back()->node_.AddExtension(instances_.back().get());
    }

    auto begin() const { return instances_.begin(); }
    auto end() const { return instances_.end(); }

    /// For walks that look at the nodes, too. Those of a large project are in no cache, and the walk would
    /// wait for each. So it sends for them a few steps ahead.
    template <typename Function>
    void ForEachWithNode(Function function) const {
        for (size_t i = 0; i < instances_.size(); ++i) {
            SendFor(
                i + 8, [](const Instance& instance) { return &instance; }, 128);
            SendFor(
                i + 4, [](const Instance& instance) { return &instance.node_; }, 512);
            function(*instances_[i]);
        }
    }

private:
    friend class ListedInstance<Instance>;

    /// Unless it is inlined early, the compiler takes it for a function that does nothing.
    template <typename GetPlace>
    [[gnu::always_inline]] void SendFor(size_t index, GetPlace getPlace, size_t length) const {
        if (index >= instances_.size())
            return;
        const auto* const bytes = reinterpret_cast<const char*>(getPlace(*instances_[index]));
        for (size_t i = 0; i < length; i += 64)
            __builtin_prefetch(bytes + i);
    }

    void Remove(Instance& instance) {
        const size_t index = instance.index_;
        std::swap(instances_[index], instances_.back());
        instances_[index]->index_ = index;
        instances_.pop_back();
    }

    std::vector<std::unique_ptr<Instance>> instances_;
};

} // namespace UI::Gx
