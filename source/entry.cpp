#include "ApplicationMain.h"
#include "lime/app/Application.h"

int main(int count, char** arguments) {
    const std::vector<std::string_view> options(arguments + 1, arguments + count);
    Application::guard([&] { ApplicationMain::main(options); });
}
