#include "models/animation/anim_stream.h"

#include <algorithm>

#include "models/skin/skin_file.h"
#include "platform/numbers.h"

namespace corvanta {

void AnimStream::Open(StringRef path, f32 secondsOfBlock) {
    blockSeconds = secondsOfBlock;
    Load(path);
}

void AnimStream::Load(StringRef path) {
    Close();
    if (!ReadSkinFile(path, [this](ValueReader& file) { readHeader(file); }))
        return Close();
    if (frameCount == 0 || bytesPerFrame == 0)
        return;

    const i32 blockBytes = platform::truncToInt(blockSeconds * f32(bytesPerFrame) / frameTime);
    framesPerBlock = std::min(std::max(blockBytes / bytesPerFrame, 2), frameCount);
    for (StreamBlock& block : blocks)
        block.data.resize(size_t(framesPerBlock * bytesPerFrame));
    reader = std::make_unique<StreamReaderThread>(path);
    seek();
    waitForReader();
}

void AnimStream::Close() {
    reader.reset();
    tracks.clear();
    duration = 0;
    frameCount = bytesPerFrame = currentBlock = 0;
    for (StreamBlock& block : blocks)
        block = {.data = std::move(block.data)};
}

void AnimStream::readHeader(ValueReader& file) {
    constexpr size_t leastTrackBytes = 13, leastBoneBytes = 57;
    const int fileSize = file.stream.remaining();
    file.get<i32>();
    duration = file.get<f32>();
    frameTime = file.get<f32>();
    file.damaged |= !(frameTime > 0 && duration >= 0);

    tracks.resize(file.count(leastTrackBytes));
    size_t totalBones = 0;
    for (StreamTrack& track : tracks) {
        track.name = ReadName(file);
        track.bones.resize(file.count(leastBoneBytes));
        totalBones += track.bones.size();
        file.damaged |= totalBones > size_t(fileSize) / leastBoneBytes;
    }
    for (StreamTrack& track : tracks) {
        file.get<std::array<i32, 2>>();
        for (StreamBone& bone : track.bones)
            bone.Read(file, bytesPerFrame);
    }
    dataStart = fileSize - file.stream.remaining();
    frameCount = platform::truncToInt(platform::safeDivide(duration, frameTime));
    file.damaged |= i64(frameCount) * bytesPerFrame > file.stream.remaining();
    file.damaged |= file.stream.seek(0, Seek::Absolute) != 0;  // packed members of archives can't be rewound
}

int AnimStream::FindTrack(StringRef name, int first) const {
    int found = -1;
    for (int i = std::max(first, 0); i < std::ssize(tracks); i++)
        if (tracks[i].name == name && (found < 0 || !tracks[i].IsBound()))
            found = i;
    return found;
}

void AnimStream::BindTrack(int track, SkeletonPose& model) {
    if (size_t(track) < tracks.size())
        tracks[track].Bind(model);
}

bool AnimStream::Update() {
    time = platform::saturate(time + g_SkinResourceManager->timeStep * speed);
    time = loop && time > duration ? 0 : std::clamp(time, 0.0f, duration);

    const char *frame = nullptr, *nextFrame = nullptr;
    f32 fraction = 0;
    if (reader) {
        const f32 at = position();
        if (!fetch(at))
            return false;
        const StreamBlock& block = blocks[currentBlock];
        const int number = std::clamp(int(at), block.first, block.last);
        frame = block.data.data() + (number - block.first) * bytesPerFrame;
        nextFrame = number < block.last ? frame + bytesPerFrame : frame;
        fraction = at - f32(number);
    }
    for (const StreamTrack& track : tracks)
        track.Pose(frame, nextFrame, fraction);
    return true;
}

// The last frame lasts to the end.
f32 AnimStream::position() const {
    return std::clamp(platform::saturate(time / frameTime), 0.0f, f32(frameCount - 1));
}

// Makes the block that holds the frame `at` the current one. True when the block can be used.
bool AnimStream::fetch(f32 at) {
    const auto covers = [at](const StreamBlock& block) {
        return f32(block.first) <= at && at <= f32(block.last);
    };
    noteArrivals();
    if (covers(blocks[currentBlock]))
        return blocks[currentBlock].ready;

    if (covers(blocks[1 - currentBlock])) {
        currentBlock = 1 - currentBlock;
        prefetchNext();
    } else {
        seek();
    }
    noteArrivals();
    return blocks[currentBlock].ready;
}

void AnimStream::noteArrivals() {
    if (!(blocks[0].ready && blocks[1].ready) && reader->isIdle())
        blocks[0].ready = blocks[1].ready = true;
}

void AnimStream::seek() {
    requestBlock(blocks[currentBlock], int(position()));
    waitForReader();
    prefetchNext();
}

void AnimStream::prefetchNext() {
    const int last = blocks[currentBlock].last;
    if (last < frameCount - 1)
        requestBlock(blocks[1 - currentBlock], last);
    else if (loop)
        requestBlock(blocks[1 - currentBlock], 0);
}

void AnimStream::requestBlock(StreamBlock& block, int firstFrame) {
    block.first = std::max(std::min(firstFrame, frameCount - 2), 0);
    block.last = std::min(block.first + framesPerBlock, frameCount) - 1;
    block.ready = false;
    reader->queueSeek(dataStart + block.first * bytesPerFrame);
    reader->queueRead(block.data.data(), (block.last - block.first + 1) * bytesPerFrame);
}

void AnimStream::waitForReader() const {
    while (!reader->isIdle())
        Thread::Sleep(1);
}

}  // namespace corvanta
