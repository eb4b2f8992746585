#pragma once
// A pirate who leads to free diamonds from an advertiser. He is only shown if the device supports such offers.
#include "game/common/SpineFigure.h"

namespace shop {

class OfferWallButton : public common::SpineFigure {
 public:
  OfferWallButton() : SpineFigure(resources::DataPatientMovieResource, 10003, 0.1, "Action_00") {}

 private:
  void onLoaded() override;
};

}  // namespace shop
