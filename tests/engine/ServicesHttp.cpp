/*
 * Sends HTTP requests to small web servers started inside the tests and checks what comes back.
 * The echo handler returns the request as the body of its reply, so tests can read there what was
 * really sent. Sending does not block: ask steps the engine until the callback has run on the main
 * thread, and then hands the response back as if the call had waited. Certificates are accepted
 * only after a test has named an authority, and the fixture takes that back at the end.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <optional>

#include "engine/scene/Director.h"
#include "engine/services/Http.h"
#include "support/EngineTest.h"
#include "support/WebServer.h"

using namespace engine;

namespace {

// Answers with what it was asked, "/missing" with 404, "/elsewhere" with a way to a local file, "/never" not at all.
std::string echo(const std::string& request) {
  if (request.find(" /never ") != std::string::npos) return "";
  if (request.find(" /missing ") != std::string::npos) return WebServer::reply("404 Not Found", request);
  if (request.find(" /elsewhere ") != std::string::npos) {
    return WebServer::reply("302 Found", request, "Location: file:///etc/hostname\r\n");
  }
  return WebServer::reply("200 OK", request);
}

class ServicesHttp : public EngineTest {
 protected:
  ~ServicesHttp() override {
    // Ends what is still under way before the engine fixture goes. Later tests send again, so
    // sending has to work after a shutdown.
    http::shutdown();
    http::setCertificateAuthority("");
  }

  // Sends and waits for the answer, which must come on the main thread.
  http::Response ask(http::Request request) {
    std::optional<http::Response> answer;
    // The callback runs inside step(), on the same thread as the loop below, so the answer needs
    // no lock.
    http::send(std::move(request), [&answer](const http::Response& response) {
      EXPECT_TRUE(Director::get().isMainThread());
      answer = response;
    });
    // 2000 rounds of 5 milliseconds are the ten seconds of the message.
    for (int i = 0; i < 2000 && !answer; ++i) {
      usleep(5000);
      step();
    }
    EXPECT_TRUE(answer) << "no answer within ten seconds";
    // Without an answer the test gets an empty response and goes on to fail at its own checks,
    // rather than reading an empty optional.
    return answer.value_or(http::Response());
  }
};

TEST_F(ServicesHttp, GetsAndPosts) {
  const WebServer server(false, &echo);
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
  // Three bytes with a zero in the middle, to show that a body is sent by its length and not as a
  // C string.
  request.body = std::string("a\0b", 3);
  response = ask(request);
  EXPECT_TRUE(response.body.starts_with("POST /a?b=c HTTP/1.1\r\n")) << response.body;
  // Seven bytes: the line break that ends the last header, the empty line, and the body.
  EXPECT_TRUE(response.body.ends_with(std::string("\r\n\r\na\0b", 7))) << response.body;
}

TEST_F(ServicesHttp, SaysWhatWentWrong) {
  const WebServer server(false, &echo);
  const struct {
    std::string url;
    // 0 means that no final HTTP answer was accepted. The refused redirect counts as this too,
    // although the server did send a 302.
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
  const WebServer server(true, &echo);
  http::Request request;
  request.url = server.url("/");
  EXPECT_FALSE(ask(request).ok);
  http::setCertificateAuthority(server.getAuthorityFile());
  const http::Response response = ask(request);
  EXPECT_TRUE(response.ok) << response.error;
  // The last colon is the one before the port, so port and path stay and only the name of the host
  // changes.
  request.url = "https://127.0.0.1" + request.url.substr(request.url.rfind(':'));
  EXPECT_FALSE(ask(request).ok) << "the certificate is for localhost";
}

TEST_F(ServicesHttp, NeverLeavesHttpsForARedirect) {
  // Declared before the secure server, whose handler refers to it, and so destroyed after it.
  const WebServer plain(false, &echo);
  const WebServer secure(true, [&plain](const std::string& request) {
    if (request.starts_with("GET /to/")) return echo(request);
    // "/down" leads to plain HTTP, other paths to "/to/" on the same server. Both targets would
    // answer with 200, so a failure can only come from refusing the step down.
    const std::string target = request.starts_with("GET /down ") ? plain.url("/to/") : "/to/";
    return WebServer::reply("302 Found", "", "Location: " + target + "\r\n");
  });
  http::setCertificateAuthority(secure.getAuthorityFile());
  http::Request request;
  request.url = secure.url("/down");
  EXPECT_FALSE(ask(request).ok);
  request.url = secure.url("/aside");
  EXPECT_TRUE(ask(request).ok);
}

TEST_F(ServicesHttp, EscapesValuesForAQuery) {
  // Escaping goes byte by byte, so the last character becomes three codes. A space becomes %20 and
  // not "+".
  EXPECT_EQ(http::escape("a-Z_9.~ &+=/%密"), "a-Z_9.~%20%26%2B%3D%2F%25%E5%AF%86");
  EXPECT_EQ(http::escape(""), "");
}

TEST_F(ServicesHttp, EndsWithoutWaitingForAnswers) {
  const WebServer server(false, &echo);
  bool answered = false;
  http::Request request;
  request.url = server.url("/never");
  http::send(request, [&answered](const http::Response&) { answered = true; });
  // Gives the request time to get on its way, so that shutdown meets one that is waiting for its
  // answer.
  usleep(50'000);
  http::shutdown();
  // A callback that was still queued for the main thread would run here.
  step();
  EXPECT_FALSE(answered);
}

}  // namespace
