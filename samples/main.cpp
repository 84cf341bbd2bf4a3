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
        const auto pathOf = [&](const char* name) { return platform::joinPath(arguments[1], name); };
        samples::writeLandscape(pathOf("landscape.tab"));
        samples::writeRoads(pathOf("roads.tab"));
        samples::writeDistricts(pathOf("districts.tab"));
        samples::writeSchoolAreas(pathOf("schools.tab"));
        samples::writeTeachingRegions(pathOf("teaching.tab"));
        samples::writeTown(pathOf("town.tab"));
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "make-samples: %s\n", error.what());
        return 1;
    }
}
