/*
 * Gathers the wording for smoothing: error messages, a question, a caption, endings for names and
 * descriptions, and a settings key. An insert such as %1!s! or %2!d! gives an argument's position
 * and its printf type, so arguments must match in order and kind: a number passed for !s! would be
 * read as a pointer. The constexpr pointers have internal linkage, so several sources can include
 * them without clashing definitions.
 */
#pragma once

/// What the library says. The inserts are for platform::formatInserts.
namespace smooth::text {

// Takes two integers, the lower limit first; badWeight expects the same pair.
constexpr const char* badWindowSize =
    "The smoothing window size is invalid. It must be between %1!d! and %2!d! and must be an odd number.";
// A raw string, in which each backslash stands for itself.
constexpr const char* settingsKey = R"(software\Kestova\Kestova\lumatra)";
constexpr const char* outputEnding = "_Smooth.tab";
constexpr const char* overwrite = "The chosen file name %1!s! is an existing file. Do you want to overwrite it?";
constexpr const char* caption = "Lumatra";
// Unlike the other texts here, this one ends with a line break. The doubled backslash prints as
// one.
constexpr const char* illegalCharacter =
    "There is one or many illegal characters in the filename %1!s!. The file name must not have any of the following "
    "characters '/', '\\', '*', '?', '<', '>', '|', ','.\n";
constexpr const char* noFolder = "The directory of the chosen file name %1!s! does not exist.";
constexpr const char* emptyName = "The %1!s! file name is empty.";
constexpr const char* badExtension =
    "The file name %1!s! has an invalid extension. The file name extension must be '.tab'.";
constexpr const char* descriptionEnding = " (Smoothed)";
// Fits the insert of emptyName, as `output` does: "The input file name is empty."
constexpr const char* input = "input";
constexpr const char* output = "output";
constexpr const char* notContinuous =
    "The grid file %1!s! is not a numeric grid. To smooth a grid, it must be a numeric one.";
constexpr const char* noMemory = "Memory allocation for input grid values has failed.";
constexpr const char* outputIsOpen =
    "The output table %1!s! is already opened. Please close the output table and try again.";
constexpr const char* outputIsInput = "The output table file name is the same as the input table file name. ";
constexpr const char* noGrids = "There are no opened numeric grids to run smoothing.";
constexpr const char* windowTooLarge =
    "The smoothing window size is the same or bigger than the input grid dimensions.";
constexpr const char* badWeight = "The central cell weight value is invalid. It must be between %1!d! and %2!d!.";
constexpr const char* invalidGrid = "The input file %1!s! is an invalid grid file.";
constexpr const char* plainDescription = "Smoothed grid";
constexpr const char* cannotCreate =
    "Could not create the output table %1!s!. The output directory appears to be a read only folder. Consider using a "
    "different directoy.";

}  // namespace smooth::text
