#include "openfl/net/URLLoader.h"

const Class& URLLoader::classTable() {
    static const Class& table =
        define<URLLoader, URLStream>("openfl.net.URLLoader").constructor<>().field("data", &URLLoader::data);
    return table;
}
