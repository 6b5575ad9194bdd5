#include "engine/types/Replacement.h"

#include <dlfcn.h>
#include <link.h>
#include <sys/mman.h>
#include <unistd.h>

#include <map>
#include <stdexcept>
#include <string>
#include <unordered_map>

#include "engine/types/TypeTable.h"

// How a call is diverted
//
// The game is a shared library whose functions may be taken over by other libraries, so the compiler calls each of them
// through an address that the dynamic linker fills in: in a library's table of functions, and in the virtual tables.
// The libraries still carry the list of all these places with the names of the functions. To replace a method we write
// the address of an `Entry` into every place with its name. The type table has such places too, so `Method::Call`
// follows.
//
// An entry is a few instructions that note which method was called and jump on: to the method's own code while nothing
// replaces it, else to the forwarder of its shape, which packs the arguments and calls `RunReplacement`.

namespace brawl::engine {

namespace {

struct Slot;

struct Entry {
    const void* target;  ///< first, because the instructions below read it there
    const void* original;
    Slot* slot;
    ptrdiff_t toSelf;  ///< a call through a second base class brings the address of that part
};
static_assert(sizeof(Entry) == 32);

struct Slot {
    const Method* method;
    const void* original;
    std::shared_ptr<const Replacement> replacement = nullptr;
    std::vector<Entry*> entries = {};  ///< none before the first replacement
};

constexpr size_t kEntries = 16384;

}  // namespace

extern "C" {
[[gnu::visibility("hidden"), gnu::used]] Entry brawlEntries[kEntries];
[[gnu::visibility("hidden"), gnu::used, gnu::tls_model("initial-exec")]] thread_local constinit Entry* brawlEntered =
    nullptr;
extern const char brawlEntryCode[] __attribute__((visibility("hidden")));
}

constexpr size_t kEntryCodeSize = 16;
#ifdef __x86_64__
constexpr bool kSupported = true;
__asm__(R"(
    .pushsection .text
    .balign 16
    .hidden brawlEntryCode
    .globl brawlEntryCode
brawlEntryCode:
    .set number, 0
    .rept 16384
    leaq brawlEntries + 32 * number(%rip), %r11
    jmp brawlEnter
    .balign 16
    .set number, number + 1
    .endr
brawlEnter:
    movq brawlEntered@gottpoff(%rip), %r10
    movq %r11, %fs:(%r10)
    jmp *(%r11)
    .popsection
)");
#else  // other processors need instructions of their own, and other kinds of relocation below
constexpr bool kSupported = false;
extern "C" const char brawlEntryCode[] = "";
#endif

namespace {

/// A place that holds a function's address.
struct Place {
    const void** at;
    bool isReadOnly;
    std::string symbol;  ///< of the function, or of the entry through a second base class
    ptrdiff_t toSelf;
};

/// By the symbol of the method.
using Places = std::unordered_map<std::string, std::vector<Place>>;

template <class Visit>
void ForEachSymbol(const Method& method, const Visit& visit) {
    std::string symbols = method.symbol;
    for (size_t from = 0, to; from < symbols.size(); from = to + 1) {
        to = std::min(symbols.find(' ', from), symbols.size());
        visit(symbols.substr(from, to - from));
    }
}

struct LoadedLibrary {
    const ElfW(Sym) * symbols = nullptr;
    const char* names = nullptr;
    uintptr_t base = 0, protectedFrom = 0, protectedTo = 0;

