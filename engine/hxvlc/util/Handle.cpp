#include "hxvlc/util/Handle.h"

#include "core/Clock.h"
#include "video/Vlc.h"

const Class& Handle::classTable() {
    static const Class& table = define<Handle>("hxvlc.util.Handle")
                                    .staticMethod("init", &Handle::init, {nullptr})
                                    .staticMethod("initAsync", &Handle::init, {nullptr});
    return table;
}

void Handle::init(const List<std::string>& options) {
    if (options) Vlc::options.assign(options.begin(), options.end());
    // Not in virtual time, which is for tests: few of them show a film, so they load the library when they
    // need it.
    if (!Clock::isVirtual()) Vlc::start();
}
