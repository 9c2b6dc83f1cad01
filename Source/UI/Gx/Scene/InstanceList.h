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

private:
    friend class ListedInstance<Instance>;

    void Remove(Instance& instance) {
        const size_t index = instance.index_;
        std::swap(instances_[index], instances_.back());
        instances_[index]->index_ = index;
        instances_.pop_back();
    }

    std::vector<std::unique_ptr<Instance>> instances_;
};

} // namespace UI::Gx
