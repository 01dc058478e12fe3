#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <condition_variable>
#include <filesystem>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include <fmt/format.h>

namespace Engine {

template <auto free>
struct FreeWith {
    template <class T>
    void operator()(T* object) const { free(object); }
};

// A local HTTPS server with its own certificate. A callback of the test handles each connection. The callback may also
// close the connection early, or read several requests from it.
class HttpsServer {
public:
    struct Identity {
        std::string host = "localhost";
        int validUntil = 3600;   // seconds from now
    };

    class Connection {
    public:
        Connection(SSL* ssl, std::atomic<int>& requests) : ssl(ssl), requests(requests) {}

        std::string Read() {   // returns a whole request
            std::string text;
            std::size_t end = text.npos, size = 0;
            char buffer[4096];
            while (end == text.npos || text.size() < end + size) {
                const int count = SSL_read(ssl, buffer, sizeof(buffer));
                if (count <= 0) break;
                text.append(buffer, count);
                end = text.find("\r\n\r\n");
                if (end == text.npos) continue;
                end += 4;
                const auto length = text.find("Content-Length: ");
                size = length < end ? std::stoul(text.substr(length + 16)) : 0;
            }
            if (end != text.npos) ++requests;
            return text;
        }
        void Write(const std::string& text) { SSL_write(ssl, text.data(), static_cast<int>(text.size())); }
        void Answer(const std::string& status, const std::string& body, const std::string& headers = {}) {
            Write(fmt::format("HTTP/1.1 {}\r\nContent-Length: {}\r\nConnection: close\r\n{}\r\n{}", status, body.size(),
                              headers, body));
        }

    private:
        SSL* ssl;
        std::atomic<int>& requests;
    };
    using Behaviour = std::function<void(Connection&)>;

    explicit HttpsServer(Behaviour behaviour) : HttpsServer(std::move(behaviour), Identity()) {}
    HttpsServer(Behaviour behaviour, const Identity& identity) : behaviour(std::move(behaviour)) {
        MakeCertificate(identity);
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof(address);
        bind(listener, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener, 16);
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        host = fmt::format("localhost:{}", ntohs(address.sin_port));
        thread = std::thread([this] { Run(); });
    }
    ~HttpsServer() {
        shutdown(listener, SHUT_RDWR);
        thread.join();
        for (std::thread& each : connections) each.join();
        close(listener);
        std::filesystem::remove(certificate);
    }

    void Behave(Behaviour next) {   // takes effect with the next connection
        std::scoped_lock lock(mutex);
        behaviour = std::move(next);
    }
    int TakeCount() { return requests.exchange(0); }   // returns the number of requests since the last call

    std::string host;
    const std::string certificate =
        std::filesystem::temp_directory_path() / fmt::format("certificate-{}-{}.pem", getpid(), ++servers);

private:
    void MakeCertificate(const Identity& identity) {
        const std::unique_ptr<EVP_PKEY, FreeWith<EVP_PKEY_free>> key(EVP_EC_gen("P-256"));
        const std::unique_ptr<X509, FreeWith<X509_free>> x509(X509_new());
        X509_set_version(x509.get(), 2);
        ASN1_INTEGER_set(X509_get_serialNumber(x509.get()), 1);
        X509_gmtime_adj(X509_getm_notBefore(x509.get()), -7200);
        X509_gmtime_adj(X509_getm_notAfter(x509.get()), identity.validUntil);
        X509_set_pubkey(x509.get(), key.get());
        X509_NAME* name = X509_get_subject_name(x509.get());
        const auto* host = reinterpret_cast<const unsigned char*>(identity.host.c_str());
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, host, -1, -1, 0);
        X509_set_issuer_name(x509.get(), name);
        const std::unique_ptr<X509_EXTENSION, FreeWith<X509_EXTENSION_free>> names(
            X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, ("DNS:" + identity.host).c_str()));
        X509_add_ext(x509.get(), names.get(), -1);
        X509_sign(x509.get(), key.get(), EVP_sha256());

        SSL_CTX_use_certificate(context.get(), x509.get());
        SSL_CTX_use_PrivateKey(context.get(), key.get());
        std::FILE* file = std::fopen(certificate.c_str(), "w");
        PEM_write_X509(file, x509.get());
        std::fclose(file);
    }

    void Run() {
        for (int client; (client = accept(listener, nullptr, nullptr)) >= 0;) {
            connections.emplace_back([this, client] {
                const std::unique_ptr<SSL, FreeWith<SSL_free>> ssl(SSL_new(context.get()));
                SSL_set_fd(ssl.get(), client);
                if (SSL_accept(ssl.get()) == 1) {
                    Connection connection(ssl.get(), requests);
                    GetBehaviour()(connection);
                }
                close(client);
            });
        }
    }

    Behaviour GetBehaviour() {
        std::scoped_lock lock(mutex);
        return behaviour;
    }

    static inline std::atomic<int> servers = 0;

    std::mutex mutex;
    Behaviour behaviour;
    std::atomic<int> requests = 0;
    const std::unique_ptr<SSL_CTX, FreeWith<SSL_CTX_free>> context{SSL_CTX_new(TLS_server_method())};
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    std::vector<std::thread> connections;
    std::thread thread;
};

}  // namespace Engine
