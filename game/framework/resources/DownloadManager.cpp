#include "game/framework/resources/DownloadManager.h"

#include <algorithm>

#include "engine/scene/Loop.h"
#include "game/framework/boot/GameException.h"

namespace brawl {

namespace fs = std::filesystem;

static fs::path PartOf(const std::string& path) { return path + ".download"; }

/// Calls the listeners. An error in a listener is logged and doesn't stop the download.
static void Tell(const CallbackList<DownloadReport>& listeners, const DownloadReport& report) {
    try {
        listeners(report);
    } catch (...) {
        engine::Loop::LogException(nullptr, "telling of a download");
    }
}

IDownloadManager::IDownloadManager() = default;
IDownloadManager::~IDownloadManager() = default;
DownloadManager::DownloadManager() = default;

DownloadManager::~DownloadManager() {
    RemoveAllDownload();
    for (const auto& agent : agents) {
        if (!agent->helper) continue;
        agent->helper->DownloadAgentHelperUpdate.Clear();
        agent->helper->DownloadAgentHelperComplete.Clear();
        agent->helper->DownloadAgentHelperError.Clear();
    }
}

void DownloadManager::AddDownloadAgentHelper(Ref<DownloadAgentHelperBase> helper) {
    Agent* agent = agents.emplace_back(std::make_unique<Agent>()).get();
    agent->helper = helper;
    auto guarded = [this, agent](const auto& step) {
        if (!agent->task) return;
        try {
            step();
        } catch (const std::exception& error) {
            Fail(*agent, error.what());
        }
    };
    helper->DownloadAgentHelperUpdate.Add([=, this](DownloadAgentHelperUpdateEventArgs news) {
        guarded([&] { Write(*agent, news.bytes, false); });
        if (agent->task) Tell(DownloadUpdate, Report(*agent));
    });
    helper->DownloadAgentHelperComplete.Add([=, this](DownloadAgentHelperCompleteEventArgs news) {
        guarded([&] {
            Write(*agent, news.bytes, true);
            Complete(*agent);
        });
    });
    helper->DownloadAgentHelperError.Add(
        [=, this](DownloadAgentHelperErrorEventArgs news) { guarded([&] { Fail(*agent, news.ErrorMessage); }); });
}

int DownloadManager::get_TotalAgentCount() { return static_cast<int>(agents.size()); }

int DownloadManager::AddDownload(const std::string& path, const std::string& uri, int priority, int mostLength,
                                 bool sameForever) {
    if (path.empty()) throw GameException("Download path is invalid.");
    if (uri.empty()) throw GameException("Download uri is invalid.");
    if (agents.empty()) throw GameException("You must add download agent first.");
    tasks.push_back({++lastId, priority, path, uri, mostLength, sameForever});
    return lastId;
}

void DownloadManager::RemoveAllDownload() {
    tasks.clear();
    for (const auto& agent : agents) {
        if (agent->helper) agent->helper->Reset();
        agent->task = nullptr;
        agent->file.close();
    }
}

void DownloadManager::Update(float, float) {
    double now = Time::get_realtimeSinceStartup();
    for (const auto& agent : agents) {
        if (!agent->helper) continue;
        if (agent->task && now - agent->lastByte > Timeout) {
            agent->helper->Reset();
            Fail(*agent, "Timeout");
        }
        if (agent->task) continue;
        auto next = FindNext();
        if (next == tasks.end()) continue;
        Task task = std::move(*next);
        tasks.erase(next);
        Begin(*agent, std::move(task));
    }
}

/// Returns the next download with the highest priority. Skips files that are already being downloaded, because two
/// agents must not write to the same file.
std::vector<DownloadManager::Task>::iterator DownloadManager::FindNext() {
    auto next = tasks.end();
    for (auto task = tasks.begin(); task != tasks.end(); ++task) {
        auto writesIt = [&](const auto& agent) { return agent->task && agent->task->path == task->path; };
        if (std::ranges::any_of(agents, writesIt)) continue;
        if (next == tasks.end() || task->priority > next->priority) next = task;
    }
    return next;
}

void DownloadManager::Begin(Agent& agent, Task task) {
    agent.task = std::make_unique<Task>(std::move(task));
    agent.length = 0;
    agent.waiting.clear();
    agent.lastByte = Time::get_realtimeSinceStartup();
    try {
        const fs::path part = PartOf(agent.task->path);
        fs::create_directories(part.parent_path());
        if (agent.task->sameForever && fs::exists(part)) agent.length = static_cast<int>(fs::file_size(part));
        agent.file.open(part, std::ios::binary | (agent.length ? std::ios::app : std::ios::trunc));
        if (!agent.file) throw GameException("Can't write " + part.string());
        Tell(DownloadStart, Report(agent));
        if (!agent.task) return;  // a listener has cancelled all downloads
        if (agent.length > 0)
            agent.helper->Download(agent.task->uri, agent.length, {});
        else
            agent.helper->Download(agent.task->uri, {});
    } catch (const std::exception& error) {
        Fail(agent, error.what());
    }
}

void DownloadManager::Write(Agent& agent, const std::string& bytes, bool isLast) {
    agent.lastByte = Time::get_realtimeSinceStartup();
    if (bytes.size() > static_cast<size_t>(std::max(0, agent.task->mostLength - agent.length))) {
        agent.helper->Reset();
        agent.file.close();
        fs::remove(PartOf(agent.task->path));
        throw GameException("More came than was announced");
    }
    agent.length += static_cast<int>(bytes.size());
    agent.waiting += bytes;
    if (!isLast && static_cast<int>(agent.waiting.size()) < FlushSize) return;
    agent.file.write(agent.waiting.data(), static_cast<std::streamsize>(agent.waiting.size())).flush();
    agent.waiting.clear();
    if (!agent.file) throw GameException("Can't write " + agent.task->path);
}

void DownloadManager::Complete(Agent& agent) {
    agent.file.close();
    fs::rename(PartOf(agent.task->path), agent.task->path);
    DownloadReport report = Report(agent);
    agent.task = nullptr;
    Tell(DownloadSuccess, report);
}

/// Ends a failed download. The received bytes are kept, so that the next try can continue. They are deleted if the file
/// on the server is shorter.
void DownloadManager::Fail(Agent& agent, const std::string& reason) {
    if (agent.file.is_open()) agent.file << agent.waiting;
    agent.file.close();
    agent.file.clear();
    if (reason.find(" 416 ") != std::string::npos) fs::remove(PartOf(agent.task->path));
    DownloadReport report = Report(agent);
    report.ErrorMessage = reason;
    agent.task = nullptr;
    Tell(DownloadFailure, report);
}

DownloadReport DownloadManager::Report(const Agent& agent) {
    return {agent.task->id, agent.task->path, agent.task->uri, agent.length, {}};
}

}  // namespace brawl
