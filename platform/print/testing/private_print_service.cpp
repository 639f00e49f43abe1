#include "platform/print/testing/private_print_service.h"

#include <csignal>
#include <filesystem>
#include <fstream>
#include <netinet/in.h>
#include <poll.h>
#include <stdexcept>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <utility>

#include "platform/base/path.h"
#include "platform/print/printer_watch.h"
#include "platform/testing/commands/command.h"
#include "platform/testing/source_path.h"

namespace platform {

PrivatePrintService::PrivatePrintService() {
    PrinterWatch::Forget();
    // Started by root, the service runs its filters as another user, who must get in.
    if (!mkdtemp(folder_.data()) || chmod(folder_.c_str(), 0755) != 0)
        throw std::runtime_error("no folder for the print service");
    const std::string& top = folder_;
    const int port = Listen();
    WriteSettings();
    setenv("CUPS_SERVER", (top + "/socket").c_str(), 1);
    Start();
    if (!RunCommand({"/usr/sbin/lpadmin", "-p", printer, "-E", "-v",
                     "socket://127.0.0.1:" + std::to_string(port) + "/?snmp=false", "-P",
                     SourcePath("platform/print/testing/Office.ppd")}) ||
        !RunCommand({"/usr/sbin/lpadmin", "-d", printer}))
        throw std::runtime_error("lpadmin fails");
}

PrivatePrintService::~PrivatePrintService() {
    PrinterWatch::Forget();
    port_ = {};
    Stop();
    std::filesystem::remove_all(folder_);
}

void PrivatePrintService::Start() {
    service_ = StartCommand({"/usr/sbin/cupsd", "-f", "-c", folder_ + "/cupsd.conf", "-s",
                             folder_ + "/cups-files.conf"});
    while (!std::filesystem::exists(folder_ + "/socket")) {
        if (waitpid(service_, nullptr, WNOHANG) != 0)
            throw std::runtime_error("cupsd does not start");
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
}

void PrivatePrintService::Stop() {
    if (service_ == 0)
        return;
    kill(service_, SIGTERM);
    waitpid(std::exchange(service_, 0), nullptr, 0);
    std::filesystem::remove(folder_ + "/socket");
}

int PrivatePrintService::Listen() {
    port_ = File(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), true);
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    auto* plain = reinterpret_cast<sockaddr*>(&address);
    if (bind(port_.handle(), plain, size) != 0 || listen(port_.handle(), 16) != 0 ||
        getsockname(port_.handle(), plain, &size) != 0)
        throw std::runtime_error("no port for the printer");
    return ntohs(address.sin_port);
}

void PrivatePrintService::WriteSettings() const {
    const std::string& top = folder_;
    for (const char* name : {"spool", "cache", "state", "temp"})
        std::filesystem::create_directory(top + "/" + name);
    std::ofstream(top + "/cupsd.conf")
        << "Listen " << top << "/socket\nBrowsing No\nWebInterface No\nLogLevel debug\n"
        << "DefaultAuthType None\nErrorPolicy abort-job\nDefaultPaperSize None\n"
        << "<Location />\nOrder allow,deny\nAllow all\n</Location>\n"
        << "<Policy default>\n<Limit All>\nOrder deny,allow\n</Limit>\n</Policy>\n";
    std::ofstream(top + "/cups-files.conf")
        << "ServerRoot " << top << "\nRequestRoot " << top << "/spool\nCacheDir " << top
        << "/cache\nStateDir " << top << "/state\nTempDir " << top << "/temp\nErrorLog " << top
        << "/log\nAccessLog " << top << "/access\nPageLog " << top << "/pages\nPrintcap " << top
        << "/printcap\n";
}

std::string PrivatePrintService::Receive() {
    pollfd waiting = {port_.handle(), POLLIN, 0};
    if (poll(&waiting, 1, 60'000) != 1)
        return {};
    File connection(accept4(port_.handle(), nullptr, nullptr, SOCK_CLOEXEC), true);
    const std::string path = folder_ + "/received-" + std::to_string(++received_) + ".pdf";
    std::ofstream file(path, std::ios::binary);
    std::error_code error;
    char block[65536];
    while (const size_t count = connection.Read(block, sizeof block, error))
        file.write(block, static_cast<std::streamsize>(count));
    return ProgramPath(path);
}

std::string PrivatePrintService::OptionsOfLastJob() const {
    std::ifstream log(folder_ + "/log");
    std::string options;
    for (std::string line; std::getline(log, line);)
        if (line.find("argv[5]=") != std::string::npos)
            options = line;
    return options;
}

File SilentPrintService(const std::string& socket_path) {
    File silent(socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0), true);
    sockaddr_un address = {AF_UNIX, {}};
    socket_path.copy(address.sun_path, sizeof address.sun_path - 1);
    if (bind(silent.handle(), reinterpret_cast<sockaddr*>(&address), sizeof address) != 0 ||
        listen(silent.handle(), 16) != 0)
        throw std::runtime_error("no socket for a silent print service");
    return silent;
}

} // namespace platform
