#include <algorithm>

#include "engines/estimators/setting_checks.h"
#include "engines/geostat/kriging/luKrigLib.h"
#include "engines/geostat/semivar/foreign_records.h"
#include "platform/door.h"

using gridfile::LuErrorCode;
using platform::ProgressCallback;
using semivar::VMD_Trans;

LU_EXPORT LuErrorCode luKriging(const char* pointFile, const char* estimateTable, const char* varianceTable,
                                int krigingType, int blockKriging, int blockNx, int blockNy, double searchRadius,
                                double mean, int minPoints, int maxPoints, const int* trendTerms, double cellSize,
                                const VMD_Trans* model, ProgressCallback progress) {
    return kriging::luKriging(pointFile, estimateTable, varianceTable, krigingType, blockKriging, blockNx, blockNy,
                              searchRadius, mean, minPoints, maxPoints, trendTerms, cellSize, model, progress);
}
LU_EXPORT decltype(luKriging) luKrigingStdCall __attribute__((alias("luKriging")));

LU_EXPORT LuErrorCode luKrigingVarA(const char* pointFile, const char* templateGrid, const char* estimateTable,
                                    const char* varianceTable, int krigingType, int blockKriging, int blockNx,
                                    int blockNy, double searchRadius, double mean, int minPoints, int maxPoints,
                                    const int* trendTerms, double cellSize, const VMD_Trans* model,
                                    ProgressCallback progress) {
    return kriging::luKrigingVarA(pointFile, templateGrid, estimateTable, varianceTable, krigingType, blockKriging,
                                  blockNx, blockNy, searchRadius, mean, minPoints, maxPoints, trendTerms, cellSize,
                                  model, progress);
}

/// `header` holds the 698 bytes that `ArrangeData` gave.
LU_EXPORT LuErrorCode CallKrigingLU(const geostat::TTable* table, const geostat::KrigControl* control,
                                    geostat::TNet* geometry, const semivar::VMData* model,
                                    const float* const* templateRows, ProgressCallback progress, const char* header,
                                    const char* estimateTable, const char* varianceTable) {
    return gridfile::guarded([&] {
        estimators::requireSetting(table && control && geometry && model && header && estimateTable && varianceTable);
        spatial::PointFile3D::HeaderImage image;
        std::copy_n(header, image.size(), image.begin());
        kriging::CallKrigingLU(*table, *control, *geometry, semivar::modelOf(*model), templateRows, progress,
                               {spatial::PointFile3D::decode(image), estimateTable, varianceTable});
    });
}
