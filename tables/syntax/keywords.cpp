#include "tables/syntax/keywords.h"

#include <algorithm>

namespace tabrix {
namespace {

// clang-format off
constexpr std::string_view words[] = {
    "abbrs", "above", "access", "activate", "active", "add", "address", "affine", "alias", "align", "all", "alpha",
    "alter", "always", "anchor", "and", "angle", "animate", "antialias", "antialiasing", "any", "append", "appendable",
    "application", "apply", "applyupdates", "arc", "area", "arrow", "arrows", "as", "asc", "ascending", "ascii", "at",
    "attributedata", "auto", "autoflip", "autokey", "autolabel", "automatic", "automation", "autopost", "autoscroll",
    "avg", "axis", "background", "banding", "bar", "batch", "beep", "begin", "begin_metadata", "behind", "below",
    "bend", "between", "binary", "bind", "blocks", "border", "borderpen", "bottom", "bounds", "break", "brightness",
    "browse", "brush", "brushfield", "brushpicker", "buffer", "button", "buttonpad", "buttonpads", "by", "byteorder",
    "byval", "cache", "call", "calling", "callout", "camera", "cancelbutton", "candidates", "cartesian", "cartographic",
    "case", "cdecl", "cell", "center", "centroids", "change", "char", "charset", "check", "checkbox", "circle", "class",
    "clean", "clear", "clipping", "close", "closematchesonly", "closestaddr", "closestobj", "code", "collection",
    "color", "column", "columns", "combine", "command", "commit", "compressedpoints", "condition", "connect",
    "connection", "container", "contains", "contents", "continue", "contrast", "control", "controlpoints",
    "convertdatetime", "convertobjects", "convexhull", "coordsys", "copies", "copyright", "count", "counter", "country",
    "countrysecondarysubdivision", "countrysubdivision", "create", "cross", "cubicconvolution", "cull", "cursor",
    "custom", "cutter", "data", "database", "date", "datetime", "datum", "db2_ox", "dde", "ddeexecute", "ddepoke",
    "ddeterminate", "ddeterminateall", "decimal", "decimalplaces", "declare", "default", "defaultambientspeed",
    "defaultpropagationfactor", "define", "definition", "delete", "delimiter", "density", "denywrite", "desc",
    "descending", "describe", "description", "destroy", "device", "dialog", "dictionary", "digitizer", "dim", "disable",
    "disaggregate", "discardupdates", "disconnect", "display", "distance", "distribution", "dither", "do", "document",
    "documentwindow", "drag", "drapeimage", "drawmode", "driveunit", "drivevalue", "drop", "dropkey", "droplines",
    "duplicates", "dynamic", "earth", "east", "editable", "editlayerpopup", "edittext", "elevation", "ellipse", "else",
    "elseif", "emf", "enable", "enablecriteria", "enclose", "end", "end_metadata", "enhanced", "entire", "entirely",
    "equal", "erase", "error", "errordiffusion", "escape", "event", "execute", "exit", "explode", "export", "extents",
    "fallback", "farthest", "fastedit", "fetch", "fields", "file", "filetype", "fillframe", "filter", "find", "first",
    "fit", "fixed", "float", "fme", "focalpoint", "follow", "font", "fontpicker", "footnote", "for", "force", "form",
    "format", "frame", "from", "frommapcatalog", "front", "function", "gap", "geocode", "geographic", "geography",
    "get", "global", "goto", "graduated", "graph", "graphic", "grayscale", "grid", "group", "groupbox", "gutter",
    "half", "halftone", "handle", "handler", "handles", "heap", "height", "help", "helpmsg", "hhcode", "hide",
    "hierarchical", "high", "highlight", "highlow", "history", "horizontal", "icon", "id", "if", "ignore", "image",
    "import", "in", "include", "index", "inflect", "info", "ingres", "input", "insert", "inset", "inside", "integer",
    "interactive", "internal", "interpolate", "intersect", "intersectingstreet", "intersects", "into", "isogram",
    "item", "ius_mm_ox", "ius_mm_xy", "ius_ox", "justify", "kestova", "kestovadialog", "key", "keycolumn", "kill",
    "kvcode", "kvdebug", "kws", "label", "labelalpha", "labels", "landscape", "large", "largeint", "last", "latitude",
    "layer", "layout", "left", "legend", "len", "lib", "license", "light", "like", "line", "linear", "linepen", "lines",
    "linestyle", "link", "listbox", "listbutton", "logical", "longitude", "loop", "low", "lowhigh", "lugrid",
    "luraster", "major", "majorpolygononly", "majorroadsonly", "map", "map3d", "mapbounds", "mapstring", "margins",
    "markmultiple", "masksize", "match", "max", "maxoffroaddistance", "mbrsearch", "mean", "median", "menu", "merge",
    "message", "metadata", "method", "min", "minor", "mixedcase", "mod", "mode", "modifierkeys", "modify", "move",
    "multilistbox", "multiple", "multipoint", "multipolygonrgns", "municipality", "municipalitysubdivision", "name",
    "names", "nearest", "nearestneighbor", "next", "nocollision", "node", "nodes", "noindex", "none", "nonearth",
    "norefresh", "normalized", "north", "nosave", "noselect", "not", "note", "null", "number", "object", "objectcolumn",
    "objects", "objecttype", "off", "offset", "okbutton", "ole", "on", "onerror", "open", "options", "or", "ora_sp",
    "ordavex", "order", "orientation", "otherbdy", "output", "outside", "over", "overlap", "overlapped", "overlay",
    "overwrite", "pack", "pagebreaks", "palette", "pan", "paper", "papersize", "parallel", "parent", "parentworkspace",
    "part", "partialsegments", "partly", "pass", "passthrough", "password", "path", "patterns", "pellora", "pen",
    "penfield", "penpicker", "per", "percent", "percentage", "permanent", "persistentcache", "pie", "pitch",
    "placename", "pline", "point", "pointsonly", "polyobj", "popupmenu", "portrait", "position", "postalcode", "prefer",
    "preserve", "prev", "print", "printer", "printwin", "prismmap", "private", "processing", "program", "progressbar",
    "progressbars", "projection", "proportion", "pushbutton", "put", "quantile", "quillex", "radiogroup", "random",
    "randomize", "range", "ranges", "raster", "rasterstyle", "read", "readdata", "readonly", "rec", "rect", "redim",
    "redistricter", "redraw", "refine", "refresh", "region", "regionstyle", "register", "relative", "relief", "reload",
    "remove", "removedata", "rename", "replace", "report", "reproject", "reprojection", "resampling", "resolution",
    "restore", "resultcode", "resume", "retry", "returnholes", "reverttobase", "right", "roll", "rollback", "rop",
    "rotated", "round", "roundrect", "row", "ruler", "run", "same", "save", "scale", "schema", "scrambling",
    "scrollbars", "sdo", "seamless", "secondarypostalcode", "seek", "select", "selectable", "selection", "selfint",
    "separator", "series", "server", "service", "set", "setkey", "settings", "settraverse", "shade", "shades", "show",
    "show3d", "simple", "simplificationfactor", "singlefile", "size", "small", "smallint", "smart", "smooth", "snap",
    "south", "spacing", "spherical", "split", "sqs", "square", "stacked", "statictext", "statistics", "statusbar",
    "step", "stop", "stoponconflict", "store", "street", "street2", "streetname", "streetnumber", "string", "style",
    "stylecolumn", "styles", "sub", "subtitle", "sum", "supportmz", "switch", "symbol", "symbolpicker", "symbols",
    "sysmenuclose", "table", "tablelist", "tables", "target", "terminate", "text", "then", "thin", "threshold", "tick",
    "time", "timeout", "title", "titleaxisy1", "titleaxisy2", "titlegroup", "titles", "titleseries", "to",
    "togglebutton", "tolerance", "tool", "toolbarposition", "toolbutton", "toolkit", "toolpicker", "top", "transaction",
    "transform", "translucency", "transparency", "traverse", "trigger", "truecolor", "type", "unassigned", "uncheck",
    "undim", "undo", "union", "unique", "unit", "units", "unlink", "until", "update", "url", "use", "usecurrent",
    "useparent", "user", "userbrowse", "userclose", "userdisplaymap", "useredit", "usermap", "userremovemap",
    "usetnameasprefix", "using", "value", "values", "variable", "vary", "vector", "verify", "version", "versioned",
    "versioning", "vertical", "view", "viewdisplaypopup", "visibility", "visible", "visibleonly", "voronoi", "warnings",
    "wedge", "wend", "west", "wfs", "where", "while", "width", "window", "with", "within", "wms", "workspace", "write",
    "wtavg", "xy", "xyindex", "yaw", "zendrik", "zoom",
};
// clang-format on
static_assert(std::ranges::is_sorted(words));

/// Signs of two characters stand first, so that the longest one matches.
constexpr std::string_view punctuation[] = {"<>", "<=", ">=", "#", ",", ":", ";", "(", ")", "{",  "}", "[", "]",
                                            "=",  "<",  ">",  "+", "-", "*", "/", ".", "^", "\\", "?", "&", "'"};

}  // namespace

std::string_view findKeyword(std::string_view lowerCaseWord) {
    const std::string_view* word = std::ranges::lower_bound(words, lowerCaseWord);
    return word != std::end(words) && *word == lowerCaseWord ? *word : std::string_view();
}

std::string_view leadingPunctuation(std::string_view text) {
    const auto* sign = std::ranges::find_if(punctuation, [&](std::string_view each) { return text.starts_with(each); });
    return sign != std::end(punctuation) ? *sign : std::string_view();
}

}  // namespace tabrix
