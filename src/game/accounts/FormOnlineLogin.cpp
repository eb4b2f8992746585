#include "game/accounts/FormOnlineLogin.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/Toast.h"
#include "engine/input/KeyboardManager.h"
#include "engine/texts/Text.h"
#include "game/accounts/FormLogin.h"
#include "game/accounts/FormSetNickName.h"
#include "game/accounts/NetworkButtons.h"
#include "game/online/DeviceAccount.h"
#include "game/online/Login.h"
#include "game/social/Networks.h"
#include "rules/profile/Player.h"

namespace accounts {

using config::ConfigDynamic;
using online::Login;
using profile::Player;
using texts::Text;

namespace {

struct Row {
  const char *label, *field;  // their names in the drawing
  const std::string* title;
  bool masked = false;
  std::string (*initialText)() = nullptr;
};

// The name of the last account, or "" if it is the account of a network or a device. Players don't type the names of
// these accounts. They contain a "_", such as "77_google".
std::string lastTypedName() {
  std::string name = Player::localLastOnlineUserInfo();
  return name.find('_') == name.npos ? name : "";
}

const std::vector<Row> kRows[] = {
    {{"lblName", "userName", &Text::TEXT_LOGIN_USERNAME_TITLE, false, lastTypedName},
     {"lblPassword", "password", &Text::TEXT_LOGIN_PASSWORD_TITLE, true, Login::storedPassword}},
    {{"lblName", "Name", &Text::TEXT_LOGIN_USERNAME_TITLE},
     {"lblPassword", "Password", &Text::TEXT_LOGIN_PASSWORD_TITLE, true},
     {"lblConfirm", "Confirm", &Text::TEXT_LOGIN_PASSWORD_CONFIRM_TITLE, true},
     {"lblInviteCode", "InviteCode", &Text::TEXT_LOGIN_INVITE_CODE_TITLE, false, social::getFromInviteCode}}};

struct Note {
  const char* field;
  const std::string* text;
};
const std::vector<Note> kNotes[] = {
    {{"tips1", &Text::TEXT_ONLINE_USER_TIPS_1}, {"tips2", &Text::TEXT_ONLINE_USER_TIPS_2}},
    {{"tips3", &Text::TEXT_ONLINE_USER_TIPS_3},
     {"tips4", &Text::TEXT_ONLINE_USER_TIPS_4},
     {"tips5", &Text::TEXT_ONLINE_USER_TIPS_5},
     {"tips6", &Text::TEXT_ONLINE_USER_TIPS_6}}};

// Names in the drawing, for each page: the page itself, its button, the button's label, and the shaded tab that opens
// the other page.
constexpr const char *kStates[] = {"login", "register"}, *kButtons[] = {"Login", "Submit"},
                     *kLabels[] = {"Login_Zi", "Submit_Zi"}, *kTabShadows[] = {"YouBiaoTiYinYing", "ZuoBiaoTiYinYing"};

// The message that tells the player what is wrong with the entries, or null if they are valid.
const std::string* findError(const std::string& name, const std::string& password, const std::string& confirmation) {
  constexpr std::size_t kMinLength = 3;
  if (name.size() < kMinLength) return &Text::TEXT_LOGIN_USERNAME_ERROR;
  if (password.size() < kMinLength) return &Text::TEXT_LOGIN_PASSWORD_ERROR_1;
  return password == confirmation ? nullptr : &Text::TEXT_LOGIN_PASSWORD_ERROR_2;
}

}  // namespace

FormOnlineLogin::FormOnlineLogin(int page, profile::Network socialPlatform)
    : Window("formOnlineLogin"),
      page_(socialPlatform < 0 && page == Register ? Register : Login),
      canRegister_(socialPlatform < 0) {}

void FormOnlineLogin::build() {
  if (auto* title = FormLogin::getExistInstance()) title->setSnsButtonsVisible(false);
  for (const char* picture : {"Di", "BiaoTi", "BiaoTi_Zi2", "BiaoTi_Zi1", "ZuoXiaoRen"})
    drawing_.picture(*this, picture);
  holder_ = base::make<platform::Container>();
  addChild(holder_);
  bind(drawing_.group(*this, {"Cancle", "Cancle_Zi"}), [this] { hideInputsAndClose({}); });
  addQuickStart();
  if (ConfigDynamic::DISPLAY_SNS_BTNS_IN_LOGIN)
    addChild(
        base::make<NetworkButtons>(drawing_.at("networks"), base::ifAlive(scope_, [this] { handleLogin(2, false); })));
  input::KeyboardManager::regFuncSoft(this, platform::key::kEnter, base::handler(this, &FormOnlineLogin::submit));
  showPage(page_);
  inputs().show(false);  // the fields are hidden until the form has slid in
}

void FormOnlineLogin::addQuickStart() {
  if (!ConfigDynamic::IS_AUTO_LOGIN_OPEN) {
    drawing_.picture(*this, "YouXiaoRen");
    return;
  }
  auto device = drawing_.group(*this, {"BgAutoLogin", "autoLogin_Zi", "YouXiaoRen"});
  bind(device, [this] { confirmLoginByDevice(); }, input::Press::Fade);
  shakeTimer_.fired().add({scope_, [this, device] { input::DisplayUtil::shakeObj(scope_, device.get(), {}, {}); }});
  shakeTimer_.start();
}

void FormOnlineLogin::buildSheet(Page page) {
  Sheet& sheet = sheets_[page].emplace();
  sheet.view = base::make<platform::Container>();
  holder_->addChild(sheet.view);
  resources::Drawing drawing = drawing_.in(kStates[page]);
  const auto& rows = kRows[page];
  for (const Row& row : rows) {
    drawing.field(*sheet.view, row.label, *row.title);
    auto box = drawing.picture(*sheet.view, "ShuRuKuang");  // the drawing has this box only in the first row
    box->setY(box->y() + drawing.at(row.field).box.y - drawing.at(rows[0].field).box.y);
    auto& input = sheet.inputs.add(
        row.field, drawing.at(row.field), {.characters = "0-9a-zA-Z", .limit = 12, .masked = row.masked});
    if (row.initialText) input.setText(row.initialText());
  }
  for (const Note& note : kNotes[page]) drawing.field(*sheet.view, note.field, *note.text);
  bind(drawing.group(*sheet.view, {kButtons[page], kLabels[page]}), [this] { submit(); });
  bind(
      drawing.picture(*sheet.view, kTabShadows[page]),
      [this, other = page == Login ? Register : Login] {
        if (canRegister_) showPage(other);
      },
      input::Press::None);
}

void FormOnlineLogin::showPage(Page page) {
  page_ = page;
  if (!sheets_[page]) buildSheet(page);
  for (int each : {Login, Register})
    if (auto& sheet = sheets_[each]) {
      sheet->view->setVisible(each == page);
      sheet->inputs.show(each == page);
    }
}

// --- logging in ---

void FormOnlineLogin::submit() {
  // The Enter key calls this even while the form is closing or a question covers it.
  if (closing() || !stage()->input() || forms::FormConfirm::curConfirmNum()) return;
  const std::string &name = inputs().text(0), &password = inputs().text(1);
  if (const std::string* sentence = findError(name, password, page_ == Register ? inputs().text(2) : password)) {
    forms::toastOnce(*sentence);
    return;
  }
  online::LoginRequest request{.name = name, .password = password};
  if (page_ == Register) {
    request.kind = online::LoginRequest::New;
    request.inviteCode = inputs().text(3);
  }
  setWaiting(true);
  Login::login(request, base::ifAlive(scope_, [this](int logins) { handleLogin(logins, false); }));
}

// Asks for confirmation before the login if the player has a game in an account with a name, or only in the local slot.
// "Quick start" opens a different game, so the player could think that all progress is lost.
void FormOnlineLogin::confirmLoginByDevice() {
  const std::string name = lastTypedName();
  bool isGuest = name.empty() && !Player::localIsNew() && !online::DeviceAccount::hasPlayed();
  if (name.empty() && !isGuest) return loginByDevice();
  forms::FormConfirm::show(
      isGuest ? Text::TEXT_QUICK_START_GUEST_SAVE
              : texts::fill(Text::TEXT_QUICK_START_OTHER_SAVE, {{"[%name%]", name}}),
      {.yes = base::ifAlive(scope_, [this] { loginByDevice(); })});
}

void FormOnlineLogin::loginByDevice() {
  setWaiting(true);
  Login::loginByDevice(
      social::getFromInviteCode(), base::ifAlive(scope_, [this](int logins) { handleLogin(logins, true); }));
}

// "Quick start" sends the typed invite code, too. If the service rejects it, the player has to see the field to correct
// it.
std::optional<std::string> FormOnlineLogin::showInviteCode() {
  auto* form = getExistInstance();
  if (!form || !form->sheets_[Register]) return std::nullopt;
  std::string code = form->sheets_[Register]->inputs.text(3);
  if (!code.empty()) form->showPage(Register);
  return code;
}

void FormOnlineLogin::setWaiting(bool waiting) {
  if (waiting) forms::clearToasts();  // errors of the last attempt
  for (auto& sheet : sheets_)
    if (sheet) sheet->inputs.setTouchable(!waiting);
}

void FormOnlineLogin::handleLogin(int logins, bool device) {
  setWaiting(false);
  if (!logins) return;
  bool isNewDeviceAccount = device && logins < 2, isNewGame = Player::onlineUserData->curDifficultyMode() < 0;
  // An invite code only counts for a new game.
  bool isInviteCodeTooLate = !isNewGame && sheets_[Register] && !sheets_[Register]->inputs.text(3).empty();
  std::function<void()> next = [] { FormLogin::checkDifficultLogin(true); };
  if (isNewDeviceAccount) next = FormSetNickName::show;
  hideInputsAndClose([=] {
    if (!isNewDeviceAccount && !isInviteCodeTooLate) return next();
    forms::FormConfirm::show(
        isNewDeviceAccount ? Text::TEXT_QUICK_START_ONE_DEVICE : Text::TEXT_INVITE_CODE_TOO_LATE,
        {.yes = next, .no = next, .needBtnCancel = false});
  });
}

// --- closing ---

void FormOnlineLogin::hideInputsAndClose(std::function<void()> then) {
  inputs().show(false);
  close(std::move(then));
}

void FormOnlineLogin::onDisposed() {
  for (auto& sheet : sheets_) sheet.reset();
  if (auto* title = FormLogin::getExistInstance()) title->setSnsButtonsVisible(true);
  Window::onDisposed();
}

}  // namespace accounts
