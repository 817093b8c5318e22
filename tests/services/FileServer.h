// A local HTTP server for tests, which serves texts.
#pragma once

#include "engine/Common.h"

#include <arpa/inet.h>
#include <atomic>
#include <map>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

class FileServer {
public:
    FileServer()
    {
        socket = ::socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        bind(socket, reinterpret_cast<sockaddr*>(&address), sizeof address);
        listen(socket, 8);
        socklen_t size = sizeof address;
        getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
        base = fmt::format("http://127.0.0.1:{}/", ntohs(address.sin_port));
        serving = std::thread([this] { Serve(); });
    }
    ~FileServer()
    {
        ::shutdown(socket, SHUT_RDWR);
        serving.join();
        ::close(socket);
    }

    std::string base;
    std::map<std::string, std::string> files; // by path; must not change after the first request
    std::atomic<int> requests = 0;

private:
    void Serve()
    {
        for (int client; (client = accept(socket, nullptr, nullptr)) >= 0; ::close(client)) {
            std::string asked;
            char part[1024];
            while (asked.find("\r\n\r\n") == std::string::npos) {
                ssize_t count = read(client, part, sizeof part);
                if (count <= 0)
                    break;
                asked.append(part, size_t(count));
            }
            ++requests;
            auto file = files.find(asked.substr(5, asked.find(' ', 5) - 5));
            std::string answer =
                file == files.end()
                    ? "HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\nConnection: close\r\n\r\n"
                    : fmt::format("HTTP/1.1 200 OK\r\nContent-Length: {}\r\nConnection: close\r\n\r\n{}",
                                  file->second.size(), file->second);
            for (size_t sent = 0; sent < answer.size();) {
                ssize_t count = send(client, answer.data() + sent, answer.size() - sent, MSG_NOSIGNAL);
                if (count <= 0)
                    break;
                sent += size_t(count);
            }
        }
    }

    int socket;
    std::thread serving;
};
