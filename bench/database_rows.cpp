// A benchmark that reads 10,000 rows through the database layer. The baseline uses SQLite directly.
#include <sqlite3.h>

#include <memory>

#include "compare.h"
#include "framework/core/database/hm_database.h"
#include "support/temporary_folder.h"

namespace {

using hmdb::HMDatabase;

long readWithSqlite(sqlite3* connection) {
    long sum = 0;
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(connection, "SELECT id, name, power, note FROM units WHERE id > ?", -1, &statement,
                       nullptr);
    sqlite3_bind_int(statement, 1, 0);
    while (sqlite3_step(statement) == SQLITE_ROW) {
        sum += sqlite3_column_int(statement, 0) + sqlite3_column_text(statement, 1)[0];
        sum += static_cast<long>(sqlite3_column_double(statement, 2)) + sqlite3_column_text(statement, 3)[0];
    }
    sqlite3_finalize(statement);
    return sum;
}

long readThroughLayer(HMDatabase& database) {
    long sum = 0;
    hmdb::HMError* error = nullptr;
    hmdb::HMRecordReader* created = nullptr;
    database.executeFormattedQueryForRead(error, created,
                                          "SELECT id, name, power, note FROM units WHERE id > %d", 0);
    const std::unique_ptr<hmdb::HMRecordReader> reader(created);
    while (reader && reader->next(error)) {
        sum += reader->intValue("id") + reader->textValue("name")[0];
        sum += static_cast<long>(reader->doubleValue("power")) + reader->textValue("note")[0];
    }
    return sum;
}

void readRows(benchmark::State& state) {
    const TemporaryFolder folder;
    const std::string path = folder / "rows.db";
    hmdb::HMError* error = nullptr;
    HMDatabase database(path.c_str(), HMDatabase::kReadWrite | HMDatabase::kCreate, nullptr);
    bench::require(
        database.open() &&
            database.executeFormattedQuery(
                error, "CREATE TABLE units (id INTEGER PRIMARY KEY, name TEXT, power REAL, note TEXT)") &&
            database.executeFormattedQuery(
                error,
                "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 10000) "
                "INSERT INTO units SELECT i, 'unit ' || i, i * 0.5, 'a note about this unit' FROM n"),
        "filling the table");
    sqlite3* connection = nullptr;
    bench::require(sqlite3_open(path.c_str(), &connection) == SQLITE_OK, "opening the database with SQLite");

    long sum = 0, expected = 0;
    bench::Comparison comparison(state, 1.2);
    for (auto _ : state)
        comparison.turn([&] { sum = readThroughLayer(database); },
                        [&] { expected = readWithSqlite(connection); });
    bench::require(expected != 0 && sum == expected, "reading the rows");
    sqlite3_close(connection);
    database.close();
}
BENCHMARK(readRows)->Iterations(500)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
