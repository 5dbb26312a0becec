#pragma once

#include "core/streams/stream_reader_thread.h"
#include "models/animation/stream_track.h"

namespace corvanta {

// A long scene of several skeletons, played from a ".stream" file. Two blocks of frames are in memory: one
// plays while the other is read. In an archive, the file must be stored unpacked.
class AnimStream {
public:
    explicit AnimStream(f32 secondsOfBlock) : blockSeconds(secondsOfBlock) {}

    // Drops all models, keeps the time, and waits for the first frames. A stream that can't be read is empty
    // and finished.
    void Load(StringRef path);
    void Open(StringRef path, f32 secondsOfBlock);
    void Close();  // lets go of its file and its models

    // Among tracks of the same name, one without a model is preferred. -1 when there is none.
    int FindTrack(StringRef name, int first = 0) const;
    void BindTrack(int track, SkeletonPose& model);  // nothing for -1
    void AttachModel(StringRef trackName, SkeletonPose& model) { BindTrack(FindTrack(trackName), model); }

    void SetTime(f32 t) { time = t; }  // a jump out of both blocks waits for the disc in the next Update
    void SetLoop(bool repeats) { loop = repeats; }

    // Advances by the frame's time step and poses the models. False while the frames aren't there yet: the
    // models stay as they were.
    bool Update();
    bool IsFinished() const { return duration <= time; }
    f32 Duration() const { return duration; }

    f32 time = 0;  // seconds
    f32 speed = 1;

private:
    struct StreamBlock {
        int first = 0, last = -1;  // frames; the next block begins with `last` again
        bool ready = false;
        std::vector<char> data;
    };

    void readHeader(ValueReader& file);
    f32 position() const;  // in frames
    void requestBlock(StreamBlock& block, int firstFrame);
    void prefetchNext();
    void seek();
    void waitForReader() const;
    void noteArrivals();
    bool fetch(f32 at);

    f32 blockSeconds;
    bool loop = false;

    f32 duration = 0, frameTime = SkinResourceManager::usualStep;
    int frameCount = 0, bytesPerFrame = 0;
    int dataStart = 0;  // in the file
    std::vector<StreamTrack> tracks;

    int framesPerBlock = 0;
    StreamBlock blocks[2];
    int currentBlock = 0;
    std::unique_ptr<StreamReaderThread> reader;  // null without frames; ends before the blocks are destroyed
};

}  // namespace corvanta