    void Read(const ElfW(Rela) * first, size_t bytes, Places& places) const {
        for (const ElfW(Rela)* entry = first; entry < first + bytes / sizeof *first; ++entry) {
            size_t kind = ELF64_R_TYPE(entry->r_info), symbol = ELF64_R_SYM(entry->r_info);
            bool isAddress = kind == R_X86_64_64 || kind == R_X86_64_GLOB_DAT || kind == R_X86_64_JUMP_SLOT;
            if (!isAddress || !symbol || entry->r_addend) continue;
            std::string name = names + symbols[symbol].st_name;
            uintptr_t at = base + entry->r_offset;
            Place place{reinterpret_cast<const void**>(at), at >= protectedFrom && at < protectedTo, name, 0};
            if (name.starts_with("_ZThn")) {  // "_ZThn16_N5brawl…" takes 16 from `this` and goes to "_ZN5brawl…"
                size_t end = name.find('_', 5);
                place.toSelf = -std::stol(name.substr(5, end - 5));
                name = "_Z" + name.substr(end + 1);
            }
            if (auto found = places.find(name); found != places.end()) found->second.push_back(std::move(place));
        }
    }
};

const void* CodeOf(const std::string& symbol) {
    if (const void* code = dlsym(RTLD_DEFAULT, symbol.c_str())) return code;
    throw std::runtime_error("no library has " + symbol);
}

/// Those that no library lists, by symbol.
std::unordered_map<std::string, const void*>& OwnPlaces() {
    static auto& places = *new std::unordered_map<std::string, const void*>;
    return places;
}

Places FindPlaces() {
    Places places;
    for (const Type* type : Type::All())
        for (const Method& method : type->methods)
            ForEachSymbol(method, [&](const std::string& symbol) { places[symbol]; });
    for (auto& [symbol, address] : OwnPlaces()) places[symbol].push_back({&address, false, symbol, 0});
    dl_iterate_phdr(
        [](dl_phdr_info* info, size_t, void* places) {
            LoadedLibrary library{.base = info->dlpi_addr};
            const ElfW(Dyn)* dynamic = nullptr;
            uintptr_t page = ~(static_cast<uintptr_t>(sysconf(_SC_PAGESIZE)) - 1);
            for (const ElfW(Phdr)* part = info->dlpi_phdr; part < info->dlpi_phdr + info->dlpi_phnum; ++part) {
                uintptr_t from = library.base + part->p_vaddr;
                if (part->p_type == PT_DYNAMIC) dynamic = reinterpret_cast<const ElfW(Dyn)*>(from);
                if (part->p_type == PT_GNU_RELRO) {
                    library.protectedFrom = from & page;
                    library.protectedTo = (from + part->p_memsz) & page;
                }
            }
            std::map<ElfW(Sxword), ElfW(Addr)> tags;
            for (; dynamic && dynamic->d_tag != DT_NULL; ++dynamic) tags[dynamic->d_tag] = dynamic->d_un.d_ptr;
            if (tags[DT_SYMTAB] < library.base) return 0;  // the kernel's own library, whose addresses are not adjusted
            library.symbols = reinterpret_cast<const ElfW(Sym)*>(tags[DT_SYMTAB]);
            library.names = reinterpret_cast<const char*>(tags[DT_STRTAB]);
            auto& all = *static_cast<Places*>(places);
            library.Read(reinterpret_cast<const ElfW(Rela)*>(tags[DT_RELA]), tags[DT_RELASZ], all);
            library.Read(reinterpret_cast<const ElfW(Rela)*>(tags[DT_JMPREL]), tags[DT_PLTRELSZ], all);
            return 0;
        },
        &places);
    return places;
}

void Write(const Place& place, const void* address) {
    uintptr_t size = static_cast<uintptr_t>(sysconf(_SC_PAGESIZE));
    void* page = reinterpret_cast<void*>(reinterpret_cast<uintptr_t>(place.at) & ~(size - 1));
    if (place.isReadOnly && mprotect(page, size, PROT_READ | PROT_WRITE) != 0)
        throw std::runtime_error("the linker's tables can't be changed");
    *place.at = address;
    if (place.isReadOnly) mprotect(page, size, PROT_READ);
}

Slot& SlotOf(const Method& method) {
    static auto& slots = *new std::unordered_map<const Method*, Slot>;  // lives on while the program ends
    if (auto found = slots.find(&method); found != slots.end()) return found->second;
    std::string symbols = method.symbol;
    return slots.emplace(&method, Slot{&method, CodeOf(symbols.substr(0, symbols.find(' ')))}).first->second;
}

Entry* MakeEntry(Slot& slot, const Place& place) {
    static size_t used = 0;
    if (used == kEntries) throw std::length_error("too many replaced methods");
    Entry& entry = brawlEntries[used++];
    const void* original = CodeOf(place.symbol);
    entry = {original, original, &slot, place.toSelf};
    slot.entries.push_back(&entry);
    return &entry;
}

/// Lets all calls of a method pass through entries, from now on and for good.
void Divert(Slot& slot) {
    static Places places = FindPlaces();
    std::map<std::string, Entry*> entries;  // a constructor has two symbols, a method one more for each second base
    ForEachSymbol(*slot.method, [&](const std::string& symbol) {
        if (!places.contains(symbol)) places = FindPlaces();  // its class came later
        for (const Place& place : places.at(symbol)) {
            Entry*& entry = entries[place.symbol];
            if (!entry) entry = MakeEntry(slot, place);
            Write(place, brawlEntryCode + (entry - brawlEntries) * kEntryCodeSize);
        }
    });
}

/// A constructor may have emptied the values that it got; its replacement sees them as they were.
class ArgumentCopies {
public:
    ArgumentCopies(const Method& method, void** arguments)
        : method(method), copies(arguments, arguments + method.parameters.size()) {
        for (size_t i = 0; i < copies.size(); ++i) {
            const Type& type = method.parameters[i].type();
            if (!IsCopied(i)) continue;
            copies[i] = ::operator new(type.size, std::align_val_t(type.align));
            type.construct(copies[i]);
            type.assign(copies[i], arguments[i]);
        }
    }
    ~ArgumentCopies() {
        for (size_t i = 0; i < copies.size(); ++i) {
            if (!IsCopied(i)) continue;
            const Type& type = method.parameters[i].type();
            type.destruct(copies[i]);
            ::operator delete(copies[i], std::align_val_t(type.align));
        }
    }
    ArgumentCopies(const ArgumentCopies&) = delete;
    void** get_all() { return copies.data(); }

private:
    bool IsCopied(size_t index) const {
        const Parameter& parameter = method.parameters[index];
        const Type& type = parameter.type();
        return !parameter.isOut && !parameter.isReference && type.construct && type.assign;
    }

