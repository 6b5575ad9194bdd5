#include "engine/assets/AssetLoad.h"

#include "engine/assets/ContentReferences.h"
#include "engine/assets/Reading.h"

namespace brawl::engine {

std::shared_ptr<AssetLoad> AssetLoad::Start(std::string_view name, const Type* type) {
    static std::map<std::pair<std::string, const Type*>, std::weak_ptr<AssetLoad>> running;
    std::erase_if(running, [](const auto& entry) { return entry.second.expired(); });
    std::weak_ptr<AssetLoad>& place = running[{std::string(name), type}];
    auto load = place.lock();
    if (!load || load->done) place = load = std::make_shared<AssetLoad>(name, type);
    return load;
}

AssetLoad::AssetLoad(std::string_view name, const Type* type) : name(name), type(type) {
    try {
        if (auto file = Assets::FindUnread(name, type))
            Read({*file});
        else
            Finish();
    } catch (const std::exception&) {
        Finish();
    }
}

void AssetLoad::Read(std::vector<ContentFile> files) {
    std::erase_if(files, [&](const ContentFile& file) { return !known.insert(file.name).second; });
    if (!files.empty()) reading = std::async(std::launch::async, ReadFiles, std::move(files));
}

std::vector<AssetLoad::FileRead> AssetLoad::ReadFiles(std::vector<ContentFile> files) {
    std::vector<FileRead> read;
    for (const ContentFile& file : files) {
        try {
            std::string bytes = file.source->Read(file.name);
            std::vector<std::string> references = ContentReferences(file.name, bytes);
            read.push_back({file.name, std::move(bytes), std::move(references)});
        } catch (const std::exception&) {
            // Ignore the error here. Creating the asset will fail with the same error, and report it.
        }
    }
    return read;
}

bool AssetLoad::Work() {
    if (done) return true;
    if (reading.valid())
        TakeRead();
    else if (!unmade.empty())
        MakePart();
    else
        Finish();
    return done;
}

/// Takes the files that another thread has read. Then lets this thread read the files to which they refer.
void AssetLoad::TakeRead() {
    if (!HasEnded(reading)) return;
    bool first = known.size() == 1;
    std::vector<ContentFile> next;
    for (FileRead& file : reading.get()) {
        for (const std::string& reference : file.references)
            for (ContentFile& found : Assets::FindUnread(reference)) next.push_back(std::move(found));
        if (first)
            bytes = std::move(file.bytes);
        else
            unmade.push_back(std::move(file));
    }
    Read(std::move(next));
}

void AssetLoad::MakePart() {
    FileRead file = std::move(unmade.back());
    unmade.pop_back();
    partNames.push_back(file.name);
    try {
        parts.push_back(Assets::Make(file.name, nullptr, &file.bytes));
    } catch (const std::exception&) {
        // Ignore the error here. Creating the main asset will fail with the same error, and report it.
    }
}

void AssetLoad::Finish() {
    try {
        asset = Assets::Make(name, type, bytes.empty() ? nullptr : &bytes);
    } catch (const std::exception&) {
        problem = std::current_exception();
    }
    done = true;
    parts.clear();
    bytes.clear();
}

float AssetLoad::get_progress() const {
    if (done) return 1;
    return static_cast<float>(partNames.size()) / static_cast<float>(get_partCount() + 1);
}

Ref<Asset> AssetLoad::get_asset() const {
    if (problem) std::rethrow_exception(problem);
    return asset;
}

}  // namespace brawl::engine
