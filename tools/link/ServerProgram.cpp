#include "tools/link/ServerProgram.h"

#include <chrono>
#include <csignal>
#include <cstdio>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

ServerProgram::ServerProgram(const std::string& program, std::vector<std::string> options,
                             const std::string& log)
{
    options.insert(options.begin(), {program, "--httpPort", "0", "--loginPort", "0", "--gatePort", "0"});
    std::vector<char*> words;
    for (std::string& word : options)
        words.push_back(word.data());
    words.push_back(nullptr);

    int line[2];
    if (pipe(line) != 0)
        throw std::runtime_error("Can't create the pipe on which the server reports its ports");
    id = fork();
    if (id == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL); // ends the server even if this program is killed
        dup2(line[1], STDOUT_FILENO);
        if (std::freopen(log.c_str(), "a", stderr))
            execv(program.c_str(), words.data());
        _exit(1);
    }
    close(line[1]);
    std::FILE* ports = fdopen(line[0], "r");
    int httpPort = 0, loginPort = 0, gatePort = 0;
    const int read =
        std::fscanf(ports, "{\"http\": %d, \"login\": %d, \"gate\": %d}", &httpPort, &loginPort, &gatePort);
    std::fclose(ports);
    if (read != 3) {
        Kill();
        throw std::runtime_error(program + " doesn't start; see its log");
    }
    http = fmt::format("http://127.0.0.1:{}/", httpPort);
    login = fmt::format("127.0.0.1:{}", loginPort);
    gate = fmt::format("127.0.0.1:{}", gatePort);
}

void ServerProgram::Kill()
{
    if (id <= 0)
        return;
    kill(id, SIGKILL);
    waitpid(std::exchange(id, 0), nullptr, 0);
}

double ServerProgram::Stop()
{
    const auto start = std::chrono::steady_clock::now();
    kill(id, SIGTERM);
    waitpid(std::exchange(id, 0), nullptr, 0);
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void ServerProgram::LimitFiles(size_t bytes)
{
    const rlimit limit{bytes, bytes};
    prlimit(id, RLIMIT_FSIZE, &limit, nullptr);
}

double ServerProgram::CpuSeconds() const
{
    std::ifstream file(fmt::format("/proc/{}/stat", id));
    std::string text{std::istreambuf_iterator<char>(file), {}};
    // The numbers follow the program's name, which is in brackets and may contain spaces.
    std::istringstream fields(text.substr(text.rfind(')') + 1));
    std::string skipped;
    for (int i = 0; i < 11; ++i)
        fields >> skipped;
    double user = 0, system = 0;
    fields >> user >> system;
    return (user + system) / double(sysconf(_SC_CLK_TCK));
}
