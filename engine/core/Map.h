// Records (with names as keys) and maps (with keys of any type). Both keep the order in which keys were
// added. They are handles: copies of a handle refer to the same record or map.
#pragma once

#include "core/Value.h"

#include <functional>
#include <unordered_map>
#include <vector>

// Entries in the order in which they were added, found by key. In larger tables, removed entries stay as gaps
// until there are many of them.
template<class Key, class View, class Hash> class OrderedTable {
public:
    struct Entry {
        Key key;
        Value value;
        bool present = true;
    };

    const Value* find(const View& key) const {
        const std::size_t i = indexOf(key);
        return i == entries_.size() ? nullptr : &entries_[i].value;
    }
    void set(const View& key, Value value) {
        const std::size_t i = indexOf(key);
        if (i != entries_.size()) {
            // Swap first: destroying the old value may run code that uses this table.
            std::swap(entries_[i].value, value);
            return;
        }
        entries_.push_back({Key(key), std::move(value), true});
        ++size_;
        if (!index_.empty() || entries_.size() > smallSize) {
            if (index_.empty())
                rebuildIndex();
            else
                index_.emplace(Hash()(key), entries_.size() - 1);
        }
    }
    bool remove(const View& key) {
        const std::size_t i = indexOf(key);
        if (i == entries_.size()) return false;
        const Entry gone = std::move(entries_[i]);
        entries_[i] = {Key(), Value(), false};
        --size_;
        if (entries_.size() > 2 * size_ + smallSize || entries_.size() <= smallSize) {
            std::erase_if(entries_, [](const Entry& entry) { return !entry.present; });
            index_.clear();
            if (entries_.size() > smallSize) rebuildIndex();
        }
        return true;
    }
    void clear() {
        const std::vector<Entry> gone = std::move(entries_);
        entries_ = {};
        index_.clear();
        size_ = 0;
    }
    std::size_t size() const { return size_; }
    // Includes removed entries: skip those where `present` is false.
    const std::vector<Entry>& entries() const { return entries_; }

private:
    static constexpr std::size_t smallSize = 8; // up to this size, a linear search is faster than the index
    std::size_t indexOf(const View& key) const {
        if (index_.empty()) {
            for (std::size_t i = 0; i < entries_.size(); ++i)
                if (entries_[i].present && entries_[i].key == key) return i;
            return entries_.size();
        }
        auto [first, last] = index_.equal_range(Hash()(key));
        for (; first != last; ++first)
            if (entries_[first->second].present && entries_[first->second].key == key) return first->second;
        return entries_.size();
    }
    void rebuildIndex() {
        for (std::size_t i = 0; i < entries_.size(); ++i)
            if (entries_[i].present) index_.emplace(Hash()(entries_[i].key), i);
    }

    std::vector<Entry> entries_;
    std::unordered_multimap<std::size_t, std::size_t> index_;
    std::size_t size_ = 0;
};

struct HashValue {
    std::size_t operator()(const Value& value) const { return hashValue(value); }
};

class RecordData final : public Object {
public:
    RecordData() { setFreedAtOnce(); }
    static const Class& classTable();
    ValueKind valueKind() const override { return ValueKind::Record; }
    std::string toString() const override;
    OrderedTable<std::string, std::string_view, std::hash<std::string_view>> table;

protected:
    const Class& partClass() const override { return classTable(); }
};

class MapData final : public Object {
public:
    MapData() { setFreedAtOnce(); }
    static const Class& classTable();
    ValueKind valueKind() const override { return ValueKind::Map; }
    std::string toString() const override;
    OrderedTable<Value, Value, HashValue> table;

protected:
    const Class& partClass() const override { return classTable(); }
};

template<class Data, class Key> class TableHandle {
public:
    TableHandle() : data_(new Data) {}
    TableHandle(std::nullptr_t) {}
    explicit TableHandle(Data* data) : data_(data) {}
    TableHandle(std::initializer_list<std::pair<Key, Value>> fields) : TableHandle() {
        for (const auto& [key, value] : fields) set(key, value);
    }

    explicit operator bool() const { return bool(data_); }
    std::size_t size() const { return data_->table.size(); }
    // Whether the key exists. get() can't tell, because it also returns null for a key whose value is null.
    bool has(const Key& key) const { return data_->table.find(key); }
    Value get(const Key& key) const {
        const Value* value = data_->table.find(key);
        return value ? *value : Value();
    }
    Value operator[](const Key& key) const { return get(key); }
    void set(const Key& key, Value value) const { data_->table.set(key, std::move(value)); }
    bool remove(const Key& key) const { return data_->table.remove(key); }
    void clear() const { data_->table.clear(); }
    std::vector<Value> keys() const {
        std::vector<Value> keys;
        for (const auto& entry : data_->table.entries())
            if (entry.present) keys.emplace_back(entry.key);
        return keys;
    }
    // Calls visit(key, value) for each entry. The function may change the table, because the loop uses a
    // copy.
    template<class F> void forEach(F&& visit) const {
        const TableHandle held = *this;
        const auto entries = held.data_->table.entries();
        for (const auto& entry : entries)
            if (entry.present) visit(entry.key, entry.value);
    }
    TableHandle copy() const {
        TableHandle copy;
        copy.data_->table = data_->table;
        return copy;
    }
    Data* data() const { return data_.get(); }
    friend bool operator==(const TableHandle& a, const TableHandle& b) { return a.data_ == b.data_; }

private:
    Ref<Data> data_;
};

using Record = TableHandle<RecordData, std::string_view>;
using Map = TableHandle<MapData, Value>;
