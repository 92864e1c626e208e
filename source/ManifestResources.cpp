#include "ManifestResources.h"

#include "openfl/utils/Assets.h"

std::string ManifestResources::rootPath = "./";
List<Value> ManifestResources::preloadLibraries;
List<std::string> ManifestResources::preloadLibraryNames;

const Class& ManifestResources::classTable() {
    static const Class& table = define<ManifestResources>("ManifestResources")
                                    .statics("rootPath", &rootPath)
                                    .statics("preloadLibraries", &preloadLibraries)
                                    .statics("preloadLibraryNames", &preloadLibraryNames)
                                    .staticMethod("init", &init, {nullptr});
    return table;
}

void ManifestResources::init(const Record& config) {
    const Value root = config ? config["rootPath"] : Value();
    rootPath = root.isNull() ? "./" : root.toText();
    if (!rootPath.ends_with('/')) rootPath += '/';
    preloadLibraries = {};
    preloadLibraryNames = {"default"};
    Assets::load(rootPath);
}
