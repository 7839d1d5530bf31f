#pragma once

#include <cstdlib>
#include <string>

#include "tests/engine/Shell.h"

// A certificate of this machine that nobody trusts unless told so.
inline bool makeCertificate(const std::string& certificate, const std::string& key) {
  std::string command =
      "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -subj /CN=localhost -addext "
      "subjectAltName=IP:127.0.0.1,DNS:localhost -keyout " +
      shellWord(key) + " -out " + shellWord(certificate) + " 2>/dev/null";
  return std::system(command.c_str()) == 0;
}
