// 10,000 rows read through the database layer, beside SQLite alone. "ratio" should stay below 1.2.
#include <benchmark/benchmark.h>
#include <sqlite3.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <string>

#include "framework/core/database/hm_database.h"

namespace {

constexpr char kQuery[] = "SELECT id, name, power, note FROM units WHERE id > ?";

template <class F>
double secondsOf(F&& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

long readWithSqlite(sqlite3* connection) {
    long sum = 0;
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v2(connection, kQuery, -1, &statement, nullptr) != SQLITE_OK) std::abort();
    sqlite3_bind_int(statement, 1, 0);
    while (sqlite3_step(statement) == SQLITE_ROW) {
        sum += sqlite3_column_int(statement, 0) + sqlite3_column_text(statement, 1)[0];
        sum += static_cast<long>(sqlite3_column_double(statement, 2)) + sqlite3_column_text(statement, 3)[0];
    }
    sqlite3_finalize(statement);
    return sum;
}

long readThroughLayer(hmdb::HMDatabase& database) {
    long sum = 0;
    hmdb::HMError* error = nullptr;
    hmdb::HMRecordReader* made = nullptr;
    if (!database.executeFormattedQueryForRead(error, made,
                                               "SELECT id, name, power, note FROM units WHERE id > %d", 0))
        std::abort();
    const std::unique_ptr<hmdb::HMRecordReader> reader(made);
    while (reader->next(error)) {
        sum += reader->intValue("id") + reader->textValue("name")[0];
        sum += static_cast<long>(reader->doubleValue("power")) + reader->textValue("note")[0];
    }
    return sum;
}

void readRows(benchmark::State& state) {
    char folder[] = "/tmp/rows.XXXXXX";
    const std::string path = std::string(mkdtemp(folder)) + "/rows.db";
    hmdb::HMError* error = nullptr;
    hmdb::HMDatabase database(path.c_str(), hmdb::HMDatabase::kReadWrite | hmdb::HMDatabase::kCreate,
                              nullptr);
    sqlite3* connection = nullptr;
    if (!database.open() ||
        !database.executeFormattedQuery(error,
                                        "CREATE TABLE units (id INTEGER PRIMARY KEY, name TEXT, power REAL, "
                                        "note TEXT)") ||
        !database.executeFormattedQuery(
            error,
            "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE "
            "i < 10000) INSERT INTO units SELECT i, 'unit ' || i, i * 0.5, "
            "'a note about this unit' FROM n") ||
        sqlite3_open(path.c_str(), &connection) != SQLITE_OK)
        std::abort();

    double bare = 0;
    double ours = 0;
    for (auto _ : state) {
        // In turn, so that both meet the same machine.
        long expected = 0;
        long sum = 0;
        bare += secondsOf([&] { expected = readWithSqlite(connection); });
        const double seconds = secondsOf([&] { sum = readThroughLayer(database); });
        if (sum != expected) std::abort();
        ours += seconds;
        state.SetIterationTime(seconds);
    }
    state.counters["ratio"] = ours / bare;
    sqlite3_close(connection);
    database.close();
    std::filesystem::remove_all(folder);
}
BENCHMARK(readRows)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(500);

}  // namespace
