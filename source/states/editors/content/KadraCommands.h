// The chart editor's commands for files in the Kadra layout.
#pragma once

#include "core/core.h"

#include <deque>

class ChartingState;

class KadraCommands {
public:
    explicit KadraCommands(ChartingState& editor) : editor_(editor) {}
    // Each command starts with a file dialog, so no other dialog may be open.
    void save();        // saves the edited song as Kadra files
    void convertTo();   // converts a song's charts to Kadra files
    void convertFrom(); // converts Kadra files to charts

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
