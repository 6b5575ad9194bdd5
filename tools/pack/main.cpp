// Packs the content folder into signed bundles, and creates the keys for this.
//
//   pack key KEY SOURCE
//       Creates the secret key in the file KEY if it doesn't exist, and writes the public key to the C++ file SOURCE.
//   pack content DIR TARGET KEY [DEPENDENCIES]
//       Packs the folder DIR into bundles in the folder TARGET. Writes a list of all files that were read to the file
//       DEPENDENCIES, so that the build can detect changes.

#include <sodium.h>
#include <sys/stat.h>

#include <fstream>
#include <iostream>

#include "engine/assets/ContentSource.h"
#include "engine/store/AtomicFile.h"
#include "tools/pack/Packer.h"

namespace fs = std::filesystem;
using namespace brawl;

namespace {

engine::SecretKey ReadKeyFile(const fs::path& file) {
    std::string digits = engine::ReadFile(file);
    while (digits.ends_with('\n')) digits.pop_back();
    engine::SecretKey key;
    try {
        engine::FromHex(digits, key.data(), key.size());
    } catch (const std::exception& error) {
        throw std::runtime_error(file.string() + ": " + error.what());
    }
    return key;
}

void CreateKeyFile(const fs::path& file) {
    engine::PublicKey publicKey;
    engine::SecretKey secretKey;
    crypto_sign_keypair(publicKey.data(), secretKey.data());
    fs::create_directories(file.parent_path());
    mode_t previousMask = umask(077);  // only this user can read the key
    engine::ReplaceFile(file, engine::ToHex(secretKey.data(), secretKey.size()) + "\n");
    umask(previousMask);
}

void WritePublicKey(const engine::SecretKey& key, const fs::path& source) {
    std::string text =
        "#include \"engine/assets/Signature.h\"\n\nconst brawl::engine::PublicKey brawl::engine::kProgramKey = {";
    for (unsigned char byte : engine::GetPublicKey(key)) text += std::to_string(byte) + ", ";
    std::ofstream(source) << text << "};\n";
}

void WriteDependencies(const fs::path& file, const std::vector<fs::path>& inputs) {
    std::ofstream stream(file);
    stream << fs::path(file).replace_extension(".stamp").string() << ":";
    for (const fs::path& input : inputs) {
        stream << " ";
        for (char character : input.string()) stream << (character == ' ' ? "\\ " : std::string(1, character));
    }
    stream << "\n";
}

int Run(const std::vector<std::string>& arguments) {
    if (arguments.size() == 3 && arguments[0] == "key") {
        if (!fs::exists(arguments[1])) CreateKeyFile(arguments[1]);
        WritePublicKey(ReadKeyFile(arguments[1]), arguments[2]);
        return 0;
    }
    if (arguments.size() >= 4 && arguments[0] == "content") {
        tools::Packer packer(arguments[1]);
        for (const std::string& problem : packer.get_problems()) std::cerr << "warning: " << problem << "\n";
        packer.Write(arguments[2], ReadKeyFile(arguments[3]));
        if (arguments.size() > 4) WriteDependencies(arguments[4], packer.get_inputs());
        return 0;
    }
    std::cerr << R"(pack key KEY SOURCE
    Creates the secret key in the file KEY if it doesn't exist, and writes the public key to the C++ file SOURCE.
pack content DIR TARGET KEY [DEPENDENCIES]
    Packs the folder DIR into bundles in the folder TARGET. Writes a list of all files that were read to the file
    DEPENDENCIES, so that the build can detect changes.
)";
    return 2;
}

}  // namespace

int main(int count, char** arguments) {
    try {
        if (sodium_init() < 0) throw std::runtime_error("the system provides no secure random numbers");
        return Run({arguments + 1, arguments + count});
    } catch (const std::exception& error) {
        std::cerr << "pack: " << error.what() << "\n";
        return 1;
    }
}
