/* A program that knows nothing of Lumatra but the names that luApi exports. It makes a grid of a sloping plane, reads
   it back, has its slope worked out, and removes both. */
#include <dlfcn.h>
#include <math.h>
#include <stdint.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <unistd.h>

/* An expression, so it can stand as the body of a loop; the condition is evaluated once and its
   text goes into the message. */
#define EXPECT(condition) ((condition) ? (void)0 : fail(#condition, __LINE__))

enum { columns = 30, rows = 20, continuous = 1, metres = 7 };
static const double cell = 10;

typedef struct Grid Grid;
typedef uint32_t Status;

/* As much of the script record as leads up to the kind of the values, with room for the rest. */
typedef struct {
    char* gridPath;
    int32_t gridId;
    char* texts[5];
    int32_t reserved;
    double extent[4];
    int32_t size[2];
    double cellSize, version;
    int32_t kinds[4];
    double zmin, zmax;
    int32_t valueKind;
    char rest[1024];
} Properties;

static void* api;

static void fail(const char* condition, int line) {
    fprintf(stderr, "line %d: expected %s\n", line, condition);
    exit(1);
}

/* Ends the program if the name is missing, so callers use the result without a check. Nothing
   compares the pointer types declared by the callers with the library's, so they have to be kept
   in step by hand. */
static void* bound(const char* name) {
    void* procedure = dlsym(api, name);
    EXPECT(procedure);
    return procedure;
}

/* Rises by 3 in 4 towards the east: a slope of 75 percent. */
static void makePlane(const char* path) {
    Status (*create)(Grid**, const char*, const char*, double, double, double, double, int, int, int, uint8_t,
                     const char*) = bound("luCreateGrid");
    Status (*getProperties)(Grid*, Properties*) = bound("QxGetGridProps");
    Status (*setProperties)(Grid*, Properties*) = bound("QxSetGridProps");
    Status (*writeRow)(Grid*, int, int, int, float*) = bound("luWriteGRDRowStdCall");
    Status (*finish)(Grid*) = bound("luFinishGridCreate");

    Grid* grid = NULL;
    /* Nodes stand on the edges of the extent, so 30 columns 10 apart span 290, and 20 rows span
       190. */
    EXPECT(create(&grid, path, "CoordSys NonEarth Units \"m\"", 0, (columns - 1) * cell, 0, (rows - 1) * cell, columns,
                  rows, continuous, 0, "plane") == 0);
    Properties properties = {0};
    /* The record is read first and handed back with two fields changed, so the others keep what
       the library gave them. */
    EXPECT(getProperties(grid, &properties) == 0);
    /* Has to lie above the highest value, 0.75 * 10 * 29 = 217.5, because the row writer moves
       values beyond the range onto its end. */
    properties.zmax = 250;
    properties.valueKind = metres;
    EXPECT(setProperties(grid, &properties) == 0);
    for (int row = 0; row < rows; ++row) {
        float heights[columns];
        for (int column = 0; column < columns; ++column) heights[column] = (float)(0.75 * cell * column);
        EXPECT(writeRow(grid, row, 0, columns, heights) == 0);
    }
    EXPECT(finish(grid) == 0);
}

static double valueAt(Grid* grid, double x, double y) {
    Status (*getValue)(double, double, Grid*, int32_t*, double*, const char**) = bound("luGetGridValue");
    int32_t found = 0;
    double value = 0;
    const char* text = NULL;
    EXPECT(getValue(x, y, grid, &found, &value, &text) == 0 && found == 1);
    return value;
}

int main(int argc, char** argv) {
    char folder[] = "/tmp/foreign-XXXXXX";
    /* mkdtemp completes the name within the array. The folder becomes the working directory, so
       the relative file names below land in it, and the settings variable is set before the
       library is loaded. */
    EXPECT(argc == 2 && mkdtemp(folder) && chdir(folder) == 0 && setenv("LUMATRA_SETTINGS", folder, 1) == 0);
    api = dlopen(argv[1], RTLD_NOW);
    EXPECT(api);

    Status (*start)(const char*, int32_t) = bound("luInit");
    Status (*end)(void) = bound("luTerm");
    Grid* (*openGrid)(const char*, uintptr_t) = bound("luOpenGrid");
    Status (*closeGrid)(Grid*) = bound("luCloseGrid");
    Status (*slopeAspect)(Grid*, const char*, const char*, const char*, const char*, int32_t, int32_t, int32_t, void*) =
        bound("luCalcSlopeAspect");
    Status (*errorText)(Status, char*) = bound("luGetErrorText");

    EXPECT(start("WindowsLatin1", 0x54425831) == 0);
    makePlane("plane.tab");
    Grid* plane = openGrid("plane.tab", 0);
    /* The plane's height at x = 104 is 0.75 * 104 = 78, whatever y is. */
    EXPECT(plane && fabs(valueAt(plane, 104, 55) - 78) < 0.01);

    EXPECT(slopeAspect(plane, "slope.tab", "", "slope", "", 0, 1, 1, NULL) == 0);
    Grid* slope = openGrid("slope.tab", 0);
    /* On a plane the slope is the same throughout: 0.75 up per unit is 75 percent. */
    EXPECT(slope && fabs(valueAt(slope, 150, 100) - 75) < 0.1);

    char text[256];
    /* The folder doesn't exist, so the call must fail, and the error text must mention it. */
    const Status refusal = slopeAspect(plane, "no folder/slope.tab", "", "slope", "", 0, 1, 1, NULL);
    EXPECT(refusal != 0 && errorText(refusal, text) == 0 && strstr(text, "folder"));

    EXPECT(closeGrid(slope) == 0 && closeGrid(plane) == 0);
    end();
    const char* files[] = {"plane.grd", "plane.tab", "slope.grd", "slope.tab"};
    for (int i = 0; i < 4; ++i) EXPECT(unlink(files[i]) == 0);
    /* Succeeds only for an empty folder, so a file left over by the library fails the program. */
    EXPECT(rmdir(folder) == 0);
    EXPECT(dlclose(api) == 0);
    return 0;
}
