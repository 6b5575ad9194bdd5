// typegen generates type tables from the C++ headers in some folders. A type table describes the classes of a subsystem
// with their fields and methods, so that scripts, templates and patches can use them at run time.
//
//     typegen ROOT OUT [--patchable] FOLDER... [-- COMPILER FLAGS...]
//
// Each subsystem gets one type table, because compiling several small ones takes longer. For "game/fighter" and its
// subfolders, the file is OUT/game.fighter.cpp. If a file wouldn't change, it isn't written again, so that it needn't
// be compiled again.

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>

#include "TableWriter.h"

using namespace brawl::typegen;

static void WriteIfChanged(const std::filesystem::path& path, const std::string& text) {
    std::ifstream old(path, std::ios::binary);
    if (old && std::string(std::istreambuf_iterator<char>(old), {}) == text) return;
    std::ofstream file(path, std::ios::binary);
    file << text;
    if (!file.flush()) throw std::runtime_error("can't write " + path.string());
}

/// Returns the folder of a subsystem, for example "game/fighter" for the header "game/fighter/core/Controller.h".
static std::string GetSubsystem(const std::string& header) {
    return header.substr(0, std::min(header.find('/', header.find('/') + 1), header.rfind('/')));
}

int main(int count, char** words) try {
    std::vector<std::string> paths, flags;
    bool patchable = false, isCompilerFlag = false;
    for (int i = 1; i < count; ++i) {
        std::string word = words[i];
        if (isCompilerFlag)
            flags.push_back(word);
        else if (word == "--")
            isCompilerFlag = true;
        else if (word == "--patchable")
            patchable = true;
        else
            paths.push_back(word);
    }
    if (paths.size() < 3) throw std::runtime_error("usage: typegen ROOT OUT [--patchable] FOLDER... [-- FLAGS...]");
    std::string root = paths[0], out = paths[1];
    HeaderParser headers(root, {paths.begin() + 2, paths.end()}, flags);

    std::map<std::string, TableWriter> tables;
    for (const std::string& file : headers.get_files()) tables[GetSubsystem(file)].AddInclude(file);
    std::vector<ClassReader> classes;
    std::set<std::string> describedTypes;
    for (const Declaration& declaration : headers.get_declarations()) {
        if (clang_getCursorKind(declaration.cursor) == CXCursor_EnumDecl) continue;
        const ClassReader& type = classes.emplace_back(headers, declaration.cursor, patchable);
        if (patchable || type.script || type.isObject) describedTypes.insert(type.name);
        for (const std::string& warning : type.warnings)
            std::fprintf(stderr, "%s: warning: %s\n", declaration.file.c_str(), warning.c_str());
    }
    // Without --patchable, the type tables contain only classes that scripts or templates can use, and all types that
    // the members of those classes use.
    for (size_t countBefore = 0; countBefore != describedTypes.size();) {
        countBefore = describedTypes.size();
        for (const ClassReader& type : classes)
            if (describedTypes.contains(type.name)) describedTypes.insert(type.usedTypes.begin(), type.usedTypes.end());
    }
    auto type = classes.begin();
    for (const Declaration& declaration : headers.get_declarations()) {
        TableWriter& table = tables[GetSubsystem(declaration.file)];
        bool isEnum = clang_getCursorKind(declaration.cursor) == CXCursor_EnumDecl;
        if (isEnum && (patchable || describedTypes.contains(GetFullName(declaration.cursor))))
            table.AddEnum(declaration.cursor);
        if (!isEnum && describedTypes.contains(type->name)) table.AddClass(*type);
        if (!isEnum) ++type;
    }
    std::filesystem::create_directories(out);
    std::set<std::string> fileNames;
    for (auto& [folder, table] : tables) {
        std::string name = folder + ".cpp";
        std::replace(name.begin(), name.end(), '/', '.');
        fileNames.insert(name);
        WriteIfChanged(std::filesystem::path(out) / name, table.GenerateCode(folder, headers));
    }
    // Delete the tables of folders that no longer exist. Otherwise, developers would find old methods in them.
    for (const auto& file : std::filesystem::directory_iterator(out))
        if (file.path().extension() == ".cpp" && !fileNames.contains(file.path().filename())) remove(file.path());
} catch (const std::exception& error) {
    std::fprintf(stderr, "typegen: %s\n", error.what());
    return 1;
}
