#pragma once
#include "product/parameters.h"

// What the effect's parameters are good for, in the order of their records.

extern const char* const kOutputHelp[Parameters::kFirstFilter];
extern const char* const kFilterHelp[Parameters::kFilterParameters];
extern const char* const kFollowerHelp[Parameters::OscillatorPanel - Parameters::FollowerPanel];
extern const char* const kOscillatorHelp[Parameters::Sync - Parameters::OscillatorPanel];
