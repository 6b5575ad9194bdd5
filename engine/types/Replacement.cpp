#include "engine/types/Replacement.h"

#include <dlfcn.h>
#include <link.h>
#include <sys/mman.h>
#include <unistd.h>

#include <map>
#include <stdexcept>
#include <string>
#include <thread>
#include <unordered_map>

#include "engine/types/TypeTable.h"

// How calls are redirected
//
// The game is a shared library, and other libraries may override its functions. Therefore the compiler calls each
// function through a pointer that the dynamic linker fills in. These pointers are in the library's global offset table
// and in the virtual tables. The library's relocation tables list the address of each pointer together with the name of
// the function.
//
// To replace a method, we overwrite every pointer to it with the address of a `Trampoline`. The type table also
// contains such pointers, so that `Method::Call` is redirected, too.
//
// A trampoline consists of a few instructions. They store which method was called. If the method isn't replaced, they
// jump to its original code. Otherwise they jump to the forwarder for the method's signature, which packs the arguments
// and runs the replacement.

namespace brawl::engine {

namespace {

struct Slot;

struct Trampoline {
    const void* target;  ///< must be the first field, because the assembly code below jumps to the address stored there
    const void* original;
    Slot* slot;
    ptrdiff_t thisOffset;  ///< added to `this` if the method is called through a second base class
};
static_assert(sizeof(Trampoline) == 32);

struct Slot {
    const Method* method;
    const void* original;
    std::shared_ptr<const Replacement> replacement = nullptr;
    std::vector<Trampoline*> trampolines = {};  ///< empty until the method is replaced for the first time
};

constexpr size_t kMaxTrampolines = 16384;
const std::thread::id kMainThread = std::this_thread::get_id();

}  // namespace

extern "C" {
[[gnu::visibility("hidden"), gnu::used]] Trampoline brawlTrampolines[kMaxTrampolines];
[[gnu::visibility("hidden"), gnu::used,
  gnu::tls_model("initial-exec")]] thread_local constinit Trampoline* brawlCurrentTrampoline = nullptr;
extern const char brawlTrampolineCode[] __attribute__((visibility("hidden")));
}

constexpr size_t kTrampolineCodeSize = 16;
#ifdef __x86_64__
constexpr bool kIsSupported = true;
__asm__(R"(
    .pushsection .text
    .balign 16
    .hidden brawlTrampolineCode
    .globl brawlTrampolineCode
brawlTrampolineCode:
    .set number, 0
    .rept 16384
    leaq brawlTrampolines + 32 * number(%rip), %r11
    jmp brawlRunTrampoline
    .balign 16
    .set number, number + 1
    .endr
brawlRunTrampoline:
    movq brawlCurrentTrampoline@gottpoff(%rip), %r10
    movq %r11, %fs:(%r10)
    jmp *(%r11)
    .popsection
)");
#else  // other processors would need their own assembly code here, and other relocation types below
constexpr bool kIsSupported = false;
extern "C" const char brawlTrampolineCode[] = "";
#endif

namespace {

/// A place in memory that contains the address of a function, such as an entry of a virtual table.
struct FunctionPointer {
    const void** at;
    bool isReadOnly;
    std::string symbol;  ///< the function's symbol, or the symbol of its thunk for a second base class
    ptrdiff_t thisOffset;
};

/// Maps the linker symbol of each method to all pointers to this method.
using FunctionPointers = std::unordered_map<std::string, std::vector<FunctionPointer>>;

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

