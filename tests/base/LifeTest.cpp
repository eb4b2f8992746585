/*
 * Checks what the base types promise when things end or change at awkward moments: objects that
 * are being destroyed, listeners that are gone, lists that change during their own iteration, and
 * parts of a join that are dropped. The last two tests cover `Value`, its conversions and the
 * independence of its copies.
 */
#include <gtest/gtest.h>

#include "base/Handler.h"
#include "base/Join.h"
#include "base/Random.h"
#include "base/Value.h"

using namespace base;

namespace {

struct Listener : Object {
  void handle() { ++calls; }
  void handleValue(const Value& value) { last = value; }
  int calls = 0;
  Value last;
};

struct Parent : Object {
  // A virtual call in the constructor of `Parent` would reach `Parent::hook` and leave "base". The
  // override can only run if `make` calls this once the whole object exists.
  void onCreate() override { hook(); }
  virtual void hook() { name = "base"; }
  std::string name;
};
struct Child : Parent {
  void hook() override { name = "derived"; }
};

}  // namespace

TEST(Life, OnCreateCanCallOverridesOfDerivedClasses) { EXPECT_EQ(make<Child>()->name, "derived"); }

TEST(Life, WeakReferencesAreEmptyDuringDestruction) {
  struct SelfObserver : Object {
    Weak<SelfObserver> self;
    // Points outside the object, since the test reads the result after the object is gone.
    bool* seen;
    ~SelfObserver() override {
      *seen = bool(self.lock());
      Ref<SelfObserver> late(this);  // a reference made within the destructor does no harm
    }
  };
  // Starts as true, so the test also fails if the destructor never runs.
  bool seen = true;
  auto observer = make<SelfObserver>();
  observer->seen = &seen;
  observer->self = observer;
  Weak<SelfObserver> weak = observer;
  observer = nullptr;
  EXPECT_FALSE(seen);
  EXPECT_FALSE(weak);
}

TEST(Handler, ComparesObjectAndMethod) {
  auto a = make<Listener>(), b = make<Listener>();
  Signal<const Value&> signal;
  EXPECT_TRUE(signal.add(handler(a.get(), &Listener::handle)));
  EXPECT_FALSE(signal.add(handler(a.get(), &Listener::handle)));
  EXPECT_TRUE(signal.add(handler(a.get(), &Listener::handleValue)));
  EXPECT_TRUE(signal.add(handler(b.get(), &Listener::handle)));
  // Both methods of `a` hear the 7. After `handle` is removed, only `handleValue` hears the 8, so
  // `calls` stays at 1 while `last` moves on.
  signal.send(7);
  EXPECT_TRUE(signal.remove(handler(a.get(), &Listener::handle)));
  b = nullptr;  // a deleted listener isn't called
  signal.send(8);
  EXPECT_EQ(a->calls, 1);
  EXPECT_EQ(a->last.integer(), 8);
}

TEST(Handler, FunctionsAreNotCalledAfterTheirScopeHasEnded) {
  int calls = 0;
  Scope scope;
  Signal<> signal;
  signal.add(Handler<>(scope, [&] { ++calls; }));
  signal.send();
  scope.end();
  signal.send();
  EXPECT_EQ(calls, 1);
}

TEST(Handler, FunctionsOfEndedScopesAreReleased) {
  Signal<> signal;
  auto held = make<Listener>();
  Weak<Listener> weak = held;
  Scope scope;
  // The function now owns the only strong reference. Ending the scope doesn't release it yet; the
  // next `add` does, as the two checks of `weak` show.
  signal.add(Handler<>(scope, [held = std::move(held)] { held->handle(); }));
  scope.end();
  EXPECT_TRUE(weak);
  signal.add(Handler<>(Scope::program(), [] {}));
  EXPECT_FALSE(weak);
}

// Iterates over 1, 2 and 3. While it is at 1, it removes 2 and adds 4. Returns the entries that it visits.
template <AddedEntries added, RemovedEntries removed>
std::vector<int> visitedEntries() {
  ReentrantList<int, added, removed> list;
  for (int i : {1, 2, 3}) list.add(i);
  std::vector<int> seen;
  list.each([&](int i) {
    seen.push_back(i);
    if (i == 1) {
      list.remove(2);
      list.add(4);
    }
  });
  return seen;
}

