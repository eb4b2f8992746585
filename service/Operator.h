#pragma once
// What the operator does with the data, beside the service or before it starts.
#include <cstdint>
#include <filesystem>
#include <string>

namespace service {

// Held as long as the service runs: nobody else may write its file. Raises an exception if somebody has it, which tells
// the port on which he is heard.
class Held {
 public:
  explicit Held(const std::filesystem::path& data);
  ~Held();
  Held(const Held&) = delete;
  void hearsOn(std::uint16_t port);

 private:
  int lock_;
};

// Whole as of one moment, also while players save.
void copyData(const std::filesystem::path& data, const std::filesystem::path& copy);

// Only while no service runs. What was there stays beside it, as "….before", or "….before2" if there is one. All
// players sign in anew.
void restoreData(const std::filesystem::path& copy, const std::filesystem::path& data);

// The players with this name, or with one that others see and that begins so: since when, what they own, what they have
// scored and paid for. Of a copy it tells what was there before.
std::string playersNamed(const std::filesystem::path& data, const std::string& name);

// Gives a player who has forgotten his password a new one, which is returned. Whoever is signed in has to do so anew.
std::string newPassword(const std::filesystem::path& data, const std::string& name);

// Takes a player's scores off all boards, and counts no later ones; or lets them count again.
void strike(const std::filesystem::path& data, const std::string& name, bool isStruck);

}  // namespace service
