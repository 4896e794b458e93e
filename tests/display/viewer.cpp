#include "tests/display/viewer.h"

#include <fstream>

#include "media/core/local/local_source.h"
#include "tests/session/logged_in.h"

namespace zntest {
namespace {

constexpr uint32_t kShownCamerasMessage = 0x8001;

}  // namespace

Viewer::Viewer(const RealRecorder& recorder, SIZE size)
    : window({0, 0, size.cx, size.cy}), recorder_(recorder), session_(1) {
    window.handler = [this](uint32_t message, Param first, Param) {
        return OnMessage(message, first);
    };
    EXPECT_TRUE(log_in(session_, recorder));
    display.SetEvtWnd(window.m_hWnd);
    display.SetEvt(MdDisp::kEvtShownCameras, kShownCamerasMessage);
    display.SetDispWnd(window.m_hWnd);
    display.SetDispRect(platform::window_rect(window.m_hWnd));
    display.Create(MdDisp::kModeBlit);
    display.SetCurPage(display.AddPage(u"", 0));
    sound.Create();
    platform::run_pending_messages();
}

Viewer::~Viewer() {
    process_.reset();
    window.handler = nullptr;
}

std::optional<Param> Viewer::OnMessage(uint32_t message, Param first) {
    if (message == platform::WM_PAINT) {
        display.onPaint(platform::CPaintDC(&window));
        return 0;
    }
    if (message != kShownCamerasMessage || !process_->IsType(kProcWatch)) return {};
    const auto& change = *reinterpret_cast<const MdsPair*>(first);
    for (const auto& [id, cameras] : change.hidden) StopMedia(process_.get(), cameras);
    for (const auto& [id, cameras] : change.shown)
        EXPECT_TRUE(StartMedia(process_.get(), cameras, 0, 0, 1));
    return 0;
}

template <class Process>
Process& Viewer::Connect(uint32_t flags) {
    auto* process = new Process;
    process_.reset(process);
    process->SetUserData(reinterpret_cast<Param>(this));
    process->SetCbFunc([](MdProc* from, uint32_t id, Param a, Param b) {
        reinterpret_cast<Viewer*>(from->GetUserData())->OnNews(id, a, b);
    });
    if constexpr (std::is_base_of_v<ShowingProcess, Process>) {
        process->SetMdDisp(&display);
        process->SetMdAud(&sound);
    }
    std::u16string address = platform::format(u"127.0.0.1:%u", recorder_.port());
    if (flags & kMediaBackupDatabase) {
        address = platform::format(u"127.0.0.1:%u", kFirstBackupFolderPort);
        backup_.SetZnbPath(recorder_.storage().c_str());
        EXPECT_TRUE(ConnectDvrSvr(&backup_, address.c_str()));
    }
    process->SetSrc(
        CreateMediaSrc(kMediaSource | flags, u"", u"", address.c_str(), kDefaultListenKey), 1);
    EXPECT_TRUE(ConnectMedia(process, session_.GetPassport(), 0, 8000));
    EXPECT_TRUE(eventually([&] { return process->GetSrc()->State() == kConnected; }));
    return *process;
}

MdProcWch& Viewer::Watch(uint32_t flags) { return Connect<MdProcWch>(flags | kMediaLive); }
MdProcPlb& Viewer::Play(uint32_t flags) { return Connect<MdProcPlb>(flags | kMediaQuery); }
MdProcQry& Viewer::Query(uint32_t flags) { return Connect<MdProcQry>(flags | kMediaQuery); }

void Viewer::Assign(int cameras) {
    std::vector<MdDisp::AssignInfo> records;
    for (int camera = 0; camera < cameras; ++camera) {
        records.push_back({.page = 0,
                           .camera = {static_cast<int32_t>(process_->GetProcId()), camera},
                           .index = camera,
                           .live = process_->IsType(kProcWatch),
                           .name = u"Loading bay",
                           .record_type = kRecContinuous});
    }
    display.AssignCam(records.data(), cameras);
}

int Viewer::CameraAt(int position) {
    platform::CRect cell;
    display.GetPosRect(position, cell);
    return camera_of(platform::colour_at(window.m_hWnd, cell.CenterPoint()));
}

void Viewer::Photograph(const char* name) {
    const char* folder = getenv("ZN_PICTURES");
    if (!folder) return;
    const auto picture =
        read_pixels(platform::CClientDC(&window), platform::client_rect(window.m_hWnd));
    std::ofstream(std::string(folder) + "/" + name) << encode_png(*picture);
}

void Viewer::OnNews(uint32_t id, Param a, Param b) {
    const std::lock_guard guard(mutex_);
    if (id == kMdShown) {
        news_.times.push_back(*reinterpret_cast<const utime*>(a));
        if (on_shown) on_shown(news_.times.back());
    } else if (id == kMdPicture && b) {
        news_.times.push_back(utime{reinterpret_cast<const STREAMHDR*>(b)->time});
    } else if (id == kMdSound) {
        news_.sounds.push_back(*std::unique_ptr<MdSound>(reinterpret_cast<MdSound*>(a)));
    } else if (id == kMdEnded || id == kMdEndedWithNext) {
        news_.end = *std::unique_ptr<MdEnd>(reinterpret_cast<MdEnd*>(a));
        news_.end_id = id;
        news_.reason = b;
    }
}

News Viewer::news() {
    const std::lock_guard guard(mutex_);
    return news_;
}

void Viewer::ForgetNews() {
    const std::lock_guard guard(mutex_);
    news_ = {};
}

News Viewer::WaitForEnd() {
    EXPECT_TRUE(eventually([&] { return news().end; }));
    const std::lock_guard guard(mutex_);
    return std::exchange(news_, {});
}

}  // namespace zntest
