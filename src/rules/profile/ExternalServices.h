#pragma once
// Interfaces to external services: advertising, tracking and public leaderboards. This edition has none of them, so
// their functions do nothing, or report that nothing is available. To add such a service, derive a class from its
// interface, and set an object of it in `externalServices()`.
#include <functional>
#include <memory>
#include <string>

namespace profile {

struct IAdvertise {
  using Earned = std::function<void(int points)>;
  using Balance = std::function<void(int points, const std::string& name, const std::string& error)>;
  virtual ~IAdvertise() = default;
  virtual bool isOfferWallSupported() { return false; }
  virtual void showOfferWall(Earned closed) { closed(0); }
  virtual void showFullscreenAd(Earned closed) { closed(0); }
  virtual bool isPointsSupported() { return false; }
  virtual void getPoints(Balance callback) { callback(0, "", ""); }
  virtual void spendPoints(int, Balance callback) { callback(0, "", "no points"); }
};

struct ITracking {
  virtual ~ITracking() = default;
  virtual void trackEvent(const std::string& /*name*/, const std::string& /*value*/, const std::string& /*extra*/) {}
};

struct IStatistics {
  virtual ~IStatistics() = default;
  virtual void setAccount(const std::string& /*userName*/, const std::string& /*nickName*/) {}
  virtual bool showLeaderboard(int /*challenge*/) { return false; }  // not called by the game today
  virtual void submitChallengeScore(int /*challenge*/, int /*score*/, int /*seconds*/) {}
  virtual void submitAchievement(int /*type*/, int /*level*/) {}
  virtual void submitPvPLevel(int /*level*/) {}
};

struct ExternalServices {
  std::unique_ptr<IAdvertise> advert = std::make_unique<IAdvertise>();
  std::unique_ptr<ITracking> track = std::make_unique<ITracking>();
  std::unique_ptr<IStatistics> statis = std::make_unique<IStatistics>();
};
inline ExternalServices& externalServices() {
  static ExternalServices all;
  return all;
}

}  // namespace profile
