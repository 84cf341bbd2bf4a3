// No spatial server is at hand. PostgreSQL goes by their names here, and refuses their statements for real; what they
// would be sent is seen by putting a recorder in the place of one entry.
#include "tables/records/databases/remote/spatial_servers.h"

#include "platform/text.h"
#include "tables/geo/objects/object_exchange.h"
#include "tables/geo/systems/integer_grid.h"
#include "tables/odbc/tests/test_servers.h"
#include "tables/records/databases/remote/remote_table_name.h"

namespace tabrix {
namespace {

using testing::ElementsAre;

// The library is in use only while the clause is read; the context that comes back is used after
// that.
geo::CoordSysContext systemOf(const char* clause) {
    const LibraryUse library;
    return geo::contextOf(samples::coordSysOf(clause));
}

TEST(RemoteTableNames, AreSplitAsTheServerWritesThem) {
    const ServerConnection dotted{.usesQualifiers = true,
                                  .qualifierFirst = true,
                                  .usesOwners = true,
                                  .qualifierSeparator = ".",
                                  .userName = "me",
                                  .defaultSchema = "dbo"};
    const auto named = [&](const char* name, double version) {
        ServerConnection server = dotted;
        platform::copyText(server.dbmsName, name);
        server.dbmsVersion = version;
        return server;
    };
    const ServerConnection linked{
        .usesQualifiers = true, .usesOwners = true, .qualifierSeparator = "@", .userName = "me"};
    // The expected text gives qualifier, owner, table and rest. A missing owner becomes the user
    // name, but SQL Server 9 takes the default schema and IUS gets none. Behind @ the qualifier
    // may itself hold dots, and a server without qualifiers or owners keeps a.b as one table name.
    const std::tuple<ServerConnection, std::string, std::string> cases[] = {
        {dotted, "db.ann.wells w 1  ", "db|ann|wells|w 1"},
        {dotted, "ann.wells", "|ann|wells|"},
        {dotted, "db..wells", "db|me|wells|"},
        {dotted, "wells", "|me|wells|"},
        {named("Microsoft SQL Server", 9), "wells", "|dbo|wells|"},
        {named("Microsoft SQL Server", 8), "wells", "|me|wells|"},
        {named("IUS", 9), "wells", "||wells|"},
        {linked, "ann.wells@far.away", "far.away|ann|wells|"},
        {linked, "wells@far", "far|me|wells|"},
        {{}, "a.b", "||a.b|"},
    };
    TableNameParts parts;
    for (const auto& [server, name, expected] : cases) {
        EXPECT_TRUE(SplitRemoteTableName(server, name, parts));
        EXPECT_EQ(parts.qualifier + '|' + parts.owner + '|' + parts.table + '|' + parts.rest, expected);
    }
    EXPECT_FALSE(SplitRemoteTableName(dotted, "ann." + std::string(129, 't'), parts));
    // The owner was empty after the last case, so this one was written by the refused call: the
    // parts may be half filled after a failure.
    EXPECT_EQ(parts.owner, "ann");
}

TEST(QueryPlaceholders, TakeTheMapRectangle) {
    // These bounds make a metre a million grid steps, so -1'000'000 stands for -1 m and 4'500'000
    // for 4.5 m.
    const auto filled = [](int kind, const std::string& query) {
        RemoteTableLink link{query,
                             kind,
                             true,
                             0,
                             systemOf(R"(CoordSys NonEarth Units "m" Bounds (-1000, -1000) (1000, 1000))"),
                             {-1'000'000, 2'000'000, 3'000'000, 4'500'000}};
        return FillQueryPlaceholders(link) ? link.queryText : "refused";
    };
    // The marks take least x, greatest x, least y and greatest y in that order; a fifth is left as
    // it is.
    EXPECT_EQ(filled(9, "? ? ? ? ?"), "-1.00000000 3.00000000 2.00000000 4.50000000 ?");
    EXPECT_EQ(filled(10, "x > ? and x < ?;"), "x > -1.00000000 and x < 3.00000000;");
    EXPECT_EQ(filled(13, "?"), "?");
    EXPECT_EQ(filled(2, "?"), "refused");
}

class SpatialServers : public OnPostgres {
protected:
    void poseAs(const char* name) {
        platform::copyText(other->dbmsName, name);
        other->hasWorkspaceManager = true;
    }

    void record() {
        // Both copies are made before the connection is pointed at the recorder. A second call on
        // the same connection would copy the recorder into real, and its SrvExecute would then
        // call itself without end.
        real = recorder = *other->entries;
        sent.clear();
        recorder.SrvExecute = [](ServerConnection* server, ServerStatement* statement, const char* sql) {
            sent.emplace_back(sql);
            return real.SrvExecute(server, statement, "SELECT 1");
        };
        other->entries = &recorder;
    }

