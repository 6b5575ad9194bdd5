#pragma once

/// If true, the replacements in Replacements.cpp change the results of common::Team's accessors. Otherwise they only
/// call the original functions.
extern bool replaceTeamAccessors;
