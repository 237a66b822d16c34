#pragma once

#include <array>
#include <vector>

#include "kovra/project/record.h"

namespace engine {

enum class RecorderStat : int32_t {
    Ok = 0,
    TooLong = 1,     // the recording would outgrow Recorder::sizeMax
    NoSpace = 2,     // on the disk
    File = 3,        // an operation on a file failed
    Pretrigger = 4,  // no memory for the frames before the trigger
    Coding = 5,      // a frame could not be written as one of the board's
};

/// How a recording goes on, for the screen.
struct RecorderReport {
    kovra::RecordHeader header;
    RecorderStat status = RecorderStat::Ok;
    bool finished = false;  // the demanded length is recorded
    bool waiting = false;   // for the trigger
    uint32_t framesWritten = 0;
    uint32_t framesRequired = 0;  // 0: goes on until it is stopped by hand
    int64_t frameInterval = 0;    // 100 ns ticks
    int64_t recordLength = 0;     // 100 ns ticks

    uint32_t frameDataBytesLen = 0;
    uint32_t framePreviewBytesLen = 0;
    uint32_t dataFlow = 0;  // bytes a second
    uint32_t previewFlow = 0;
    uint64_t dataBytesWritten = 0;
    uint64_t previewBytesWritten = 0;
    uint64_t available = 0;  // bytes that the recording may still grow

    // The last frame, in the units of the sensors; empty for channels that are not recorded.
    std::vector<float> ac[4];
    std::vector<float> dc[4];  // one value
    std::vector<float> tacho;  // one value

    // By channel: the errors of the last frame; when the recording has ended, those of all its frames.
    std::array<bool, 4> icpErrors = {};
    std::array<bool, 4> overloads = {};
    std::array<bool, 4> dcOverloads = {};
    bool trigsLost = false;  // see kovra::RecordTail
};

}  // namespace engine
