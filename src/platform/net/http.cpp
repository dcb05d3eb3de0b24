/*
 * Runs web requests with libcurl on one worker thread and brings each result back to the logic
 * thread through Director::post. request() keeps the callback in `waiting` under a new task id and
 * hands the worker a Transfer that knows this id; deliver() later takes the callback out and calls
 * it. With a script set, or for an address that isn't a web address, no transfer starts, but the
 * reply is posted the same way. `waiting`, `script`, `timeout` and `lastTask` have no lock, so
 * only the logic thread may touch them; `started_` passes between the threads under `lock_`.
 */
#include "platform/net/http.h"

#include <curl/curl.h>

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <thread>

#include "platform/device/utility.h"
#include "platform/io/files.h"
#include "platform/ui/director.h"

namespace {
constexpr size_t maxReply = 32 << 20;

// Starts as a failure with status 0, so a reply that nobody fills in already tells the caller that
// nothing was obtained.
struct Reply {
  std::string text;
  int status = 0;
  bool failed = true;
};

void deliver(int id, const Reply& reply);

/// One request as the worker thread sees it.
struct Transfer {
  int id;
  std::string text;
  std::unique_ptr<CURL, void (*)(CURL*)> handle{curl_easy_init(), curl_easy_cleanup};

  // libcurl keeps the object's address for receive(), so a Transfer must not move while its handle
  // lives; that is why it travels in a unique_ptr.
  Transfer(int taskId, const std::string& address, double timeout) : id(taskId) {
    CURL* curl = handle.get();
    curl_easy_setopt(curl, CURLOPT_URL, address.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, static_cast<long>(timeout * 1000));
    // Without this libcurl may use signals for time limits, which doesn't work beside other
    // threads.
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // the end of the program waits for no name server
    curl_easy_setopt(curl, CURLOPT_PRIVATE, this);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, &Transfer::receive);
  }

  static size_t receive(const char* data, size_t, size_t size, void* self) {
    std::string& text = static_cast<Transfer*>(self)->text;
    // Taking fewer bytes than offered makes libcurl end the transfer with an error, so a reply
    // beyond 33,554,432 bytes fails as a whole and isn't cut short.
    if (text.size() + size > maxReply) return 0;
    text.append(data, size);
    return size;
  }

  Reply finish(CURLcode result) {
    if (result != CURLE_OK) return {};
    long status = 0;
    curl_easy_getinfo(handle.get(), CURLINFO_RESPONSE_CODE, &status);
    // An error status keeps its text: a 404 gives the page, 404 and failed. The text is moved out,
    // so this works once per transfer.
    return {std::move(text), static_cast<int>(status), status >= 400};
  }
};

/// Runs all transfers on one thread of its own, and ends them with the program.
class Worker {
 public:
  Worker() : thread_([this] { run(); }) {}
  // The thread must have ended before `running_` is touched, and the easy handles go before the
  // multi handle they were used with.
  ~Worker() {
    stopping_ = true;
    curl_multi_wakeup(multi_);
    thread_.join();
    running_.clear();
    curl_multi_cleanup(multi_);
  }

  void start(std::unique_ptr<Transfer> transfer) {
    {
      std::lock_guard lock(lock_);
      started_.push_back(std::move(transfer));
    }
    // Ends the worker's poll, which could otherwise sleep for up to a second before it sees the
    // transfer.
    curl_multi_wakeup(multi_);
  }

 private:
  void run() {
    while (!stopping_) {
      addStarted();
      int left = 0;
      curl_multi_perform(multi_, &left);
      // Both values are copied from the message before finish() removes the handle, which makes
      // the message invalid.
      while (CURLMsg* message = curl_multi_info_read(multi_, &left))
        finish(message->easy_handle, message->data.result);
      curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);
    }
    // Transfers cut off here never report; their handles leave the multi handle before the
    // destructor frees them.
    for (auto& [handle, transfer] : running_) curl_multi_remove_handle(multi_, handle);
  }

  void addStarted() {
    std::lock_guard lock(lock_);
    for (auto& transfer : started_) {
      // Read before the move below leaves `transfer` empty.
      CURL* handle = transfer->handle.get();
      running_.emplace(handle, std::move(transfer));
      curl_multi_add_handle(multi_, handle);
    }
    started_.clear();
  }

  void finish(CURL* handle, CURLcode result) {
    curl_multi_remove_handle(multi_, handle);
    auto transfer = std::move(running_.extract(handle).mapped());
    // The reply is made here on the worker, so the posted call holds its own copy and the transfer
    // can be freed at once.
    Director::post([id = transfer->id, reply = transfer->finish(result)] { deliver(id, reply); });
  }

  CURLM* multi_ = curl_multi_init();
  std::mutex lock_;
  std::vector<std::unique_ptr<Transfer>> started_;
  std::map<CURL*, std::unique_ptr<Transfer>> running_;  // the worker's own
  std::atomic<bool> stopping_ = false;
  // Declared last, so that all that run() uses exists before the thread starts.
  std::thread thread_;
};

// Callbacks stay on the logic thread; the worker knows task ids only.
using Done = std::function<void(int id, const Reply& reply)>;
std::map<int, Done> waiting;
Callback script;
double timeout = 15;
int lastTask = 0;

void deliver(int id, const Reply& reply) {
  // Taken out before the call, so the callback runs once and may start further requests itself.
  auto task = waiting.extract(id);
  if (task) task.mapped()(id, reply);
}

int request(std::string_view address, Done done) {
  int id = ++lastTask;
  waiting.emplace(id, std::move(done));
  Reply reply;
  if (isWebAddress(address) && !script) {
    // libcurl must be set up before the worker makes its multi handle, so this line stays above
    // it.
    [[maybe_unused]] static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    static Worker worker;
    worker.start(std::make_unique<Transfer>(id, std::string(address), timeout));
    return id;
  }
  if (isWebAddress(address))
    if (Value answer = script(address); answer.isText()) reply = {std::string(answer.text()), 200, false};
  Director::post([id, reply] { deliver(id, reply); });
  return id;
}
}  // namespace

int HttpTask::get(std::string_view address, Callback done) {
  return request(address, [done = std::move(done)](int id, const Reply& reply) {
    done(id, reply.text, reply.status, reply.failed);
  });
}

void HttpTask::send(std::string_view address) {
  request(address, [](int, const Reply&) {});
}

void HttpTask::download(std::string_view address, std::string_view file, Callback done) {
  request(address, [file = std::string(file), done = std::move(done)](int, const Reply& reply) {
    // A failed reply is never written, so an error page can't replace a file that is already
    // there.
    done(reply.failed || !HXFileUtil::writeBytesToFile(file, reply.text));
  });
}

void HttpTask::setTimeout(double seconds) { timeout = seconds; }
void HttpTask::setScript(Callback answers) { script = std::move(answers); }
