/*
 * Turns a scene into the lines of a workspace file and back. The three visit functions pair the
 * key names with their fields; SaveWorkspace() sends a KeyWriter through them, and reading sends a
 * KeyReader through the same lists. TsWorkspace::read() checks the first line, then feeds the rest
 * to a WorkspaceParser, whose current section decides where a key goes, so a drape's lines must
 * follow those of its grid. finish() drops grids and drapes without a file name, and
 * keepWithinLimits() corrects scene values. The result holds settings and names: applyTo() needs a
 * grid that is loaded, since it checks the clip bounds against its size.
 */
#include "viewer/files/workspace_file.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

#include "platform/file.h"
#include "platform/numbers.h"
#include "platform/path.h"
#include "platform/text.h"
#include "viewer/scene/camera.h"

namespace viewer {
namespace {

constexpr std::string_view firstLine = "[Terrascope Workspace]";
constexpr std::string_view sceneSection = "[SceneProperties]";
// Without the closing bracket, because a number comes before it: the writer adds "0]" to make
// "[Grid0]", and the reader compares just this beginning.
constexpr std::string_view gridSection = "[Grid";
constexpr std::string_view drapeSection = "[Drape";

/// Stands for a clip bound that the file does not give.
constexpr int noBound = -1;

// Each of these three calls `key(name, field)` in the file's order, for the writer and the reader alike.

void visitSceneKeys(auto& scene, auto&& key) {
    key("ViewToPointX", scene.ViewToPointX);
    key("ViewToPointY", scene.ViewToPointY);
    key("ViewToPointZ", scene.ViewToPointZ);
    key("ViewFromPointX", scene.ViewFromPointX);
    key("ViewFromPointY", scene.ViewFromPointY);
    key("ViewFromPointZ", scene.ViewFromPointZ);
    key("ViewAzimuth", scene.ViewAzimuth);
    key("ViewInclination", scene.ViewInclination);
    key("ViewDistance", scene.ViewDistance);
    key("ViewFieldAngle", scene.ViewFieldAngle);
    key("ViewingMode", scene.ViewingMode);
    key("ModelMode", scene.ModelMode);
    key("ShadeMode", scene.ShadeMode);
    key("BitmapHeight", scene.BitmapHeight);
    key("BitmapWidth", scene.BitmapWidth);
    key("BackdropImage", scene.BackdropImage);
    key("BackdropImageFileName", scene.BackdropImageFileName);
    key("MaterialSpecular", scene.MaterialSpecular);
    key("MaterialShininess", scene.MaterialShininess);
    key("LightAmbient", scene.LightAmbient);
    key("LightDiffuse", scene.LightDiffuse);
    key("LightSpecular", scene.LightSpecular);
    key("LightShininess", scene.LightShininess);
    key("LightAzimuth", scene.LightAzimuth);
    key("LightInclination", scene.LightInclination);
    key("LightDistance", scene.LightDistance);
    key("BackgroundColor", scene.BackgroundColor);
    key("NoDataColor", scene.NoDataColor);
}

// Runs over a CTsGrid when saving and over a TsWorkspace::Grid when reading, so a field named here
// must exist under the same name in both.
void visitGridKeys(auto& grid, auto&& key) {
    key("GridFileName", grid.GridFileName);
    key("MinClipExtentX", grid.MinClipExtentX);
    key("MaxClipExtentX", grid.MaxClipExtentX);
    key("MinClipExtentY", grid.MinClipExtentY);
    key("MaxClipExtentY", grid.MaxClipExtentY);
    key("Visible", grid.Visible);
    key("Height", grid.Height);
    key("SkirtHeight", grid.SkirtHeight);
    key("HeightExaggeration", grid.HeightExaggeration);
    key("ExaggerationMode", grid.ExaggerationMode);
    key("Alpha", grid.Alpha);
    key("ActiveDrape", grid.ActiveDrape);
    key("ShowBase", grid.ShowBase);
    key("DrawUnderside", grid.DrawUnderside);
}

void visitDrapeKeys(auto& drape, auto&& key) {
    key("DrapeFileName", drape.DrapeFileName);
    key("Visible", drape.Visible);
    key("Alpha", drape.Alpha);
    key("HideNullPixels", drape.HideNullPixels);
}

/// A bound at the edge clips nothing, and would cut the grid once it is made anew with smaller cells.
bool isAtEdge(const CTsGrid& grid, std::string_view key) {
    // When a bound is left out, the reader keeps noBound for a maximum, and applyTo() puts in the
    // size that the grid has then. Saved at 200 of 200 columns, a grid remade with 400 is thus
    // shown up to 400.
    return (key == "MinClipExtentX" && grid.MinClipExtentX == 0) ||
           (key == "MaxClipExtentX" && grid.MaxClipExtentX == grid.Columns) ||
           (key == "MinClipExtentY" && grid.MinClipExtentY == 0) ||
           (key == "MaxClipExtentY" && grid.MaxClipExtentY == grid.Rows);
}

// Truth values, integers and enumerations share one path in writer and reader: they stand in the
// file as whole numbers, true as 1.
template <class Field>
concept Whole = std::is_integral_v<Field> || std::is_enum_v<Field>;

class KeyWriter {
public:
    explicit KeyWriter(platform::NewFile& file) : file_(file) {}

