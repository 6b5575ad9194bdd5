/*
 * Marks new map data as such, and formats the last change as a date in local time.
 */
#include "game/editor/files/WorkshopData.h"

#include <ctime>

namespace brawl::LevelEditor {

WorkshopData::WorkshopData() : isNew(true) {}

std::string WorkshopData::GetLastWriteDateStr() const {
    time_t seconds = lastWriteDate;
    tm date{};
    char text[32];
    // strftime returns the length of the text, which excludes the terminating zero.
    return {text, std::strftime(text, sizeof(text), "%Y-%m-%d", localtime_r(&seconds, &date))};
}

}  // namespace brawl::LevelEditor
