#pragma once

#include <string>

struct Sound;

/// Write a recording as Ogg Vorbis. The same sound gives the same bytes.
void writeOgg(const Sound& sound, const std::string& file);
