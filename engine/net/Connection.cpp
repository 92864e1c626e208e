#include "net/Connection.h"

#include "core/Error.h"
#include "net/Url.h"

#include <mbedtls/ctr_drbg.h>
#include <mbedtls/entropy.h>
#include <mbedtls/error.h>
#include <mbedtls/net_sockets.h>
#include <mbedtls/ssl.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <future>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace {
using AddressList = std::unique_ptr<addrinfo, decltype(&freeaddrinfo)>;

// Looking up a name knows no time limit of its own, so it gets a thread that may be left behind.
AddressList lookUp(const std::string& host, int port, Connection::Clock::time_point deadline,
                   const std::atomic<bool>& stop) {
    std::packaged_task<AddressList()> task([host, service = std::to_string(port)] {
        addrinfo hints = {}, *found = nullptr;
        hints.ai_socktype = SOCK_STREAM;
        const int error = getaddrinfo(host.c_str(), service.c_str(), &hints, &found);
        if (error) throw Error("Can't find the server " + host + ": " + gai_strerror(error));
        return AddressList(found, freeaddrinfo);
    });
    std::future<AddressList> addresses = task.get_future();
    std::thread(std::move(task)).detach();
    while (addresses.wait_for(std::chrono::milliseconds(50)) != std::future_status::ready)
        if (stop || Connection::Clock::now() > deadline)
            throw Error("Can't find the server " + host + " in time");
    return addresses.get();
}
}

class Connection::Socket {
public:
    Socket(const std::string& host, int port, Clock::time_point deadline, const std::atomic<bool>& stop)
        : deadline(deadline), stop_(stop) {
        const AddressList addresses = lookUp(host, port, deadline, stop);
        for (const addrinfo* address = addresses.get(); address && fd_ < 0; address = address->ai_next) {
            // A server that doesn't answer leaves time for the next address.
            const auto now = Clock::now();
            this->deadline = address->ai_next ? now + (deadline - now) / 2 : deadline;
            open(*address);
        }
        this->deadline = deadline;
        if (fd_ < 0) throw Error("Can't reach " + host + ": " + problem);
    }
    ~Socket() { close(); }

    // Both answer -1 after a problem.
    ssize_t send(const char* data, std::size_t size) {
        return transfer(POLLOUT, [&] { return ::send(fd_, data, size, MSG_NOSIGNAL); });
    }
    ssize_t receive(char* data, std::size_t size) {
        return transfer(POLLIN, [&] { return ::recv(fd_, data, size, 0); });
    }

    Clock::time_point deadline;
    std::string problem = "no address";

private:
    void open(const addrinfo& address) {
        fd_ = ::socket(address.ai_family, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, address.ai_protocol);
        if (fd_ < 0) return fail(errno);
        const int on = 1;
        setsockopt(fd_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        if (::connect(fd_, address.ai_addr, address.ai_addrlen) == 0) return;
        int error = errno;
        socklen_t size = sizeof error;
        if (error == EINPROGRESS) {
            if (!wait(POLLOUT)) return close();
            getsockopt(fd_, SOL_SOCKET, SO_ERROR, &error, &size);
        }
        if (error) {
            fail(error);
            close();
        }
    }
    void close() {
        if (fd_ >= 0) ::close(fd_);
        fd_ = -1;
    }
    void fail(int error) { problem = std::strerror(error); }

    template<class F> ssize_t transfer(short event, F&& attempt) {
        for (;;) {
            const ssize_t count = attempt();
            if (count >= 0) return count;
            if (errno == EINTR) continue;
            if (errno != EAGAIN && errno != EWOULDBLOCK) return fail(errno), -1;
            if (!wait(event)) return -1;
        }
    }
    bool wait(short event) {
        while (!stop_) {
            const auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline - Clock::now()).count();
            if (left <= 0) return fail(ETIMEDOUT), false;
            pollfd poll = {fd_, event, 0};
            // Short waits, to notice `stop_`.
            if (::poll(&poll, 1, int(std::min<long>(left, 50))) > 0) return true;
        }
        return fail(ECANCELED), false;
    }

    const std::atomic<bool>& stop_;
    int fd_ = -1;
};

class Connection::Tls {
public:
    Tls(Socket& socket, const std::string& host) : socket_(socket) {
        mbedtls_entropy_init(&entropy_);
        mbedtls_ctr_drbg_init(&random_);
        mbedtls_x509_crt_init(&authorities_);
        mbedtls_ssl_config_init(&config_);
        mbedtls_ssl_init(&session_);
        try {
            start(host);
        } catch (...) {
            free();
            throw;
        }
    }
    ~Tls() {
        mbedtls_ssl_close_notify(&session_);
        free();
    }

