// For the thread sanitizer: std::timed_mutex locks by pthread_mutex_clocklock, which the sanitizer
// doesn't see. This one locks by pthread_mutex_trylock, which it does see.
#ifdef __SANITIZE_THREAD__
#include <errno.h>
#include <pthread.h>
#include <time.h>

#include <tuple>

extern "C" int pthread_mutex_clocklock(pthread_mutex_t* mutex, clockid_t clock,
                                       const timespec* end) noexcept {
    for (;;) {
        if (pthread_mutex_trylock(mutex) == 0) return 0;
        timespec now;
        clock_gettime(clock, &now);
        if (std::tie(now.tv_sec, now.tv_nsec) >= std::tie(end->tv_sec, end->tv_nsec))
            return ETIMEDOUT;
        const timespec pause{.tv_sec = 0, .tv_nsec = 1'000'000};
        nanosleep(&pause, nullptr);
    }
}
#endif
