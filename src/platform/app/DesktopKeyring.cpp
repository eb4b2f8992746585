#include "platform/app/DesktopKeyring.h"

#include <libsecret/secret.h>

#include "base/Log.h"
#include "platform/files/Files.h"

namespace platform {
namespace {

struct Unref {
  void operator()(void* object) const { g_object_unref(object); }
  void operator()(GHashTable* table) const { g_hash_table_unref(table); }
};
template <class Object>
using Owned = std::unique_ptr<Object, Unref>;

// Logs an error of GLib. Pass it to a function as its last argument.
struct ErrorLog {
  ~ErrorLog() {
    if (error) base::log("keyring: {}", error->message);
    g_clear_error(&error);
  }
  operator GError**() { return &error; }
  GError* error = nullptr;
};

// A user can have several folders with saves, and each has its own password.
const SecretSchema kSchema{"velbrook.password", SECRET_SCHEMA_NONE, {{"folder", SECRET_SCHEMA_ATTRIBUTE_STRING}}};
Owned<GHashTable> attributes() {
  const std::string folder = Files::path(Files::Place::Storage, "")->string();
  return Owned<GHashTable>(secret_attributes_build(&kSchema, "folder", folder.c_str(), nullptr));
}

// Returns the collection in which programs keep their passwords, or null if the user would have to create or unlock it.
Owned<SecretCollection> openCollection(GCancellable* canceled) {
  Owned<GDBusConnection> bus(g_bus_get_sync(G_BUS_TYPE_SESSION, canceled, ErrorLog()));
  if (!bus) return nullptr;
  g_dbus_connection_set_exit_on_close(bus.get(), false);  // by default, GLib kills the program if the bus ends
  secret_service_disconnect();                            // forgets a keyring that has ended since the last call
  Owned<SecretService> service(secret_service_get_sync(SECRET_SERVICE_NONE, canceled, ErrorLog()));
  if (!service) return nullptr;
  Owned<SecretCollection> collection(secret_collection_for_alias_sync(
      service.get(), SECRET_COLLECTION_DEFAULT, SECRET_COLLECTION_NONE, canceled, ErrorLog()));
  if (!collection || secret_collection_get_locked(collection.get())) return nullptr;
  return collection;
}

class DesktopKeyring : public Keyring {
 public:
  std::optional<std::string> read() override;
  bool write(const std::string& password) override;
  void cancel() override { g_cancellable_cancel(canceled_.get()); }

 private:
  Owned<GCancellable> canceled_{g_cancellable_new()};
};

std::optional<std::string> DesktopKeyring::read() {
  auto collection = openCollection(canceled_.get());
  if (!collection) return std::nullopt;
  ErrorLog error;
  GList* items = secret_collection_search_sync(
      collection.get(), &kSchema, attributes().get(), SECRET_SEARCH_LOAD_SECRETS, canceled_.get(), error);
  if (error.error) return std::nullopt;
  SecretValue* value = items ? secret_item_get_secret(SECRET_ITEM(items->data)) : nullptr;
  const char* text = value ? secret_value_get_text(value) : nullptr;
  std::optional<std::string> password;
  if (text || !items) password = text ? text : "";
  if (value) secret_value_unref(value);
  g_list_free_full(items, g_object_unref);
  return password;
}

bool DesktopKeyring::write(const std::string& password) {
  auto collection = openCollection(canceled_.get());
  if (!collection) return false;
  ErrorLog error;
  if (password.empty()) {
    secret_service_clear_sync(nullptr, &kSchema, attributes().get(), canceled_.get(), error);
    return !error.error;
  }
  SecretValue* value = secret_value_new(password.data(), gssize(password.size()), "text/plain");
  // Unlike `secret_service_store_sync`, this never asks the user, even if the keyring has been locked meanwhile.
  Owned<SecretItem> item(secret_item_create_sync(
      collection.get(), &kSchema, attributes().get(), "Velbrook", value, SECRET_ITEM_CREATE_REPLACE, canceled_.get(),
      error));
  secret_value_unref(value);
  return bool(item);
}

}  // namespace

std::unique_ptr<Keyring> desktopKeyring() { return std::make_unique<DesktopKeyring>(); }

}  // namespace platform
