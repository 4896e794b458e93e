#include <gmock/gmock.h>

#include "common/files/fs.h"
#include "common/time/utime.h"
#include "platform/text/utf.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/devices/tills/receipt_text.h"
#include "server/engine/devices/tills/till.h"
#include "server/engine/devices/tills/transaction_store.h"

namespace zn {
namespace {

using testing::ElementsAre;

const cfgSET_POS_FORMAT_ITEM kFormat = {.szExceptionCode = u"NO SALE",
                                        .szMachineTrans = u"No.",
                                        .szKey_STrans = u"WELCOME",
                                        .szKey_ETrans = u"CHANGE",
                                        .szCancel = u"V-",
                                        .szSeller = u"Cashier",
                                        .szMoney = u"B",
                                        .szTotal = u"TOTAL",
                                        .szQuant = u"x",
                                        .szDate = u"DD.MM.YYYY",
                                        .szTime = u"hh:mm:ss tt",
                                        .szCash = u"CASH",
                                        .szUserCutoff0 = u"SUBTOTAL",
                                        .szUserCutoff1 = u"TOTAL ITEMS",
                                        .szUserCutoff9 = u"FOOD"};

TEST(ReceiptText, TheLongestWordTellsWhatALineIs) {
    cfgSET_POS_FORMAT_ITEM format = kFormat;
    format.szTotal = u"NET A PAYER";
    format.szUserCutoff3 = u"NET";  // is there from the start
    EXPECT_EQ(read_receipt_text(u"NET A PAYER 12,50", format).kind, ReceiptText::kTotal);
    EXPECT_EQ(read_receipt_text(u"NET 10,00", format).kind, ReceiptText::kOther);
    format.szKey_ETrans = u"NET A PAYER EUR";  // says that the receipt ends, not what the line is
    EXPECT_EQ(read_receipt_text(u"NET A PAYER EUR 12,50", format).kind, ReceiptText::kTotal);
}

TEST(ReceiptText, LinesAreReadByTheWordsOfTheFormat) {
    using enum ReceiptText::Kind;
    const struct {
        const char* bytes;
        ReceiptText::Kind kind;
        const char16_t* name;
        double amount = 0;
        int quantity = 1;
    } cases[] = {
        {"Milk\tB1.20", kItem, u"Milk", 1.2},
        {"K\344se 1.250,00 B", kItem, u"Käse", 1250},
        {"2 x KEBAB 9.00", kItem, u"KEBAB", 9, 2},
        {"Box x3  B 1,500", kItem, u"Box", 1500, 3},
        {"CAT FOOD 3.00", kItem, u"CAT FOOD", 3},
        {"OIL CHANGE 30", kItem, u"OIL CHANGE", 30},
        {"CASHEWS 2.00-", kItem, u"CASHEWS", -2},
        {"Candy .99", kItem, u"Candy", 0.99},
        {"Coupon -,50", kItem, u"Coupon", -0.5},
        {"TOTAL .....12.50", kTotal, u"TOTAL", 12.5},
        {"V-Milk 1.20", kCancelled, u"V-Milk", 1.2},
        {"\231L 2,50", kItem, u"ÖL", 2.5},
        {"** Total: 12.50", kTotal, u"** Total", 12.5},
        {"SUBTOTAL 11.00", kOther, u"SUBTOTAL", 11},
        {"TOTAL ITEMS 3", kOther, u"TOTAL ITEMS", 3},
        {"LONG NAME .12.50", kItem, u"LONG NAME", 12.5},
        {"TOTAL .1,250.00", kTotal, u"TOTAL", 1250},
        {"TOTAL 1 250,00", kTotal, u"TOTAL", 1250},
        {"TOTAL 2  250,00", kTotal, u"TOTAL 2", 250},
        {"TOTAL 1,25,000.00", kTotal, u"TOTAL", 125000},
        {"Sofa 1'250.00", kItem, u"Sofa", 1250},
        {"Shelf 12 250.00", kItem, u"Shelf 12", 250},
        {"Apples 0.750 kg x 2.00  1.50", kItem, u"Apples 0.750 kg x 2.00", 1.5},
        {"1,5 x Ham 3.00", kItem, u"1,5 x Ham", 3},
        {"31.12.2026 11:59:59 PM", kOther, u""},
        {"31.12.26  14:05", kOther, u"31.12.26  14:05"},
        {"14:05  31.12.26", kOther, u"14:05  31.12.26"},
        {"12/31/26", kOther, u"12/31/26"},
        {"Paper A4", kOther, u"Paper A4"},
        {"--------", kOther, u"--------"},
        {"B", kOther, u"B"},
    };
    for (const auto& [bytes, kind, name, amount, quantity] : cases) {
        SCOPED_TRACE(bytes);
        const ReceiptText line = read_receipt_text(TillText().Read(bytes), kFormat);
        EXPECT_EQ(line.kind, kind);
        EXPECT_EQ(platform::to_utf8(line.name), platform::to_utf8(name));
        EXPECT_DOUBLE_EQ(line.amount, amount);
        EXPECT_EQ(line.quantity, quantity);
        EXPECT_FALSE(line.begins || line.ends);
    }
}

TEST(TillText, UmlautsAreReadInEachCodePage) {
    constexpr std::pair<const char*, const char16_t*> kLines[] = {
        {"Wei\341brot", u"Weiábrot"},  // in the code page of Windows, until a line shows another
        {"\231l f\201r 2 \325", u"Öl für 2 €"},
        {"Wei\341brot", u"Weißbrot"},
        {"\243 1.20", u"£ 1.20"},
        {"\326l f\374r 2 \200", u"Öl für 2 €"},
        {"M\341laga", u"Málaga"},
        {"\303\226l", u"Öl"},
    };
    TillText text;
    for (const auto& [bytes, expected] : kLines) {
        EXPECT_EQ(platform::to_utf8(text.Read(bytes)), platform::to_utf8(expected));
    }
}

class Tills : public testing::Test {
 protected:
    Tills() { fs_del_dir(u"C:\\POSDB"); }

