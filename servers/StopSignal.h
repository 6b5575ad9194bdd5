#pragma once
#include <csignal>

namespace brawl {

/// Waits for SIGINT (Ctrl+C) or SIGTERM, which ask a server to stop. Create this object before starting any threads.
/// New threads then also block these signals, so that only `Wait` receives them.
class StopSignal {
public:
    StopSignal() {
        sigemptyset(&signals);
        sigaddset(&signals, SIGINT);
        sigaddset(&signals, SIGTERM);
        pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    }
    void Wait() const {
        int signal = 0;
        sigwait(&signals, &signal);
    }

private:
    sigset_t signals;
};

}  // namespace brawl
