// Runs another program to compare with, in a folder of its own for its files.
#pragma once

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include <fcntl.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

// Holds a temporary folder and the redirection that Run gives to each program it starts. The
// folder lives as long as the object, so input files can be written and results read between runs.
// SecondsToOutput needs neither and is static.
class COtherProgram
{
public:
    COtherProgram()
    {
        // mkdtemp writes over the six X's in place, so the name must be a string that can be
        // changed.
        std::string name = std::filesystem::temp_directory_path() / "bench-XXXXXX";
        m_folder = mkdtemp(name.data());
        posix_spawn_file_actions_init(&m_actions);
        // What the program prints is thrown away; its error output still reaches the terminal.
        posix_spawn_file_actions_addopen(&m_actions, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    }
    ~COtherProgram()
    {
        posix_spawn_file_actions_destroy(&m_actions);
        std::filesystem::remove_all(m_folder);
    }
    // A copy would remove the same folder and destroy the same file actions a second time.
    COtherProgram(const COtherProgram&) = delete;
    COtherProgram& operator=(const COtherProgram&) = delete;

    std::string PathOf(const char* file) const { return m_folder / file; }

    // The processor time it took, in seconds; negative if it failed or isn't there.
    double Run(std::vector<const char*> arguments) const
    {
        // The list of arguments must end with a null pointer. The vector was passed by value, so
        // the caller's list stays as it was.
        arguments.push_back(nullptr);
        pid_t process = 0;
        int status = 0;
        rusage usage = {};
        // The program is looked for in PATH. wait4 gives the usage of this one child, and any
        // status but 0, be it an exit code or a signal, counts as failure.
        if (posix_spawnp(&process, arguments[0], &m_actions, nullptr, const_cast<char**>(arguments.data()), environ) != 0 ||
            wait4(process, &status, 0, &usage) != process || status != 0)
            return -1;
        // Two seconds and 500,000 microseconds become 2.5.
        const auto seconds = [](const timeval& time) { return static_cast<double>(time.tv_sec) + 1e-6 * static_cast<double>(time.tv_usec); };
        return seconds(usage.ru_utime) + seconds(usage.ru_stime);
    }

    // How long a new process takes until it writes anything; negative if it never does. It isn't heard out.
    static double SecondsToOutput(std::vector<const char*> arguments)
    {
        arguments.push_back(nullptr);
        int ends[2];
        // Neither end of the pipe stays open in the new program; the copy made as its standard
        // output does, since dup2 clears the flag.
        if (pipe2(ends, O_CLOEXEC) != 0)
            return -1;
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
        // Wall time, unlike in Run, and taken before the spawn so that starting the program
        // counts.
        const auto start = std::chrono::steady_clock::now();
        pid_t process = 0;
        const bool runs = posix_spawnp(&process, arguments[0], &actions, nullptr, const_cast<char**>(arguments.data()), environ) == 0;
        // With this end still open here, the read below would wait forever for a program that ends
        // without a word.
        close(ends[1]);
        char first = 0;
        // Waits for one byte; 0 means that the program closed its output without writing.
        const bool hasSpoken = runs && read(ends[0], &first, 1) == 1;
        const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
        // Closed before the wait: a program that goes on writing then gets SIGPIPE or an error
        // instead of blocking on a full pipe.
        close(ends[0]);
        if (runs)
            waitpid(process, nullptr, 0);
        posix_spawn_file_actions_destroy(&actions);
        return hasSpoken ? time.count() : -1;
    }

private:
    std::filesystem::path m_folder;
    posix_spawn_file_actions_t m_actions;
};
