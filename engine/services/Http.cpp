/*
 * Sends requests with libcurl from one background thread and brings the answers to the main
 * thread. A request's callback is stored under a new id and its job is queued; the worker runs the
 * transfer and posts the response with that id, and deliver takes the callback out and calls it.
 * An id without a callback counts as cancelled. The state and the worker's queue have a mutex
 * each, while running transfers belong to the worker thread and need none.
 */
#include "engine/services/Http.h"

#include <curl/curl.h>

#include <list>
#include <memory>
#include <mutex>
#include <thread>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/Log.h"
#include "engine/scene/Director.h"

namespace engine::http {
namespace {

constexpr const char* kProtocols = "https,http";
constexpr long kConnectSeconds = 15;
constexpr long kMostRedirects = 5;
constexpr size_t kLongestAnswer = 4'000'000;  // bytes, unpacked

// Runs all requests side by side in one thread. The callbacks stay behind, with the main thread.
class Worker {
 public:
  Worker() {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    multi_ = curl_multi_init();
    // Started last, since run uses the multi handle at once.
    thread_ = std::thread([this] { run(); });
  }
  // Cancels what runs; its answers never come.
  ~Worker() {
    {
      const std::lock_guard lock(mutex_);
      ending_ = true;
    }
    // Cuts the poll short, so the thread sees the flag without waiting out its second.
    curl_multi_wakeup(multi_);
    thread_.join();
    // Only after the join, as the thread uses the list without a lock, and before the multi handle
    // goes, as each transfer removes itself from it.
    transfers_.clear();
    curl_multi_cleanup(multi_);
  }

  void add(unsigned id, Request request, std::string authority) {
    {
      const std::lock_guard lock(mutex_);
      waiting_.push_back({id, std::move(request), std::move(authority)});
    }
    curl_multi_wakeup(multi_);
  }

 private:
  struct Job {
    unsigned id;
    Request request;
    std::string authority;
  };
  // Curl holds pointers to the request body, the headers and the answer's buffer in here, so a
  // transfer must not move while it runs. Hence the list and the deleted copies.
  struct Transfer {
    Transfer(CURLM* multi, Job&& started) : job(std::move(started)), owner(multi), easy(curl_easy_init()) {}
    ~Transfer() {
      // The order counts: out of the multi handle first, then the easy handle, and last the
      // headers it still pointed to.
      curl_multi_remove_handle(owner, easy);
      curl_easy_cleanup(easy);
      curl_slist_free_all(headers);
    }
    Transfer(const Transfer&) = delete;
    Transfer& operator=(const Transfer&) = delete;

    Job job;
    CURLM* owner;
    CURL* easy;
    curl_slist* headers = nullptr;
    std::string body;
  };

  void run() {
    while (startWaiting()) {
      int running = 0;
      curl_multi_perform(multi_, &running);
      int left = 0;
      while (const CURLMsg* message = curl_multi_info_read(multi_, &left)) {
        // Both values are read before the call, since finish destroys the handle and the message
        // with it.
        if (message->msg == CURLMSG_DONE) finish(message->easy_handle, message->data.result);
      }
      // Waits for the network, a wakeup or one second. Curl remembers a wakeup that comes before
      // the poll, so a job queued in between doesn't wait.
      curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);
    }
  }

  // False when the end has come.
  bool startWaiting() {
    std::vector<Job> jobs;
    {
      const std::lock_guard lock(mutex_);
      if (ending_) return false;
      // Taken out in one go, so that send isn't held up while the transfers are set up.
      jobs.swap(waiting_);
    }
    for (Job& job : jobs) start(std::move(job));
    return true;
  }

  void start(Job&& job) {
    Transfer& transfer = transfers_.emplace_back(multi_, std::move(job));
    const Request& request = transfer.job.request;
    CURL* easy = transfer.easy;
    for (const auto& [name, value] : request.headers) {
      // Curl copies the text, so the temporary string may go.
      transfer.headers = curl_slist_append(transfer.headers, (name + ": " + value).c_str());
    }
    curl_easy_setopt(easy, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, kProtocols);
    // The first address may be plain http, but redirects may lead to https alone.
    curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "https");
    curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(easy, CURLOPT_MAXREDIRS, kMostRedirects);
    curl_easy_setopt(easy, CURLOPT_SSL_VERIFYPEER, 1L);
    curl_easy_setopt(easy, CURLOPT_SSL_VERIFYHOST, 2L);
    if (!transfer.job.authority.empty()) curl_easy_setopt(easy, CURLOPT_CAINFO, transfer.job.authority.c_str());
    // Keeps curl from using signals for timeouts, which doesn't go well with several threads.
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);  // or the end would wait for a name that nobody resolves
    curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT, kConnectSeconds);
    curl_easy_setopt(easy, CURLOPT_TIMEOUT, static_cast<long>(request.timeoutSeconds));
    curl_easy_setopt(easy, CURLOPT_ACCEPT_ENCODING, "");
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, transfer.headers);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, &Worker::collect);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &transfer.body);
    if (request.post) {
      // The explicit size lets a body contain zero bytes. Curl doesn't copy the data; it stays in
      // the job.
      curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
      curl_easy_setopt(easy, CURLOPT_POSTFIELDS, request.body.data());
    }
    curl_multi_add_handle(multi_, easy);
  }

  static size_t collect(const char* data, size_t size, size_t count, std::string* body) {
    // Returning less than was offered makes curl fail the transfer. With 3,990,000 bytes held,
    // 16,384 more would make 4,006,384, so they are refused.
    if (body->size() + size * count > kLongestAnswer) return 0;
    body->append(data, size * count);
    return size * count;
  }

  void finish(const CURL* easy, CURLcode result);

  CURLM* multi_;
  std::list<Transfer> transfers_;  // the thread's own
  std::mutex mutex_;
  std::vector<Job> waiting_;
  bool ending_ = false;
  std::thread thread_;
};

