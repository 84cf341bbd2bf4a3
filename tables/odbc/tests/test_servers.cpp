/*
 * Provides the live servers for the tests: a SQLite file in the fixture's folder, or one
 * PostgreSQL server that starts on first use and serves the rest of the process. The fixture
 * points ODBC to its own settings before anything connects, then opens a separate connection over
 * which run and query work. Its destructor ends the drivers, and the PostgreSQL server stops when
 * the process exits.
 */
#include "tables/odbc/tests/test_servers.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <thread>

namespace tabrix {
namespace {

/// Its programs refuse to run as the superuser, who lets the user "postgres" run them.
class PostgresServer {
public:
    PostgresServer() {
        // Here that user can reach it, and the path of the socket stays short.
        if (mkdtemp(folder_.data()) == nullptr) throw std::runtime_error("No folder for the PostgreSQL server");
        if (account_ != nullptr && chown(folder_.c_str(), account_->pw_uid, account_->pw_gid) != 0) fail();
        int status = -1;
        waitpid(start({"initdb", "-N", "-A", "trust", "-U", "tester", "-E", "UTF8", "--no-locale", folder_ + "/data"}),
                &status, 0);
        if (status != 0) fail();
        // The first line that matches decides, so the one for guarded must come before the one
        // that lets everybody in without a password.
        platform::File(folder_ + "/data/pg_hba.conf", platform::OpenMode::Create)
            .write("local all guarded scram-sha-256\nlocal all all trust\n");

        server_ = start({"postgres", "-F", "-h", "", "-k", folder_, "-D", folder_ + "/data"});
        // The server keeps running, so its log is the sign that it is ready. A waitpid result
        // other than 0 means that it has ended already, which stops the wait.
        while (log().find("ready to accept connections") == std::string::npos) {
            if (waitpid(server_, nullptr, WNOHANG) != 0) fail();
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
    }

    ~PostgresServer() {
        // SIGQUIT stops the server without a tidy shutdown, as its data is thrown away. Waiting
        // for its end keeps it from writing into the folder while that is removed.
        kill(server_, SIGQUIT);
        waitpid(server_, nullptr, 0);
        std::filesystem::remove_all(folder_);
    }

    const std::string& folder() const { return folder_; }

private:
    /// The program ends with this process, however that ends.
    pid_t start(std::vector<std::string> words) const {
        const auto versions = platform::findFiles("/usr/lib/postgresql/*", platform::Finding::Folders);
        if (!versions.empty()) words[0] = platform::joinPath(versions.back(), "bin/" + words[0]);
        // The extra element stays null and ends the list for execvp.
        std::vector<char*> arguments(words.size() + 1);
        std::ranges::transform(words, arguments.begin(), [](std::string& word) { return word.data(); });
        const int output = open((folder_ + "/log").c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
        const pid_t child = fork();
        if (child == 0) {
            // The group must change before the user, who would no longer have the right to do it.
            // The death signal is set after both, because a change of user clears it.
            const bool isReady =
                (account_ == nullptr || (setgid(account_->pw_gid) == 0 && setuid(account_->pw_uid) == 0)) &&
                prctl(PR_SET_PDEATHSIG, SIGQUIT) == 0 && chdir(folder_.c_str()) == 0 &&
                dup2(output, STDOUT_FILENO) >= 0 && dup2(output, STDERR_FILENO) >= 0;
            if (isReady) execvp(arguments[0], arguments.data());
            // Unlike exit, this does not run the exit handlers or flush the buffers that the child
            // has copied from the tests.
            _exit(EXIT_FAILURE);
        }
        close(output);
        if (child < 0) fail();
        return child;
    }

    std::string log() const {
        return platform::fileExists(folder_ + "/log") ? platform::readWholeFile(folder_ + "/log") : "";
    }

    [[noreturn]] void fail() const {
        // The log must be read before its folder goes. The folder is removed here because a
        // constructor that throws gets no destructor call.
        const std::string reason = log();
        std::filesystem::remove_all(folder_);
        throw std::runtime_error("The PostgreSQL server does not start; is it installed? " + reason);
    }

    std::string folder_ = "/tmp/lumatra-server-XXXXXX";
    const passwd* account_ = geteuid() == 0 ? getpwnam("postgres") : nullptr;
    pid_t server_ = 0;
};

/// The machine's own entries for these drivers would leave logs behind. unixODBC looks for the folder only once.
void useOwnOdbcSettings() {
    static const harness::ScratchFolder settings;
    settings.write("odbcinst.ini", "[Lite]\nDriver=libsqlite3odbc.so\n[Postgres]\nDriver=psqlodbcw.so\n");
    setenv("ODBCINI", settings.write("odbc.ini", "[Wells]\nDriver=Lite\n").c_str(), 1);
    setenv("ODBCSYSINI", settings.path().c_str(), 1);
}

}  // namespace

std::string postgresConnectText(const std::string& user) {
    // Made by the first call and then shared; if the start fails, the next call tries again.
    static const PostgresServer server;
    return "DRIVER=Postgres;Servername=" + server.folder() + ";Port=5432;Database=postgres;BoolsAsChar=0;UID=" + user;
}

ServerFixture::ServerFixture(Server server) : isPostgres(server == Server::Postgres) {
    useOwnOdbcSettings();
}

ServerFixture::~ServerFixture() {
    EndRemoteDrivers();
}

void ServerFixture::SetUp() {
    connectText = isPostgres ? postgresConnectText() : "DRIVER=Lite;Database=" + folder.path("remote.db");
    other = ConnectRemote({}, connectText, true);
    // A table opened with the same connect text must not get this connection, or the tests could
    // not tell what others see.
    other->shareable = false;
    // The PostgreSQL server outlives a test, so the schemas that tests use are cleared before each
    // one.
    if (isPostgres) run({"DROP SCHEMA IF EXISTS public, tester, field CASCADE", "CREATE SCHEMA public"});
}

void ServerFixture::run(const Lines& statements) const {
    for (const std::string& sql : statements) executeOwned(other, sql);
}

Lines ServerFixture::query(const std::string& sql) const {
    const OwnedStatement statement = executeOwned(other, sql);
    FieldList fields;
    for (const ServerColumn& column : statement->columns) fields.push_back(fieldForServerColumn(column));
    // Each fetch overwrites these fields, so a row is turned into text before the next is fetched.
    statement->destination = &fields;
    Lines rows;
    while (FetchRemoteRows(other, statement.get())) rows.push_back(valuesText(fields));
    return rows;
}

}  // namespace tabrix
