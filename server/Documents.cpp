#include "server/Documents.h"

#include <fstream>

namespace {

constexpr size_t LongestRequest = 4096;

class HttpConnection : public Line {
public:
    HttpConnection(const Documents& of, Documents::LoginAddress address)
        : documents(of), loginAddress(std::move(address))
    {}

    void Receive(std::string_view bytes) override
    {
        request += bytes;
        if (request.find("\r\n\r\n") != std::string::npos)
            Write(documents.Answer(std::string_view(request).substr(0, request.find("\r\n")),
                                   loginAddress(*this)));
        else if (request.size() <= LongestRequest)
            return;
        CloseWhenSent();
    }

private:
    const Documents& documents;
    Documents::LoginAddress loginAddress;
    std::string request;
};

// Whether a request such as "GET /Skimmerel/ClientConfig/2.23/ClientStaticConfig_3.json HTTP/1.1" is for this
// document. The version and the number of the download source don't matter.
bool AsksFor(std::string_view request, std::string_view document)
{
    const size_t start = request.find(' ') + 1;
    const std::string_view path = request.substr(start, request.find(' ', start) - start);
    const std::string_view name = path.substr(path.rfind('/') + 1);
    return path.find("/Skimmerel/ClientConfig/") != std::string_view::npos && name.starts_with(document) &&
           name.ends_with(".json");
}

} // namespace

Documents::Documents(const std::string& clientConfig)
{
    std::ifstream file(clientConfig, std::ios::binary);
    if (!file)
        throw std::runtime_error(fmt::format(
            "Can't read the client configuration {}. Set its path with --clientConfig", clientConfig));
    config.assign(std::istreambuf_iterator<char>(file), {});
    std::string problem;
    const std::optional<ConfigDyncmicClient> read = ConfigDyncmicClient::FromJson(config, problem);
    if (!read)
        throw std::runtime_error(
            fmt::format("Can't use the client configuration {}: {}", clientConfig, problem));
    values = *read;
}

std::shared_ptr<Line> Documents::MakeLine(LoginAddress loginAddress) const
{
    return std::make_shared<HttpConnection>(*this, std::move(loginAddress));
}

std::string Documents::Answer(std::string_view request, const std::string& loginAddress) const
{
    Value login = Value::Record();
    login.Set("GameServerAdress", Value(loginAddress));
    std::string status = "404 Not Found", body;
    if (!request.starts_with("GET "))
        status = "405 Method Not Allowed";
    else if (AsksFor(request, "ClientStaticConfig_"))
        status = "200 OK", body = login.ToJson();
    else if (AsksFor(request, "ClientDynamicConfig_"))
        status = "200 OK", body = config;
    return fmt::format(
        "HTTP/1.1 {}\r\nContent-Type: application/json; charset=utf-8\r\nContent-Length: {}\r\n"
        "Cache-Control: no-store\r\nConnection: close\r\n\r\n{}",
        status, body.size(), body);
}
