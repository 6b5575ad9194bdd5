#pragma once
#include <deque>

#include "engine/console/Log.h"
#include "game/framework/debug/DebuggerManager.h"
#include "game/framework/debug/DebuggerMarkup.h"

namespace brawl::GameRuntime {

/// A page of the debugger that shows the newest log messages and their call stacks. Messages can be filtered by level.
class ConsoleWindow : public IDebuggerWindow {
public:
    struct LogNode {
        LocalTime LogTime;
        engine::LogLevel LogType;
        std::string LogMessage;
        std::string StackTrack;
    };

    ConsoleWindow();
    void Initialize(const std::vector<Ref<Object>>& arguments) override;
    void Shutdown() override;
    void OnDraw() override;

    // Number of messages per level at the last call of `RefreshCount`. Assertions count as errors, exceptions as fatal
    // errors.
    int get_InfoCount();
    int get_WarningCount();
    int get_ErrorCount();
    int get_FatalCount();
    void RefreshCount();
    void Clear();
    /// Returns the newest messages of a level, sorted from old to new. Repeated messages are returned only once.
    std::vector<std::string> FindNewestMessages(engine::LogLevel level, size_t maxCount, LocalTime sinceTime);

    /// Returns the message with its time, and with markup for the color of its level.
    std::string GetLogString(const LogNode& node);
    Color32 GetLogStringColor(engine::LogLevel level);

private:
    void OnLogMessageReceived(engine::LogLevel level, const std::string& message, const std::string& stack);
    bool IsLevelVisible(engine::LogLevel level);
    void DrawToolbar();
    void DrawMessages();
    void DrawSelectedMessage();

    std::deque<std::shared_ptr<LogNode>> log_node_list_;  // oldest first
    int info_count_ = 0, warnning_count_ = 0, error_count_ = 0, fatal_count_ = 0;
    std::shared_ptr<LogNode> selected_node_;
    int max_line_ = 300;
    bool lock_scroll_ = false;  // true: always scrolls to the newest message
    bool info_filter_ = true, warning_filter_ = true, error_filter_ = true, fatal_filter_ = true;
    Color32 info_color_{255, 255, 255, 255}, warning_color_{255, 235, 4, 255}, error_color_{255, 0, 0, 255},
        fatal_color_{178, 51, 51, 255};
    int listener = 0;
};

}  // namespace brawl::GameRuntime
