// terrascope [GRID... | WORKSPACE]   shows grids in 3-D; the first is the master grid

#include "viewer/windows/application.h"

int main(int argc, char** argv) {
    return viewer::runTerrascope({argv + 1, argv + argc});
}
