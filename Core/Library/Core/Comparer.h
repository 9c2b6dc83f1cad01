#pragma once

#include "Core/Destructable.h"

#include <functional>
#include <utility>

namespace Core {

/// An order. `Compare` gives -1, 0 or 1.
template <typename T>
class Comparer : public Destructable {
public:
    virtual int Compare(const T& a, const T& b) const = 0;
};

/// The order of the type's own operators. A NaN on the left is smaller than anything.
template <typename T>
class NativeComparer : public Comparer<T> {
public:
    int Compare(const T& a, const T& b) const override {
        if constexpr (std::is_floating_point_v<T>) {
            if (a != a)
                return -1;
        }
        return a < b ? -1 : b < a ? 1 : 0;
    }
};

template <typename T>
class FunctionComparer : public Comparer<T> {
public:
    explicit FunctionComparer(std::function<int(const T&, const T&)> function)
        : function_(std::move(function)) {}

    int Compare(const T& a, const T& b) const override { return function_(a, b); }

private:
    std::function<int(const T&, const T&)> function_;
};

} // namespace Core
