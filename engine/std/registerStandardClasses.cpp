#include "std/registerStandardClasses.h"

#include "core/Iterator.h"
#include "core/core.h"
#include "flixel/math/FlxMath.h"
#include "flixel/math/FlxPoint.h"
#include "flixel/math/FlxRandom.h"
#include "flixel/math/FlxRect.h"
#include "flixel/util/FlxAxes.h"
#include "flixel/util/FlxColor.h"
#include "flixel/util/FlxDestroyUtil.h"
#include "flixel/util/FlxSave.h"
#include "flixel/util/FlxSignal.h"
#include "flixel/util/FlxSort.h"
#include "flixel/util/FlxStringUtil.h"
#include "haxe/Http.h"
#include "haxe/Json.h"
#include "haxe/ValueException.h"
#include "haxe/format/JsonPrinter.h"
#include "lime/system/Clipboard.h"
#include "openfl/events/Event.h"
#include "openfl/net/FileFilter.h"
#include "openfl/system/System.h"
#include "openfl/utils/Assets.h"
#include "openfl/utils/ByteArray.h"
#include "std/Date.h"
#include "std/DateTools.h"
#include "std/EReg.h"
#include "std/Math.h"
#include "std/Reflect.h"
#include "std/Std.h"
#include "std/StringTools.h"
#include "std/Sys.h"
#include "std/Type.h"
#include "sys/FileSystem.h"
#include "sys/io/File.h"
#include "tjson/TJSON.h"

void registerStandardClasses() {
    Class::ofKind(ValueKind::Null); // also registers the classes of all other kinds, such as Int and Bool
    registerClasses<Assets, Clipboard, System, Exception, ValueException, Iterator, Date, DateTools, EReg,
                    Math, Reflect, Std, StringTools, Sys, Type, Json, JsonPrinter, TJSON, FileSystem, File,
                    FlxMath, FlxPoint, FlxRandom, FlxRect, FlxColor, FlxDestroyUtil, FlxSave, FlxSignal,
                    FlxSort, FlxStringUtil, Http, ByteArray, Event, EventDispatcher, FileFilter>();
    enumTable<FlxAxes>();
    Class::addAlias("flixel.math.FlxBasePoint", FlxPoint::classTable());
    Class::addAlias("openfl.geom.Point", FlxPoint::classTable());
    Class::addAlias("openfl.geom.Rectangle", FlxRect::classTable());
    Class::addAlias("haxe.ds.IntMap", MapData::classTable());
}
