// What the chart editor does with charts in the Kadra layout, file by file.
#pragma once

#include "core/core.h"

#include <deque>

class ChartingState;

class KadraCommands {
public:
    explicit KadraCommands(ChartingState& editor) : editor_(editor) {}
    // Each begins with a dialog, so none may be open.
    void save();        // the edited song
    void convertTo();   // a song from its charts
    void convertFrom(); // the other way

private:
    struct NewFile {
        std::string name, text;
    };
    void saveFiles(const std::string& folder, std::deque<NewFile> files, bool skipsRefused,
                   const std::string& remark = "");
    void savePack(const Record& pack, const std::string& remark);
    void askForMetadata(const Record& metadata, const List<std::string>& difficulties,
                        const Function<void()>& onSave);
    std::string packDifficulties(const Record& pack, const Record& opened, const std::string& folder,
                                 const List<std::string>& difficulties);

    ChartingState& editor_;
};
