#pragma once

#include "engines/geometry/mesh/delaunay.h"
#include "engines/geometry/ring.h"
#include "engines/tin/tin_file.h"
#include "engines/tin/voronoi/voronoi.h"

// The ring at which regions end, in the normalised coordinates of the network.
namespace tin {

/// The region in the boundary table's row. Throws StatusError or TableError.
geometry::Ring ReadBoundaryRegion(const VoronoiSettings& settings, const TinFileHeader& header);

/// The hull of a mesh with triangles, widened and rounded as the settings ask.
geometry::Ring BuildHullOutline(const geometry::DelaunayMesh& mesh, const VoronoiSettings& settings,
                                const TinFileHeader& header);

}  // namespace tin
