/*
 * Builds the entries for built-in and custom maps; for a custom map, it also reads the date of the
 * level file in its folder.
 */
#include "game/match/maps/SingleMapUI.h"

#include <ctime>
#include <filesystem>

#include "engine/canvas/Toggle.h"

namespace brawl {

/// Returns the date on which a file was last changed, or an empty string if the file doesn't exist.
static std::string GetFileDate(const std::string& file) {
    std::error_code error;
    auto changeTime = std::filesystem::last_write_time(file, error);
    if (error) return {};
    // The file clock may count from a different epoch than the system clock, so the time must be
    // converted first. gmtime makes the date UTC.
    std::time_t seconds = std::chrono::system_clock::to_time_t(std::chrono::file_clock::to_sys(changeTime));
    char text[16];
    std::strftime(text, sizeof text, "%Y-%m-%d", std::gmtime(&seconds));
    return text;
}

SingleMapUI::SingleMapUI(std::string mapName, std::string category, int loadIndex, bool isOn,
                         std::vector<uint8_t> imageData)
    : IsLocallyActive(isOn),
      MapName(std::move(mapName)),
      CategoryName(std::move(category)),
      MapIndex(std::to_string(loadIndex)),
      m_ImageData(std::move(imageData)) {}

// DateTime is computed from the member MapIndex, because the parameter mapIndex has been moved
// from by then. This works as long as MapIndex is declared before DateTime in the class: members
// are initialized in that order.
SingleMapUI::SingleMapUI(std::string mapName, std::string category, std::string mapIndex, bool isOn,
                         std::vector<uint8_t> imageData, int charId)
    : IsLocallyActive(isOn),
      MapName(std::move(mapName)),
      CategoryName(std::move(category)),
      MapIndex(std::move(mapIndex)),
      DateTime(GetFileDate(MapIndex + "/Level.bin")),
      CharId(charId),
      MapTypeEnum(MapType::CustomLocal),
      m_ImageData(std::move(imageData)) {}

Ref<engine::Toggle> SingleMapUI::get_MapToggle() { return mapToggle; }
void SingleMapUI::AddToggle(Ref<engine::Toggle> toggle) { mapToggle = toggle; }
std::vector<uint8_t> SingleMapUI::GetImageData() { return m_ImageData; }

}  // namespace brawl
