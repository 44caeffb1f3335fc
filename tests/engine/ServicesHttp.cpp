#include <gtest/gtest.h>
#include <netinet/in.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdio>
#include <optional>
#include <thread>

#include "engine/scene/Director.h"
#include "engine/services/Http.h"
#include "support/EngineTest.h"

using namespace engine;

namespace {

// A web server on this machine, with or without a certificate that it signed itself. It answers with what it was
// asked, "/missing" with 404, "/elsewhere" with a way to a local file, and "/never" not at all.
class WebServer {
 public:
  explicit WebServer(bool secure = false) : listener_(socket(AF_INET, SOCK_STREAM, 0)) {
    if (secure) makeCertificate();
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof(address);
    EXPECT_EQ(bind(listener_, reinterpret_cast<sockaddr*>(&address), size), 0);
    EXPECT_EQ(listen(listener_, 16), 0);
    getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
    base_ = (secure ? "https://localhost:" : "http://localhost:") + std::to_string(ntohs(address.sin_port));
    thread_ = std::thread([this] { run(); });
  }
  ~WebServer() {
    ::shutdown(listener_, SHUT_RDWR);
    thread_.join();
    close(listener_);
    if (context_) SSL_CTX_free(context_);
    if (!certificateFile.empty()) std::remove(certificateFile.c_str());
  }
  WebServer(const WebServer&) = delete;
  WebServer& operator=(const WebServer&) = delete;

  std::string url(const std::string& path) const { return base_ + path; }
  std::string certificateFile;

 private:
  void run() {
    for (int client = accept(listener_, nullptr, nullptr); client >= 0; client = accept(listener_, nullptr, nullptr)) {
      SSL* ssl = context_ ? SSL_new(context_) : nullptr;
      if (ssl) SSL_set_fd(ssl, client);
      if (!ssl || SSL_accept(ssl) == 1) answer(client, ssl);
      if (ssl) SSL_free(ssl);
      close(client);
    }
  }

  static void answer(int client, SSL* ssl) {
    std::string request;
    size_t whole = std::string::npos;
    while (request.size() < whole) {
      char part[4096];
      const auto count =
          ssl ? SSL_read(ssl, part, sizeof(part)) : static_cast<int>(recv(client, part, sizeof(part), 0));
      if (count <= 0) return;
      request.append(part, static_cast<size_t>(count));
      const size_t head = request.find("\r\n\r\n");
      if (head == std::string::npos) continue;
      const size_t length = request.find("Content-Length: ");
      whole = head + 4 + (length < head ? std::stoul(request.substr(length + 16)) : 0);
      if (request.find(" /never ") != std::string::npos) whole = std::string::npos;  // until the client gives up
    }
    const bool missing = request.find(" /missing ") != std::string::npos;
    const bool elsewhere = request.find(" /elsewhere ") != std::string::npos;
    const std::string reply = std::string("HTTP/1.1 ") +
                              (missing     ? "404 Not Found"
                               : elsewhere ? "302 Found\r\nLocation: file:///etc/hostname"
                                           : "200 OK") +
                              "\r\nConnection: close\r\nContent-Length: " + std::to_string(request.size()) +
                              "\r\n\r\n" + request;
    if (ssl) {
      SSL_write(ssl, reply.data(), static_cast<int>(reply.size()));
      SSL_shutdown(ssl);
    } else {
      EXPECT_EQ(::send(client, reply.data(), reply.size(), MSG_NOSIGNAL), static_cast<ssize_t>(reply.size()));
    }
  }

  void makeCertificate() {
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    X509_set_version(certificate, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("test"), -1, -1, 0);
    X509_set_issuer_name(certificate, name);
    X509_EXTENSION* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost");
    X509_add_ext(certificate, names, -1);
    X509_set_pubkey(certificate, key);
    X509_sign(certificate, key, EVP_sha256());
    context_ = SSL_CTX_new(TLS_server_method());
    SSL_CTX_use_certificate(context_, certificate);
    SSL_CTX_use_PrivateKey(context_, key);

    certificateFile = testing::TempDir() + "quen-http-" + std::to_string(getpid()) + ".pem";
    FILE* file = std::fopen(certificateFile.c_str(), "w");
    PEM_write_X509(file, certificate);
    std::fclose(file);
    X509_EXTENSION_free(names);
    X509_free(certificate);
    EVP_PKEY_free(key);
  }

  int listener_;
  std::string base_;
  SSL_CTX* context_ = nullptr;
  std::thread thread_;
};

class ServicesHttp : public EngineTest {
 protected:
  ~ServicesHttp() override {
    http::shutdown();
    http::setCertificateAuthority("");
  }

  // Sends and waits for the answer, which must come on the main thread.
  http::Response ask(http::Request request) {
    std::optional<http::Response> answer;
    http::send(std::move(request), [&answer](const http::Response& response) {
      EXPECT_TRUE(Director::get().isMainThread());
      answer = response;
    });
    for (int i = 0; i < 2000 && !answer; ++i) {
      usleep(5000);
      step();
    }
    EXPECT_TRUE(answer) << "no answer within ten seconds";
    return answer.value_or(http::Response());
  }
};

TEST_F(ServicesHttp, GetsAndPosts) {
  const WebServer server;
  http::Request request;
  request.url = server.url("/a?b=c");
  request.headers["X-Kind"] = "test";
  request.tag = "first";
  http::Response response = ask(request);
  EXPECT_TRUE(response.ok) << response.error;
  EXPECT_EQ(response.status, 200);
  EXPECT_EQ(response.tag, "first");
  EXPECT_TRUE(response.body.starts_with("GET /a?b=c HTTP/1.1\r\n")) << response.body;
  EXPECT_NE(response.body.find("X-Kind: test\r\n"), std::string::npos) << response.body;

  request.post = true;
  request.body = std::string("a\0b", 3);
  response = ask(request);
  EXPECT_TRUE(response.body.starts_with("POST /a?b=c HTTP/1.1\r\n")) << response.body;
  EXPECT_TRUE(response.body.ends_with(std::string("\r\n\r\na\0b", 7))) << response.body;
}

TEST_F(ServicesHttp, SaysWhatWentWrong) {
  const WebServer server;
  const struct {
    std::string url;
    int status;
  } cases[] = {{server.url("/missing"), 404},
               {server.url("/elsewhere"), 0},  // a server must not send us to our own files
               {"file:///etc/hostname", 0},
               {"http://localhost:1/", 0},
               {"", 0}};
  for (const auto& [url, status] : cases) {
    http::Request request;
    request.url = url;
    const http::Response response = ask(request);
    EXPECT_FALSE(response.ok) << url;
    EXPECT_EQ(response.status, status) << url;
    EXPECT_NE(response.error, "") << url;
  }
}

TEST_F(ServicesHttp, TrustsOnlyKnownCertificates) {
  const WebServer server(true);
  http::Request request;
  request.url = server.url("/");
  EXPECT_FALSE(ask(request).ok);
  http::setCertificateAuthority(server.certificateFile);
  const http::Response response = ask(request);
  EXPECT_TRUE(response.ok) << response.error;
}

TEST_F(ServicesHttp, EndsWithoutWaitingForAnswers) {
  const WebServer server;
  bool answered = false;
  http::Request request;
  request.url = server.url("/never");
  http::send(request, [&answered](const http::Response&) { answered = true; });
  usleep(50'000);
  http::shutdown();
  step();
  EXPECT_FALSE(answered);
}

}  // namespace
