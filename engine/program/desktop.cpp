#include "engine/program/desktop.h"

#include <spawn.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>

#include "engine/async/combine.h"
#include "engine/async/frame_loop.h"
#include "engine/base/format.h"

namespace engine {

static Task<int> WaitFor(const Owner&, pid_t process) {
    int status = 0;
    while (waitpid(process, &status, WNOHANG) == 0) co_await NextFrame();
    co_return status;
}

static Task<bool> Open(const Owner&, std::string target) {
    char command[] = "xdg-open";
    char* const arguments[] = {command, target.data(), nullptr};
    pid_t process = 0;
    if (posix_spawnp(&process, command, nullptr, nullptr, arguments, environ) != 0) co_return false;
    const Task<int> end = WaitFor(Program(), process);
    co_await FirstOf(end, UnscaledSeconds(3));  // where it shows the file itself, it stays as long as the player looks
    co_return !end.IsDone() || end.Result() == 0;
}
Task<bool> OpenOnDesktop(std::string fileOrAddress) {
    return Open(Program(), std::move(fileOrAddress));
}

std::string DeviceModel() {
    std::string model;
    std::getline(std::ifstream("/sys/class/dmi/id/product_name"), model);
    return model.empty() ? "unknown" : model;
}
std::string OperatingSystem() {
    utsname system{};
    uname(&system);
    return Format("{0} {1} {2}", system.sysname, system.release, system.machine);
}

Event<const std::vector<std::filesystem::path>&>& FilesDropped() {
    static Event<const std::vector<std::filesystem::path>&> dropped;
    return dropped;
}

}  // namespace engine
