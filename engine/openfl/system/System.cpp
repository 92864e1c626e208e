#include "openfl/system/System.h"

#include "core/core.h"
#include "flixel/FlxG.h"
#include "flixel/system/frontEnds/BitmapFrontEnd.h"

#include <fstream>

#include <malloc.h>
#include <unistd.h>

const Class& System::classTable() {
    static const Class& table = define<System>("openfl.system.System")
                                    .staticProperty("totalMemory", &System::totalMemory)
                                    .staticMethod("gc", &System::gc);
    return table;
}

double System::totalMemory() {
    std::ifstream status("/proc/self/statm");
    double all = 0, resident = 0; // in pages
    status >> all >> resident;
    return resident * double(sysconf(_SC_PAGESIZE));
}

void System::gc() {
    if (FlxG::bitmap) FlxG::bitmap->clearUnused();
    malloc_trim(0);
}
