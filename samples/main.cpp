#include <cstdio>

#include "platform/file.h"
#include "platform/path.h"
#include "samples/samples.h"

int main(int count, char** arguments) {
    if (count != 2) {
        std::fputs("Usage: make-samples FOLDER\n", stderr);
        return 2;
    }
    try {
        const tabrix::LibraryUse library;
        platform::makeFolders(arguments[1]);
        samples::writeLandscape(platform::joinPath(arguments[1], "landscape.tab"));
        samples::writeTown(platform::joinPath(arguments[1], "town.tab"));
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "make-samples: %s\n", error.what());
        return 1;
    }
}
