#pragma once
// A button with a pirate, which opens an advertiser's offers of free diamonds. It is only shown if the device supports
// them.
#include "game/common/SpineFigure.h"

namespace shop {

class OfferWallButton : public common::SpineFigure {
 public:
  OfferWallButton() : SpineFigure(resources::DataPatientMovieResource, 10003, 0.1, "Action_00") {}

 private:
  void onLoaded() override;
};

}  // namespace shop
