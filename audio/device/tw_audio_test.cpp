/*
 * Drives the library's playback and capture functions, with the devices chosen by the variables
 * ZORVANE_SOUND and ZORVANE_MICROPHONE. A file path as the sound device receives what is played,
 * so a test can read it back, and an unknown card name makes opening fail. Each fixture destroys
 * its device after a test, so the next test finds handle 1 free, or can create the single capture.
 * Callbacks run on the library's threads, so the tests wait for events before they look at
 * results.
 */
#include "audio/device/tw_audio.h"

#include <gtest/gtest.h>

#include <atomic>
#include <fstream>
#include <vector>

#include "platform/testing/test_aid.h"
#include "platform/windows/message.h"

namespace {

using platform::create_event;
using platform::ObjectHandle;

constexpr int32_t kBlock = 480, kSamples = kBlock / 2;

// Gives up after a time limit, so a sound that stalls fails the test instead of hanging it. Index
// 0 stands for the one event in the list.
bool wait_for(ObjectHandle event) {
    return platform::wait_for_objects({&event, 1}, false, 60'000).index == 0;
}

class Playback : public testing::Test {
 protected:
    // The variable is set again because a test may have left a file path or an unusable card in
    // it, which the next test would meet.
    void TearDown() override {
        DestroyPlayback(device_);
        setenv("ZORVANE_SOUND", "none", 1);
    }
    int32_t open(int32_t buffers) {
        return device_ = CreatePlayback(nullptr, 1, 8000, 16, buffers);
    }
    int32_t add(TwFillCallback fill = nullptr, void* user1 = nullptr, void* user2 = nullptr,
                int32_t item_bytes = 2) {
        return Playback_CreateBuffer(device_, kBlock, 5, item_bytes, 20, fill, user1, user2);
    }

    int32_t device_ = 0;
};

TEST_F(Playback, HandlesAndBuffersAreAsManyAsWereAskedFor) {
    EXPECT_EQ(open(2), 1);
    // Handle 1 is taken, so the loop collects 2 to 30, which are 29 handles, and ends at the 0
    // that means none is left.
    std::vector<int32_t> others;
    while (const int32_t other = CreatePlayback(nullptr, 1, 8000, 16, 0)) others.push_back(other);
    EXPECT_EQ(others.size(), 29);
    EXPECT_EQ(others.back(), 30);
    for (const int32_t other : others) DestroyPlayback(other);

    EXPECT_EQ(add(), 0);
    EXPECT_EQ(add(), 1);
    EXPECT_EQ(add(), -1);
    // Index 0 becomes free while 1 stays in use, so the next buffer gets index 0 again.
    Playback_DestroyBuffer(1, 0);
    EXPECT_EQ(Playback_Play(1, 0), 0);
    EXPECT_EQ(add(), 0);

    int32_t value = 0;
    // 0, 31 and -1 lie outside the range of handles; 2 lies inside it, but was destroyed above.
    for (const int32_t unknown : {0, 2, 31, -1}) {
        EXPECT_EQ(Playback_CreateBuffer(unknown, kBlock, 5, 2, 20, nullptr, nullptr, nullptr), -1);
        EXPECT_EQ(Playback_Play(unknown, 0), 0);
        EXPECT_EQ(Playback_GetPan(unknown, 0, &value), 0);
    }
    setenv("ZORVANE_SOUND", "no_such_card", 1);
    EXPECT_EQ(CreatePlayback(nullptr, 1, 8000, 16, 1), 0);
}

TEST_F(Playback, PanAndVolumeAreKeptWithinTheirRange) {
    open(1);
    add();
    int32_t value = 0;
    EXPECT_EQ(Playback_GetPan(1, 0, &value), 1);
    EXPECT_EQ(value, 10000);
    // A value outside the range is refused, not moved to the nearest limit.
    EXPECT_EQ(Playback_SetPan(1, 0, 10001), 0);
    EXPECT_EQ(Playback_SetPan(1, 0, -300), 1);
    Playback_GetPan(1, 0, &value);
    EXPECT_EQ(value, -300);

    EXPECT_EQ(Playback_SetVolume(1, 0, 1), 0);
    // The lowest value for a slider is -1500, well above the -10000 that the volume may have.
    EXPECT_EQ(Playback_SetVolume(1, 0, Playback_GetVolumeMin()), 1);
    EXPECT_EQ(Playback_GetVolume(1, 0, &value), 1);
    EXPECT_EQ(value, -1500);
}

// The sound's buffer holds five blocks, which are silent at first. So five blocks of silence are
// heard, and then a block for each queued item. The left side stays silent, because a new sound is
// heard only on the right. Only the items 1 to 15 are compared, because the last five may still be
// in the buffer when playing stops.
TEST_F(Playback, WhatWasQueuedIsHeardInOrder) {
    const zntest::TempFolder folder;
    const std::string path = folder.path() + "/heard";
    setenv("ZORVANE_SOUND", path.c_str(), 1);
    open(2);
    const ObjectHandle last = create_event({}, false, false);
    const auto repeat = [](const void* item, int32_t, void* block, int32_t bytes, int32_t, void*,
                           void* last) -> int32_t {
        const int16_t sample = *static_cast<const int16_t*>(item);
        std::fill_n(static_cast<int16_t*>(block), bytes / 2, sample);
        // Item 20 is the last one queued, so this event tells that the queue has been used up.
        if (sample == 20) platform::set_event(*static_cast<ObjectHandle*>(last));
        return 0;
    };
    // The callback gets the address of the local handle, so the handle must stay in place until
    // playing has stopped.
    const int32_t sound = add(repeat, nullptr, const_cast<ObjectHandle*>(&last));
    for (int16_t i = 1; i <= 20; ++i) EXPECT_EQ(Playback_SetBuffer(1, sound, &i), 1);
    // Nothing leaves the queue before Playback_Play, so the 20 items still fill it and one more is
    // refused.
    EXPECT_EQ(Playback_SetBuffer(1, sound, "no"), 0);
    EXPECT_EQ(Playback_Play(1, sound), 1);
    ASSERT_TRUE(wait_for(last));
    EXPECT_EQ(Playback_Stop(1, sound), 0);
    platform::close_object(last);

    std::ifstream file(path, std::ios::binary);
    // Room for 20 blocks of 240 samples on two sides: the five silent blocks and the items 1 to
    // 15.
    std::vector<int16_t> heard(2 * kSamples * 20);
    ASSERT_TRUE(file.read(reinterpret_cast<char*>(heard.data()), 2 * heard.size()));
    for (size_t i = 0; i < heard.size(); i += 2) {
        // Left and right samples alternate, so i / 2 is the moment in time. At i = 2400 that is
        // 1200, which is in block 5 and must hold item 1; block 4 still gives 0.
        const int block = i / 2 / kSamples;
        ASSERT_EQ(heard[i], 0);
        ASSERT_EQ(heard[i + 1], std::max(0, block - 4)) << block;
    }
}

class Capture : public testing::Test {
 protected:
    void TearDown() override {
        // The capture goes before the event is closed, because it sets that event after captured
        // blocks.
        DestroyCapture();
        unsetenv("ZORVANE_MICROPHONE");
        platform::close_object(captured_);
    }

    const ObjectHandle captured_ = create_event({}, false, false);
};

TEST_F(Capture, OnlyOneExistsAndItNeedsAMicrophone) {
    const auto create = [] {
        return CreateCapture(1, 8000, 16, kBlock, 5, 24, 20, nullptr, nullptr, nullptr);
    };
    setenv("ZORVANE_MICROPHONE", "no_such_card", 1);
    EXPECT_EQ(create(), 0);
    EXPECT_EQ(Capture_StartCapture(1, 0, 0, 0), 0);
    EXPECT_EQ(Capture_StopCapture(1), 0);
    EXPECT_EQ(DestroyCapture(), 0);
    setenv("ZORVANE_MICROPHONE", "none", 1);
    EXPECT_NE(create(), 0);
    EXPECT_EQ(create(), 0);
    EXPECT_EQ(DestroyCapture(), 1);
    EXPECT_NE(create(), 0);
}

// The callback numbers the blocks and leaves out every second one.
TEST_F(Capture, AFullQueueKeepsTheNewest) {
    setenv("ZORVANE_MICROPHONE", "none", 1);
    std::atomic<int32_t> count = 0;
    const auto number = [](const void*, int32_t, void* item, int32_t, void* count,
                           void*) -> int32_t {
        // The count is atomic because this runs on a library thread while the test reads it. Odd
        // numbers are queued, and even ones are dropped by the answer 0.
        const int32_t number = ++*static_cast<std::atomic<int32_t>*>(count);
        *static_cast<int32_t*>(item) = number;
        return number % 2;
    };
    ASSERT_TRUE(CreateCapture(1, 8000, 16, 80, 5, 4, 3, number, &count, nullptr));
    platform::MSG message;
    platform::take_message(message);  // messages can only be posted to a thread that has taken some
    for (int start = 0; start < 2; ++start) {
        ASSERT_TRUE(Capture_StartCapture(1, captured_, gettid(), 0x400));
        // Nine more blocks bring at least four odd numbers, more than the three items that the
        // queue holds. The loop looks at the count, because one wake-up may stand for several
        // blocks.
        const int32_t end = count + 9;
        while (count < end) ASSERT_TRUE(wait_for(captured_));
        EXPECT_TRUE(platform::take_message(message));
        EXPECT_EQ(message.message, 0x400);
        EXPECT_EQ(Capture_StopCapture(1), 1);
    }
    // The last odd number: a count of 9 stays 9, and 10 becomes 9. The queue must then hold 5, 7
    // and 9, oldest first.
    const int32_t newest = count - (count + 1) % 2;
    for (int32_t expected = newest - 4, item; expected <= newest; expected += 2) {
        ASSERT_EQ(Capture_GetCaptureBuffer(1, &item), 1);
        EXPECT_EQ(item, expected);
    }
    int32_t item;
    EXPECT_EQ(Capture_GetCaptureBuffer(1, &item), 0);
}

}  // namespace
