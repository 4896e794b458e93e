#include "client/session/standalone/mq_connection.h"

#include <utility>

#include "client/media/sources/stand_alone_source.h"
#include "client/session/standalone/mq_answers.h"
#include "services/packets/notification_bodies.h"

namespace zn {

MqSvrConn::MqSvrConn(ZnSessionImpl& session, const SockAddr& address, int64_t timeout_ms)
    : session_(session), line_(Line::connect(address, timeout_ms, *this)) {}

uint32_t MqSvrConn::State() const {
    if (!line_) return kNotConnected;
    const Line::Stage stage = line_->stage();
    if (stage == Line::Stage::kConnecting) return kConnecting;
    return stage == Line::Stage::kOpen ? kConnected : kNotConnected;
}

std::optional<size_t> MqSvrConn::body_length(PacketView header) const {
    const size_t length = read_body<mq::MQ_PK_HDR>(header)->body_length;
    if (length > kLargestAnswer) return std::nullopt;
    return length;
}

void MqSvrConn::on_packet(PacketView bytes, PacketView body) {
    mq::MQ_PK_HDR header = *read_body<mq::MQ_PK_HDR>(bytes);
    if (header.kind == mq::kKeepAlive && body.empty()) {
        header.kind = mq::kStillHere;
        send(write_body(header));
        return;
    }
    switch (header.command) {
        case mq::kLogin:
            return on_login(body);
        case mq::kSetupBlock:
            return on_block(body);
        case mq::kStatus:
            return on_status(body);
        case mq::kDatabase:
            return on_database(body);
        case mq::kLive:
            return on_live_picture(body);
    }
}

void MqSvrConn::on_end(LineEnd end) {
    if (end == LineEnd::kLost) session_.tell_end();
}

// --- Login, model and cameras -------------------------------------------------------------------

bool MqSvrConn::Login(std::u16string_view id, std::u16string_view password,
                      const std::u16string& site) {
    auto request = mq::login_request(site, id, password);
    if (!request) return false;
    const std::lock_guard guard(mutex_);
    site_ = site;
    return send(std::move(*request));
}

void MqSvrConn::on_login(PacketView body) {
    const auto answer = read_body<mq::LoginAnswer>(body);
    if (!answer || answer->result == mq::LoginAnswer::kNotYet) return;
    if (answer->result == mq::LoginAnswer::kAccepted) {
        return session_.deliver(response_to(kPkLogin), write_body(mq::accepted_login()));
    }
    const bool unknown = answer->result == mq::LoginAnswer::kUnknownUser;
    session_.deliver(response_to(kPkLogin), write_body(PKB_LOGIN_RSP{}),
                     unknown ? kResultUnknownUser : kResultFailed);
}

bool MqSvrConn::GetSvrInfo() {
    const std::lock_guard guard(mutex_);
    info_wanted_ = true;
    return send(mq::block_request(mq::kModelBlock));
}

// Also sends the cameras' settings once after the server information, although the console has not
// asked for them.
void MqSvrConn::on_block(PacketView body) {
    auto answer = read_body<mq::BlockAnswer>(body);
    if (!answer) return;
    if (answer->block == mq::kModelBlock) on_model(answer->data);
    if (mq::is_whole_block(answer->block, answer->data.size())) {
        blocks_[answer->block] = std::move(answer->data);
    }
    if (!model_known_ || cameras_told_) return;
    const auto setup = mq::camera_setup(blocks_[mq::kCameraBlock], blocks_[mq::kPictureBlock]);
    if (!setup) return;
    cameras_told_ = true;
    session_.deliver(response_to(kPkLoadSetup), write_body(*setup));
}

void MqSvrConn::on_model(PacketView block) {
    std::unique_lock lock(mutex_);
    if (!std::exchange(info_wanted_, false)) return;
    const auto info = mq::server_info(block, site_);
    lock.unlock();
    if (!info) return;
    model_known_ = true;
    for (const mq::Block needed : {mq::kCameraBlock, mq::kPictureBlock}) {
        if (blocks_[needed].empty()) send(mq::block_request(needed));
    }
    send(mq::status_request());
    session_.deliver(response_to(kPkGetSvrInfo), write_body(*info));
}

void MqSvrConn::on_status(PacketView body) {
    const auto answer = read_body<mq::StatusAnswer>(body);
    if (!answer) return;
    for (int32_t channel = 0; channel < int32_t{mq::kChannels}; ++channel) {
        const PKB_CAM_STATE_ASK state{channel, answer->channels >> channel & 1u};
        session_.deliver(kNotifyCameraState, write_body(state));
    }
}

// --- The database -------------------------------------------------------------------------------

bool MqSvrConn::GetRecDay(const PKB_RANGE_REQ& range) {
    return ask_database({mq::days_request(range.from, range.to), range});
}

bool MqSvrConn::GetTmln(const PKB_RANGE_REQ& range) {
    return ask_database({mq::timeline_request(range.from, range.to), {}});
}

bool MqSvrConn::GetDbStgInfo() { return ask_database({mq::database_request(mq::kStorage), {}}); }

bool MqSvrConn::ask_database(Question question) {
    const std::lock_guard guard(mutex_);
    if (State() == kNotConnected) return false;
    if (database_ == Database::kAnswered) return send_question(std::move(question));
    waiting_.push_back(std::move(question));
    return std::exchange(database_, Database::kOpening) == Database::kOpening ||
           send(mq::database_request(mq::kOpen));
}

bool MqSvrConn::send_question(Question question) {
    if (question.days) asked_days_.push_back(*question.days);
    return send(std::move(question.packet));
}

void MqSvrConn::on_database(PacketView body) {
    constexpr int64_t kMiB = 1 << 20;
    const auto answer = read_body<mq::DatabaseAnswer>(body);
    if (!answer) return;
    const bool success = answer->status == 0;
    switch (answer->command) {
        case mq::kOpen:
            return on_open(success);
        case mq::kStartSearch:
            return on_search_started(success);
        case mq::kNextFrame:
            return on_played_picture(body);
        case mq::kRecordedDays:
            return on_days(*answer);
        case mq::kTimeline:
            if (const auto timeline = success ? mq::timeline(body) : std::nullopt) {
                session_.deliver(response_to(kPkGetTmln), write_body(*timeline));
            }
            return;
        case mq::kStorage:
            if (const auto sizes = read_body<mq::StorageAnswer>(body); sizes && success) {
                const PKB_DB_STG_INFO_RSP store{0, sizes->total * kMiB, sizes->used * kMiB};
                session_.deliver(response_to(kPkGetDbStgInfo), write_body(store));
            }
            return;
    }
}

void MqSvrConn::on_open(bool success) {
    const std::lock_guard guard(mutex_);
    database_ = Database::kAnswered;
    for (Question& question : std::exchange(waiting_, {})) {
        if (success) send_question(std::move(question));
    }
}

void MqSvrConn::on_days(const mq::DatabaseAnswer& answer) {
    std::unique_lock lock(mutex_);
    if (asked_days_.empty()) return;
    PKB_REC_DAY_RSP month{asked_days_.front()};
    asked_days_.pop_front();
    lock.unlock();
    const uint64_t recorded = answer.status ? 0 : answer.value;
    for (size_t day = 0; day < std::size(month.days); ++day) month.days[day] = recorded >> day & 1;
    session_.deliver(response_to(kPkGetRecDay), write_body(month),
                     answer.status ? kResultFailed : kResultOk);
}

// --- Pictures -----------------------------------------------------------------------------------

// Gives a picture to the source of this kind. True when the source has room for more.
bool MqSvrConn::push(shstype kind, int32_t channel, const STREAMHDR& header, const uint8_t* data) {
    bool room = false;
    UseMdSrc(kind, [&](MdSrc& registered) {
        auto* source = dynamic_cast<MdSrcProxyMq*>(&registered);
        room = source && source->PushStream(channel, header, data) && source->has_room();
    });
    return room;
}

bool MqSvrConn::StartLive(uint64_t channels) {
    const std::lock_guard guard(mutex_);
    return channels && send(mq::live_request(true, live_ |= channels));
}

bool MqSvrConn::StopLive(uint64_t channels) {
    const std::lock_guard guard(mutex_);
    live_ &= ~channels;
    if (!channels || !send(mq::live_request(false, channels))) return false;
    return !live_ || send(mq::live_request(true, live_));
}

void MqSvrConn::on_live_picture(PacketView body) {
    const auto picture = read_body<mq::PictureHead>(body);
    const std::lock_guard guard(mutex_);
    if (!picture || !live_ || body.size() <= mq::PictureHead::kLiveDataAt) return;
    const PacketView data = body.subspan(mq::PictureHead::kLiveDataAt);
    push(kShsLive, picture->channel, mq::picture_header(*picture, data.size(), kStrmForward),
         data.data());
}

bool MqSvrConn::StartSearch(uint64_t channels, utime from, utime to, strmdir direction) {
    const std::lock_guard guard(mutex_);
    if (!channels || !send(mq::search_request(channels, from, direction))) return false;
    search_ = Search::kStarting;
    ++unanswered_starts_;
    search_end_ = to;
    search_direction_ = direction;
    return true;
}

bool MqSvrConn::StopSearch() {
    ForgetSearch();
    return send(mq::database_request(mq::kStopSearch));
}

void MqSvrConn::ForgetSearch() {
    const std::lock_guard guard(mutex_);
    search_ = Search::kNone;
}

void MqSvrConn::ContinueSearch() {
    const std::lock_guard guard(mutex_);
    if (search_ == Search::kPaused) fetch_next();
}

void MqSvrConn::fetch_next() {
    search_ = Search::kFetching;
    send(mq::database_request(mq::kNextFrame));
}

void MqSvrConn::end_search() {
    push(kShsQuery, 0, end_marker(search_direction_), kEndMarkerData);
    search_ = Search::kNone;
    send(mq::database_request(mq::kStopSearch));
}

void MqSvrConn::on_search_started(bool success) {
    const std::lock_guard guard(mutex_);
    if (!unanswered_starts_ || --unanswered_starts_ || search_ != Search::kStarting) return;
    success ? fetch_next() : end_search();
}

void MqSvrConn::on_played_picture(PacketView body) {
    const auto frame = read_body<mq::FrameLength>(body);
    const auto picture = read_body<mq::PictureHead>(body);
    const std::lock_guard guard(mutex_);
    if (search_ != Search::kFetching) return;
    if (!frame || frame->length <= 0) return end_search();
    if (!picture || body.size() < mq::PictureHead::kPlayedDataAt + frame->length)
        return fetch_next();

    STREAMHDR header = mq::picture_header(*picture, frame->length, search_direction_);
    const bool forward = search_direction_ == kStrmForward;
    if (search_end_ && (forward ? header.time >= search_end_ : header.time <= search_end_)) {
        header.state = kStrmLast;
    }
    search_ = Search::kPaused;
    if (push(kShsQuery, picture->channel, header, &body[mq::PictureHead::kPlayedDataAt]))
        fetch_next();
}

}  // namespace zn
