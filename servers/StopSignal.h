#pragma once
#include <csignal>

namespace brawl {

/// Ctrl+C, or whoever else asks a server to end. To be made before any thread starts, so that only `Wait` receives it.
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