TEST(ReentrantList, SurvivesChangesByItsCallbacks) {
  using V = std::vector<int>;
  // In all three cases 2 is removed before its turn and 4 is added during the pass. `Wait` leaves
  // 4 out of this pass, `Join` visits it at the end, and `StillCalled` visits 2 although it has
  // been removed.
  EXPECT_EQ((visitedEntries<AddedEntries::Wait, RemovedEntries::Skipped>()), (V{1, 3}));
  EXPECT_EQ((visitedEntries<AddedEntries::Join, RemovedEntries::Skipped>()), (V{1, 3, 4}));
  EXPECT_EQ((visitedEntries<AddedEntries::Wait, RemovedEntries::StillCalled>()), (V{1, 2, 3}));

  // Each visited screen replaces itself with a new one at the end of the list. The iteration must end nevertheless,
  // whether this screen is alone in the list or beside one that stays.
  for (bool alone : {true, false}) {
    ReentrantList<int, AddedEntries::Join> screens;
    screens.add(1);
    if (!alone) screens.add(0);
    int built = 1;
    screens.each([&](int i) {
      // Alone, 1 is replaced by 2 and the pass ends, so `built` is 2. Beside 0, the pass goes on
      // to 2, which is replaced by 3, and ends there. The limit of 100 turns an endless iteration
      // into a failed check.
      if (i && built < 100) {
        screens.remove(i);
        screens.add(++built);
      }
    });
    EXPECT_EQ(built, alone ? 2 : 3);
  }

  auto* list = new ReentrantList<int>;
  list->add(1);
  list->add(2);
  int calls = 0;
  list->each([&](int) {
    ++calls;
    // The list dies while it iterates, so `each` must stop without touching it again, and 2 is
    // never visited. A second call would delete a null pointer, which does nothing, and show up in
    // `calls`.
    delete std::exchange(list, nullptr);
  });
  EXPECT_EQ(calls, 1);
}

TEST(Join, CountsEachPartOnceEvenIfItIsDropped) {
  int done = 0;
  Join join(Scope::program(), "test", [&] { ++done; });
  auto good = join.part("good");
  {
    auto dropped = join.part("dropped");
  }
  good(true);
  good(true);
  EXPECT_EQ(done, 0);
  // Both parts are finished by now, one by its first call and the other by being dropped, but the
  // join waits for `go` before it reports.
  join.go();
  EXPECT_EQ(done, 1);
}

TEST(Value, ConvertsBetweenTypesAndKeepsTheOrderOfFields) {
  // Fractions are cut towards zero, so -3.9 gives -3, and text that isn't a number gives 0.
  // 9007199254740993 is 2^53 + 1, which a double can't hold, so integers must not pass through
  // one.
  struct Case {
    Value value;
    std::int64_t integer;
    std::string text;
  } cases[] = {{"12", 12, "12"}, {-3.9, -3, "-3.9"}, {true, 1, "true"},
               {"x", 0, "x"},    {Value(), 0, ""},   {9007199254740993, 9007199254740993, "9007199254740993"},
               {5.0, 5, "5"}};
  for (auto& c : cases) {
    EXPECT_EQ(c.value.integer(), c.integer);
    EXPECT_EQ(c.value.text(), c.text);
  }

  Value record = Value::record();
  // The keys go in from "key40" down to "key1", so the second is "key39"; sorted by name it would
  // be "key10". "key7" comes after the removed "key20" and must still be found.
  for (int i = 40; i > 0; --i) record.set("key" + std::to_string(i), i);
  record.remove("key20");
  EXPECT_EQ(record.fields()[1].first, "key39");
  EXPECT_EQ(record["key7"].integer(), 7);
  EXPECT_FALSE(record.has("key20"));
}

TEST(Value, ChangesOnlyThisCopy) {
  const Value original = Value::record({{"list", Value::list({1, 2})}, {"a", 1}});
  const std::function<void(Value&)> changes[] = {
      [](Value& record) { record.set("a", 2); }, [](Value& record) { record.remove("a"); },
      [](Value& record) { record.set("self", record); },
      [](Value& record) {
        // This is a copy, so the record's own list keeps its 2 entries until it is set again. The
        // copy goes from 1, 2, 3 to 0, 2, 3 and then to 0, 3.
        Value list = record["list"];
        list.push(3);
        EXPECT_EQ(record["list"].size(), 2u);
        list.set(std::size_t(0), 0);
        list.remove(1);
        EXPECT_EQ(list, Value::list({0, 3}));
        record.set("list", list);
      }};
  for (const auto& change : changes) {
    Value changed = original;
    change(changed);
    EXPECT_FALSE(changed == original);
    EXPECT_EQ(original, Value::record({{"list", Value::list({1, 2})}, {"a", 1}}));
  }
}