struct State {
  std::mutex mutex;
  std::unique_ptr<Worker> worker;
  std::unordered_map<unsigned, Callback<const Response&>> callbacks;
  unsigned lastId = 0;
  std::string authority;
};

State& state() {
  static State* instance = new State;  // never destroyed: requests may still run while the program ends
  return *instance;
}

void deliver(unsigned id, const Response& response) {
  Callback<const Response&> callback;
  {
    State& s = state();
    const std::lock_guard lock(s.mutex);
    const auto found = s.callbacks.find(id);
    if (found == s.callbacks.end()) return;  // cancelled meanwhile
    // Moved out under the lock but called after it, so that the callback may itself send or shut
    // down.
    callback = std::move(found->second);
    s.callbacks.erase(found);
  }
  callback(response);
}

void Worker::finish(const CURL* easy, CURLcode result) {
  const auto transfer =
      std::find_if(transfers_.begin(), transfers_.end(), [easy](const Transfer& t) { return t.easy == easy; });
  if (transfer == transfers_.end()) return;
  Response response;
  response.tag = transfer->job.request.tag;
  // After a failure of the transfer itself, what had arrived of the body is dropped. A 404 does
  // count as an answer: ok is false, the error is "status 404" and the body is kept.
  if (result == CURLE_OK) {
    long status = 0;
    curl_easy_getinfo(transfer->easy, CURLINFO_RESPONSE_CODE, &status);
    response.status = static_cast<int>(status);
    response.ok = status >= 200 && status < 300;
    response.body = std::move(transfer->body);
  }
  if (!response.ok) {
    response.error = result == CURLE_OK ? "status " + std::to_string(response.status) : curl_easy_strerror(result);
    logf("http: request failed: %s", response.error.c_str());  // addresses may carry secrets
  }
  // Copied first, because the erase destroys the job along with the transfer.
  const unsigned id = transfer->job.id;
  transfers_.erase(transfer);
  Director::get().callOnMainThread([id, response = std::move(response)] { deliver(id, response); });
}

}  // namespace

std::string escape(std::string_view value) {
  // Curl takes a length of 0 as a call to measure the text itself, and a string_view needn't end
  // in a zero.
  if (value.empty()) return {};
  const std::unique_ptr<char, decltype(&curl_free)> escaped(
      curl_easy_escape(nullptr, value.data(), static_cast<int>(value.size())), curl_free);
  return escaped ? escaped.get() : "";
}

void send(Request request, Callback<const Response&> onResponse) {
  State& s = state();
  const std::lock_guard lock(s.mutex);
  const unsigned id = ++s.lastId;
  // Stored before the job is queued, so that no answer can come ahead of its callback.
  s.callbacks.emplace(id, std::move(onResponse));
  if (!s.worker) s.worker = std::make_unique<Worker>();
  // The authority is copied into the job; setting another one later changes only later requests.
  s.worker->add(id, std::move(request), s.authority);
}

void setCertificateAuthority(const std::string& pemFile) {
  State& s = state();
  const std::lock_guard lock(s.mutex);
  s.authority = pemFile;
}

std::string getCertificateAuthority() {
  State& s = state();
  const std::lock_guard lock(s.mutex);
  return s.authority;
}

void shutdown() {
  State& s = state();
  // Both are destroyed after the lock is released, as the worker's end waits for its thread.
  // Answers already posted find no callback, and as lastId counts on, they don't meet a newer
  // request's. The next send starts a new worker.
  std::unique_ptr<Worker> worker;
  std::unordered_map<unsigned, Callback<const Response&>> callbacks;
  {
    const std::lock_guard lock(s.mutex);
    worker = std::move(s.worker);
    callbacks.swap(s.callbacks);
  }
}

}  // namespace engine::http
