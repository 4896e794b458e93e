#include "programs/playback/pages/workspace_panel.h"

#include "app/panels/shared/panel_help.h"
#include "programs/playback/display/zoom_ctrl.h"

namespace zn {
namespace {

enum Page : uint32_t { kPlaybackPage = 1, kSearchPage };
constexpr char16_t kPlaybackPanel[] = u"IDP_PLB_MAIN", kSearchPanel[] = u"IDP_QRY_MAIN";

// kSearchSequence needs no row: SetSeqMode hides the panels with the options and the results.
constexpr struct {
    SearchType type;
    uint32_t option_tab;
    ResultMode results;
} kSearches[] = {
    {kSearchEvents, 1, kResultsEventList},
    {kSearchThumbnails, 2, kResultsScalableThumbnails},
    {kSearchObjects, 3, kResultsThumbnails},
    {kSearchSales, 4, kResultsSales},
};

uint32_t tab_of(uint32_t results) {
    return results == kResultsEventList ? 1 : results == kResultsSales ? 3 : 2;
}

void switch_tab(const char16_t* tabs, uint32_t tab) {
    if (auto* const panel = find_panel<TabPanel>(tabs)) panel->SwitchTab(tab, 1);
}

ZoomCtrl* picture_of(const Panel* page, const char16_t* name) {
    return page ? page->GetCtrl<ZoomCtrl>(name) : nullptr;
}

}  // namespace

PlbWorkspacePanel* GetWorkspacePanel() { return find_panel<PlbWorkspacePanel>(u"IDP_WORKSPACE"); }

SearchPage* GetSearchPage() { return find_panel<SearchPage>(kSearchPanel); }

SearchPage* GetObjectSearchPage() {
    const PlbWorkspacePanel* const workspace = GetWorkspacePanel();
    const bool shown =
        GetAppSts()->IsQryMode() && workspace && workspace->GetQryMode() == kSearchObjects;
    return shown ? GetSearchPage() : nullptr;
}

void PlbWorkspacePanel::OnInit(InitEvent* event) {
    TabPanel::OnInit(event);
    AddTab(kPlaybackPage, kPlaybackPanel, nullptr, 1);
    AddTab(kSearchPage, kSearchPanel, nullptr, 1);
    SwitchTab(kPlaybackPage, 0);
}

ZoomCtrl* PlbWorkspacePanel::GetPlbDispCtrl() const {
    return picture_of(GetCtrl<Panel>(kPlaybackPanel), u"IDC_DISP");
}

ZoomCtrl* PlbWorkspacePanel::GetQryDispCtrl() const {
    return picture_of(GetCtrl<Panel>(kSearchPanel), u"IDC_QRY_DISP");
}

ZoomCtrl* PlbWorkspacePanel::GetCurDispCtrl() const {
    return GetAppSts()->IsQryMode() ? GetQryDispCtrl() : GetPlbDispCtrl();
}

void PlbWorkspacePanel::ShowQryPage(int on) {
    SwitchTab(on ? kSearchPage : kPlaybackPage, 0);
    if (on && type_ == 0) SetQryMode(kSearchEvents);
}

void PlbWorkspacePanel::SetQryMode(uint32_t type) {
    if (type == type_ || type < kSearchEvents || type > kSearchSales) return;
    SearchPage* const page = GetSearchPage();
    if (page) page->SetSeqMode(type == kSearchSequence);
    for (const auto& search : kSearches) {
        if (search.type != type) continue;
        switch_tab(u"IDP_QRY_OPT_TAB", search.option_tab);
        SetRstMode(search.results);
    }
    type_ = type;
    if (page) page->ApplyMode();
}

void PlbWorkspacePanel::SetRstMode(uint32_t mode) {
    if (mode == results_ || mode < kResultsEventList || mode > kResultsSales) return;
    switch_tab(u"IDP_QRY_RST_TAB", tab_of(mode));
    if (SearchPage* const page = GetSearchPage())
        page->ShowScaleCtrls(mode == kResultsScalableThumbnails);
    results_ = mode;
}

}  // namespace zn
