#include "tools/frames/Memory.h"

#include <execinfo.h>
#include <link.h>
#include <map>
#include <set>
#include <unistd.h>

extern "C" void* __libc_malloc(size_t);
extern "C" void* __libc_calloc(size_t, size_t);
extern "C" void* __libc_realloc(void*, size_t);
extern "C" void* __libc_memalign(size_t, size_t);

namespace {

using Stack = std::array<void*, 24>;
struct StackCounts {
    int frames = 0, times = 0;
};
std::map<Stack, StackCounts> countsByStack;
std::vector<Stack> ofFrame;

void Count()
{
    if (Memory::ignored > 0)
        return;
    ++Memory::allocations;
    if (!Memory::areCallStacksKept)
        return;
    ++Memory::ignored;
    Stack stack{};
    backtrace(stack.data(), int(stack.size()));
    ofFrame.push_back(stack);
    --Memory::ignored;
}

// Returns the address at which the program is loaded.
uintptr_t Start()
{
    uintptr_t start = 0;
    dl_iterate_phdr(
        [](dl_phdr_info* program, size_t, void* to) {
            *static_cast<uintptr_t*>(to) = program->dlpi_addr;
            return 1;
        },
        &start);
    return start;
}

// Returns the names of the functions at these addresses; empty for functions that aren't the game's own.
std::map<void*, std::string> NamesOf(const std::set<void*>& places)
{
    std::string command = fmt::format("addr2line -Cfe /proc/{}/exe", getpid());
    for (void* at : places)
        command += fmt::format(" {:x}", uintptr_t(at) - Start() - 1);
    std::map<void*, std::string> names;
    FILE* output = popen(command.c_str(), "r");
    char* line = nullptr;
    size_t room = 0;
    for (void* at : places) {
        const bool isKnown = output && getline(&line, &room, output) > 0;
        std::string_view name = isKnown ? std::string_view(line) : "";
        name = name.substr(0, name.find_first_of("(\n"));
        const bool isOurs = !name.starts_with("std::") && !name.starts_with("?") &&
                            !name.starts_with("void std::") && name.find("alloc") == name.npos &&
                            name != "main" && name != "_start";
        names[at] = isOurs ? name : "";
        if (isKnown)
            getline(&line, &room, output); // skips the line with the source file
    }
    std::free(line);
    if (output)
        pclose(output);
    return names;
}

} // namespace

void Memory::EndFrame(bool counts)
{
    std::ranges::sort(ofFrame);
    for (size_t i = 0; counts && i < ofFrame.size(); ++i) {
        StackCounts& ofStack = countsByStack[ofFrame[i]];
        ++ofStack.times;
        ofStack.frames += i == 0 || ofFrame[i] != ofFrame[i - 1];
    }
    ofFrame.clear();
}

std::vector<std::string> Memory::CallStacks(size_t most)
{
    std::set<void*> places;
    for (auto& [stack, counts] : countsByStack)
        places.insert(stack.begin(), stack.end());
    const std::map<void*, std::string> names = NamesOf(places);

    // Merges stacks that differ only in the line within a function.
    std::map<std::string, StackCounts> byNames;
    for (auto& [stack, counts] : countsByStack) {
        std::string way; // the game's own functions, innermost first
        int shown = 0;
        for (void* at : stack)
            if (const std::string& name = names.at(at);
                !name.empty() && !way.ends_with(name) && ++shown <= 14)
                way += (way.empty() ? "" : " < ") + name;
        StackCounts& sum = byNames[way];
        sum.times += counts.times;
        sum.frames += counts.frames;
    }
    std::vector<std::pair<StackCounts, std::string>> order;
    for (auto& [way, counts] : byNames)
        order.emplace_back(counts, way);
    std::ranges::sort(order, std::greater(),
                      [](auto& line) { return std::pair(line.first.frames, line.first.times); });
    order.resize(std::min(order.size(), most));
    std::vector<std::string> lines;
    for (auto& [counts, way] : order)
        lines.push_back(fmt::format("{:6} frames, {:6} times: {}", counts.frames, counts.times, way));
    return lines;
}

#ifndef __SANITIZE_ADDRESS__ // the sanitizer replaces these functions itself
extern "C" void* malloc(size_t size)
{
    Count();
    return __libc_malloc(size);
}
extern "C" void* calloc(size_t count, size_t size)
{
    Count();
    return __libc_calloc(count, size);
}
extern "C" void* aligned_alloc(size_t alignment, size_t size)
{
    // The game's own aligned allocations are large. OpenAL makes small ones whenever a sound changes.
    if (size > 32768)
        Count();
    return __libc_memalign(alignment, size);
}
extern "C" void* realloc(void* memory, size_t size)
{
    Count();
    return __libc_realloc(memory, size);
}
#endif
