#pragma once

void registerShaderClasses();