    void AddPointers(const ElfW(Rela) * first, size_t bytes, FunctionPointers& pointers) const {
        for (const ElfW(Rela)* relocation = first; relocation < first + bytes / sizeof *first; ++relocation) {
            size_t kind = ELF64_R_TYPE(relocation->r_info), symbol = ELF64_R_SYM(relocation->r_info);
            bool isAddress = kind == R_X86_64_64 || kind == R_X86_64_GLOB_DAT || kind == R_X86_64_JUMP_SLOT;
            if (!isAddress || !symbol || relocation->r_addend) continue;
            std::string name = names + symbols[symbol].st_name;
            uintptr_t at = base + relocation->r_offset;
            FunctionPointer pointer{reinterpret_cast<const void**>(at), at >= protectedFrom && at < protectedTo, name,
                                    0};
            // A thunk adjusts `this` and jumps to the method: "_ZThn16_N5brawl…" subtracts 16 and jumps to
            // "_ZN5brawl…".
            if (name.starts_with("_ZThn")) {
                size_t end = name.find('_', 5);
                pointer.thisOffset = -std::stol(name.substr(5, end - 5));
                name = "_Z" + name.substr(end + 1);
            }
            if (auto found = pointers.find(name); found != pointers.end()) found->second.push_back(std::move(pointer));
        }
    }
};

const void* FindFunction(const std::string& symbol) {
    if (const void* code = dlsym(RTLD_DEFAULT, symbol.c_str())) return code;
    throw std::runtime_error("no loaded library contains the function " + symbol);
}

/// The function pointers whose addresses `Replacements::GetPointerToFunctionAddress` has returned. The keys are the
/// symbols of the functions. No relocation table lists these pointers.
std::unordered_map<std::string, const void*>& ExtraPointers() {
    static auto& pointers = *new std::unordered_map<std::string, const void*>;
    return pointers;
}

FunctionPointers FindFunctionPointers() {
    FunctionPointers pointers;
    for (const Type* type : Type::All())
        for (const Method& method : type->methods)
            ForEachSymbol(method, [&](const std::string& symbol) { pointers[symbol]; });
    for (auto& [symbol, address] : ExtraPointers()) pointers[symbol].push_back({&address, false, symbol, 0});
    dl_iterate_phdr(
        [](dl_phdr_info* info, size_t, void* pointers) {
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
            if (tags[DT_SYMTAB] < library.base) return 0;  // the kernel's vDSO, whose addresses aren't relocated
            library.symbols = reinterpret_cast<const ElfW(Sym)*>(tags[DT_SYMTAB]);
            library.names = reinterpret_cast<const char*>(tags[DT_STRTAB]);
            auto& all = *static_cast<FunctionPointers*>(pointers);
            library.AddPointers(reinterpret_cast<const ElfW(Rela)*>(tags[DT_RELA]), tags[DT_RELASZ], all);
            library.AddPointers(reinterpret_cast<const ElfW(Rela)*>(tags[DT_JMPREL]), tags[DT_PLTRELSZ], all);
            return 0;
        },
        &pointers);
    return pointers;
}

void SetFunctionPointer(const FunctionPointer& pointer, const void* address) {
    uintptr_t size = static_cast<uintptr_t>(sysconf(_SC_PAGESIZE));
    void* page = reinterpret_cast<void*>(reinterpret_cast<uintptr_t>(pointer.at) & ~(size - 1));
    if (pointer.isReadOnly && mprotect(page, size, PROT_READ | PROT_WRITE) != 0)
        throw std::runtime_error("can't make the memory of a function pointer writable");
    *pointer.at = address;
    if (pointer.isReadOnly) mprotect(page, size, PROT_READ);
}

Slot& GetSlot(const Method& method) {
    // This map is never destroyed, because methods are still called while the program exits.
    static auto& slots = *new std::unordered_map<const Method*, Slot>;
    if (auto found = slots.find(&method); found != slots.end()) return found->second;
    std::string symbols = method.symbol;
    return slots.emplace(&method, Slot{&method, FindFunction(symbols.substr(0, symbols.find(' ')))}).first->second;
}

Trampoline* CreateTrampoline(Slot& slot, const FunctionPointer& pointer) {
    static size_t used = 0;
    if (used == kMaxTrampolines) throw std::length_error("too many replaced methods");
    Trampoline& trampoline = brawlTrampolines[used++];
    const void* original = FindFunction(pointer.symbol);
    trampoline = {original, original, &slot, pointer.thisOffset};
    slot.trampolines.push_back(&trampoline);
    return &trampoline;
}

/// Redirects all calls of a method through trampolines. This is never undone. If the method isn't replaced any more,
/// the trampolines run its original code.
void RedirectCalls(Slot& slot) {
    static FunctionPointers pointers = FindFunctionPointers();
    // One trampoline for each linker symbol. A constructor has two symbols. A virtual method has one more for each
    // additional base class that also declares it.
    std::map<std::string, Trampoline*> trampolines;
    ForEachSymbol(*slot.method, [&](const std::string& symbol) {
        // If the library of this class was loaded after the last search, search again.
        if (!pointers.contains(symbol)) pointers = FindFunctionPointers();
        for (const FunctionPointer& pointer : pointers.at(symbol)) {
            Trampoline*& trampoline = trampolines[pointer.symbol];
            if (!trampoline) trampoline = CreateTrampoline(slot, pointer);
            SetFunctionPointer(pointer, brawlTrampolineCode + (trampoline - brawlTrampolines) * kTrampolineCodeSize);
        }
    });
}

/// Copies the arguments of a constructor. Its replacement needs these copies, because the constructor runs first and
/// may move from the originals.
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
    const Trampoline& trampoline = *brawlCurrentTrampoline;
    const Method& method = *trampoline.slot->method;
    // Other threads always run the original code, because the main thread may change the replacement at the same time.
    if (std::this_thread::get_id() != kMainThread)
        return method.callingConvention->call(trampoline.original, self, arguments, result);
    // Copy the pointer, so that the replacement still exists if it is changed while it runs.
    std::shared_ptr<const Replacement> replacement = trampoline.slot->replacement;
    if (self) self = static_cast<char*>(self) + trampoline.thisOffset;
    if (method.isConstructor) {
        ArgumentCopies copies(method, arguments);
        method.callingConvention->call(trampoline.original, self, arguments, nullptr);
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
    if (!kIsSupported) throw std::runtime_error("methods can only be replaced on x86-64 processors");
    Slot& slot = GetSlot(method);
    if (slot.trampolines.empty()) {
        if (!function) return;
        RedirectCalls(slot);
    }
    slot.replacement = function ? std::make_shared<const Replacement>(std::move(function)) : nullptr;
    for (Trampoline* trampoline : slot.trampolines)
        trampoline->target = slot.replacement ? method.callingConvention->forwarder() : trampoline->original;
}

Replacement Replacements::Get(const Method& method) {
    if (method.slot.empty()) return {};
    const Slot& slot = GetSlot(method);
    return slot.replacement ? *slot.replacement : Replacement();
}

const void* const* Replacements::GetPointerToFunctionAddress(const std::string& linkerSymbol) {
    auto [found, isNew] = ExtraPointers().try_emplace(linkerSymbol);
    if (isNew) found->second = FindFunction(linkerSymbol);
    return &found->second;
}

void Replacements::CallOriginal(const Method& method, void* self, void* const* arguments, void* result) {
    method.callingConvention->call(method.slot.empty() ? method.GetFunctionAddress(self) : GetSlot(method).original,
                                   self, arguments, result);
}

}  // namespace brawl::engine
