// What it costs that methods can be replaced: runs the same frames in a library built like the game and in one built
// without those options, in turns, each time in a process of its own.
//
//     NAME_bench LIBRARY_PATCHABLE LIBRARY_PLAIN
//
// The libraries define `extern "C" void RunFrame()`.

#include <dlfcn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <stdexcept>
#include <vector>

namespace {

double Middle(std::vector<double> values) {
    std::ranges::sort(values);
    return values[values.size() / 2];
}

double FrameTime(const char* library) {
    void* handle = dlopen(library, RTLD_NOW);
    auto run = handle ? reinterpret_cast<void (*)()>(dlsym(handle, "RunFrame")) : nullptr;
    if (!run) throw std::runtime_error(dlerror());
    std::vector<double> times;
    for (int frame = 0; frame < 400; ++frame) {
        auto start = std::chrono::steady_clock::now();
        run();
        std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        if (frame >= 100) times.push_back(time.count());
    }
    return Middle(times);
}

double FrameTimeInItsOwnProcess(const char* library) {
    int ends[2];
    if (pipe(ends) != 0) throw std::runtime_error("no pipe");
    pid_t child = fork();
    if (child == 0) {
        double time = FrameTime(library);
        _exit(write(ends[1], &time, sizeof time) == sizeof time ? 0 : 1);
    }
    close(ends[1]);
    double time = 0;
    bool arrived = read(ends[0], &time, sizeof time) == sizeof time;
    close(ends[0]);
    waitpid(child, nullptr, 0);
    if (!arrived) throw std::runtime_error(std::string(library) + " did not finish");
    return time;
}

}  // namespace

int main(int count, char** arguments) try {
    if (count != 3) throw std::runtime_error("needs two libraries");
    std::vector<double> ratios, patchable, plain;
    for (int round = 0; round < 15; ++round) {
        patchable.push_back(FrameTimeInItsOwnProcess(arguments[1]));
        plain.push_back(FrameTimeInItsOwnProcess(arguments[2]));
        ratios.push_back(patchable.back() / plain.back());
    }
    std::printf("patchable / plain = %.2f (%.3f ms / %.3f ms a frame)\n", Middle(ratios), Middle(patchable),
                Middle(plain));
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
