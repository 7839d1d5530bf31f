/*
 * Builds JSON requests and turns replies into a THttpResult. The caller's function is wrapped so
 * that it receives the parsed result and not the raw response; the wrapper goes to the engine with
 * the request. Parsing settles the code first, and the error flags and message follow from it.
 */
#include "game/core/HttpData.h"

#include <iostream>

#include "game/core/Numbers.h"

namespace game {

namespace {

constexpr const char* kJson = "Content-Type: application/json; charset=utf-8";
constexpr std::string_view kLostText = "네트워크 연결이 유실되었습니다.";

// Whoever reads a log must not be able to play as its writer.
std::string withoutKey(const std::string& body, const Json& reply) {
  std::string key = reply.text("sso_key");
  // The key is replaced as text, since the body is printed as it came and not rebuilt from the
  // JSON.
  return key.empty() ? body : UtilManager::replaceAll(body, key, "***");
}

Http::Callback parsed(HttpCallback callback) {
  // An empty callback stays empty, because calling an empty std::function would throw.
  if (!callback) return {};
  return [callback = std::move(callback)](const HttpResponse& response) {
    callback(HttpData::parseHttpResult(response));
  };
}

}  // namespace

void HttpData::getHttpDataJson(std::string_view url, std::string_view params, Ref* target,
                               HttpCallback callback, bool post, bool queued) {
  HttpRequest request;
  request.post = post;
  request.url = post ? std::string(url) : std::string(url) + "?" + std::string(params);
  if (post) request.body = params;
  request.headers = {kJson};
  (queued ? Http::send : Http::sendNow)(std::move(request), target, parsed(std::move(callback)));
}

void HttpData::getHttpDataJson(std::string_view url, std::function<std::string()> body, Ref* target,
                               HttpCallback callback) {
  Http::send({.url = std::string(url), .headers = {kJson}, .write = std::move(body)}, target,
             parsed(std::move(callback)));
}

THttpResult HttpData::parseHttpResult(const HttpResponse& response) {
  // Servers put stray text in front of their answer.
  size_t start = std::min(response.body.find('{'), response.body.size());
  // Without a brace find() gives npos, which min() brings down to the length, so the text to parse
  // is empty; substr(npos) would throw. With "ok{" the start is 2.
  Json doc = Json::parse(std::string_view(response.body).substr(start));
  if (HTTP_DEBUG_LEVEL == 2) std::cout << withoutKey(response.body.substr(start), doc) << std::endl;

  THttpResult result;
  // The lost-connection text outranks whatever code the body holds.
  result.code = response.error == kLostText ? THttpResult::kConnectionLost
                                            : static_cast<int>(doc["code"].asCount(THttpResult::kNoResponse));
  result.isError = result.code != 0;
  result.noResponse = result.code == THttpResult::kNoResponse;
  if (result.isError) result.errmsg = result.noResponse ? "no response." : doc.text("errmsg");
  result.doc = doc;
  result.status = response.status;
  result.body = response.body;
  return result;
}

}  // namespace game
