/*
 * Splits an address into scheme, host, path and port by means of libcurl's URL parser; a part that
 * libcurl doesn't report becomes an empty string.
 */
#include "engine/Url.h"

#include <curl/curl.h>

#include <charconv>
#include <memory>

namespace engine {

namespace {

constexpr int kUsualPort = 80, kUsualSecurePort = 443;

std::string part(CURLU* url, CURLUPart which) {
  char* text = nullptr;
  if (curl_url_get(url, which, &text, 0) != CURLUE_OK) return {};
  const std::unique_ptr<char, void (*)(void*)> held(text, curl_free);
  return text;
}

}  // namespace

std::optional<Url> Url::parse(std::string_view address) {
  const std::unique_ptr<CURLU, void (*)(CURLU*)> url(curl_url(), curl_url_cleanup);
  // Websockets have schemes of their own, which not every build of the library sends.
  if (!url || curl_url_set(url.get(), CURLUPART_URL, std::string(address).c_str(), CURLU_NON_SUPPORT_SCHEME))
    return std::nullopt;
  Url parts{part(url.get(), CURLUPART_SCHEME), part(url.get(), CURLUPART_HOST),
            part(url.get(), CURLUPART_PATH)};
  parts.port = parts.isSecure() ? kUsualSecurePort : kUsualPort;
  const std::string port = part(url.get(), CURLUPART_PORT);
  std::from_chars(port.data(), port.data() + port.size(), parts.port);
  return parts;
}

}  // namespace engine
