#include "server/engine/devices/tills/transaction_store.h"

#include <sqlite3.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <functional>
#include <utility>
#include <variant>

#include "common/files/fs.h"
#include "common/time/utime.h"
#include "platform/files/paths.h"
#include "platform/text/utf.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/devices/tills/receipt_text.h"
#include "server/engine/devices/tills/till_text.h"

namespace zn {
namespace {

constexpr char kSchema[] = R"(
    PRAGMA journal_mode = WAL;
    PRAGMA synchronous = FULL;
    PRAGMA secure_delete = FAST;
    PRAGMA foreign_keys = ON;
    CREATE TABLE IF NOT EXISTS receipts (
        key INTEGER PRIMARY KEY, number INTEGER, camera INTEGER, terminal INTEGER, time INTEGER,
        cash REAL, total REAL, seller TEXT, note TEXT);
    CREATE TABLE IF NOT EXISTS lines (
        receipt INTEGER REFERENCES receipts ON DELETE CASCADE, product TEXT, unit_cost REAL,
        quantity INTEGER, time INTEGER, text TEXT, mark TEXT);
    CREATE INDEX IF NOT EXISTS receipts_by_time ON receipts (camera, time);
    CREATE INDEX IF NOT EXISTS lines_by_receipt ON lines (receipt);
)";

// The fields that a search may name. ?5 is the text to find, and ?6 the same as an amount, or null.
constexpr struct Field {
    std::u16string_view name;
    const char* condition;
} kFields[] = {
    {u"",
     "EXISTS (SELECT 1 FROM lines WHERE receipt = key AND instr(capitals(text), capitals(?5)))"},
    {u"ItemName",
     "EXISTS (SELECT 1 FROM lines WHERE receipt = key AND quantity"
     " AND instr(capitals(product), capitals(?5)))"},
    {u"ItemUnitCost",
     "EXISTS (SELECT 1 FROM lines WHERE receipt = key AND quantity"
     " AND abs(unit_cost - ?6) < 0.005)"},
    {u"Seller", "instr(capitals(seller), capitals(?5))"},
    {u"TOTAL", "abs(total - ?6) < 0.005"},
    {u"CASH", "abs(cash - ?6) < 0.005"},
};

using Value = std::variant<std::nullptr_t, int64_t, double, std::u16string_view>;

class Row {
 public:
    explicit Row(sqlite3_stmt* statement) : statement_(statement) {}

    // Copies the row's next columns to the arguments.
    template <class... Columns>
    void operator()(Columns&... columns) {
        (take(columns), ...);
    }

 private:
    template <std::integral Number>
    void take(Number& number) {
        number = static_cast<Number>(sqlite3_column_int64(statement_, next_++));
    }
    void take(double& number) { number = sqlite3_column_double(statement_, next_++); }
    void take(std::u16string& text) {
        const void* const units = sqlite3_column_text16(statement_, next_++);
        text = units ? static_cast<const char16_t*>(units) : u"";
    }

    sqlite3_stmt* const statement_;
    int next_ = 0;
};

// SQLite's own "upper" knows no umlauts.
void give_capitals(sqlite3_context* context, int, sqlite3_value** arguments) {
    const void* const text = sqlite3_value_text16(arguments[0]);
    if (!text) return;
    const std::u16string result = capitals(static_cast<const char16_t*>(text));
    sqlite3_result_text16(context, result.data(), result.size() * sizeof result[0],
                          SQLITE_TRANSIENT);
}

}  // namespace

// One connection. After its first failure it does nothing more. Closing it takes back a transaction
// that was not committed.
class TransactionStore::Database {
 public:
    explicit Database(const std::u16string& file) {
        constexpr int kWaitForOthers = 5000;
        const std::string path = platform::find_path(file);
        // For an empty name, SQLite would make a temporary database.
        if (path.empty()) return;
        error_ = sqlite3_open_v2(path.c_str(), &connection_, SQLITE_OPEN_READWRITE, nullptr);
        if (ok()) sqlite3_busy_timeout(connection_, kWaitForOthers);
        if (ok()) {
            error_ = sqlite3_create_function(connection_, "capitals", 1,
                                             SQLITE_UTF16 | SQLITE_DETERMINISTIC, nullptr,
                                             give_capitals, nullptr, nullptr);
        }
        if (ok()) error_ = sqlite3_exec(connection_, kSchema, nullptr, nullptr, nullptr);
    }
    ~Database() { sqlite3_close(connection_); }
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    bool ok() const { return error_ == SQLITE_OK; }
    int error() const { return error_; }

