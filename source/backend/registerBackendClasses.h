#pragma once

void registerBackendClasses();
