#pragma once
// The interface to Facebook's own library on a device. Computers have no such library, and use `FacebookPages` instead.
#include <functional>
#include <string>

#include "base/Value.h"
#include "platform/data/Picture.h"

namespace social {

class FacebookExtension : public base::Object {
 public:
  enum Kind {  // `Facebook.cpp` has tables in this order
    LoggedIn,
    LoginCanceled,
    LoginFailed,
    LoggedOut,
    PublishFailed,
    PublishUpdated,
    ReadFailed,
    ReadUpdated,
    GraphFailed,
    GraphAnswered,
    DialogCanceled,
    DialogFailed,
    DialogFinished,
  };
  struct Event {  // sent once for each request, when it has ended
    Kind kind;
    std::string subject = {};  // path of a graph request, such as "me", or name of a dialog; "" if there is none
    base::Value data = {};
    std::string error = {};
  };
  std::function<void(const Event&)> eventHandler;

  virtual bool isLoggedIn() const = 0;
  virtual bool remembersLogin() const { return true; }  // see `ISns::remembersLogin`
  virtual std::string accessToken() const = 0;
  virtual void authenticate(const std::string& permissions) = 0;
  virtual void askPermissions(bool publish, const std::string& permissions) = 0;
  virtual void logOut() = 0;
  virtual void callGraph(
      const std::string& path, const std::string& method, const base::Value& parameters,
      const std::string& publishPermissions) = 0;
  virtual void postPhoto(const std::string& message, const platform::Picture& picture) = 0;

  struct Feed {
    std::string name, title, link, image;
  };
  virtual void openFeedDialog(const Feed& feed) = 0;
  struct Requests {
    std::string message, title, data;
    std::string to = {};  // comma-separated ids; "": the player chooses friends
  };
  virtual void openRequestDialog(const Requests& requests) = 0;

  inline static std::function<base::Ref<FacebookExtension>(const std::string& application)> createForDevice;
};

}  // namespace social
