// The result of `iterator()`, `keys()` and similar methods in scripts. It has a copy of the elements, so that
// later changes to the list or map don't affect it.
#pragma once

#include "core/List.h"

class Iterator final : public Object {
public:
    explicit Iterator(List<Value> items) : items_(std::move(items)) { setFreedAtOnce(); }
    static const Class& classTable();

    bool hasNext() const { return next_ < items_.size(); }
    Value next() { return items_[std::ptrdiff_t(next_++)]; }

protected:
    const Class& partClass() const override { return classTable(); }

private:
    List<Value> items_;
    std::size_t next_ = 0;
};
