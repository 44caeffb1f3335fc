/*
 * Serves one connection after another on a thread of its own, on a free port of the loopback
 * address. The constructor sets up certificates, socket and base address before that thread
 * starts, because `run` and `serve` read these members without a lock. Each client gets one
 * request read, one answer from the test's function and then a closed connection; with `context_`
 * set, the same path goes through TLS. The destructor ends the loop before it gives anything back.
 */
#include "support/WebServer.h"

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <memory>

namespace {

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using Certificate = std::unique_ptr<X509, decltype(&X509_free)>;

// Valid for an hour. Signed by `issuer`, or by itself without one.
Certificate makeCertificate(const char* name, EVP_PKEY* key, X509* issuer, EVP_PKEY* issuerKey, int extension,
                            const char* value) {
  static long serial = 0;
  Certificate certificate(X509_new(), &X509_free);
  // The field counts from zero, so 2 means version 3, the one that may carry extensions.
  X509_set_version(certificate.get(), 2);
  ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), ++serial);
  X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -3600);
  X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
  X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate.get()), "CN", MBSTRING_ASC,
                             reinterpret_cast<const unsigned char*>(name), -1, -1, 0);
  // Copies the subject's name when there is no issuer, so the subject has to be set before this.
  X509_set_issuer_name(certificate.get(), X509_get_subject_name(issuer ? issuer : certificate.get()));
  X509_EXTENSION* detail = X509V3_EXT_conf_nid(nullptr, nullptr, extension, value);
  X509_add_ext(certificate.get(), detail, -1);
  X509_EXTENSION_free(detail);
  X509_set_pubkey(certificate.get(), key);
  X509_sign(certificate.get(), issuerKey, EVP_sha256());
  return certificate;
}

}  // namespace

WebServer::WebServer(bool secure, Answer answer)
    : listener_(socket(AF_INET, SOCK_STREAM, 0)), answer_(std::move(answer)) {
  std::signal(SIGPIPE, SIG_IGN);  // clients may hang up at any time
  if (secure) makeCertificates();
  // The port stays 0, which lets the system choose a free one; `getsockname` below reads which it
  // was, and `base_` is built from that. Several servers can thus run at once.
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

// Shutting the listener down makes the waiting `accept` fail, which ends `run`. The descriptor and
// the TLS context are released only after the join, since the thread uses both until then. A
// client still being served isn't cut off: the join waits until it is done or hangs up.
WebServer::~WebServer() {
  ::shutdown(listener_, SHUT_RDWR);
  thread_.join();
  close(listener_);
  if (context_) SSL_CTX_free(context_);
  if (!authorityFile_.empty()) std::remove(authorityFile_.c_str());
}

// The length counts the bytes of the body, so "hi" gives 2. The empty line that ends the head is
// added here, which is why `headers` must not bring one.
std::string WebServer::reply(const std::string& status, const std::string& body, const std::string& headers) {
  return "HTTP/1.1 " + status + "\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" +
         headers + "\r\n" + body;
}

void WebServer::run() {
  for (int client = accept(listener_, nullptr, nullptr); client >= 0; client = accept(listener_, nullptr, nullptr)) {
    SSL* ssl = context_ ? SSL_new(context_) : nullptr;
    if (ssl) SSL_set_fd(ssl, client);
    if (!ssl || SSL_accept(ssl) == 1) serve(client, ssl);
    if (ssl) SSL_free(ssl);
    close(client);
  }
}

void WebServer::serve(int client, SSL* ssl) const {
  const auto receive = [client, ssl](std::string& text) {
    char part[4096];
    const auto count = ssl ? SSL_read(ssl, part, sizeof(part)) : static_cast<int>(recv(client, part, sizeof(part), 0));
    if (count > 0) text.append(part, static_cast<size_t>(count));
    return count > 0;
  };
  std::string request;
  // Unknown until the head has arrived, so the loop goes on reading. Then it is the head, its four
  // closing bytes and the body: a head of 100 bytes that announces 20 gives 124.
  size_t whole = std::string::npos;
  while (request.size() < whole) {
    if (!receive(request)) return;
    const size_t head = request.find("\r\n\r\n");
    if (head == std::string::npos) continue;
    const size_t length = request.find("Content-Length: ");
    // A length found behind the head belongs to the body and doesn't count; neither does one that
    // isn't found, as `npos` is larger than any position. Both mean a request without a body.
    whole = head + 4 + (length < head ? std::stoul(request.substr(length + 16)) : 0);
  }

  const std::string answer = answer_(request);
  if (answer.empty()) {
    // Keeps the connection open and drops what still comes, until the client closes it.
    while (receive(request)) {
    }
    return;
  }
  // A write may take less than it was offered, so `done` moves by what really went out. 40000
  // bytes are offered as 16384, 16384 and 7232 when each piece is taken whole.
  for (size_t done = 0; done < answer.size();) {
    const size_t size = std::min<size_t>(answer.size() - done, 16 * 1024);
    const auto count = ssl ? SSL_write(ssl, answer.data() + done, static_cast<int>(size))
                           : static_cast<int>(send(client, answer.data() + done, size, 0));
    if (count <= 0) return;
    done += static_cast<size_t>(count);
  }
  // Tells the client that the answer ended on purpose and wasn't cut off.
  if (ssl) SSL_shutdown(ssl);
}

// Makes an authority that signs itself, and a server certificate signed with the authority's key.
// The latter is made out to "localhost", which must match the host in `base_`. The context keeps
// its own references, so the local owners may free theirs at the end.
void WebServer::makeCertificates() {
  const Key authorityKey(EVP_EC_gen("P-256"), &EVP_PKEY_free);
  const Certificate authority = makeCertificate("test authority", authorityKey.get(), nullptr, authorityKey.get(),
                                                NID_basic_constraints, "critical,CA:TRUE");
  const Key key(EVP_EC_gen("P-256"), &EVP_PKEY_free);
  const Certificate certificate =
      makeCertificate("test", key.get(), authority.get(), authorityKey.get(), NID_subject_alt_name, "DNS:localhost");
  context_ = SSL_CTX_new(TLS_server_method());
  SSL_CTX_use_certificate(context_, certificate.get());
  SSL_CTX_use_PrivateKey(context_, key.get());

  std::string file = testing::TempDir() + "quen-authority-XXXXXX";
  // `mkstemp` writes the real name over the X's in `file`, which is therefore stored only
  // afterwards.
  FILE* opened = fdopen(mkstemp(file.data()), "w");
  PEM_write_X509(opened, authority.get());
  std::fclose(opened);
  authorityFile_ = file;
}
