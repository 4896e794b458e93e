#include "common/sync/objects.h"

#include <gtest/gtest.h>

#include <atomic>

#include "common/sync/threads.h"
#include "platform/kernel/objects.h"
#include "platform/testing/test_aid.h"

namespace zn {
namespace {

// Programs of all versions find each other's objects by these names.
TEST(Objects, HaveTheNamesThatProgramsAgreeOn) {
    const Handle made[] = {mtx_create(5),          mtx_create(u"a"),   sph_create(5, 1, 1),
                           sph_create(u"a", 1, 1), evt_create(-5),     evt_create(u"a"),
                           shm_alloc(5, 10),       shm_alloc(u"a", 10)};
    const Handle found[] = {
        platform::open_mutex(u"zn_mtx-5"),     platform::open_mutex(u"zn_mtx(a)"),
        platform::open_semaphore(u"zn_sph-5"), platform::open_semaphore(u"zn_sph(a)"),
        platform::open_event(u"zn_evt--5"),    platform::open_event(u"zn_evt(a)"),
        platform::open_memory(u"zn_shm5"),     platform::open_memory(u"a")};
    for (size_t i = 0; i < std::size(found); ++i) {
        EXPECT_TRUE(found[i]) << i;
        platform::close_object(found[i]);
        platform::close_object(made[i]);
    }
    EXPECT_EQ(mtx_open(u"a"), 0);
    EXPECT_EQ(mtx_create(std::u16string(3000, u'a').c_str()), 0);
}

TEST(Objects, MultipleWaitsTellWhatHappened) {
    const Handle quiet = evt_create(1);
    const Handle set = evt_create_manual(2, 1, 1);
    const Handle mutex = mtx_create(3);
    const Handle thread = thr_create(
        [](void* given) { return uint32_t(mtx_lock(*static_cast<const Handle*>(given))); },
        const_cast<Handle*>(&mutex));
    thr_wait_close(thread);
    const Handle objects[] = {quiet, set, mutex};
    EXPECT_EQ(evt_multi_timewait(nullptr, 3, 0, -1), -1);
    EXPECT_EQ(evt_multi_timewait(objects, 0, 0, -1), -1);
    EXPECT_EQ(evt_multi_timewait(objects, 1, 0, 0), 0);
    EXPECT_EQ(evt_multi_timewait(objects, 3, 0, -1), 2);
    EXPECT_EQ(evt_multi_timewait(objects, 3, 1, 0), 0);
    evt_no_signal(set);
    EXPECT_EQ(evt_multi_timewait(objects, 3, 0, 0), 10002);
    EXPECT_EQ(evt_timewait(quiet, int64_t{1} << 32), 0) << "only the low 32 bits count";
    for (const Handle handle : objects) evt_destroy(handle);
    EXPECT_EQ(evt_multi_timewait(objects, 3, 0, 0), -1);
    EXPECT_EQ(mtx_lock(mutex), 0);
}

const zntest::Part marked("marked_program", [](zntest::Channel& parent) {
    parent.say(RegSingleInst(u"recorder") ? "marked" : "failed");
    parent.hear();
    DeregSingleInst(u"recorder");
    parent.say("withdrawn");
    parent.hear();
    return 0;
});

TEST(Objects, AMarkEndsWithItsProgramOrWhenItIsWithdrawn) {
    EXPECT_EQ(IsRegSingleInst(u"recorder"), 0);
    zntest::Process program("marked_program");
    EXPECT_EQ(program.hear(), "marked");
    EXPECT_EQ(IsRegSingleInst(u"recorder"), 1);
    program.say("withdraw");
    EXPECT_EQ(program.hear(), "withdrawn");
    EXPECT_EQ(IsRegSingleInst(u"recorder"), 0);

    zntest::Process killed("marked_program");
    EXPECT_EQ(killed.hear(), "marked");
    killed.kill();
    EXPECT_EQ(IsRegSingleInst(u"recorder"), 0);
}

TEST(Threads, EndByReturnAndByExit) {
    static std::atomic<int> done;
    done = 0;
    struct Count {
        ~Count() { ++done; }
    };
    for (const ThreadProc proc : {ThreadProc([](void*) -> uint32_t { return Count(), 0; }),
                                  ThreadProc([](void*) -> uint32_t {
                                      const Count count;
                                      thr_exit(1);
                                  })}) {
        const Handle thread = thr_create(proc, nullptr);
        EXPECT_EQ(thr_set_priority(thread, 9), 1);
        EXPECT_EQ(thr_timewait(thread, -1), 1);
        thr_destroy(thread);
    }
    EXPECT_EQ(done, 2);
}

}  // namespace
}  // namespace zn