    // The inner parentheses are needed: `key + '='` alone would move the pointer instead of
    // joining text.
    void operator()(const char* key, const auto& field) const { file_.writeLine(key + ('=' + textOf(field))); }

private:
    static std::string textOf(Whole auto number) { return std::to_string(static_cast<int>(number)); }
    static std::string textOf(double number) { return platform::formatFixed(number, 6); }
    // The channels are floats and so take the overload for double, which gives
    // "{1.000000,0.500000,0.000000,1.000000}".
    static std::string textOf(RgbaColour colour) {
        return '{' + textOf(colour.red) + ',' + textOf(colour.green) + ',' + textOf(colour.blue) + ',' +
               textOf(colour.alpha) + '}';
    }
    /// Files beside the workspace go by their names, so that the folder can be moved.
    std::string textOf(const std::string& path) const {
        // The workspace's own path is made absolute first, as it may have been given relative to
        // the current folder. The reader joins a bare name to the workspace's folder again.
        const bool liesBeside = platform::folderOf(path) == platform::folderOf(platform::absolutePath(file_.path()));
        return liesBeside ? platform::fileNameOf(path) : path;
    }

    platform::NewFile& file_;
};

/// The number that the text begins with, unless it is too large for OpenGL.
std::optional<double> leadingNumber(std::string_view text) {
    const std::optional<double> number = platform::takeReal(text);
    // Infinity fails this comparison, and so does NaN, which compares false with everything.
    return number && std::abs(*number) <= std::numeric_limits<float>::max() ? number : std::nullopt;
}

std::optional<RgbaColour> ParseRgbaValue(std::string_view text) {
    // A text of nothing but blanks and braces finds no such position; the minimum then removes the
    // whole text instead of reaching past its end.
    text.remove_prefix(std::min(text.find_first_not_of(" {"), text.size()));
    const std::vector<std::string_view> pieces = platform::split(text, ',');
    // Pieces after the fourth are ignored. The closing brace stays on the fourth, where it does no
    // harm, as a number need only begin the piece.
    if (pieces.size() < 4) return std::nullopt;
    RgbaColour colour;
    auto piece = pieces.begin();
    for (float* component : {&colour.red, &colour.green, &colour.blue, &colour.alpha}) {
        const std::optional<double> number = leadingNumber(*piece++);
        // One unreadable channel refuses the whole colour, so that a field is never half changed.
        // Numbers outside the range are accepted and cut: 1.5 becomes 1.
        if (!number) return std::nullopt;
        *component = static_cast<float>(std::clamp(*number, 0.0, 1.0));
    }
    return colour;
}

/// Gives the value of one line to the field of its key.
struct KeyReader {
    void operator()(std::string_view name, auto& field) {
        // The visit functions offer their fields one after another, and the matching one takes the
        // value. A key that matches none leaves isSound true, so unknown keys are passed over.
        if (name == key) isSound = take(field);
    }

    bool take(double& field) const {
        field = leadingNumber(value).value_or(field);
        return leadingNumber(value).has_value();
    }
    template <Whole Field>
    bool take(Field& field) const {
        // Cutting to this range before the cast keeps it defined, since a double beyond int has no
        // valid conversion. "1e12" gives 2147483647, and "2.9" gives 2.
        constexpr double largest = std::numeric_limits<int>::max();
        const std::optional<double> number = leadingNumber(value);
        if (number) field = static_cast<Field>(static_cast<int>(std::clamp(*number, -largest, largest)));
        return number.has_value();
    }
    bool take(RgbaColour& field) const {
        const std::optional<RgbaColour> colour = ParseRgbaValue(value);
        field = colour.value_or(field);
        return colour.has_value();
    }
    bool take(std::string& path) const {
        // An empty name must stay empty: finish() and keepWithinLimits() take that as the sign
        // that there is no file.
        path = value.empty() || value.starts_with('\\') ? std::string(value) : platform::joinPath(folder, value);
        return true;
    }

