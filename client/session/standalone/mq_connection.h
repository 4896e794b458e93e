// The connection to a stand-alone recorder. Turns the session's requests into those of that
// recorder, and its answers back. Pictures go to the sources that have registered. Functions return
// true when the request is on its way.
#pragma once

#include <deque>

#include "client/session/adapters/adapter.h"
#include "client/session/line/line.h"
#include "client/session/standalone/mq_protocol.h"
#include "client/session/transport.h"

namespace zn {

class MqSvrConn final : public SvrAdapter, public LineUser {
 public:
    // Begins to connect. The session gets answers until Close has returned true.
    MqSvrConn(ZnSessionImpl& session, const SockAddr& address, int64_t timeout_ms);
    bool Start() { return line_ && line_->start(); }
    bool Close() { return !line_ || line_->close(); }
    uint32_t State() const;

    bool Login(std::u16string_view id, std::u16string_view password, const std::u16string& site);
    bool GetSvrInfo();
    bool GetRecDay(const PKB_RANGE_REQ& range);
    bool GetTmln(const PKB_RANGE_REQ& range);
    bool GetDbStgInfo();

    bool StartLive(uint64_t channels);
    bool StopLive(uint64_t channels);
    bool StartSearch(uint64_t channels, utime from, utime to, strmdir direction);
    bool StopSearch();
    void ForgetSearch();    // its pictures are dropped from now on
    void ContinueSearch();  // goes on with a search that has paused because its source was full

 private:
    struct Question {
        PacketBytes packet;
        // Kept for a question about days, because its answer does not say what was asked.
        std::optional<PKB_RANGE_REQ> days;
    };
    enum class Database { kClosed, kOpening, kAnswered };
    enum class Search { kNone, kStarting, kFetching, kPaused };

    size_t header_size() const override { return sizeof(mq::MQ_PK_HDR); }
    std::optional<size_t> body_length(PacketView header) const override;
    void on_packet(PacketView header, PacketView body) override;
    void on_end(LineEnd end) override;

    bool send(PacketBytes packet) { return line_ && line_->send(std::move(packet)); }
    bool ask_database(Question question);
    bool send_question(Question question);

    void on_login(PacketView body);
    void on_block(PacketView body);
    void on_model(PacketView block);
    void on_status(PacketView body);
    void on_database(PacketView body);
    void on_open(bool success);
    void on_days(const mq::DatabaseAnswer& answer);
    void on_live_picture(PacketView body);
    void on_search_started(bool success);
    void on_played_picture(PacketView body);
    void fetch_next();
    void end_search();
    bool push(shstype kind, int32_t channel, const STREAMHDR& header, const uint8_t* data);

    ZnSessionImpl& session_;
    const std::shared_ptr<Line> line_;  // null when connecting failed at once

    // Used only by the receiver thread.
    std::map<uint32_t, PacketBytes> blocks_;
    bool model_known_ = false, cameras_told_ = false;

    // Guards the rest. Taken before the locks of the sources and of the line, and not held while
    // the session is called.
    std::mutex mutex_;
    std::u16string site_;
    bool info_wanted_ = false;
    Database database_ = Database::kClosed;
    std::vector<Question> waiting_;  // until the database is open
    std::deque<PKB_RANGE_REQ> asked_days_;
    uint64_t live_ = 0;
    Search search_ = Search::kNone;
    int unanswered_starts_ = 0;
    utime search_end_ = 0;
    strmdir search_direction_ = kStrmForward;
};

}  // namespace zn
