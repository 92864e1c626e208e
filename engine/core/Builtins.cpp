// What scripts can call on texts, lists, maps and records.
#include "core/core.h"

const Class& Text::classTable() {
    static const Class& table = define<Text, Object>("String");
    return table;
}

const Class& ListBase::classTable() {
    static const Class& table = define<ListBase, Object>("Array").property("length", &ListBase::length);
    return table;
}

const Class& MapData::classTable() {
    static const Class& table = define<MapData, Object>("haxe.ds.StringMap");
    return table;
}

const Class& RecordData::classTable() {
    static const Class& table = define<RecordData, Object>("Record");
    return table;
}

const Class& Callable::classTable() {
    static const Class& table = define<Callable, Object>("Function");
    return table;
}