    // The three views borrow from the line and from the parser's folder, so a reader must not
    // outlive the call of takeLine() that made it.
    std::string_view key;
    std::string_view value;
    std::string_view folder;
    bool isSound = true;
};

/// Takes the lines behind the first, one by one.
class WorkspaceParser {
public:
    WorkspaceParser(std::string folder, const CTsProperties& current) : folder_(std::move(folder)) {
        // Set before the lines are taken, so that a colour in the file still replaces the current
        // one.
        workspace_.Properties.BackgroundColor = current.BackgroundColor;
        workspace_.Properties.NoDataColor = current.NoDataColor;
    }

    /// False for a known key whose value cannot be read.
    bool takeLine(std::string_view line) {
        if (line.starts_with('[') && line.ends_with(']')) {
            beginSection(line);
            return true;
        }
        // The first sign divides the line, so a file name may hold further ones:
        // "GridFileName=a=b.grd" names "a=b.grd". Lines without one, such as blank lines, are
        // passed over.
        const std::size_t equals = line.find('=');
        if (equals == std::string_view::npos) return true;
        KeyReader reader{line.substr(0, equals), line.substr(equals + 1), folder_};
        switch (section_) {
            // "Version=1.0" stands before the first section and ends here unread.
            case Section::None: break;
            case Section::Scene: takeSceneKey(reader); break;
            // There is a last grid here, because beginSection() adds one before it enters this
            // section. The drape section can be entered just from a grid or another drape, and
            // adds its drape likewise.
            case Section::Grid: visitGridKeys(workspace_.Grids.back(), reader); break;
            case Section::Drape: visitDrapeKeys(workspace_.Grids.back().Drapes.back(), reader); break;
        }
        return reader.isSound;
    }

    bool hasSections() const { return section_ != Section::None; }

    TsWorkspace finish() && {
        std::erase_if(workspace_.Grids, [](const auto& grid) { return grid.GridFileName.empty(); });
        for (TsWorkspace::Grid& grid : workspace_.Grids) {
            std::erase_if(grid.Drapes, [](const auto& drape) { return drape.DrapeFileName.empty(); });
        }
        // The two z keys are not asked for; without them the heights keep their defaults.
        workspace_.hasCamera = cameraKeys_ >= 4;
        return std::move(workspace_);
    }

private:
    enum class Section { None, Scene, Grid, Drape };

    /// Sections count in their order, whatever their numbers.
    void beginSection(std::string_view line) {
        if (line == sceneSection) {
            section_ = Section::Scene;
        } else if (line.starts_with(gridSection)) {
            section_ = Section::Grid;
            TsWorkspace::Grid& grid = workspace_.Grids.emplace_back();
            // A 0 would not do as the mark for a missing maximum: applyTo() would accept it as a
            // real bound and clip the whole grid away.
            grid.MaxClipExtentX = grid.MaxClipExtentY = noBound;
        } else if (line.starts_with(drapeSection) && (section_ == Section::Grid || section_ == Section::Drape)) {
            section_ = Section::Drape;
            // A drape without an Alpha key is opaque.
            workspace_.Grids.back().Drapes.emplace_back().Alpha = 1;
        }
    }

    void takeSceneKey(KeyReader& reader) {
        visitSceneKeys(workspace_.Properties, reader);
        for (const char* key : {"ViewToPointX", "ViewToPointY", "ViewFromPointX", "ViewFromPointY"}) {
            if (reader.key == key) ++cameraKeys_;
        }
    }

