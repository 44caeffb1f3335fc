#pragma once

#include <functional>
#include <string>
#include <thread>

typedef struct ssl_st SSL;
typedef struct ssl_ctx_st SSL_CTX;

// A web server on this machine, over HTTPS with a certificate from an authority of its own. What it answers is up to
// the test, which is asked on the server's thread, a request at a time.
class WebServer {
 public:
  // Gets the whole request and gives the whole answer, as `reply` makes it. "" never answers: the client has to give
  // up.
  using Answer = std::function<std::string(const std::string& request)>;

  WebServer(bool secure, Answer answer);
  ~WebServer();
  WebServer(const WebServer&) = delete;
  WebServer& operator=(const WebServer&) = delete;

  std::string url(const std::string& path) const { return base_ + path; }
  const std::string& getAuthorityFile() const { return authorityFile_; }  // whom a client has to trust

  // `status` like "200 OK"; `headers` are whole lines, each with its end.
  static std::string reply(const std::string& status, const std::string& body, const std::string& headers = "");

 private:
  void run();
  void serve(int client, SSL* ssl) const;
  void makeCertificates();

  int listener_;
  std::string base_;
  std::string authorityFile_;
  Answer answer_;
  SSL_CTX* context_ = nullptr;
  std::thread thread_;
};
