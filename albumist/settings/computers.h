// The values of all settings of an album. A checkpoint is a copy of this.
#pragma once

#include "albumist/settings/album_mode_computer.h"
#include "albumist/settings/margins_computer.h"
#include "albumist/settings/photo_computer.h"
#include "albumist/settings/print_computer.h"

// Stands for the data files in the graph. What they hold is the same for all albums.
class ASG_PreDefComputer : public ASG_Computer {
public:
    using ASG_Computer::ASG_Computer;

    void ComputePerforatedPapers() { Hold(PerforatedPapers); }
    void ComputePhotoSizeDescriptions() { Hold(PhotoSizeDescriptions); }
    void ComputeNothing() {}
};

struct ASG_Computers {
    explicit ASG_Computers(ASG_Orchestrator& settings)
        : album_mode(settings), margins(settings), photo(settings), predefined(settings),
          print(settings) {}

    ASG_AlbModeComputer album_mode;
    ASG_MarginsComputer margins;
    ASG_PhotoComputer photo;
    ASG_PreDefComputer predefined;
    ASG_PrintComputer print;
};
