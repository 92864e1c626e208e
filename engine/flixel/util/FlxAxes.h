// The horizontal axis, the vertical one, both or none.
#pragma once

class Class;

enum class FlxAxes { NONE = 0, X = 1, Y = 16, XY = 17 };

template<class E> const Class& enumTable();
template<> const Class& enumTable<FlxAxes>();
