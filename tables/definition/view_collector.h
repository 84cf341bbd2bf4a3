#pragma once

#include <string>
#include <vector>

#include "tables/definition/table_description.h"
#include "tables/syntax/scanner.h"

namespace tabrix {

/// Gathers what a view is made of while its statements are read. Texts are kept in the current character set.
///
///     Open Table "wells" As w
///     Open Table "owners"
///     Create View both As Select w.name "Well", town From w, owners Where w.owner = owners.id
class ViewCollector {
public:
    explicit ViewCollector(std::string tabPath) : tabPath_(std::move(tabPath)) {}

    /// Each reads its statement from behind the first two words.
    void DescribeOpenTable(Scanner& scanner);
    void DescribeCreateView(Scanner& scanner);

    /// The view as a new record, which the caller hands to `freeDescription`. Throws 1299 when a path doesn't fit it.
    TbxlTableDescription* newDescription() const;
    static void freeDescription(TbxlTableDescription* description);

private:
    struct Component {
        std::string path;
        std::string alias;
        std::vector<std::string> fieldNames;
        int fromPosition = 0;  ///< From 1; 0 when the From list doesn't name it.

        bool isNamed(std::string_view name) const;
    };
    struct Reference {
        std::string field;  ///< As written, until it is resolved.
        int table = -1;
    };
    struct Column {
        Reference reference;
        std::string alias;
    };
    struct Join {
        Reference first;
        Reference second;
    };

    void parseColumns(Scanner& scanner);
    void parseFromList(Scanner& scanner);
    void parseJoins(Scanner& scanner);
    void ExpandSelectAll();
    void ResolveDescribedColumns();
    void resolve(Reference& reference) const;
    void CheckJoinChain() const;

    std::string tabPath_;
    std::vector<Component> tables_;
    std::vector<Column> columns_;
    std::vector<Join> joins_;
};

}  // namespace tabrix
