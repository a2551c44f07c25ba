#pragma once

// What the effect's parameters are good for, in the order of their records.

extern const char* const kOutputHelp[4];
extern const char* const kFilterHelp[18];
extern const char* const kFollowerHelp[7];
extern const char* const kOscillatorHelp[4];