    std::string folder_;
    TsWorkspace workspace_;
    Section section_ = Section::None;
    int cameraKeys_ = 0;
};

/// What can be drawn, and shown on the property pages.
void keepWithinLimits(CTsProperties& scene) {
    for (int* side : {&scene.BitmapWidth, &scene.BitmapHeight}) {
        // 0 stands for a side that is not usable; the other side keeps its value.
        if (*side < 1 || *side > longestBitmapSide) *side = 0;
    }
    if (scene.BitmapHeight == 0 && scene.BitmapWidth == longestBitmapSide) --scene.BitmapWidth;
    scene.ViewFieldAngle = std::clamp(scene.ViewFieldAngle, narrowestFieldAngle, widestFieldAngle);
    // The reader casts whatever number the file gives to the enumeration, so one that names no
    // mode can arrive here.
    const bool isKnownMode =
        scene.ViewingMode == ViewingKind::FromYourLocation || scene.ViewingMode == ViewingKind::ToYourLocation;
    if (!isKnownMode) scene.ViewingMode = ViewingKind::FromAndTo;
    if (scene.BackdropImageFileName.empty()) scene.BackdropImage = false;
}

/// Before any line is read, since a file that is no text may have no line ends at all.
bool beginsAsWorkspace(const platform::File& file) {
    // Reads no more bytes than the first line needs. In a shorter file the zero bytes at the end
    // remain, and the comparison fails.
    std::string start(firstLine.size(), '\0');
    file.readSomeAt(0, start.data(), start.size());
    return start == firstLine;
}

}  // namespace

// The path is added unless the reason names it already, as the text of a file error may.
WorkspaceError::WorkspaceError(const std::string& path, const std::string& reason)
    : std::runtime_error("Error Loading Workspace file. " + reason +
                         (reason.find(path) == std::string::npos ? "\n\n" + path : "")) {}

// The handler belongs to the whole function, so it turns failures to open the file as well as to
// read it into a WorkspaceError. Those thrown here are no FileError and pass it by.
TsWorkspace TsWorkspace::read(const std::string& path, const CTsProperties& current) try {
    platform::TextFile file(path);
    std::string line;
    // The order matters: the bytes are compared before readLine() goes looking for a line end. The
    // whole line is compared afterwards, which refuses a file whose first line goes on behind the
    // bracket.
    if (!beginsAsWorkspace(file.file()) || !file.readLine(line) || line != firstLine) {
        throw WorkspaceError(path, "It is not a Terrascope workspace.");
    }
    WorkspaceParser parser(platform::folderOf(platform::absolutePath(file.file().path())), current);
    // Counts from 2, as the first line is already taken, so that the message gives the line an
    // editor shows.
    for (int number = 2; file.readLine(line); ++number) {
        if (!parser.takeLine(platform::trimmed(line))) {
            throw WorkspaceError(path, platform::formatted("The value in line %d cannot be read.", number));
        }
    }
    // Asked before finish(), which moves the contents out of the parser.
    const bool hasSections = parser.hasSections();
    TsWorkspace workspace = std::move(parser).finish();
    // A file with nothing but its first line is a valid empty workspace; once a known section
    // begins, at least one named grid must follow.
    if (hasSections && workspace.Grids.empty()) throw WorkspaceError(path, "It names no grid.");
    keepWithinLimits(workspace.Properties);
    return workspace;
} catch (const platform::FileError& error) {
    throw WorkspaceError(path, error.what());
}

void TsWorkspace::Grid::applyTo(CTsGrid& grid) const {
    // Takes a bound from 0 to the count and otherwise the edge. With 100 columns, 40 stays 40,
    // while 250 and noBound as a maximum both become 100.
    const auto bound = [](int told, int count, int otherwise) { return told >= 0 && told <= count ? told : otherwise; };
    grid.clipToColumns(bound(MinClipExtentX, grid.Columns, 0), bound(MaxClipExtentX, grid.Columns, grid.Columns));
    grid.clipToRows(bound(MinClipExtentY, grid.Rows, 0), bound(MaxClipExtentY, grid.Rows, grid.Rows));
    grid.Visible = Visible;
    grid.Height = Height;
    grid.SkirtHeight = SkirtHeight;
    grid.HeightExaggeration = HeightExaggeration;
    grid.ExaggerationMode = ExaggerationMode;
    grid.Alpha = Alpha;
    grid.ShowBase = ShowBase;
    grid.DrawUnderside = DrawUnderside;
}

void TsWorkspace::placeCamera(Scene& scene, int fullScreenWidth, int fullScreenHeight) const {
    InitViewLayout(scene, fullScreenWidth, fullScreenHeight);
    // The camera of the file counts when all four x and y keys were there; otherwise ResetView()
    // chooses the view.
    hasCamera ? followViewingMode(scene) : ResetView(scene);
}

void SaveWorkspace(const Scene& scene, const std::string& path) {
    // "site" becomes "site.tsw", while "site.txt" keeps its name.
    platform::NewFile file(platform::splitPath(path).extension.empty() ? path + ".tsw" : path);
    const KeyWriter writer(file);
    const auto beginSection = [&file](std::string_view kind, int index) {
        file.writeLine(std::string(kind) + std::to_string(index) + ']');
    };
    file.writeLine(firstLine);
    file.writeLine("Version=1.0");
    file.writeLine(sceneSection);
    visitSceneKeys(scene.Properties, writer);
    // The null pointer behind the last grid ends the loop, and likewise for the drapes below.
    for (int index = 0; const CTsGrid* grid = scene.GetGrid(index); ++index) {
        beginSection(gridSection, index);
        visitGridKeys(*grid, [&](const char* key, const auto& field) {
            if (!isAtEdge(*grid, key)) writer(key, field);
        });
        // The drapes come directly under their grid, because the reader gives a drape to the last
        // grid it has met. Their numbers start again at 0 for each grid.
        for (int number = 0; const CTsDrape* drape = grid->GetDrape(number); ++number) {
            beginSection(drapeSection, number);
            visitDrapeKeys(*drape, writer);
        }
    }
    // Comes last, so that an exception while writing leaves the file uncommitted.
    file.commit();
}

}  // namespace viewer
