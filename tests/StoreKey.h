/*
 * Generates a new RSA key pair in memory for each object and returns the public key and the
 * signatures as Base64 text. A receipt therefore only passes if the service has the public key of
 * the same object that signed it.
 */
#pragma once
// The key with which a fake app store signs its receipts.
#include <gnutls/abstract.h>

#include <string>

#include "engine/core/Base64.h"

class StoreKey {
 public:
  StoreKey() {
    gnutls_privkey_init(&key_);
    gnutls_privkey_generate(key_, GNUTLS_PK_RSA, 2048, 0);
  }
  ~StoreKey() { gnutls_privkey_deinit(key_); }
  // A copy would release the same key a second time.
  StoreKey(const StoreKey&) = delete;

  std::string publicKey() const {  // the public key, with which the service verifies receipts
    gnutls_pubkey_t publicKey;
    gnutls_datum_t bytes;
    gnutls_pubkey_init(&publicKey);
    gnutls_pubkey_import_privkey(publicKey, key_, 0, 0);
    gnutls_pubkey_export2(publicKey, GNUTLS_X509_FMT_DER, &bytes);
    gnutls_pubkey_deinit(publicKey);
    return encode(bytes);
  }
  // Takes a copy of the text, since GnuTLS wants a pointer to bytes that aren't const.
  std::string sign(std::string text) const {
    gnutls_datum_t bytes{reinterpret_cast<unsigned char*>(text.data()), unsigned(text.size())}, signature;
    gnutls_privkey_sign_data2(key_, GNUTLS_SIGN_RSA_SHA1, 0, &bytes, &signature);
    return encode(signature);
  }

 private:
  // Frees `bytes`, which GnuTLS has allocated for the caller.
  static std::string encode(gnutls_datum_t& bytes) {
    std::string text(reinterpret_cast<char*>(bytes.data), bytes.size);
    gnutls_free(bytes.data);
    return core::Base64::encode(text);
  }
  gnutls_privkey_t key_;
};
