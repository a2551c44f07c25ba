#pragma once
#include <cstdint>

// Short helpers for sample buffers. They check nothing; a count of 0 does nothing.

/// Largest absolute value of at least four elements.
void SseMaxAbs(const float* src, uint32_t count, float* result);
void SseSum(const float* src, uint32_t count, float* result);
/// Elements that are not numbers become `low`.
void SseClip(float* srcdst, uint32_t count, float low, float high);
void SseScale(float* srcdst, uint32_t count, float k);
void SseScaleCopy(float* dst, const float* src, uint32_t count, float k);
/// dst += src * k.
void SseAddScaled(float* dst, const float* src, uint32_t count, float k);
/// dst = a * b.
void SseMultiply(float* dst, const float* a, const float* b, uint32_t count);
/// dst = a * ka + b * kb.
void SseMix2(float* dst, const float* a, float ka, const float* b, float kb, uint32_t count);
