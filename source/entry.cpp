#include "ApplicationMain.h"
#include "backend/VersionFile.h"
#include "lime/app/Application.h"

int main(int count, char** arguments) {
    const std::vector<std::string_view> options(arguments + 1, arguments + count);
    VersionFile::address = UPDATE_ADDRESS;
    VersionFile::page = PAGE_ADDRESS;
    Application::guard([&] { ApplicationMain::main(options); });
}
