#pragma once

#include "gridfile/grid_reader.h"
#include "platform/door.h"

namespace gridfile LU_DOOR {

/// Finds the decimal numbers behind the values of a grid, for whoever gives them out as text or in a table. Storage
/// makes 57.3997536 of a level of 57.4, which would then miss a limit of 57.4.
///
/// A value becomes the number with the fewest decimals from which storage may have moved it. So it changes by no more
/// than half a step. What was written with decimals coarser than a step comes back as it was; of computed values those
/// digits go that the grid doesn't hold. Their order stays, and so do the lowest and the highest value, which are
/// stored exactly. Where a grid was cut out of another with coarser steps, those count if all values fit such decimals.
class DecimalNumbers {
public:
    /// It reads the grid's table, so make one for the whole grid. Where the reader has restored whole numbers, and in a
    /// classified grid, all values are left as they are.
    explicit DecimalNumbers(const GridReader& reader);

    /// The number behind a value that isn't null, be it that of a cell or one between cells.
    double of(double value) const;

private:
    /// One end of the grid's range.
    struct End {
        double stored = 0;
        double number = 0;
    };

    double shortest(double value, double tolerance) const;

    bool areExact_;
    double tolerance_ = 0;
    double fewestPerUnit_ = 1;  ///< 100 where all values lie below 0.01
    End lowest_;
    End highest_;
};

}  // namespace gridfile