    void Print(utime time, std::initializer_list<const char*> lines) {
        for (const char* line : lines) till.Hear(line, time);
    }
    // The times of the transactions that a search finds.
    std::vector<utime> Find(const char16_t* field = u"", const char16_t* text = u"", int first = 1,
                            int last = 10) {
        answer = store.POSTrsTblSearch({3, 2, 0, 999, first, last, text, field, 10}).value();
        std::vector<utime> times;
        for (const PosTransaction& each : answer.transactions) times.push_back(each.time);
        return times;
    }

    ServerLog log;
    TransactionStore store{log, u"C:\\POSDB"};
    PKB_POS_TRS_RSP answer;
    std::vector<uint32_t> told;
    bool scheduled = true;
    Till till{
        {.uLinkCam = 1, .uPosId = 2, .uDispTime = 3, .uWaitTime = 2},
        kFormat,
        {[this](const auto& line) { told.push_back(line.kind); }, [this] { return scheduled; },
         [this](const auto& transaction, const auto& line) { store.Add(transaction, line); }}};
};

TEST_F(Tills, TransactionsEndByTheirWordOrBySilence) {
    Print(10, {"WELCOME", "Milk 1.20"});
    EXPECT_EQ(till.patience(), 2 * kMinute);
    Print(10, {"WELCOME", "CHANGE 0.00", "Come again 24"});
    EXPECT_EQ(till.patience(), 3 * kSecond);
    EXPECT_FALSE(till.Hear("Next, please", 11)) << "or a display with greetings would hold it open";
    till.End();
    EXPECT_EQ(till.patience(), 0);
    Print(20, {"NO SALE"});
    scheduled = false;
    Print(30, {"WELCOME"});
    EXPECT_THAT(told, ElementsAre(1, 2, 1, 2, 2, 2, 5, 1, 1));
    EXPECT_THAT(Find(), ElementsAre(10, 10, 20));
    EXPECT_THAT(Find(u"", u"again"), ElementsAre());
}

TEST_F(Tills, NoiseRightBeforeTheFirstLineHidesNoSale) {
    Print(10, {"\xF8\xFEWELCOME", "Milk 1.20", "CHANGE 0.00"});
    Print(20, {"\xFF", "Milk 1.20"});
    EXPECT_THAT(Find(), ElementsAre(10));
}

TEST_F(Tills, SearchesLookInTheirFieldAndComeInPages) {
    EXPECT_THAT(Find(), ElementsAre());
    Print(10, {"WELCOME", "Cashier: Ann Lee  No. 17", "2 x Milk 2.40", "TOTAL 2.40", "CASH 5.00"});
    Print(20, {"WELCOME", "Cashier: Bo", "Bo's 100% 5.00", "V-Tea -1.00", "TOTAL 5.00"});
    Print(30, {"WELCOME", "M\201sli"});
    EXPECT_THAT(Find(u"Seller", u"ann"), ElementsAre(10));
    EXPECT_EQ(answer.transactions.at(0).seller, u"Ann Lee");
    EXPECT_EQ(answer.transactions.at(0).number, 17u);
    EXPECT_THAT(Find(u"", u"MÜSLI"), ElementsAre(30));
    EXPECT_THAT(Find(u"ItemUnitCost", u"1.2"), ElementsAre(10));
    EXPECT_THAT(Find(u"CASH", u"5"), ElementsAre(10));
    EXPECT_THAT(Find(u"TOTAL", u"5"), ElementsAre(20));
    EXPECT_THAT(Find(u"TOTAL", u"much"), ElementsAre());
    EXPECT_THAT(Find(u"ItemName", u"total"), ElementsAre());
    EXPECT_THAT(Find(u"", u"total"), ElementsAre(10, 20));
    EXPECT_THAT(Find(u"ItemName", u"' OR 1=1 --"), ElementsAre());
    EXPECT_THAT(Find(u"ItemName", u"%"), ElementsAre(20));
    EXPECT_THAT(Find(u"", u"", 5, INT32_MIN), ElementsAre());
    EXPECT_THAT(Find(u"", u"", 2, 2), ElementsAre(20));
    EXPECT_EQ(answer.found, 3u);

    const uint64_t key = answer.transactions.at(0).key;
    EXPECT_EQ(store.POSTrsItemSearch(key, 2)->lines.at(1).quantity, -1);
    store.POSTrsTblDelete(1, 0, 99);
    store.POSTrsTblDelete(2, 15, 25);
    EXPECT_THAT(Find(), ElementsAre(10, 30));
    EXPECT_TRUE(store.POSTrsItemSearch(key, 2)->lines.empty());
}

TEST_F(Tills, ReceiptsFollowToAnotherFolderOnce) {
    constexpr char16_t kOld[] = u"C:\\OLD", kOldFile[] = u"C:\\OLD\\receipts.db";
    fs_mak_dir(kOld);
    fs_replace_file(kOldFile, "", 0);
    EXPECT_TRUE(store.TakeFrom(kOld)) << "of a drive that was always full";
    EXPECT_FALSE(fs_is_exist(kOld));

    PosTransaction receipt;
    receipt.key = 1;
    receipt.camera = 2;
    PosReceiptLine line;
    line.quantity = 1;
    TransactionStore(log, kOld).Add(receipt, line);
    for (int times = 0; times < 2; times++) {
        fs_cpy_file(times ? u"C:\\kept.db" : kOldFile, times ? kOldFile : u"C:\\kept.db");
        EXPECT_TRUE(store.TakeFrom(kOld)) << "also where it ended before the old ones were deleted";
        EXPECT_FALSE(fs_is_exist(kOld));
        EXPECT_FALSE(fs_is_exist(u"C:\\POSDB\\receipts.db-wal")) << "as large as the old ones";
        EXPECT_EQ(store.POSTrsItemSearch(1, 2)->lines.size(), 1u);
    }
}

TEST_F(Tills, ADamagedDatabaseIsKeptAsideAndANewOneBegun) {
    const std::string rubbish(5000, 'x');
    fs_mak_dir(u"C:\\POSDB");
    fs_replace_file(u"C:\\POSDB\\receipts.db", rubbish.data(), rubbish.size());
    EXPECT_FALSE(store.POSTrsTblSearch({}));
    Print(10, {"WELCOME"});
    EXPECT_THAT(Find(), ElementsAre(10));
    ffdata kept{};
    fs_find_close(fs_find_first(u"C:\\POSDB\\*.bad", &kept));
    EXPECT_EQ(kept.size, rubbish.size());
}

}  // namespace
}  // namespace zn
