/*
 * Scrambles texts by XOR with a random key of eight letters and writes the result as base64. The
 * key is read or made on first use, kept in a file in the writable folder and remembered while
 * that folder stays the same. Encoding applies XOR before base64; decoding undoes them in reverse
 * order with the same key.
 */
#include "game/core/Scrambling.h"

#include <array>
#include <random>

#include "engine/Files.h"

namespace game {

namespace {

constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr std::array<int8_t, 256> valuesOfLetters() {
  std::array<int8_t, 256> values{};
  values.fill(-1);
  for (size_t i = 0; i < kAlphabet.size(); ++i)
    values[static_cast<uint8_t>(kAlphabet[i])] = static_cast<int8_t>(i);
  return values;
}
constexpr auto kValues = valuesOfLetters();

constexpr size_t kKeyLength = 8;

bool isKey(const std::string& text) {
  return text.size() == kKeyLength && text.find_first_not_of(kAlphabet.substr(0, 52)) == std::string::npos;
}

std::string randomKey() {
  std::random_device random;
  std::string key;
  while (key.size() < kKeyLength) key += kAlphabet[random() % 52];
  return key;
}

// Drawn once for each installation and kept beside its store. Names in the store are scrambled with it, too:
// without its key a store reads as empty. None when it can't be read or kept.
const std::string& storeScrambleKey() {
  static std::string folder, key;
  if (folder == Files::writable()) return key;
  folder = Files::writable();
  const std::string path = folder + "store.key";
  std::optional<std::string> stored = Files::readOrMake(path, randomKey);
  // A file that holds no proper key is set aside before a new one is made; otherwise readOrMake
  // would find the same text again.
  if (stored && !isKey(*stored) && Files::setAside(path)) stored = Files::readOrMake(path, randomKey);
  return key = stored.value_or("");
}

}  // namespace

bool UtilManager::hasStoreKey() { return !storeScrambleKey().empty(); }

std::string base64_encode(std::string_view bytes) {
  std::string text;
  text.reserve((bytes.size() + 2) / 3 * 4);
  for (size_t i = 0; i < bytes.size(); i += 3) {
    size_t here = std::min<size_t>(3, bytes.size() - i);
    uint32_t group = 0;
    // Missing bytes count as 0, so each group has 24 bits. The letter A alone gives 65 << 16 and
    // becomes QQ==.
    for (size_t k = 0; k < 3; ++k) group = group << 8 | (k < here ? static_cast<uint8_t>(bytes[i + k]) : 0);
    for (size_t k = 0; k < 4; ++k) text += k <= here ? kAlphabet[group >> (18 - 6 * k) & 63] : '=';
  }
  return text;
}

std::string base64_decode(std::string_view text) {
  std::string bytes;
  bytes.reserve(text.size() / 4 * 3 + 2);
  uint32_t bits = 0;
  int held = 0;
  for (char c : text) {
    int value = kValues[static_cast<uint8_t>(c)];
    // Padding isn't in the table either, so = ends the text too.
    if (value < 0) break;
    bits = bits << 6 | static_cast<uint32_t>(value);
    held += 6;
    // held drops by 8 within the shift: after QQ it goes from 12 to 4, and 1040 >> 4 is 65, the
    // letter A. Bits left over at the end are dropped.
    if (held >= 8) bytes += static_cast<char>(bits >> (held -= 8));
  }
  return bytes;
}

std::string UtilManager::xorEncrypt(std::string data, std::string_view key) {
  if (key.empty()) return data;
  // XOR is its own inverse, so the same call scrambles and unscrambles.
  for (size_t i = 0; i < data.size(); ++i) data[i] = static_cast<char>(data[i] ^ key[i % key.size()]);
  return data;
}

std::string UtilManager::base64XorEncoding(std::string_view text) {
  return base64_encode(xorEncrypt(std::string(text), storeScrambleKey()));
}

std::string UtilManager::base64XorDecoding(std::string_view text) {
  return xorEncrypt(base64_decode(text), storeScrambleKey());
}

}  // namespace game
