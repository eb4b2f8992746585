#pragma once
// The pirate who has something for nothing. He sails only where an advertiser offers it.
#include "game/common/SpineFigure.h"

namespace shop {

class OfferWallButton : public common::SpineFigure {
 public:
  OfferWallButton() : SpineFigure(resources::DataPatientMovieResource, 10003, 0.1, "Action_00") {}

 private:
  void arrived() override;
};

}  // namespace shop