    // These are static because the lambda captures nothing, and because the connection still
    // points at the recorder when the base class ends the drivers, after this class's own members
    // would be gone.
    static inline ServerEntries real;
    static inline ServerEntries recorder;
    static inline Lines sent;
};

TEST_F(SpatialServers, TellTheOrdinatesOfALayer) {
    // The layer's table holds 16 ordinates, which make 8 pairs. There is none for rivers, so that
    // question fails.
    run({"CREATE SCHEMA tester", R"(CREATE TABLE tester."roads_SDOLAYER" (SDO_ORDCNT integer))",
         R"(INSERT INTO tester."roads_SDOLAYER" VALUES (16))", "CREATE TABLE tester.roads (n integer)"});
    RemoteTableLink link;
    EXPECT_FALSE(GetSdoOrdinateCount(*other, &link, "roads"));
    poseAs("Oracle SDO Server");
    EXPECT_TRUE(GetSdoOrdinateCount(*other, &link, "roads"));
    EXPECT_EQ(link.ordinatePairs, 8);
    EXPECT_FALSE(GetSdoOrdinateCount(*other, &link, "rivers"));

    // A shareable connection is taken up by the next request with the same connect text, so the
    // table is described over the one that bears the assumed name.
    other->shareable = true;
    TableData data;
    data.type = TableDataType::Odbc;
    data.options = RemoteOptions{.connectText = connectText, .table = "roads"};
    FieldList fields;
    EXPECT_EQ(errorOf([&] { DescribeTableData(data, {}, fields); }), 1585);
}

TEST_F(SpatialServers, EnterEachWorkspaceOnce) {
    SetRemoteWorkspace(*other, true, "draft");  // which a server without workspaces isn't sent
    poseAs("Oracle_Spatial");
    // The server refuses this, so the workspace does not count as entered and the first true below
    // sends it again.
    EXPECT_EQ(errorOf([&] { SetRemoteWorkspace(*other, true, "Ann's"); }), 958);
    record();
    // Nothing is sent for the first false, as no workspace was entered, nor for a repeated state:
    // five calls give two statements.
    for (const bool isSet : {false, true, true, false, false}) SetRemoteWorkspace(*other, isSet, "Ann's");
    EXPECT_THAT(
        sent, ElementsAre("BEGIN DBMS_WM.GotoWorkspace('Ann''s'); END;", "BEGIN DBMS_WM.GotoWorkspace('LIVE'); END;"));
}

TEST_F(SpatialServers, AreAskedWhetherATableIsSpatial) {
    poseAs("Autometric SQS Server");
    EXPECT_FALSE(IsRemoteSpatialTable(*other, "roads"));
    record();
    EXPECT_TRUE(IsRemoteSpatialTable(*other, "o'n.roads"));
    other->usesOwners = false;
    EXPECT_TRUE(IsRemoteSpatialTable(*other, "roads") && IsRemoteSpatialTable(*other, "x;y"));
    // The plain name goes out bare, while the two with special characters are quoted and an inner
    // quote is doubled.
    EXPECT_THAT(sent, ElementsAre("sp_is_spatial'o''n.roads'", "sp_is_spatial roads", "sp_is_spatial'x;y'"));
}

TEST_F(SpatialServers, AreToldEachProjectionOnce) {
    RemoteTableLink link{
        .spatialKind = 14, .isSpatial = true, .coordSys = systemOf("CoordSys Earth Projection 1, 104")};
    // The refusal must not mark the projection as told: the first recorded call sends it, and the
    // second finds it unchanged.
    EXPECT_FALSE(SetRemoteProjection(*other, link));
    record();
    EXPECT_TRUE(SetRemoteProjection(*other, link) && SetRemoteProjection(*other, link));
    EXPECT_THAT(sent, ElementsAre("exec sp_spatial_query 'Select QV_SetProjection(''Earth Projection 1, 104'') from "
                                  "kestova.kestova_mapcatalog'"));
    // Kind 9 succeeds and kind 12 fails, both without a statement, so the count stays at one.
    for (const auto& [kind, succeeds] : {std::pair(9, true), {12, false}}) {
        link.spatialKind = kind;
        EXPECT_EQ(SetRemoteProjection(*other, link), succeeds);
    }
    EXPECT_EQ(sent.size(), 1U);
}

}  // namespace
}  // namespace tabrix
