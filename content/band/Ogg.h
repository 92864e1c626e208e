#pragma once

#include <string>

struct Sound;

/// Write a sound as an Ogg Vorbis file. The same sound gives the same bytes.
void writeOgg(const Sound& sound, const std::string& file);
