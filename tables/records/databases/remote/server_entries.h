#pragma once

#include <cstdint>

#include "tables/values/date_time.h"

// What the table library and a driver library for database servers know of each other: 32 entry points, found by name,
// and the plain records that pass through them. Texts are UTF-8, columns and parameters count from 1. Every call with a
// connection leaves its error set, or cleared.

namespace tabrix LU_DOOR {

struct ServerError {
    /// `SrvFetch` found no further row.
    static constexpr int noRow = 100;
    /// The server or the driver refused; the texts say why.
    static constexpr int failed = 958;
    static constexpr int stopped = 1255;

    int code = 0;  ///< 0, or the id of the message.
    char firstText[1024] = {};
    char secondText[1024] = {};
};

struct ServerDriver {
    ServerError error;
    void* own = nullptr;  ///< The driver's own, here and in the records below.
};

/// A connection as the driver sees it. `SrvConnect` fills it with what the server says of itself.
struct ServerConnection {
    ServerError error;
    void* own = nullptr;
    /// Later callers may use it too. The driver clears this when the connection is lost.
    bool shareable = false;

    bool usesQualifiers = false;
    bool qualifierFirst = false;
    bool usesOwners = false;
    char qualifierSeparator[5] = {};
    char identifierQuote = '"';
    char userName[129] = {};
    char defaultSchema[129] = {};
    char dbmsName[129] = {};
    double dbmsVersion = 0;
    bool hasWorkspaceManager = false;
};

struct ServerStatement {
    void* own = nullptr;
};

/// The type of a server's column. The numbers are those of `FieldType`, but for the two that no field has.
enum class ServerType : std::uint8_t {
    Unsupported = 0,
    Char = 1,
    Decimal = 2,
    Integer = 3,
    Smallint = 4,
    Date = 5,
    Logical = 6,
    Float = 8,
    LongText = 16,
    Bytes = 17,
    Time = 37,
    DateTime = 38,
};

/// Where the value of a column arrives, or that of a parameter comes from.
struct RemoteColumnBinding {
    static constexpr std::int32_t null = -1;
    /// The value is longer than the buffer, which holds its start.
    static constexpr std::int32_t cut = -2;

