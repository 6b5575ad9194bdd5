#pragma once
#include <memory>
#include <string>
#include <vector>

#include "game/Engine.h"
#include "game/framework/boot/GameModuleManager.h"

namespace brawl {

/// A page of the debugger. All moments may be left out.
class IDebuggerWindow {
public:
    virtual ~IDebuggerWindow();
    virtual void Initialize(const std::vector<Ref<Object>>& arguments);
    virtual void Shutdown();
    virtual void OnEnter();
    virtual void OnLeave();
    /// Once per frame while it is the selected one, with the elapsed seconds of the game and of the player.
    virtual void OnUpdate(float elapsed, float realElapsed);
    /// Writes the page with the functions of `imgui.h`.
    virtual void OnDraw();
};

/// Pages behind one row of tabs, of which one is selected. Paths lead into groups within the group: "Memory/Texture".
class DebuggerWindowGroup : public IDebuggerWindow {
public:
    DebuggerWindowGroup();

    void RegisterDebuggerWindow(const std::string& path, std::shared_ptr<IDebuggerWindow> window);
    /// Empty when there is none.
    std::shared_ptr<IDebuggerWindow> GetDebuggerWindow(const std::string& path);
    /// In its own group; false when there is none.
    bool SelectDebuggerWindow(const std::string& path);

    int get_DebuggerWindowCount();
    const std::vector<std::string>& get_DebuggerWindowNames();
    int get_SelectedIndex();
    void set_SelectedIndex(int to);
    /// Empty while there are no windows.
    std::shared_ptr<IDebuggerWindow> get_SelectedWindow();

    void Shutdown() override;
    void OnUpdate(float elapsed, float realElapsed) override;

private:
    int Find(const std::string& name);
    /// The group in which a path ends, and the name there; no group when the path leads nowhere.
    std::pair<DebuggerWindowGroup*, std::string> Follow(const std::string& path);

    std::vector<std::string> names;  // in the order of their registration, like `windows`
    std::vector<std::shared_ptr<IDebuggerWindow>> windows;
    int selected = 0;
};

class IDebuggerManager {
public:
    virtual ~IDebuggerManager();
    virtual bool get_ActiveWindow() = 0;
    virtual void set_ActiveWindow(bool to) = 0;
    virtual DebuggerWindowGroup& get_DebuggerWindowRoot() = 0;
    /// Hands `arguments` to the window's `Initialize`.
    virtual void RegisterDebuggerWindow(const std::string& path, std::shared_ptr<IDebuggerWindow> window,
                                        const std::vector<Ref<Object>>& arguments) = 0;
};

/// Keeps the debugger's pages until the framework shuts down.
class DebuggerManager : public GameModule, public IDebuggerManager {
public:
    DebuggerManager();
    ~DebuggerManager() override;
    bool get_ActiveWindow() override;
    void set_ActiveWindow(bool to) override;
    DebuggerWindowGroup& get_DebuggerWindowRoot() override;
    void RegisterDebuggerWindow(const std::string& path, std::shared_ptr<IDebuggerWindow> window,
                                const std::vector<Ref<Object>>& arguments) override;
    void Update(float scaled, float unscaled) override;

private:
    bool active = false;
    DebuggerWindowGroup root;
};

}  // namespace brawl