    void Run(const std::string& sql, const std::vector<Value>& values = {},
             const std::function<void(Row)>& each = {}) {
        if (!ok()) return;
        sqlite3_stmt* statement = nullptr;
        error_ = sqlite3_prepare_v2(connection_, sql.c_str(), -1, &statement, nullptr);
        if (!ok()) return;
        for (size_t i = 0; i < values.size(); i++) Bind(statement, i + 1, values[i]);
        while (sqlite3_step(statement) == SQLITE_ROW) each(Row(statement));
        error_ = sqlite3_finalize(statement);
    }

 private:
    static void Bind(sqlite3_stmt* statement, int place, const Value& value) {
        if (const auto* number = std::get_if<int64_t>(&value)) {
            sqlite3_bind_int64(statement, place, *number);
        } else if (const auto* amount = std::get_if<double>(&value)) {
            sqlite3_bind_double(statement, place, *amount);
        } else if (const auto* text = std::get_if<std::u16string_view>(&value)) {
            sqlite3_bind_text(statement, place, platform::to_utf8(*text).c_str(), -1,
                              SQLITE_TRANSIENT);
        }
    }

    sqlite3* connection_ = nullptr;
    int error_ = SQLITE_CANTOPEN;
};

TransactionStore::TransactionStore(ServerLog& log, std::u16string folder)
    : log_(log), folder_(std::move(folder)) {}

TransactionStore::~TransactionStore() = default;

bool TransactionStore::exists() const { return fs_is_exist(file().c_str()); }

// --- Writing ------------------------------------------------------------------------------------

template <class Work>
void TransactionStore::Write(Work work) {
    const auto attempt = [&] {
        // Makes the file with fs_create_file, and not with SQLite, so that only its owner may read
        // it. SQLite gives its own files beside it the same rights.
        if (!exists()) {
            writer_.reset();
            if (fs_mak_dir(folder_.c_str())) fs_create_file(file().c_str(), "", 0);
        }
        if (!writer_) writer_ = std::make_unique<Database>(file());
        writer_->Run("BEGIN IMMEDIATE");
        work(*writer_);
        writer_->Run("COMMIT");
        const int error = writer_->error();
        if (error != SQLITE_OK) writer_.reset();
        return error;
    };
    std::lock_guard guard(lock_);
    int error = attempt();
    if (error == SQLITE_CORRUPT || error == SQLITE_NOTADB) {
        SetAside();
        error = attempt();
    }
    if (!std::exchange(failing_, error != SQLITE_OK) && failing_) {
        log_.WriteLog(kLogCritical, kLogDb, u"receipts cannot be kept in %s: %hs", folder_,
                      sqlite3_errstr(error));
    }
}

void TransactionStore::SetAside() {
    const utime now = getcurutime();
    const std::u16string kept = platform::format(u"%s.%I64d.bad", file(), now);
    for (const char16_t* part : {u"", u"-wal", u"-shm"}) {
        fs_mov_file((file() + part).c_str(), (kept + part).c_str());
    }
    log_.WriteLog(kLogCritical, kLogDb, u"the receipts are damaged, and kept as %s.", kept);
}

void TransactionStore::Add(const PosTransaction& t, const PosReceiptLine& line) {
    const auto key = static_cast<int64_t>(t.key);
    Write([&](Database& database) {
        database.Run(
            "INSERT INTO receipts VALUES (?1, ?2, ?3, ?4, ?5, ?6, ?7, ?8, ?9) ON CONFLICT DO"
            " UPDATE SET number = ?2, cash = ?6, total = ?7, seller = ?8, note = ?9",
            {key, static_cast<int64_t>(t.number), t.camera, t.terminal, t.time, t.cash, t.total,
             t.seller, t.note});
        database.Run("INSERT INTO lines VALUES (?, ?, ?, ?, ?, ?, ?)",
                     {key, line.product, line.unit_cost, line.quantity, line.time, line.note,
                      line.short_note});
    });
}

void TransactionStore::POSTrsTblDelete(int camera, utime from, utime to) {
    if (!exists()) return;
    Write([&](Database& database) {
        database.Run("DELETE FROM receipts WHERE camera = ? AND time BETWEEN ? AND ?",
                     {camera, from, to});
    });
}

