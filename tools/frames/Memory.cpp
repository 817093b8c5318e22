#include "tools/frames/Memory.h"

#include <execinfo.h>
#include <link.h>
#include <map>

extern "C" void* __libc_malloc(size_t);
extern "C" void* __libc_calloc(size_t, size_t);
extern "C" void* __libc_realloc(void*, size_t);

namespace {

using Stack = std::array<void*, 14>;
std::map<Stack, int> askers;

void Count()
{
    if (Memory::ignored > 0)
        return;
    ++Memory::asked;
    if (!Memory::areAskersKept)
        return;
    ++Memory::ignored;
    Stack stack{};
    backtrace(stack.data(), int(stack.size()));
    ++askers[stack];
    --Memory::ignored;
}

// Where the program lies in memory.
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

// The functions of our own on the way to it, the innermost first.
std::string Names(const Stack& stack)
{
    std::string command = fmt::format("addr2line -Cfe /proc/{}/exe", getpid());
    for (void* at : stack)
        command += fmt::format(" {:x}", uintptr_t(at) - Start() - 1);
    std::string names;
    FILE* output = popen(command.c_str(), "r");
    char line[1000];
    for (int row = 0, shown = 0; output && shown < 5 && std::fgets(line, sizeof line, output); ++row) {
        const std::string_view name =
            std::string_view(line).substr(0, std::string_view(line).find_first_of("(\n"));
        const bool isOurs = !name.starts_with("std::") && !name.starts_with("?") &&
                            !name.starts_with("void std::") && name.find("alloc") == name.npos;
        if (row % 2 == 0 && isOurs && ++shown > 0)
            names += fmt::format("{}{}", names.empty() ? "" : " < ", name);
    }
    if (output)
        pclose(output);
    return names;
}

} // namespace

std::vector<std::string> Memory::Askers(size_t most)
{
    std::vector<std::pair<int, const Stack*>> order;
    for (auto& [stack, times] : askers)
        order.emplace_back(times, &stack);
    std::ranges::sort(order, std::greater());
    order.resize(std::min(order.size(), most));
    std::vector<std::string> lines;
    for (auto& [times, stack] : order)
        lines.push_back(fmt::format("{:6} {}", times, Names(*stack)));
    return lines;
}

#ifndef __SANITIZE_ADDRESS__ // the sanitizer has its own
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
extern "C" void* realloc(void* memory, size_t size)
{
    Count();
    return __libc_realloc(memory, size);
}
#endif
