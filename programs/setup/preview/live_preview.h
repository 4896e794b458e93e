// The live pictures of the current recorder, for the one camera that a page wants. The stream runs
// only while somebody looks: not when no page wants it, not behind another console, and not for a
// camera that the user may not see.
#pragma once

#include "app/console/messages.h"
#include "gui/controls/signs/picture.h"
#include "programs/setup/preview/preview.h"

namespace zn {

// A picture on its way from the stream's thread to the page's OnPicture.
struct TakenPicture {
    std::vector<uint8_t> data;
    MdLivePicture picture;
};
constexpr FrameMessage<std::unique_ptr<TakenPicture>> kMsgPictureTaken{kFirstOwnMessage};

class LivePreview : public Preview {
 public:
    explicit LivePreview(const CWnd& frame) : frame_(frame) { set_preview(this); }
    ~LivePreview() override { set_preview(nullptr); }

    void Show(int cam) override { wish(kShown, cam); }
    void Take(int cam) override { wish(kTaken, cam); }
    void Stop() override;

    // Called whenever something has changed on which the stream depends: a connection, the user's
    // rights, the camera's state.
    void follow();
    void set_front(bool front);         // whether this console is in front
    void on_removed(AppCtx& recorder);  // before its processes end
    void close();                       // before the program's recorders are removed

    bool is_shown() const { return wish_ == kShown; }
    bool is_awaited(const MdLivePicture& picture) const;  // false once the camera has changed

 private:
    friend class SetupDispCtrl;
    enum Wish { kNothing, kShown, kTaken };

    void wish(Wish wish, int cam);
    void set_area(const CWnd* area);
    void place();
    void assign(const AppCtx* recorder);
    void start(AppCtx& recorder);
    void stop();

    const CWnd& frame_;
    MdDisp display_;
    const CWnd* area_ = nullptr;  // the page's control, while there is one
    Wish wish_ = kNothing;
    int camera_ = -1;
    bool front_ = true;
    UCAMID running_;  // the camera whose pictures come
};

// IDC_IMAGE_AREA, in which the display draws.
class SetupDispCtrl : public Picture {
 public:
    explicit SetupDispCtrl(LivePreview& preview) : preview_(preview) {}

    void OnInit(InitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    void OnDraw(DrawEvent* event) override;
    void OnSize(SizeEvent* event) override;
    void OnMove(MoveEvent* event) override;

 private:
    LivePreview& preview_;
};

}  // namespace zn