// Copies all receipts in one transaction, so an interruption leaves them where they were. When the
// old file could not be deleted afterwards, the next call replaces the copies: none is there twice.
bool TransactionStore::TakeFrom(const std::u16string& folder) {
    const TransactionStore old(log_, folder);
    const std::string from = platform::find_path(old.file());
    std::error_code error;
    // Two drive letters may stand for one folder.
    if (!old.exists() || std::filesystem::equivalent(from, platform::find_path(file()), error))
        return true;
    Write([](Database&) {});  // so that there is a file
    const std::lock_guard guard(lock_);
    // Closes the writer, so that `both` is the last connection to close. Only then does SQLite
    // delete the journal, which gets as large as the old file.
    writer_.reset();
    Database both(file());
    both.Run("ATTACH ? AS old", {std::u16string_view(platform::to_utf16(from))});
    // The old file is empty if its drive was already full when the file was made.
    const bool has_tables = !std::filesystem::is_empty(from, error);
    for (const char* const step :
         {"BEGIN", "DELETE FROM receipts WHERE key IN (SELECT key FROM old.receipts)",
          "INSERT INTO receipts SELECT * FROM old.receipts",
          "INSERT INTO lines SELECT * FROM old.lines", "COMMIT"}) {
        if (has_tables) both.Run(step);
    }
    if (!both.ok()) {
        if (!std::exchange(leaves_some_, true)) {
            log_.WriteLog(kLogCritical, kLogDb,
                          u"the receipts in %s cannot be taken along to %s: %hs", folder, folder_,
                          sqlite3_errstr(both.error()));
        }
        return false;
    }
    both.Run("DETACH old");
    for (const char16_t* part : {u"", u"-wal", u"-shm"}) fs_del_file((old.file() + part).c_str());
    rmdir(platform::find_path(folder).c_str());
    return true;
}

// --- Searching ----------------------------------------------------------------------------------

std::optional<PKB_POS_TRS_RSP> TransactionStore::POSTrsTblSearch(const PKB_POS_TRS_REQ& request) {
    const Field* const field = std::ranges::find(kFields, request.field, &Field::name);
    if (field == std::end(kFields)) return std::nullopt;
    PKB_POS_TRS_RSP answer;
    answer.rows_per_page = request.rows_per_page;
    if (!exists()) return answer;

    const std::optional<double> amount = read_amount(request.text);
    const int64_t skipped = std::max(request.first_row, 1) - 1;
    const std::vector<Value> values = {
        request.camera,
        request.terminal,
        request.from,
        request.to,
        request.text,
        amount ? Value(*amount) : Value(),
        std::clamp<int64_t>(request.last_row - skipped, 0, kMostRows),
        skipped};
    const std::string matches =
        std::string(
            " FROM receipts WHERE camera = ?1 AND terminal = ?2 AND time BETWEEN ?3 AND ?4"
            " AND (?5 = '' OR ") +
        field->condition + ')';

    Database database(file());
    database.Run("BEGIN");
    database.Run("SELECT count(*)" + matches, values, [&](Row row) { row(answer.found); });
    database.Run(
        "SELECT *" + matches + " ORDER BY time, key LIMIT ?7 OFFSET ?8", values, [&](Row row) {
            PosTransaction& t = answer.transactions.emplace_back();
            row(t.key, t.number, t.camera, t.terminal, t.time, t.cash, t.total, t.seller, t.note);
        });
    return database.ok() ? std::optional(answer) : std::nullopt;
}

std::optional<PKB_POS_TRS_ITEM_RSP> TransactionStore::POSTrsItemSearch(uint64_t key,
                                                                       uint32_t cameras) {
    PKB_POS_TRS_ITEM_RSP answer;
    answer.key = key;
    if (!exists()) return answer;
    Database database(file());
    database.Run(
        "SELECT product, unit_cost, quantity, lines.time, text, mark"
        " FROM lines JOIN receipts ON receipt = key"
        " WHERE key = ? AND quantity AND (? >> (camera - 1)) & 1 ORDER BY lines.rowid LIMIT ?",
        {static_cast<int64_t>(key), int64_t{cameras}, kMostRows}, [&](Row row) {
            PosReceiptLine& line = answer.lines.emplace_back();
            row(line.product, line.unit_cost, line.quantity, line.time, line.note, line.short_note);
        });
    return database.ok() ? std::optional(answer) : std::nullopt;
}

}  // namespace zn
