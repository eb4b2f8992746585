#pragma once
// A pirate who offers diamonds for nothing. He is only shown where an advertiser offers some.
#include "game/common/SpineFigure.h"

namespace shop {

class OfferWallButton : public common::SpineFigure {
 public:
  OfferWallButton() : SpineFigure(resources::DataPatientMovieResource, 10003, 0.1, "Action_00") {}

 private:
  void arrived() override;
};

}  // namespace shop
