// libcurl brings twenty libraries of its own, which would hold up the start of the program by a tenth. The first call of
// one of its functions loads it: these here stand in for them.
#include "base/task.h"

#include <curl/curl.h>

#include <cstdarg>
#include <dlfcn.h>

namespace {

void* load()
{
    void* const library = dlopen("libcurl.so.4", RTLD_LAZY);
    // As the program exits, OpenSSL would free what threads that are just ending free themselves, and crash it.
    using Init = int (*)(quint64 options, const void* settings);
    // OPENSSL_INIT_NO_ATEXIT of its headers. A libcurl with another TLS library has no such function.
    constexpr quint64 kNoCleanupAtExit = 0x80000;
    if (const auto init = library ? reinterpret_cast<Init>(dlsym(library, "OPENSSL_init_crypto")) : nullptr)
        init(kNoCleanupAtExit, nullptr);
    return library;
}

void* function(const char* name)
{
    static void* const library = load();
    void* const function = library ? dlsym(library, name) : nullptr;
    if (!function)
        throw reader::Error(QStringLiteral("libcurl is missing: ") + QString::fromUtf8(dlerror()));
    return function;
}

}

#define FORWARD(result, name, parameters, ...)                                                                                  \
    result name parameters                                                                                                       \
    {                                                                                                                            \
        static const auto real = reinterpret_cast<result(*) parameters>(function(#name));                                       \
        return real(__VA_ARGS__);                                                                                                \
    }

extern "C" {

FORWARD(CURLcode, curl_global_init, (long flags), flags)
FORWARD(CURL*, curl_easy_init, (), )
FORWARD(void, curl_easy_cleanup, (CURL * handle), handle)
FORWARD(const char*, curl_easy_strerror, (CURLcode code), code)
FORWARD(CURLM*, curl_multi_init, (), )
FORWARD(CURLMcode, curl_multi_cleanup, (CURLM * multi), multi)
FORWARD(CURLMcode, curl_multi_add_handle, (CURLM * multi, CURL* handle), multi, handle)
FORWARD(CURLMcode, curl_multi_remove_handle, (CURLM * multi, CURL* handle), multi, handle)
FORWARD(CURLMcode, curl_multi_perform, (CURLM * multi, int* running), multi, running)
FORWARD(CURLMsg*, curl_multi_info_read, (CURLM * multi, int* left), multi, left)
FORWARD(CURLMcode, curl_multi_wakeup, (CURLM * multi), multi)
FORWARD(CURLMcode, curl_multi_poll, (CURLM * multi, curl_waitfd* more, unsigned count, int time, int* ready), multi, more, count,
    time, ready)
FORWARD(curl_slist*, curl_slist_append, (curl_slist * list, const char* text), list, text)
FORWARD(void, curl_slist_free_all, (curl_slist * list), list)

// Their last argument is a number or an address, which travel alike. What libcurl does itself, some compilers warn of.
#pragma clang diagnostic ignored "-Wvarargs"
CURLcode(curl_easy_setopt)(CURL* handle, CURLoption option, ...)
{
    static const auto real = reinterpret_cast<CURLcode (*)(CURL*, CURLoption, ...)>(function("curl_easy_setopt"));
    va_list rest;
    va_start(rest, option);
    void* const value = va_arg(rest, void*);
    va_end(rest);
    return real(handle, option, value);
}

CURLcode(curl_easy_getinfo)(CURL* handle, CURLINFO info, ...)
{
    static const auto real = reinterpret_cast<CURLcode (*)(CURL*, CURLINFO, ...)>(function("curl_easy_getinfo"));
    va_list rest;
    va_start(rest, info);
    void* const value = va_arg(rest, void*);
    va_end(rest);
    return real(handle, info, value);
}

}
