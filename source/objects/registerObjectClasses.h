#pragma once

void registerObjectClasses();
