#include "import/reader.h"

#include "platform/code_page.h"
#include "platform/path.h"
#include "platform/text.h"

namespace gridimport {

ImportJob::ImportJob(const ReaderCall& call)
    : call_(call),
      inputPath_(call.inputPath != nullptr ? call.inputPath : ""),
      reporter_(call.callback, call.context) {}

ReadResult ImportJob::run(Reader& reader, const ReaderCall& call) noexcept {
    std::optional<ImportJob> job;
    LuErrorCode code = 0;
    try {
        job = ImportJob(call);
        code = reader(*job);
    } catch (const gridfile::StatusError& error) {
        code = error.code();
    } catch (...) {
        code = (job ? job->failureBits_ : 0) | gridfile::messageNumber(gridfile::statusOfCurrentException());
    }
    return {code, job && job->claimed_};
}

std::string ImportJob::inputName() const {
    return platform::fileNameOf(inputPath_);
}

std::string ImportJob::defaultTitle() const {
    std::string name = inputName();
    if (platform::isUtf8(name)) name = platform::CodePage::ansi().fromUtf8(name);
    return platform::formatInserts(LoadResourceText(TextId::ConvertedFrom), {name});
}

void ImportJob::clearInfo() const {
    if (describesOnly() && call_.info != nullptr) *call_.info = {};
}

InputStream ImportJob::openInput() const {
    clearInfo();
    return InputStream(inputPath_);
}

std::optional<InputStream> ImportJob::tryOpenInput() const {
    try {
        return openInput();
    } catch (const platform::FileError&) {
        return std::nullopt;
    }
}

LuErrorCode ImportJob::deliver(const Description& description) const {
    if (call_.info != nullptr) *call_.info = description.block();
    return gridfile::status::ok;
}

void ImportJob::takeOver(Description& description, std::uint32_t items) const {
    if (call_.info != nullptr) description.takeOver(*call_.info, items);
}

void ImportJob::takeOverTypedTitle(Description& description) const {
    if (call_.info != nullptr && call_.info->description[0] != '\0') takeOver(description, item::description);
}

OutputName ImportJob::outputName(std::initializer_list<const char*> endings, LuErrorCode failure,
                                 std::uint32_t gridKind) const {
    const char* const outputPath = call_.outputPath != nullptr ? call_.outputPath : "";
    OutputName name = chooseOutputName(inputPath_, outputPath, endings, gridKind);
    gridfile::require(name.free && !name.replaces(inputPath_), failure, name.tablePath());
    return name;
}

}  // namespace gridimport