    std::size_t write(std::string_view data) {
        const int count = mbedtls_ssl_write(&session_, bytes(data.data()), data.size());
        if (count < 0) fail(count);
        return std::size_t(count);
    }
    std::size_t read(char* buffer, std::size_t size) {
        const int count = mbedtls_ssl_read(&session_, reinterpret_cast<unsigned char*>(buffer), size);
        if (count == MBEDTLS_ERR_SSL_PEER_CLOSE_NOTIFY) return 0;
        // An end without notice may be someone else's doing.
        if (count == MBEDTLS_ERR_SSL_CONN_EOF) throw Error("The secure connection was cut");
        if (count < 0) fail(count);
        return std::size_t(count);
    }

private:
    static const unsigned char* bytes(const char* text) {
        return reinterpret_cast<const unsigned char*>(text);
    }
    void start(const std::string& host) {
        check(mbedtls_ctr_drbg_seed(&random_, mbedtls_entropy_func, &entropy_, nullptr, 0));
        const char* chosen = std::getenv("SSL_CERT_FILE");
        const std::string store = chosen ? chosen : "/etc/ssl/certs/ca-certificates.crt";
        // A positive answer counts certificates that could not be read; the others hold.
        if (mbedtls_x509_crt_parse_file(&authorities_, store.c_str()) < 0)
            throw Error("Can't read the system's certificates in " + store);
        check(mbedtls_ssl_config_defaults(&config_, MBEDTLS_SSL_IS_CLIENT, MBEDTLS_SSL_TRANSPORT_STREAM,
                                          MBEDTLS_SSL_PRESET_DEFAULT));
        mbedtls_ssl_conf_rng(&config_, mbedtls_ctr_drbg_random, &random_);
        mbedtls_ssl_conf_ca_chain(&config_, &authorities_, nullptr);
        mbedtls_ssl_conf_authmode(&config_, MBEDTLS_SSL_VERIFY_REQUIRED);
        mbedtls_ssl_conf_min_version(&config_, MBEDTLS_SSL_MAJOR_VERSION_3, MBEDTLS_SSL_MINOR_VERSION_3);
        check(mbedtls_ssl_setup(&session_, &config_));
        check(mbedtls_ssl_set_hostname(&session_, host.c_str()));
        mbedtls_ssl_set_bio(&session_, this, send, receive, nullptr);
        const int result = mbedtls_ssl_handshake(&session_);
        if (result == MBEDTLS_ERR_X509_CERT_VERIFY_FAILED) {
            char reason[512] = "";
            mbedtls_x509_crt_verify_info(reason, sizeof reason, "", mbedtls_ssl_get_verify_result(&session_));
            throw Error("The certificate of " + host +
                        " is not valid: " + std::string(reason, std::strcspn(reason, "\n")));
        }
        check(result);
    }
    static int send(void* self, const unsigned char* data, std::size_t size) {
        const ssize_t count =
            static_cast<Tls*>(self)->socket_.send(reinterpret_cast<const char*>(data), size);
        return count < 0 ? socketFailed : int(count);
    }
    static int receive(void* self, unsigned char* data, std::size_t size) {
        const ssize_t count = static_cast<Tls*>(self)->socket_.receive(reinterpret_cast<char*>(data), size);
        return count < 0 ? socketFailed : int(count);
    }
    void check(int result) {
        if (result != 0) fail(result);
    }
    [[noreturn]] void fail(int code) {
        if (code == socketFailed) throw Error(socket_.problem);
        char reason[200];
        mbedtls_strerror(code, reason, sizeof reason);
        throw Error(std::string("Secure connection failed: ") + reason);
    }
    void free() {
        mbedtls_ssl_free(&session_);
        mbedtls_ssl_config_free(&config_);
        mbedtls_x509_crt_free(&authorities_);
        mbedtls_ctr_drbg_free(&random_);
        mbedtls_entropy_free(&entropy_);
    }

    static constexpr int socketFailed = MBEDTLS_ERR_NET_CONN_RESET;
    Socket& socket_;
    mbedtls_entropy_context entropy_;
    mbedtls_ctr_drbg_context random_;
    mbedtls_x509_crt authorities_;
    mbedtls_ssl_config config_;
    mbedtls_ssl_context session_;
};

Connection::Connection(const Url& server, Clock::time_point deadline, const std::atomic<bool>& stop)
    : socket_(std::make_unique<Socket>(server.host, server.port, deadline, stop)) {
    if (server.secure) tls_ = std::make_unique<Tls>(*socket_, server.host);
}

Connection::~Connection() = default;

void Connection::setDeadline(Clock::time_point deadline) { socket_->deadline = deadline; }

void Connection::write(std::string_view data) {
    while (!data.empty()) {
        if (tls_) {
            data.remove_prefix(tls_->write(data));
            continue;
        }
        const ssize_t count = socket_->send(data.data(), data.size());
        if (count < 0) throw Error(socket_->problem);
        data.remove_prefix(std::size_t(count));
    }
}

std::size_t Connection::read(char* buffer, std::size_t size) {
    if (tls_) return tls_->read(buffer, size);
    const ssize_t count = socket_->receive(buffer, size);
    if (count < 0) throw Error(socket_->problem);
    return std::size_t(count);
}
