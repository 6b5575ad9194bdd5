#include "game/framework/debug/MemoryInfoWindow.h"

#include <fmt/format.h>
#include <imgui.h>

#include <algorithm>
#include <tuple>

#include "engine/scene/LiveObjects.h"
#include "engine/types/Type.h"
#include "game/framework/boot/Log.h"

namespace brawl::GameRuntime {

void ScrollableDebuggerWindowBase::OnDraw() {
    ImGui::BeginChild("page", {0, 0}, false, ImGuiWindowFlags_AlwaysUseWindowPadding);
    OnDrawScrollableWindow();
    ImGui::EndChild();
}

void ScrollableDebuggerWindowBase::DrawItem(const std::string& title, const std::string& content) {
    float from = ImGui::GetCursorPosX();
    DebuggerMarkup::DrawLabel(title);
    ImGui::SameLine(from + DebuggerMarkup::ScaleLength(kTitleWidth));
    DebuggerMarkup::DrawLabel(content);
}

static std::string ShortName(const engine::Type& type) {
    return std::string(type.name.substr(type.name.rfind('.') + 1));
}

MemoryInfoWindow::MemoryInfoWindow(const engine::Type& kind) : kind_name_(ShortName(kind)), kind_(&kind) {}

void MemoryInfoWindow::TakeSample() {
    std::vector<Sample> rows;
    for (Object* object : engine::LiveObjects::Find(*kind_))
        rows.push_back({object->get_name(), ShortName(object->get_type()),
                        static_cast<int64_t>(engine::LiveObjects::GetMemoryUsage(*object))});
    SetSamples(std::move(rows));
}

void MemoryInfoWindow::SetSamples(std::vector<Sample> rows) {
    sample_time_ = LocalTime::clock::now();
    sample_size_ = duplicate_sample_size_ = 0;
    duplicate_sample_count_ = 0;
    sample_list_ = std::move(rows);
    auto order = [](const Sample& row) {
        return std::tuple(-row.Size, std::string_view(row.Type), std::string_view(row.Name));
    };
    std::sort(sample_list_.begin(), sample_list_.end(),
              [&](const Sample& a, const Sample& b) { return order(a) < order(b); });
    for (size_t i = 0; i < sample_list_.size(); ++i) {
        Sample& row = sample_list_[i];
        sample_size_ += row.Size;
        if (i == 0 || order(row) != order(sample_list_[i - 1])) continue;
        row.Highlight = true;
        duplicate_sample_size_ += row.Size;
        ++duplicate_sample_count_;
    }
}

const std::vector<MemoryInfoWindow::Sample>& MemoryInfoWindow::get_Samples() { return sample_list_; }

std::string MemoryInfoWindow::GetSizeString(int64_t size) {
    if (size < 1024) return fmt::format("{} Bytes", size);
    static constexpr const char* kUnits[] = {"KB", "MB", "GB", "TB"};
    int unit = 0;
    int64_t unitSize = 1024;
    while (unit < 3 && size >= unitSize * 1024) ++unit, unitSize *= 1024;
    return fmt::format("{:.2f} {}", static_cast<float>(size) / static_cast<float>(unitSize), kUnits[unit]);
}

std::string MemoryInfoWindow::GetSummary() {
    if (sample_time_ == LocalTime::min()) return Format("<b>Please take sample for {0} first.</b>", {kind_name_});
    std::vector<std::string> arguments = {std::to_string(sample_list_.size()),
                                          kind_name_,
                                          GetSizeString(sample_size_),
                                          FormatLocalTime(sample_time_, "%Y-%m-%d %H:%M:%S"),
                                          std::to_string(duplicate_sample_count_),
                                          GetSizeString(duplicate_sample_size_)};
    if (duplicate_sample_count_ == 0) return Format("<b>{0} {1}s ({2}) obtained at {3}.</b>", arguments);
    return Format("<b>{0} {1}s ({2}) obtained at {3}, while {4} {1}s ({5}) might be duplicated.</b>", arguments);
}

void MemoryInfoWindow::OnDrawScrollableWindow() {
    DebuggerMarkup::DrawLabel(Format("<b>{0} Memory Info</b>", {kind_name_}));
    if (ImGui::Button(Format("Take Sample for {0}", {kind_name_}).c_str(), {-1, DebuggerMarkup::ScaleLength(30)}))
        TakeSample();
    DebuggerMarkup::DrawLabel(GetSummary());
    if (!sample_list_.empty()) DrawRows();
}

void MemoryInfoWindow::DrawRows() {
    if (!ImGui::BeginTable("rows", 3, ImGuiTableFlags_RowBg | ImGuiTableFlags_BordersInnerH)) return;
    ImGui::TableSetupColumn("name", ImGuiTableColumnFlags_WidthStretch);
    ImGui::TableSetupColumn("type", ImGuiTableColumnFlags_WidthFixed, DebuggerMarkup::ScaleLength(240));
    ImGui::TableSetupColumn("size", ImGuiTableColumnFlags_WidthFixed, DebuggerMarkup::ScaleLength(90));
    auto draw = [](const char* format, std::initializer_list<std::string> cells) {
        for (const std::string& cell : cells) {
            ImGui::TableNextColumn();
            DebuggerMarkup::DrawLabel(Format(format, {cell}));
        }
    };
    draw("<b>{0}</b>", {kind_name_ + " Name", "Type", "Size"});
    const int shown = std::min(static_cast<int>(sample_list_.size()), kShowSampleCount);
    for (int i = 0; i < shown; ++i) {
        const Sample& row = sample_list_[i];
        draw(row.Highlight ? "<color=yellow>{0}</color>" : "{0}", {row.Name, row.Type, GetSizeString(row.Size)});
    }
    ImGui::EndTable();
}

}  // namespace brawl::GameRuntime
