/*
 * Keeps the debugger's pages in a tree that is addressed by paths with slashes. A group is itself
 * a window, so groups can contain groups, and registering, searching, updating and shutting down
 * pass down from one to the next. The manager owns the root group, initializes pages once they are
 * registered, and passes updates on only while it is active.
 */
#include "game/framework/debug/DebuggerManager.h"

#include <algorithm>

#include "game/framework/boot/GameException.h"
#include "game/framework/boot/Log.h"

namespace brawl {

IDebuggerWindow::~IDebuggerWindow() = default;
// The defaults do nothing, so a page overrides only the events it needs.
void IDebuggerWindow::Initialize(const std::vector<Ref<Object>>&) {}
void IDebuggerWindow::Shutdown() {}
void IDebuggerWindow::OnEnter() {}
void IDebuggerWindow::OnLeave() {}
void IDebuggerWindow::OnUpdate(float, float) {}
void IDebuggerWindow::OnDraw() {}

// --- DebuggerWindowGroup

DebuggerWindowGroup::DebuggerWindowGroup() = default;

// The index is valid for both `names` and `windows`, because the two lists grow and are cleared
// together. Returns -1 for an unknown name.
int DebuggerWindowGroup::FindPageIndex(const std::string& name) {
    auto found = std::find(names.begin(), names.end(), name);
    return found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

// For "Memory/Texture", this finds "Memory" here and returns that group with "Texture". The last
// name isn't checked, so callers must look it up themselves. The group is null if a name before a
// slash is unknown or belongs to a plain page.
std::pair<DebuggerWindowGroup*, std::string> DebuggerWindowGroup::FindGroupAndPageName(const std::string& path) {
    size_t slash = path.find('/');
    if (slash == std::string::npos) return {this, path};
    int index = FindPageIndex(path.substr(0, slash));
    auto* inner = index < 0 ? nullptr : dynamic_cast<DebuggerWindowGroup*>(windows[index].get());
    if (!inner) return {};
    return inner->FindGroupAndPageName(path.substr(slash + 1));
}

void DebuggerWindowGroup::RegisterDebuggerWindow(const std::string& path, std::shared_ptr<IDebuggerWindow> window) {
    size_t slash = path.find('/');
    // Without a slash, the length is `npos`, which takes the whole path.
    std::string name = path.substr(0, slash);
    if (name.empty() || !window) throw GameException("Debugger window or its path is invalid.");
    int index = FindPageIndex(name);
    if (slash == std::string::npos) {
        if (index >= 0) throw GameException(Format("Debugger window '{0}' is already exist.", {name}));
        names.push_back(name);
        windows.push_back(std::move(window));
        return;
    }
    // Missing groups are created on the way, so callers register only pages.
    if (index < 0) {
        index = static_cast<int>(names.size());
        names.push_back(name);
        windows.push_back(std::make_shared<DebuggerWindowGroup>());
    }
    // The name may already belong to a plain page, which can't contain others.
    auto* inner = dynamic_cast<DebuggerWindowGroup*>(windows[index].get());
    if (!inner) throw GameException(Format("Debugger window '{0}' isn't a group.", {name}));
    inner->RegisterDebuggerWindow(path.substr(slash + 1), std::move(window));
}

std::shared_ptr<IDebuggerWindow> DebuggerWindowGroup::GetDebuggerWindow(const std::string& path) {
    auto [group, name] = FindGroupAndPageName(path);
    int index = group ? group->FindPageIndex(name) : -1;
    return index < 0 ? nullptr : group->windows[index];
}

bool DebuggerWindowGroup::SelectDebuggerWindow(const std::string& path) {
    auto [group, name] = FindGroupAndPageName(path);
    int index = group ? group->FindPageIndex(name) : -1;
    if (index >= 0) group->selected = index;
    return index >= 0;
}

int DebuggerWindowGroup::get_DebuggerWindowCount() { return static_cast<int>(windows.size()); }
const std::vector<std::string>& DebuggerWindowGroup::get_DebuggerWindowNames() { return names; }
int DebuggerWindowGroup::get_SelectedIndex() { return selected; }
void DebuggerWindowGroup::set_SelectedIndex(int to) { selected = std::clamp(to, 0, get_DebuggerWindowCount() - 1); }
std::shared_ptr<IDebuggerWindow> DebuggerWindowGroup::get_SelectedWindow() {
    // After `Shutdown`, `selected` is 0 although no page has that index.
    return windows.empty() ? nullptr : windows[selected];
}

void DebuggerWindowGroup::Shutdown() {
    // Pages are told before the references to them are dropped. An inner group does the same for
    // its own pages.
    for (const auto& window : windows) window->Shutdown();
    names.clear();
    windows.clear();
    selected = 0;
}

void DebuggerWindowGroup::OnUpdate(float elapsedSeconds, float unscaledElapsedSeconds) {
    // An inner group repeats this, so updates follow a single path of selected pages, and hidden
    // pages get none.
    if (auto window = get_SelectedWindow()) window->OnUpdate(elapsedSeconds, unscaledElapsedSeconds);
}

// --- DebuggerManager

IDebuggerManager::~IDebuggerManager() = default;
DebuggerManager::DebuggerManager() = default;
// Pages can outlive the manager through other shared pointers, so their destructors can't replace
// this call.
DebuggerManager::~DebuggerManager() { root.Shutdown(); }

bool DebuggerManager::get_ActiveWindow() { return active; }
void DebuggerManager::set_ActiveWindow(bool to) { active = to; }
DebuggerWindowGroup& DebuggerManager::get_DebuggerWindowRoot() { return root; }

void DebuggerManager::RegisterDebuggerWindow(const std::string& path, std::shared_ptr<IDebuggerWindow> window,
                                             const std::vector<Ref<Object>>& arguments) {
    // Registering comes first because it throws for a null window or a duplicate name, so a
    // rejected page is never initialized. The pointer is copied, not moved, because the next line
    // still uses it.
    root.RegisterDebuggerWindow(path, window);
    window->Initialize(arguments);
}

void DebuggerManager::Update(float scaledSeconds, float unscaledSeconds) {
    if (active) root.OnUpdate(scaledSeconds, unscaledSeconds);
}

}  // namespace brawl
