/*
 * Queues downloads and spreads them over agents, each with a helper, at most one task and a file.
 * Update gives free agents the next task. The helper's events then lead to WriteBytes,
 * CompleteDownload or FailDownload, and the last two free the agent again. Bytes go to a partial
 * file, which gets its final name only after the last write. A null task means that the agent is
 * free, and events that reach it then are ignored.
 */
#include "game/framework/resources/DownloadManager.h"

#include <algorithm>

#include "engine/scene/Loop.h"
#include "game/framework/boot/GameException.h"

namespace brawl {

namespace fs = std::filesystem;

// ContentUpdate::DeleteUnneededFiles spells out the same ending to keep these files, so both must
// change together.
static fs::path GetPartialFile(const std::string& path) { return path + ".download"; }

/// Calls the listeners. An error in a listener is logged and doesn't stop the download.
static void NotifyListeners(const CallbackList<DownloadReport>& listeners, const DownloadReport& report) {
    try {
        listeners(report);
    } catch (...) {
        engine::Loop::LogException(nullptr, "a callback for a download");
    }
}

IDownloadManager::IDownloadManager() = default;
IDownloadManager::~IDownloadManager() = default;
DownloadManager::DownloadManager() = default;

DownloadManager::~DownloadManager() {
    RemoveAllDownload();
    for (const auto& agent : agents) {
        if (!agent->helper) continue;
        // The handlers hold pointers to this manager and its agents, so they must not stay in
        // helpers that outlive it.
        agent->helper->DownloadAgentHelperUpdate.Clear();
        agent->helper->DownloadAgentHelperComplete.Clear();
        agent->helper->DownloadAgentHelperError.Clear();
    }
}

void DownloadManager::AddDownloadAgentHelper(Ref<DownloadAgentHelperBase> helper) {
    // Agents are allocated one by one, because the handlers below keep the address and a growing
    // vector moves its elements.
    Agent* agent = agents.emplace_back(std::make_unique<Agent>()).get();
    agent->helper = helper;
    auto runStep = [this, agent](const auto& step) {
        if (!agent->task) return;
        try {
            step();
        } catch (const std::exception& error) {
            FailDownload(*agent, error.what());
        }
    };
    helper->DownloadAgentHelperUpdate.Add([=, this](DownloadAgentHelperUpdateEventArgs event) {
        runStep([&] { WriteBytes(*agent, event.bytes, false); });
        // WriteBytes may have failed and freed the agent, and CreateReport needs a task.
        if (agent->task) NotifyListeners(DownloadUpdate, CreateReport(*agent));
    });
    helper->DownloadAgentHelperComplete.Add([=, this](DownloadAgentHelperCompleteEventArgs event) {
        runStep([&] {
            WriteBytes(*agent, event.bytes, true);
            CompleteDownload(*agent);
        });
    });
    helper->DownloadAgentHelperError.Add([=, this](DownloadAgentHelperErrorEventArgs event) {
        runStep([&] { FailDownload(*agent, event.ErrorMessage, event.httpStatus); });
    });
}

int DownloadManager::get_TotalAgentCount() { return static_cast<int>(agents.size()); }

// Only queues the download; Update starts it. "maxBytes" limits the whole file, including bytes
// kept from an earlier try.
int DownloadManager::AddDownload(const std::string& path, const std::string& uri, int priority, int maxBytes,
                                 bool neverChanges) {
    if (path.empty()) throw GameException("Download path is invalid.");
    if (uri.empty()) throw GameException("Download uri is invalid.");
    if (agents.empty()) throw GameException("You must add download agent first.");
    tasks.push_back({++lastId, priority, path, uri, maxBytes, neverChanges});
    return lastId;
}

// Partial files stay on the disk, but unwritten bytes are lost, and no listener is called.
void DownloadManager::RemoveAllDownload() {
    tasks.clear();
    for (const auto& agent : agents) {
        if (agent->helper) agent->helper->Reset();
        agent->task = nullptr;
        agent->file.close();
    }
}

void DownloadManager::Update(float, float) {
    const double now = Time::get_realtimeSinceStartup();
    // The game receives no data during a long frame, for example while it loads a scene. This time doesn't count.
    const double pause = std::max(0., now - lastUpdateTime - 1);
    lastUpdateTime = now;
    for (const auto& agent : agents) {
        if (!agent->helper) continue;
        agent->lastReceiveTime += pause;
        if (agent->task && now - agent->lastReceiveTime > Timeout) {
            agent->helper->Reset();
            FailDownload(*agent, "the server stopped sending data");
        }
        if (agent->task) continue;
        auto next = FindNextDownload();
        if (next == tasks.end()) continue;
        // The task leaves the queue before StartDownload, whose listeners may add or remove
        // downloads and so invalidate the iterator.
        Task task = std::move(*next);
        tasks.erase(next);
        StartDownload(*agent, std::move(task));
    }
}

/// Returns the next download with the highest priority. Skips files that are already being downloaded, because two
/// agents must not write to the same file.
std::vector<DownloadManager::Task>::iterator DownloadManager::FindNextDownload() {
    auto next = tasks.end();
    for (auto task = tasks.begin(); task != tasks.end(); ++task) {
        auto writesSameFile = [&](const auto& agent) { return agent->task && agent->task->path == task->path; };
        if (std::ranges::any_of(agents, writesSameFile)) continue;
        // The strict comparison keeps the order of arrival for equal priorities: of 0, 2, 2 the
        // first 2 is taken.
        if (next == tasks.end() || task->priority > next->priority) next = task;
    }
    return next;
}

void DownloadManager::StartDownload(Agent& agent, Task task) {
    agent.task = std::make_unique<Task>(std::move(task));
    agent.length = 0;
    agent.unwrittenBytes.clear();
    agent.lastReceiveTime = Time::get_realtimeSinceStartup();
    try {
        const fs::path partialFile = GetPartialFile(agent.task->path);
        fs::create_directories(partialFile.parent_path());
        // With 600 bytes already on the disk, a file that never changes is opened for appending
        // and requested from byte 600. Other files start empty, because old bytes might not fit
        // the new content.
        if (agent.task->neverChanges && fs::exists(partialFile))
            agent.length = static_cast<int>(fs::file_size(partialFile));
        agent.file.open(partialFile, std::ios::binary | (agent.length ? std::ios::app : std::ios::trunc));
        if (!agent.file) throw GameException("Can't write " + partialFile.string());
        NotifyListeners(DownloadStart, CreateReport(agent));
        if (!agent.task) return;  // a listener has cancelled all downloads
        if (agent.length > 0)
            agent.helper->Download(agent.task->uri, agent.length, {});
        else
            agent.helper->Download(agent.task->uri, {});
    } catch (const std::exception& error) {
        FailDownload(agent, error.what());
    }
}

void DownloadManager::WriteBytes(Agent& agent, const std::string& bytes, bool isLast) {
    agent.lastReceiveTime = Time::get_realtimeSinceStartup();
    // With maxBytes 1000 and 600 received, a block of 500 is refused. max prevents a negative rest
    // from turning into a huge size_t. The partial file is deleted, or the next try could continue
    // it.
    if (bytes.size() > static_cast<size_t>(std::max(0, agent.task->maxBytes - agent.length))) {
        agent.helper->Reset();
        agent.file.close();
        fs::remove(GetPartialFile(agent.task->path));
        throw GameException("the server sent more bytes than expected");
    }
    agent.length += static_cast<int>(bytes.size());
    agent.unwrittenBytes += bytes;
    if (!isLast && static_cast<int>(agent.unwrittenBytes.size()) < FlushSize) return;
    agent.file.write(agent.unwrittenBytes.data(), static_cast<std::streamsize>(agent.unwrittenBytes.size())).flush();
    agent.unwrittenBytes.clear();
    if (!agent.file) throw GameException("Can't write " + agent.task->path);
}

void DownloadManager::CompleteDownload(Agent& agent) {
    agent.file.close();
    fs::rename(GetPartialFile(agent.task->path), agent.task->path);
    // The report reads from the task, so it is built before the task is released. Listeners run
    // last and find the agent free.
    DownloadReport report = CreateReport(agent);
    agent.task = nullptr;
    NotifyListeners(DownloadSuccess, report);
}

/// Ends a failed download. The received bytes are kept, so that the next try can continue. They are deleted if the file
/// on the server has no further bytes, which the HTTP status 416 means.
void DownloadManager::FailDownload(Agent& agent, const std::string& reason, int httpStatus) {
    // After the size error in WriteBytes the file is already closed, so the partial file isn't
    // written again.
    if (agent.file.is_open()) agent.file << agent.unwrittenBytes;
    agent.file.close();
    agent.file.clear();
    if (httpStatus == 416) fs::remove(GetPartialFile(agent.task->path));
    DownloadReport report = CreateReport(agent);
    report.ErrorMessage = reason;
    agent.task = nullptr;
    NotifyListeners(DownloadFailure, report);
}

// Needs an agent with a task. The length includes bytes that were kept from an earlier try.
DownloadReport DownloadManager::CreateReport(const Agent& agent) {
    return {agent.task->id, agent.task->path, agent.task->uri, agent.length, {}};
}

}  // namespace brawl
