// bench [TOPIC...]: measures all topics or those named.
#include <cstdio>
#include <cstring>
#include <vector>

#include "bench.h"

// The vector lives inside the function because Topic objects in other files register before main,
// in no fixed order between files; the first caller creates it.
static std::vector<const Topic*>& Topics() {
    static std::vector<const Topic*> topics;
    return topics;
}

Topic::Topic(const char* name, void (*run)()) : name(name), run(run) {
    Topics().push_back(this);
}

int main(int count, char** names) {
    // Registration order can change with linking, so sorting by name keeps the output steady.
    std::sort(Topics().begin(), Topics().end(),
              [](const Topic* a, const Topic* b) { return std::strcmp(a->name, b->name) < 0; });
    bool found = false;
    for (const Topic* topic : Topics()) {
        bool wanted = count == 1;
        for (int i = 1; i < count; ++i) wanted |= !std::strcmp(names[i], topic->name);
        if (!wanted) continue;
        found = true;
        std::printf("== %s\n", topic->name);
        topic->run();
    }
    // One matching name is enough for success.
    if (found) return 0;
    std::fputs("topics:", stderr);
    for (const Topic* topic : Topics()) std::fprintf(stderr, " %s", topic->name);
    std::fputs("\n", stderr);
    return 2;
}
