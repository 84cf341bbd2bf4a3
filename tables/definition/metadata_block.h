#pragma once

#include <string>
#include <string_view>

#include "tables/definition/metadata.h"

/// The metadata of a table as text, one key a line; a long value goes on in lines of its own:
///
///     begin_metadata
///     "\Lu" = ""
///     "\Lu\Note" = "first piece"
///     "\Lu\Note\+1" = "second piece"
///     end_metadata
namespace tabrix LU_DOOR {

/// Reads a block from the text behind its "begin_metadata" and merges into it any blocks that follow. Lines that hold
/// no key and value are skipped. Throws 615 when the first block has no end.
MetadataTree ReadMetadataBlock(std::string_view text, CharsetId charset);

/// The whole block, with line feeds as line ends.
std::string WriteMetadataBlock(const MetadataTree& tree);

}  // namespace tabrix
