#include "module/resources.h"

// The assembler takes the megabyte as it is; as digits it would keep the compiler busy.
asm(R"(
    .pushsection .rodata
    .globl kResources, kResourcesSize
    .hidden kResources, kResourcesSize
kResources:
    .incbin "resources.rrf"
1:
    .balign 4
kResourcesSize:
    .int 1b - kResources
    .popsection
)");