    const Method& method;
    std::vector<void*> copies;
};

}  // namespace

void typing::RunReplacement(void* self, void** arguments, void* result) {
    const Entry& entry = *brawlEntered;
    const Method& method = *entry.slot->method;
    std::shared_ptr<const Replacement> replacement = entry.slot->replacement;  // it may be changed while it runs
    if (self) self = static_cast<char*>(self) + entry.toSelf;
    if (method.isConstructor) {
        ArgumentCopies copies(method, arguments);
        method.shape->call(entry.original, self, arguments, nullptr);
        return (*replacement)(self, copies.get_all(), nullptr);
    }
    for (size_t i = 0; i < method.parameters.size(); ++i) {
        if (!method.parameters[i].isOut) continue;
        const Type& type = method.parameters[i].type();
        type.destruct(arguments[i]);
        type.construct(arguments[i]);
    }
    (*replacement)(self, arguments, result);
}

void Replacements::Set(const Method& method, Replacement function) {
    if (method.slot.empty()) throw std::invalid_argument(std::string(method.name) + " can't be replaced");
    if (!kSupported) throw std::runtime_error("methods can't be replaced on this kind of processor");
    Slot& slot = SlotOf(method);
    if (slot.entries.empty()) {
        if (!function) return;
        Divert(slot);
    }
    slot.replacement = function ? std::make_shared<const Replacement>(std::move(function)) : nullptr;
    for (Entry* entry : slot.entries) entry->target = slot.replacement ? method.shape->forwarder() : entry->original;
}

Replacement Replacements::Get(const Method& method) {
    if (method.slot.empty()) return {};
    const Slot& slot = SlotOf(method);
    return slot.replacement ? *slot.replacement : Replacement();
}

const void* const* Replacements::PlaceOf(const std::string& symbol) {
    auto [found, isNew] = OwnPlaces().try_emplace(symbol);
    if (isNew) found->second = CodeOf(symbol);
    return &found->second;
}

void Replacements::CallOriginal(const Method& method, void* self, void* const* arguments, void* result) {
    method.shape->call(method.slot.empty() ? method.Code(self) : SlotOf(method).original, self, arguments, result);
}

}  // namespace brawl::engine
