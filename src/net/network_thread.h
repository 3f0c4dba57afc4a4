// The one thread on which all requests run, so that encryption, decompression and slow servers never hold another.
#pragma once

#include "net/http_client.h"

#include <curl/curl.h>

#include <condition_variable>
#include <mutex>
#include <thread>

namespace reader {

// One exchange with a server: a request without the redirects that may follow it.
struct Transfer {
    using Clock = std::chrono::steady_clock;

    HttpRequest request;
    // When the whole request must have ended.
    std::optional<Clock::time_point> deadline;
    // Called on the network thread, once.
    std::function<void(HttpResponse, std::optional<HttpError>)> done;
};

class NetworkThread {
public:
    static NetworkThread& shared();
    ~NetworkThread();

    // Any thread may call these.
    void begin(const std::shared_ptr<Transfer>& transfer);
    void cancel(const std::shared_ptr<Transfer>& transfer);

private:
    struct Active;

    NetworkThread();
    void run();
    void takeCommands();
    void open(const std::shared_ptr<Transfer>& transfer);
    void takeFinished();
    void endOverdue();
    void finish(Active& active, std::optional<HttpError> error);
    int waitingTime() const;

    CURLM* m_multi;
    std::vector<std::unique_ptr<Active>> m_active;

    std::mutex m_mutex;
    std::vector<std::shared_ptr<Transfer>> m_begun;
    std::vector<std::shared_ptr<Transfer>> m_cancelled;
    bool m_stopping = false;
    // Last, so that everything else is there when it starts.
    std::thread m_thread;
};

}
