// Where charts come from.
#include "backend/Conductor.h"
#include "backend/CurrentSong.h"
#include "backend/Song.h"
#include "backend/StageData.h"
#include "states/editors/ChartingState.h"

void ChartingState::openNewChart() {
    Song::chartPath = std::nullopt;
    loadChart({{"song", "Test"},
               {"notes", List<Value>()},
               {"events", List<Value>()},
               {"bpm", 150.},
               {"needsVoices", true},
               {"speed", 1.},
               {"offset", 0.},
               {"player1", "bf"},
               {"player2", "dad"},
               {"gfVersion", "gf"},
               {"stage", "stage"},
               {"format", "kelvo_v1"}});
}

void ChartingState::loadChart(const Record& chart) {
    CurrentSong::SONG = chart;
    StageData::loadDirectory(chart);
    Conductor::set_bpm(Chart(chart).bpm());
}
