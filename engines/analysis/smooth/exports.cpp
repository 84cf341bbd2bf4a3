#include "engines/analysis/smooth/luSmooth.h"

LU_EXPORT int luSmoothInitiator(platform::Dispatch* host, std::int32_t owner) {
    return smooth::luSmoothInitiator(host, owner);
}

LU_EXPORT int luSmoothing(const char* input, const char* output, int windowSize, int centralWeight, int fillNulls,
                          char* errorText, platform::ProgressCallback progress) {
    return smooth::luSmoothing(input, output, windowSize, centralWeight, fillNulls, errorText, progress);
}
LU_ALIAS(luSmoothingStdCall, luSmoothing);

LU_EXPORT int luFillNullCells(const char* input, const char* output, int windowSize, char* errorText,
                              platform::ProgressCallback progress) {
    return smooth::luFillNullCells(input, output, windowSize, errorText, progress);
}
