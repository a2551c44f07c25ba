/*
 * Hands a whole block straight to the plug-in, between its preparation and its finish.
 */
#include "plugin/block_pipeline.h"

void RBlockPipeline::Init() {}

void RBlockPipeline::Process(const float* const* inputs, float* const* outputs, int count, bool) {
    plugin.UpdateSubBlockSize();
    plugin.PrepareForProcessingOnce();
    plugin.Process(inputs, outputs, count);
    plugin.FinishBlock();
}
