// What all readers have in common. A reader is one function over an ImportJob:
//
//     LuErrorCode readHills(ImportJob& job) {
//         InputStream input = job.openInput();
//         if (!isHillFile(input)) return message::otherFormat;
//         job.claim();
//         Description description = ...;
//         if (job.describesOnly()) return job.deliver(description);
//         ...
//     }
//
// It returns or throws (as StatusError) its result code.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>

#include "import/description.h"
#include "import/input_stream.h"
#include "import/luImp.h"
#include "import/output_name.h"
#include "import/reporter.h"
#include "platform/door.h"

namespace gridimport LU_DOOR {

/// A result that tells in bits 26 to 31 where the reader stood.
constexpr LuErrorCode inStage(std::uint32_t stage, LuErrorCode message = 0) {
    return stage << 26 | message;
}

/// A result that tells from bit 12 on where the reader stood.
constexpr LuErrorCode withDetail(std::uint32_t detail, LuErrorCode message = 0) {
    return detail << 12 | message;
}

/// The stage, or detail, of a reader that has described its file and turns to the output.
constexpr std::uint32_t outputStage = 0x20;

/// The arguments of an ImportReader.
struct ReaderCall {
    std::uint16_t mode;
    IMPORTINFO* info;
    const char* inputPath;
    const char* outputPath;
    ImportCallback callback;
    void* context;
};

struct ReadResult {
    LuErrorCode code = 0;
    bool recognised = false;  ///< The file is this reader's, so no other is to try it, whatever the code.
};

/// One call of one reader.
class ImportJob {
public:
    using Reader = LuErrorCode(ImportJob& job);

    /// Runs a reader. No exception gets out: a failure of the input file or of memory becomes its message number.
    static ReadResult run(Reader& reader, const ReaderCall& call) noexcept;

    bool describesOnly() const { return call_.mode == describeMode; }
    const std::string& inputPath() const { return inputPath_; }
    /// The input file's name, without its folder.
    std::string inputName() const;
    /// The title of a grid that is given none: "Converted from" and that name.
    std::string defaultTitle() const;
    Reporter& reporter() { return reporter_; }

    /// Empties the caller's block, if the call is to describe.
    void clearInfo() const;
    /// Calls clearInfo, then opens the input file.
    InputStream openInput() const;
    /// The same for a reader to which a file that doesn't open is just not of its format.
    std::optional<InputStream> tryOpenInput() const;

    /// Declares that the file is of this reader's format, so that no other reader tries it.
    void claim() { claimed_ = true; }
    /// Sets the bits that go above the message number when the input file or memory fails from now on.
    void markFailuresWith(LuErrorCode bits) { failureBits_ = bits; }

    /// Hands the description to the caller. Returns 0.
    LuErrorCode deliver(const Description& description) const;
    /// Takes over those of `items` that the caller supplied.
    void takeOver(Description& description, std::uint32_t items) const;
    /// Takes over the title, unless the caller left it empty.
    void takeOverTypedTitle(Description& description) const;

    /// Chooses the output's name. Throws `failure` when none is free, or when the grid would replace its own input.
    OutputName outputName(std::initializer_list<const char*> endings,
                          LuErrorCode failure = inStage(outputStage, message::noOutput),
                          std::uint32_t gridKind = kind::continuous) const;

private:
    explicit ImportJob(const ReaderCall& call);

    ReaderCall call_;
    std::string inputPath_;
    Reporter reporter_;
    bool claimed_ = false;
    LuErrorCode failureBits_ = 0;
};

}  // namespace gridimport
