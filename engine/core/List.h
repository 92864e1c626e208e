// Lists that C++ code and scripts share. A List is a handle: copies of the handle refer to the same list.
#pragma once

#include "core/Error.h"
#include "core/Value.h"

#include <algorithm>
#include <deque>
#include <functional>
#include <vector>

// A stable sort that stays within the list even if `isLess`, which may be a script's function, contradicts
// itself. std::stable_sort wouldn't.
template<class Items, class Less> void sortStably(Items& items, Less isLess) {
    Items merged = items;
    for (std::size_t width = 1; width < items.size(); width *= 2) {
        for (std::size_t start = 0; start < items.size(); start += 2 * width) {
            const std::size_t middle = std::min(start + width, items.size());
            const std::size_t end = std::min(middle + width, items.size());
            std::size_t left = start, right = middle;
            for (std::size_t to = start; to < end; ++to) {
                const bool takesRight = left == middle || (right < end && isLess(items[right], items[left]));
                merged[to] = items[takesRight ? right++ : left++];
            }
        }
        std::swap(items, merged);
    }
}

// A list with elements of any type, as scripts access it.
class ListBase : public Object {
public:
    ListBase() { setFreedAtOnce(); }
    static const Class& classTable();
    ValueKind valueKind() const override { return ValueKind::List; }

    virtual std::size_t length() const = 0;
    virtual Value valueAt(std::size_t index) const = 0;
    virtual void putValue(std::size_t index, const Value& value) = 0;
    virtual void insertValue(std::size_t index, const Value& value) = 0;
    virtual void removeAt(std::size_t index, std::size_t count = 1) = 0;
    // New elements have the default value of their type, such as null, 0 or false.
    virtual void resize(std::size_t length) = 0;
    virtual Ref<ListBase> emptyLike() const = 0;
    std::string toString() const override;

protected:
    const Class& partClass() const override { return classTable(); }
};

template<class T> class ListData final : public ListBase {
public:
    using Items = std::conditional_t<std::is_same_v<T, bool>, std::deque<bool>, std::vector<T>>;

    std::size_t length() const override { return items.size(); }
    Value valueAt(std::size_t index) const override { return items[index]; }
    void putValue(std::size_t index, const Value& value) override { put(index, itemFrom(value)); }
    void insertValue(std::size_t index, const Value& value) override { insert(index, itemFrom(value)); }
    void removeAt(std::size_t index, std::size_t count = 1) override {
        changing();
        items.erase(items.begin() + index, items.begin() + index + count);
    }
    void resize(std::size_t length) override {
        changing();
        items.resize(length);
    }
    Ref<ListBase> emptyLike() const override { return new ListData; }

    void put(std::size_t index, T value) {
        changing();
        items[index] = std::move(value);
    }
    void insert(std::size_t index, T value) {
        changing();
        items.insert(items.begin() + index, std::move(value));
    }

    // A running List::walk(). Just before the list changes, its items are copied to `copy`, and the walk
    // continues with the copy.
    struct Walk {
        Walk* outer;
        bool changed = false;
        Items copy;
    };
    void changing() {
        for (Walk* walk = walks; walk; walk = walk->outer) {
            if (!walk->changed) walk->copy = items;
            walk->changed = true;
        }
    }

    Items items;
    Walk* walks = nullptr;

private:
    // Rejects objects of another class: they would become null items.
    static T itemFrom(const Value& value) {
        T item = value.to<T>();
        if constexpr (std::is_class_v<T> && requires { bool(item); })
            if (!item && !value.isNull()) throw Error("This list can't hold " + value.toText());
        return item;
    }
};

template<class T> class List {
public:
    using Data = ListData<T>;

    List() : data_(new Data) {}
    List(std::nullptr_t) {}
    // A list of these items. `{nullptr}` is an empty handle, not a list with one null.
    template<class First, class... Rest>
    requires(std::is_convertible_v<First, T> && (std::is_convertible_v<Rest, T> && ...) &&
             (sizeof...(Rest) > 0 || !std::is_null_pointer_v<First>)) List(First first, Rest... rest)
        : List() {
        data_->items = {T(std::move(first)), T(std::move(rest))...};
    }
    explicit List(typename Data::Items items) : List() { data_->items = std::move(items); }
    explicit List(Data* data) : data_(data) {}

    explicit operator bool() const { return bool(data_); }
    std::size_t size() const { return data_->items.size(); }
    bool empty() const { return data_->items.empty(); }
    // Outside the list, this returns the default value of the type, such as null, 0 or false.
    T operator[](std::ptrdiff_t index) const { return has(index) ? data_->items[index] : T(); }
    T back() const { return (*this)[std::ptrdiff_t(size()) - 1]; }
    auto begin() const { return data_->items.cbegin(); }
    auto end() const { return data_->items.cend(); }

    void push(T item) const { data_->insert(size(), std::move(item)); }
    // An index past the end lengthens the list.
    void set(std::size_t index, T item) const {
        if (index >= size()) data_->resize(index + 1);
        data_->put(index, std::move(item));
    }
    void insert(std::size_t index, T item) const { data_->insert(std::min(index, size()), std::move(item)); }
    void removeAt(std::size_t index) const { data_->removeAt(index); }
    bool remove(const T& item) const {
        const std::ptrdiff_t index = indexOf(item);
        if (index >= 0) data_->removeAt(index);
        return index >= 0;
    }
    T pop() const {
        if (empty()) return T();
        T last = back();
        data_->removeAt(size() - 1);
        return last;
    }
    void resize(std::size_t length) const { data_->resize(length); }
    void clear() const { data_->resize(0); }
    List copy() const { return List(data_->items); }
    std::ptrdiff_t indexOf(const T& item) const {
        auto found = std::find(begin(), end(), item);
        return found == end() ? -1 : found - begin();
    }
    bool contains(const T& item) const { return indexOf(item) >= 0; }
    template<class Less> void sort(Less less) const {
        // Sort a copy, because the function may read the list or even change it.
        auto sorted = data_->items;
        sortStably(sorted, less);
        data_->changing();
        data_->items = std::move(sorted);
    }

    // Calls visit(item) for each item in order. The function may change the list: an item that is removed
    // before its turn is skipped, and items that are added meanwhile aren't visited.
    template<class F> void walk(F&& visit) const {
        const List list = *this;
        Data& data = *list.data_;
        struct Guard : Data::Walk {
            Data& data;
            explicit Guard(Data& data) : Data::Walk{data.walks, false, {}}, data(data) { data.walks = this; }
            ~Guard() { data.walks = this->outer; }
        } walk(data);
        std::size_t i = 0;
        for (; !walk.changed && i < data.items.size(); ++i) {
            const T item = data.items[i];
            visit(item);
        }
        for (; walk.changed && i < walk.copy.size(); ++i) {
            const T item = walk.copy[i];
            if (list.contains(item)) visit(item);
        }
    }

    // The list that this handle refers to, as scripts hold it.
    Data* data() const { return data_.get(); }
    friend bool operator==(const List& a, const List& b) { return a.data_ == b.data_; }

private:
    bool has(std::ptrdiff_t index) const { return index >= 0 && std::size_t(index) < size(); }
    Ref<Data> data_;
};
