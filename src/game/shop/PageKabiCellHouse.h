#pragma once
// The page on which the player hits a cell with a hammer to win a costume. The hammer is one of the player's items, or
// costs diamonds.
#include "engine/forms/Input.h"
#include "engine/resources/Drawing.h"
#include "game/common/SpineFigure.h"

namespace shop {

class KabiCellMovie : public common::SpineFigure {  // the cell that the hammers hit
 public:
  KabiCellMovie() : SpineFigure(resources::DataPatientMovieResource, 10005) {}
  void strikeIron() { strike("TieChui"); }
  void strikeSilver() { strike("TieBianYin", "YinChui"); }

 private:
  void strike(const char* first, const char* second = nullptr);
};

class PageKabiCellHouse : public forms::View {
 public:
  explicit PageKabiCellHouse(std::function<void()> close);
  void onCreate() override;

 private:
  void addHammer(int hammer);
  void useHammer(int number);
  void strike(int hammer, int payment);

  const std::function<void()> close_;
  const resources::Drawing drawing_;
  base::Ref<KabiCellMovie> movie_;
};

}  // namespace shop
