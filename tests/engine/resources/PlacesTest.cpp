#include "engine/resources/Places.h"

#include "Sandbox.h"
#include "engine/resources/Drawing.h"
#include "engine/resources/ScreenAtlases.h"

using resources::Places;

struct PlacesFile : Sandbox {};

TEST_F(PlacesFile, OneOfSeveralAlikeIsFoundByItsPlace) {
  put("assets/places/Stall.txt",
      "\tcard0\t0\t0\t90\t90\t1\t1\n\tcard0/price\t1\t0\t9\t9\t1\t1\n\tcard1/price\t2\t0\t9\t9\t1\t1\n"
      "\tcard1/title\t3\t0\t9\t9\t1\t1\n\ttitle\t4\t0\t9\t9\t1\t1\nsale\ttitle\t5\t0\t9\t9\t1\t1\n");
  const Places& places = Places::of("Stall");
  EXPECT_EQ(places.at("card1/price").box.x, 2);
  EXPECT_EQ(places.at("price").box.x, 1);  // the first
  EXPECT_EQ(places.at("title").box.x, 4);  // its own name goes first
  EXPECT_EQ(places.at("title", "sale").box.x, 5);
  EXPECT_FALSE(places.has("card0/title"));
  resources::Drawing drawing(resources::FormLoginResourceManager, "Stall");
  EXPECT_EQ(drawing.of("card1").at("price").box.x, 2);
  EXPECT_EQ(drawing.of("card0").at("title").box.x, 4);
}
