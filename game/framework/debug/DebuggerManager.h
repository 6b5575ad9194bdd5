#pragma once
#include <memory>
#include <string>
#include <vector>

#include "game/Engine.h"
#include "game/framework/boot/GameModuleManager.h"

namespace brawl {

/// A page of the debugger. Derived classes override only the functions that they need.
class IDebuggerWindow {
public:
    virtual ~IDebuggerWindow();
    virtual void Initialize(const std::vector<Ref<Object>>& arguments);
    virtual void Shutdown();
    virtual void OnEnter();
    virtual void OnLeave();
    /// Called in every frame while the debugger is enabled and the page is selected. `unscaledElapsedSeconds` doesn't
    /// depend on the speed of the game.
    virtual void OnUpdate(float elapsedSeconds, float unscaledElapsedSeconds);
    /// Draws the page with the functions of `imgui.h`.
    virtual void OnDraw();
};

/// A page with a row of tabs. Each tab shows another page, which can be a group, too. The path "Memory/Texture" means
/// the page "Texture" in the group "Memory".
class DebuggerWindowGroup : public IDebuggerWindow {
public:
    DebuggerWindowGroup();

    void RegisterDebuggerWindow(const std::string& path, std::shared_ptr<IDebuggerWindow> window);
    /// Returns the page with this path, or null if it doesn't exist.
    std::shared_ptr<IDebuggerWindow> GetDebuggerWindow(const std::string& path);
    /// Selects a page within its group. This doesn't select the group itself. Returns false if the page doesn't exist.
    bool SelectDebuggerWindow(const std::string& path);

    int get_DebuggerWindowCount();
    const std::vector<std::string>& get_DebuggerWindowNames();
    int get_SelectedIndex();
    void set_SelectedIndex(int to);
    /// Returns the selected page, or null if the group is empty.
    std::shared_ptr<IDebuggerWindow> get_SelectedWindow();

    void Shutdown() override;
    void OnUpdate(float elapsedSeconds, float unscaledElapsedSeconds) override;

private:
    int FindPageIndex(const std::string& name);
    /// Returns the group that contains the page with this path, and the last part of the path. The group is null if it
    /// doesn't exist.
    std::pair<DebuggerWindowGroup*, std::string> FindGroupAndPageName(const std::string& path);

    std::vector<std::string> names;  // sorted by the time of their registration, like `windows`
    std::vector<std::shared_ptr<IDebuggerWindow>> windows;
    int selected = 0;
};

class IDebuggerManager {
public:
    virtual ~IDebuggerManager();
    virtual bool get_ActiveWindow() = 0;
    virtual void set_ActiveWindow(bool to) = 0;
    virtual DebuggerWindowGroup& get_DebuggerWindowRoot() = 0;
    /// Adds a page and passes `arguments` to its `Initialize` function.
    virtual void RegisterDebuggerWindow(const std::string& path, std::shared_ptr<IDebuggerWindow> window,
                                        const std::vector<Ref<Object>>& arguments) = 0;
};

/// Owns the pages of the debugger, until the framework shuts down.
class DebuggerManager : public GameModule, public IDebuggerManager {
public:
    DebuggerManager();
    ~DebuggerManager() override;
    bool get_ActiveWindow() override;
    void set_ActiveWindow(bool to) override;
    DebuggerWindowGroup& get_DebuggerWindowRoot() override;
    void RegisterDebuggerWindow(const std::string& path, std::shared_ptr<IDebuggerWindow> window,
                                const std::vector<Ref<Object>>& arguments) override;
    void Update(float scaledSeconds, float unscaledSeconds) override;

private:
    bool active = false;
    DebuggerWindowGroup root;
};

}  // namespace brawl
