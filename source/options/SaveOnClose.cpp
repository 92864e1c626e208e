#include "options/SaveOnClose.h"

#include "backend/ClientPrefs.h"
#include "lime/app/Application.h"

SaveOnClose::SaveOnClose() : save_(&ClientPrefs::saveSettings) {
    Application::current->window->onClose.add(save_);
}
SaveOnClose::~SaveOnClose() { Application::current->window->onClose.remove(save_); }