    ServerType type = ServerType::Unsupported;
    std::int32_t length = null;  ///< The bytes of a text; not negative for any other value that is there.
    double number = 0;           ///< Of all numeric types, and Logical.
    DateTimeParts moment{};
    char* buffer = nullptr;  ///< For texts, which end with a NUL, and bytes.
    std::int32_t bufferSize = 0;
};

/// Directions of `SrvFetch`; from 1 on they are the number of a row.
enum FetchDirection : std::int32_t { FetchNext = -1, FetchPrevious = -2, FetchFirst = -3, FetchLast = -4 };

/// A callback that is told one name after another.
struct NameReceiver {
    void (*receive)(void* context, const char* name) = nullptr;
    void* context = nullptr;
};

/// The entry points in the order in which they are looked up, each as ENTRY(result, name, parameters). Those that give
/// a number give a negative one on failure; a text is valid until the statement's next call.
#define LU_SERVER_ENTRIES(ENTRY)                                                                                     \
    ENTRY(bool, SrvBeginTransaction, (ServerConnection*))                                                            \
    /* Makes later fetches fill this binding without a call for the column. */                                       \
    ENTRY(bool, SrvBindColumn, (ServerConnection*, ServerStatement*, int column, RemoteColumnBinding*))              \
    /* Closes the cursor; with `drop` the statement ends. */                                                         \
    ENTRY(bool, SrvClose, (ServerConnection*, ServerStatement*, bool drop))                                          \
    ENTRY(const char*, SrvColumnAlias, (ServerConnection*, ServerStatement*, int column))                            \
    /* False for a column that is computed, or that the server numbers. */                                           \
    ENTRY(bool, SrvColumnEditable, (ServerConnection*, ServerStatement*, int column))                                \
    ENTRY(const char*, SrvColumnName, (ServerConnection*, ServerStatement*, int column))                             \
    ENTRY(int, SrvColumnPrecision, (ServerConnection*, ServerStatement*, int column))                                \
    ENTRY(int, SrvColumnScale, (ServerConnection*, ServerStatement*, int column))                                    \
    ENTRY(ServerType, SrvColumnType, (ServerConnection*, ServerStatement*, int column))                              \
    /* One value of the row that was fetched last. */                                                                \
    ENTRY(bool, SrvColumnValue, (ServerConnection*, ServerStatement*, int column, RemoteColumnBinding*))             \
    /* 0 when the server sets no limit. */                                                                           \
    ENTRY(int, SrvColumnWidth, (ServerConnection*, ServerStatement*, int column))                                    \
    ENTRY(bool, SrvCommit, (ServerConnection*))                                                                      \
    ENTRY(bool, SrvConnect, (ServerDriver*, ServerConnection*, const char* connectText))                             \
    /* Options are the driver's own, and hold a number. */                                                           \
    ENTRY(bool, SrvGetConnectOption, (ServerConnection*, int option, std::uint32_t* value))                          \
    ENTRY(bool, SrvSetConnectOption, (ServerConnection*, int option, std::uint32_t value))                           \
    ENTRY(bool, SrvSources, (ServerDriver*, NameReceiver))                                                           \
    /* Sets the connection's error from the statement's last call, or with null from its own, and gives the code. */ \
    ENTRY(int, SrvDBError, (ServerConnection*, ServerStatement*))                                                    \
    ENTRY(bool, SrvDisconnect, (ServerConnection*))                                                                  \
    /* A statement that fails here or in `SrvPrepare` needs no `SrvClose`. */                                        \
    ENTRY(bool, SrvExecute, (ServerConnection*, ServerStatement*, const char* sql))                                  \
    ENTRY(bool, SrvPrepare, (ServerConnection*, ServerStatement*, const char* sql))                                  \
    /* The value is copied. */                                                                                       \
    ENTRY(bool, SrvBindParm, (ServerConnection*, ServerStatement*, int parameter, const RemoteColumnBinding*))       \
    ENTRY(bool, SrvExecutePrep, (ServerConnection*, ServerStatement*, std::int64_t* rowsChanged))                    \
    /* One binding for each column; those of an unsupported type are left alone. */                                  \
    ENTRY(bool, SrvFetch, (ServerConnection*, ServerStatement*, RemoteColumnBinding*, std::int32_t direction))       \
    ENTRY(bool, SrvInit, (ServerDriver*))                                                                            \
    ENTRY(bool, SrvIterateQualifiers, (ServerConnection*, NameReceiver))                                             \
    ENTRY(bool, SrvIterateOwners, (ServerConnection*, NameReceiver))                                                 \
    /* An empty owner means any. */                                                                                  \
    ENTRY(bool, SrvIterateTables, (ServerConnection*, const char* owner, NameReceiver))                              \
    ENTRY(bool, SrvIterateColumns, (ServerConnection*, const char* owner, const char* table, NameReceiver))          \
    ENTRY(int, SrvNumColumns, (ServerConnection*, ServerStatement*))                                                 \
    ENTRY(bool, SrvRollback, (ServerConnection*))                                                                    \
    /* Of the table that a statement selects from: its owner, if it has one, and the columns of its primary key. */  \
    ENTRY(bool, SrvTableInfo,                                                                                        \
          (ServerConnection*, ServerStatement*, const char* table, NameReceiver owner, NameReceiver keyColumns))     \
    ENTRY(bool, SrvUnloadDriver, (ServerDriver*))

struct ServerEntries {
#define LU_MEMBER(Result, name, parameters) Result(*name) parameters = nullptr;
    LU_SERVER_ENTRIES(LU_MEMBER)
#undef LU_MEMBER
};

}  // namespace tabrix
