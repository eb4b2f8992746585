/*
 * Writes tables of places into the sandbox and looks their rows up by name. A row holds a group,
 * which may be empty, a name that can include its parent before a slash, and then position and
 * size. Further rows tie numbers of the language to places.
 */
#include "engine/resources/Places.h"

#include "Sandbox.h"
#include "engine/resources/Drawing.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/FormLayoutArg.h"

using resources::Places;

struct PlacesTest : Sandbox {};

TEST_F(PlacesTest, EqualNamesAreDistinguishedByTheirGroup) {
  put("assets/places/Stall.txt",
      "\tcard0\t0\t0\t90\t90\t1\t1\n\tcard0/price\t1\t0\t9\t9\t1\t1\n\tcard1/price\t2\t0\t9\t9\t1\t1\n"
      "\tcard1/title\t3\t0\t9\t9\t1\t1\n\ttitle\t4\t0\t9\t9\t1\t1\nsale\ttitle\t5\t0\t9\t9\t1\t1\n");
  const Places& places = Places::of("Stall");
  EXPECT_EQ(places.at("card1/price").box.x, 2);
  EXPECT_EQ(places.at("price").box.x, 1);  // the first part with this name
  EXPECT_EQ(places.at("title").box.x, 4);  // an exact match comes first
  EXPECT_EQ(places.at("title", "sale").box.x, 5);
  EXPECT_FALSE(places.has("card0/title"));
  resources::Drawing drawing(resources::FormLoginResourceManager, "Stall");
  // A part is looked up below its parent first. card0 has no title, so the common one at 4 is
  // used, not that of card1 at 3.
  EXPECT_EQ(drawing.of("card1").at("price").box.x, 2);
  EXPECT_EQ(drawing.of("card0").at("title").box.x, 4);
}

TEST_F(PlacesTest, LanguageCanMoveItsTexts) {
  // The last three rows name a number, the place it changes and its usual value, so the difference
  // counts: LOGO_X = 90 moves the logo and both eyes by 90 - 100 = -10. EYE_X = 35 then adds 5 to
  // both eyes.
  put("assets/places/Lettered.txt",
      "\tlogo\t100\t50\t90\t90\t1\t1\n\tlogo/eye\t130.5\t60\t9\t9\t1\t1\nopen\teye\t10\t0\t9\t9\t1\t1\n"
      "\tprice\t0\t0\t80\t30\t1\t1\tstage\t40\tcenter middle\t#fff\n"
      "LOGO_X\tlogo\t-\tx\t100\nEYE_X\teye\tlogo\tx\t30\nPRICE\tprice\t-\tsize\t40\n");
  struct Case {
    std::map<std::string, int> numbers;
    double logo, eye, open, fontSize;
  };
  for (const Case& c :
       {Case{{}, 100, 130.5, 10, 40}, Case{{{"LOGO_X", 90}, {"PRICE", 30}}, 90, 120.5, 0, 30},
        Case{{{"EYE_X", 35}}, 90, 125.5, 5, 30}}) {  // the other numbers stay as they are
    texts::FormLayoutArg::readNumbers(c.numbers);
    const Places& places = Places::of("Lettered");
    EXPECT_EQ(places.at("logo").box.x, c.logo);
    EXPECT_EQ(places.at("eye").box.x, c.eye);
    EXPECT_EQ(places.at("eye", "open").box.x, c.open);
    EXPECT_EQ(places.at("price").fontSize, c.fontSize);
  }
  texts::FormLayoutArg::readNumbers({{"LOGO_X", 100}, {"EYE_X", 30}, {"PRICE", 40}});  // resets them for other tests
}
