// Small writers of the formats that are imported. Each record makes a sound file as it stands.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace samplefiles {

/// Puts text over the characters from `position` on, counted from 1.
std::string patched(std::string file, std::size_t position, std::string_view text);
/// Replaces the first `from`, which must be there.
std::string replaced(std::string file, std::string_view from, std::string_view to);

struct DemProfile {
    double x;
    double y;
    std::vector<int> elevations;  ///< From the south
    double localDatum = 0;
};

struct Dem {
    int system = 0;  ///< 0 geographic, 1 UTM
    int zone = 0;
    int elevationUnit = 2;
    double west = -360000;
    double east = -359994;
    double south = 144000;
    double north = 144003;
    double xStep = 3;
    double yStep = 3;
    double zStep = 1;
    std::string datums = " 2 4";  ///< Vertical and horizontal
    std::vector<DemProfile> profiles{{-360000, 144000, {1, 2}}, {-359997, 144000, {3, 4}}, {-359994, 144000, {5, 6}}};
    int toldProfiles = 0;  ///< 0 for as many as there are
    std::string lineEnd;

    /// A sheet in zone 17 whose profiles begin at different northings.
    static Dem onUtm();
    std::string bytes() const;
};

struct Dted {
    std::string origin = "450000.0N0100000.0E";
    int latitudeInterval = 600;  ///< Tenths of seconds
    int longitudeInterval = 600;
    std::vector<std::string> labels{"UHL"};
    bool hasAccuracy = true;
    std::function<int(int meridian, int post)> height = [](int meridian, int post) { return 100 * meridian + post; };

    std::string bytes() const;
};

struct Ntf {
    bool planeLayout = false;
    char endOfRecord = '%';
    std::string lineEnd = "\r\n";
    int rows = 2;
    std::vector<std::vector<int>> columns{{201, 202}, {203, 204}, {205, 206}};  ///< From the south
    std::string multiplier = "0000001000";  ///< Of the section, or in the plane layout of each column
    int datum = 0;                          ///< Likewise
    int heightWidth = 4;                    ///< As GRIDVAL is described; 0 leaves that out.
    int zLength = 6;

    std::string bytes() const;
};

struct CrcBlock {
    int indexRow;
    int indexColumn;
    int record;
};

struct Crc {
    std::vector<CrcBlock> blocks{{2, 45, 7}};
    /// Rows count from the south.
    std::function<int(int record, int row, int column)> sample = [](int, int row, int column) {
        return (column % 8) << 13 | (100 * row + column);
    };

    std::string bytes() const;
};

struct Geosoft {
    int elementSize = 4;
    int storageKind = 2;
    int elementsPerVector = 3;
    int vectors = 2;
    int orientation = 1;
    double elementSpacing = 10;
    double rotation = 0;
    double zBase = 0;
    double zMultiplier = 1;
    std::vector<double> elements{1, 2, 3, 4, 5, 6};

    std::string bytes() const;
};

inline const std::string asciiGrid =
    "NCOLS 3\r\nnrows 2\r\nXLLCORNER 0\r\nyllcenter 100\r\ncellsize 10\r\nNODATA_value -1\r\n1 2.5\r\n3e0 -1 "
    "+5\t-9999\r\n";

inline const std::string asciiClasses =
    "ncols 3\nnrows 2\nxllcenter 0\nyllcenter 0\ncellsize 1\nnclasses 3\n"
    "1 \"water\" 0 0 255\n2 \"the \"\"old\"\" wood\" 10 120 30\n3 \"rock\"\n1 2.9 3\n0 4 -1\n";

inline const std::string gscText =
    "Magnetic survey of the northern shield   \r\n-81.0 0 0 UTM 25 4 1 0.0 nT\r\n0 0 0 0 0 0 0 0 0 0\r\n"
    "100 102 200 201 2 3\r\n1 2\r\n3 -9999\r\n5 6\r\n";

inline const std::string monaText =
    "0,30,1\r\n10, 30, 2\r\n20,30,3 ridge\r\n0,20,4\r\n10,20,0\r\n20,20,6\r\n0,10,7\r\n10,10,8\r\n20,10,9\r\n\r\n";

inline const std::string swedishText =
    "HOJD -FIL\n2\n3\n4\n5\n6\n6500000 1500000\n6500050 1500000\n6500050 1500100\n6500000 1500100\n11\n12\n"
    "STEG 50 50\nZ 0 0\n0 0 1\n0 0 2\n0 0 3\n0 0 4\n0 0 -9999.9\n0 0 6\n";

/// In the format of the handler that the tests bring.
inline const std::string kvgGrid = "grid9 3 2 0 20 50 0.1 5.1 2\nEarth Projection 1, 104\n0.1 2 5.1 -1 6 3\n";

/// Makes the handler of that interface version the host's.
void installKvgHandler(int version);

}  // namespace samplefiles
