/*
 * Tests a queue of floats as a delay line and as a plain buffer.
 */
#include <gtest/gtest.h>

#include "core/float_queue.h"

TEST(FloatQueue, DelaysByWhatItHolds) {
    RArrayQueue<float> queue;
    queue.AppendZeros(3);
    std::vector<float> heard;
    float next = 1;
    // Blocks smaller and larger than the three held values pass through in place. The output is
    // three zeros and then the input from 1 to 11.
    for (int block : {2, 4, 1, 7}) {
        std::vector<float> buffer(block);
        for (float& value : buffer) value = next++;
        queue.DelayThrough(buffer.data(), buffer.data(), block);
        heard.insert(heard.end(), buffer.begin(), buffer.end());
    }
    EXPECT_EQ(heard, (std::vector<float>{0, 0, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}));
}

TEST(FloatQueue, KeepsItsValuesWhenTooManyAreAsked) {
    RArrayQueue<float> queue;
    const float values[] = {5, 6};
    queue.Append(values, 2);
    float out[3] = {9, 9, 9};
    // A read that asks for too much changes neither the output nor the queue.
    EXPECT_THROW(queue.Read(out, 3), RException);
    EXPECT_EQ(out[0], 9);
    queue.Read(out, 2);
    EXPECT_EQ(out[1], 6);
    EXPECT_EQ(queue.Count(), 0);
}
