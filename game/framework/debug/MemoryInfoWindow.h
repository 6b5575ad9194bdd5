#pragma once
#include "game/framework/debug/DebuggerManager.h"
#include "game/framework/debug/DebuggerMarkup.h"

namespace brawl {

namespace engine {
struct Type;
}

namespace GameRuntime {

/// A page of the debugger with a scroll bar.
class ScrollableDebuggerWindowBase : public IDebuggerWindow {
public:
    void OnDraw() override;
    virtual void OnDrawScrollableWindow() = 0;

protected:
    static constexpr float kTitleWidth = 240;
    void DrawItem(const std::string& title, const std::string& content);
};

/// Lists the 300 largest existing objects and loaded assets of a class. Highlights possible duplicates.
class MemoryInfoWindow : public ScrollableDebuggerWindowBase {
public:
    struct Sample {
        std::string Name, Type;
        int64_t Size = 0;
        bool Highlight = false;  ///< the row above has the same name, type and size
        bool operator==(const Sample&) const = default;
    };

    explicit MemoryInfoWindow(const engine::Type& kind);
    void OnDrawScrollableWindow() override;

    void TakeSample();
    /// Shows these rows, sorted by size. Highlights possible duplicates.
    void SetSamples(std::vector<Sample> rows);
    const std::vector<Sample>& get_Samples();
    /// Returns the text above the table: the number of objects and their memory usage.
    std::string GetSummary();
    static std::string GetSizeString(int64_t size);

private:
    static constexpr int kShowSampleCount = 300;
    void DrawRows();

    std::string kind_name_;
    const engine::Type* kind_;
    LocalTime sample_time_ = LocalTime::min();  // min(): no sample was taken yet
    int64_t sample_size_ = 0, duplicate_sample_size_ = 0;
    int duplicate_sample_count_ = 0;
    std::vector<Sample> sample_list_;
};

}  // namespace GameRuntime
}  // namespace brawl
