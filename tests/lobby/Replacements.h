#pragma once

/// While set, the replacements stand in for Team's accessors; otherwise they pass on to them.
extern bool replaceTeamAccessors;
