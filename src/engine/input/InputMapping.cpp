// Events only record which keys are held. Once a frame, before all hooks, this is compared with the last
// frame. A key that is pressed and released between two frames counts as pressed for one frame, and as newly
// pressed if it was down in the last one.
#include "engine/input/InputMapping.h"

#include "engine/data/ContentRecord.h"
#include "engine/data/Library.h"
#include "engine/data/Log.h"

namespace {

constexpr int PlayerCount = 6;
constexpr float Pressed = 0.5f;    // how far an axis must be pushed to count as a button
constexpr float DeadZone = 0.24f;  // sticks may come to rest this far from their centre
constexpr double ShortPress = 2.0; // s; players with slow hands need more than half a second

// Entries of content. The records in their lists are named after their action.
struct ActionEntry {
    int number = -1;
    FIELDS(ActionEntry, number)
};
struct KeyEntry {
    EntryName<"action"> name;
    Key code = Key::None;
    int sign = 1;
    FIELDS(KeyEntry, name, code, sign)
};
struct KeyMapEntry {
    int category = 0, requiredCategory = 0;
    std::vector<KeyEntry> key;
    FIELDS(KeyMapEntry, category, requiredCategory, key)
};
template <class Element>
struct PadEntry {
    EntryName<"action"> name;
    Element is = Element::Count;
    float sign = 1.0f;
    FIELDS(PadEntry, name, is, sign)
};
struct PadMapEntry {
    std::string guid;
    std::vector<PadEntry<PadButton>> button;
    std::vector<PadEntry<PadAxis>> axis;
    FIELDS(PadMapEntry, guid, button, axis)
};
const ContentKind<ActionEntry> actionEntries("action");
const ContentKind<KeyMapEntry> keyMapEntries("keymap");
const ContentKind<PadMapEntry> padMapEntries("padmap");

// Returns 0 while the stick is in its dead zone. This depends on both axes of the stick, so that it can also
// point in directions close to an axis.
float ValueOf(const Pad& pad, int axis)
{
    const float value = pad.axes[size_t(axis)];
    const bool isStick = axis < int(PadAxis::LeftTrigger);
    const float other = isStick ? pad.axes[size_t(axis ^ 1)] : 0.0f;
    return glm::length(Vec2(value, other)) < DeadZone ? 0.0f : value;
}

template <class Entry>
Entry Read(std::string_view kind, const std::string& name)
{
    Entry entry;
    ReadFields(*Library::Find(kind, name), entry);
    return entry;
}

} // namespace

InputMapping::InputMapping(World& home) : world(home)
{
    players.resize(PlayerCount);
    for (int i = 0; i < PlayerCount; ++i) {
        players[size_t(i)].id = i;
        players[size_t(i)].mapping = this;
    }
    system.id = -1;
    system.mapping = this;
    players.front().isPlaying = true;
    players.front().hasKeyboard = true;
    system.hasKeyboard = true;
    ReadContent();
    world.At(Stage::Input, [this] { Advance(); });
}

void InputMapping::ReadContent()
{
    for (const std::string& name : Library::Names("action"))
        actionNames.emplace_back(name, Read<ActionEntry>("action", name).number);
    for (InputPlayer& player : players)
        player.LoadDefaultKeyboardMaps();
    system.LoadDefaultKeyboardMaps();
    for (const std::string& name : Library::Names("padmap")) {
        const auto entry = Read<PadMapEntry>("padmap", name);
        PadMap& map = padMaps.emplace_back(PadMap{entry.guid, {}});
        for (auto& button : entry.button)
            if (button.is < PadButton::Count)
                map.elements.push_back({ActionNumber(button.name), int(button.is), 0, button.sign});
        for (auto& axis : entry.axis)
            if (axis.is < PadAxis::Count)
                map.elements.push_back({ActionNumber(axis.name), -1, int(axis.is), axis.sign});
    }
}

void InputPlayer::LoadDefaultKeyboardMaps()
{
    const std::vector<KeyboardMap> before = std::move(keyboardMaps);
    keyboardMaps.clear();
    for (const std::string& name : Library::Names("keymap")) {
        const auto entry = Read<KeyMapEntry>("keymap", name);
        KeyboardMap& map = keyboardMaps.emplace_back();
        map.category = entry.category;
        map.requiredCategory = entry.requiredCategory;
        map.isEnabled = before.empty() ? id <= 0 : before[keyboardMaps.size() - 1].isEnabled;
        for (const KeyEntry& key : entry.key) {
            const Key code = mapping->keyInPlaceOf ? mapping->keyInPlaceOf(key.code) : key.code;
            map.elements.push_back({mapping->ActionNumber(key.name), code, key.sign, true, key.code});
        }
    }
}

InputPlayer* InputMapping::Find(int id)
{
    return id >= 0 && id < int(players.size()) ? &players[size_t(id)] : nullptr;
}

int InputMapping::ActionNumber(std::string_view name) const
{
    for (auto& [known, number] : actionNames)
        if (known == name)
            return number;
    if (std::find(unknownNames.begin(), unknownNames.end(), name) == unknownNames.end()) {
        unknownNames.emplace_back(name);
        Log::Error("There is no input action {0}", name);
    }
    return -1;
}

Key InputMapping::FirstKeyPressed() const
{
    for (size_t key = 1; key < keys.size(); ++key)
        if (keys[key] && !keysBefore[key])
            return Key(key);
    return Key::None;
}

Pad* InputMapping::FindPad(int id)
{
    auto found = std::find_if(pads.begin(), pads.end(), [id](const Pad& pad) { return pad.id == id; });
    return found == pads.end() ? nullptr : &*found;
}

InputPlayer* InputMapping::OwnerOf(int pad)
{
    for (InputPlayer& player : players)
        if (std::find(player.pads.begin(), player.pads.end(), pad) != player.pads.end())
            return &player;
    return nullptr;
}

void InputMapping::Exchange(InputPlayer& one, InputPlayer& other)
{
    std::swap(one.hasKeyboard, other.hasKeyboard);
    std::swap(one.sharesKeyboard, other.sharesKeyboard);
    std::swap(one.lostPad, other.lostPad);
    std::swap(one.pads, other.pads);
    std::swap(one.keyboardMaps, other.keyboardMaps);
    std::swap(one.actions, other.actions); // so that held buttons stay held
}

InputPlayer& InputMapping::PlayerFor(const Pad& newPad)
{
    const auto find = [this](auto takes) { return std::find_if(players.begin(), players.end(), takes); };
    const auto hasLostIt = [&](const InputPlayer& player) {
        const std::optional<LostPad>& lost = player.lostPad;
        // The guid depends on the kind of connection, the serial number doesn't.
        return lost && lost->serial == newPad.serial && (!lost->serial.empty() || lost->guid == newPad.guid);
    };
    // Without serial numbers, several players may have lost an equal pad.
    const bool isKnown = std::ranges::any_of(players, hasLostIt);
    const auto mayTake = [&](const InputPlayer& player) {
        return isKnown ? hasLostIt(player) : player.lostPad.has_value();
    };
    double last = 0.0;
    for (const InputPlayer& player : players)
        if (mayTake(player))
            last = std::max(last, player.lostPad->time);
    // The pads of one receiver are lost within a second. They return in the order of their players.
    auto taker = find([&](auto& player) { return mayTake(player) && player.lostPad->time > last - 1.0; });
    if (taker == players.end())
        taker = find([](auto& player) { return player.pads.empty() && !player.sharesKeyboard; });
    return taker == players.end() ? players.front() : *taker;
}

// Returns the pad that seems to be this one, now connected by a cable instead of Bluetooth; null if there is
// none. The new connection can appear shortly before the old one ends.
Pad* InputMapping::FindByCable(const Pad& gone)
{
    constexpr std::string_view usb = "0300", bluetooth = "0500"; // how a guid begins
    for (Pad& pad : pads)
        if (gone.guid.starts_with(bluetooth) && pad.guid.starts_with(usb) && pad.id > gone.id &&
            world.clock.real < pad.newUntil)
            return &pad;
    return nullptr;
}

void InputMapping::Rumble(int pad, float strength)
{
    Pad* known = FindPad(pad);
    if (known && known->canRumble && onRumble && (!known->isUnused || strength <= 0.0f))
        onRumble(pad, std::clamp(strength, 0.0f, 1.0f));
}

void InputMapping::KeyChanged(Key key, bool down)
{
    if (size_t(key) >= keys.size())
        return;
    tapped[size_t(key)] |= down && !held[size_t(key)];
    held[size_t(key)] = down;
    if (down)
        lastUsed = InputKind::Keys;
}

void InputMapping::LayoutChanged(const std::vector<std::pair<Key, Key>>& renamed)
{
    for (auto* states : {&held, &tapped, &keys}) {
        const auto before = *states;
        for (auto [old, now] : renamed)
            (*states)[size_t(old)] = false;
        for (auto [old, now] : renamed)
            (*states)[size_t(now)] = before[size_t(old)];
        (*states)[size_t(Key::None)] = false; // keys that have no code in this layout
    }
    if (onLayoutChanged)
        onLayoutChanged();
}

void InputMapping::PadConnected(int id, std::string_view guid, std::string_view name, bool canRumble,
                                std::string_view serial)
{
    if (FindPad(id))
        return;
    Pad& pad = pads.emplace_back();
    pad.id = id;
    pad.guid = guid;
    pad.serial = serial;
    pad.name = name;
    pad.canRumble = canRumble;
    InputPlayer& player = PlayerFor(pad);
    constexpr double ChangeTime = 5.0; // longest time in which a pad changes from Bluetooth to a cable
    pad.replaced = std::exchange(player.lostPad, std::nullopt);
    if (!pad.replaced || pad.replaced->time + ChangeTime < world.clock.real)
        pad.newUntil = world.clock.real + ChangeTime;
    player.pads.push_back(id);
    system.pads.push_back(id);
    if (onConnected)
        onConnected(pad, player);
}

void InputMapping::PadDisconnected(int id)
{
    Pad* known = FindPad(id);
    if (!known)
        return;
    Pad gone = *known;
    std::erase_if(pads, [id](const Pad& pad) { return pad.id == id; });
    std::erase(system.pads, id);
    if (InputPlayer* player = OwnerOf(id)) {
        std::erase(player->pads, id);
        if (Pad* same = player->pads.empty() ? FindByCable(gone) : nullptr) {
            same->newUntil = 0.0;
            if (InputPlayer* other = OwnerOf(same->id)) {
                std::erase(other->pads, same->id);
                other->lostPad = same->replaced;
            }
            player->pads.push_back(same->id);
        } else if (player->pads.empty()) {
            player->lostPad = {gone.guid, gone.serial, world.clock.real};
        }
        if (onDisconnected)
            onDisconnected(gone, *player);
    }
}

void InputMapping::PadButtonChanged(int id, PadButton button, bool down)
{
    if (Pad* pad = FindPad(id)) {
        pad->tapped[size_t(button)] |= down && !pad->held[size_t(button)];
        pad->held[size_t(button)] = down;
        if (down) {
            lastUsed = InputKind::Pad;
            pad->isUnused = false;
        }
    }
}

void InputMapping::PadAxisChanged(int id, PadAxis axis, float value)
{
    if (Pad* pad = FindPad(id)) {
        pad->axes[size_t(axis)] = std::clamp(value, -1.0f, 1.0f);
        if (std::abs(value) > Pressed) {
            lastUsed = InputKind::Pad;
            pad->isUnused = false;
        }
    }
}

void InputMapping::LoseFocus()
{
    held.fill(false);
    for (Pad& pad : pads) {
        pad.held.fill(false);
        pad.axes.fill(0.0f);
        Rumble(pad.id, 0.0f);
    }
    // This doesn't count as a release by the player, which would throw the disc that they aim.
    for (InputPlayer& player : players)
        for (InputPlayer::Action& action : player.actions)
            action.isDown = false;
}

void InputMapping::Advance()
{
    for (size_t key = 0; key < keys.size(); ++key) {
        keysBefore[key] = keys[key] && !tapped[key];
        keys[key] = held[key] || tapped[key];
    }
    tapped.fill(false);
    for (Pad& pad : pads) {
        pad.hasNewPress = false;
        for (size_t button = 0; button < pad.buttons.size(); ++button) {
            pad.before[button] = pad.buttons[button] && !pad.tapped[button];
            pad.buttons[button] = pad.held[button] || pad.tapped[button];
            pad.hasNewPress |= pad.buttons[button] && !pad.before[button];
        }
        pad.tapped.fill(false);
        const InputPlayer* owner = OwnerOf(pad.id);
        pad.isUnused |= owner && owner->hasKeyboard && lastUsed != InputKind::Pad;
    }
    for (InputPlayer& player : players)
        Advance(player);
    Advance(system);
}

// A kind of pad that has maps of its own doesn't use the general ones.
bool InputMapping::IsFor(const PadMap& map, const Pad& pad) const
{
    bool hasOwn = std::any_of(padMaps.begin(), padMaps.end(),
                              [&](auto& known) { return known.guid == pad.guid && !known.guid.empty(); });
    return hasOwn ? map.guid == pad.guid : map.guid.empty();
}

std::optional<PadButton> InputMapping::ButtonFor(const Pad& pad, int action, int sign) const
{
    for (const PadMap& map : padMaps)
        if (IsFor(map, pad))
            for (const PadElement& element : map.elements)
                if (element.action == action && element.button >= 0 && element.sign * float(sign) >= 0.0f)
                    return PadButton(element.button);
    return std::nullopt;
}

void InputMapping::Advance(InputPlayer& player)
{
    for (auto& [name, number] : actionNames) {
        auto known = std::find_if(player.actions.begin(), player.actions.end(),
                                  [number = number](auto& action) { return action.number == number; });
        if (known == player.actions.end())
            known = player.actions.insert(player.actions.end(), InputPlayer::Action{number});

        float axis = 0.0f;
        bool isDown = false, isStillDown = false;
        if (player.hasKeyboard) {
            for (const KeyboardMap& map : player.keyboardMaps) {
                if (!player.Uses(map))
                    continue;
                for (const KeyElement& element : map.elements) {
                    if (element.action == number && element.isEnabled && IsKeyDown(element.code)) {
                        axis += float(element.sign);
                        isDown |= element.sign > 0; // as on a pad, the positive direction is the button
                        isStillDown |= element.sign > 0 && !WasKeyPressed(element.code);
                    }
                }
            }
        }
        for (const Pad& pad : pads) {
            if (std::find(player.pads.begin(), player.pads.end(), pad.id) == player.pads.end())
                continue;
            for (const PadMap& map : padMaps) {
                if (!IsFor(map, pad))
                    continue;
                for (const PadElement& element : map.elements) {
                    if (element.action != number)
                        continue;
                    float value = element.button >= 0 ? float(pad.buttons[size_t(element.button)])
                                                      : ValueOf(pad, element.axis);
                    axis += value * element.sign;
                    if (value * element.sign > Pressed) {
                        isDown = true;
                        isStillDown |= element.button < 0 || pad.before[size_t(element.button)];
                    }
                }
            }
        }
        InputPlayer::Action& action = *known;
        action.axis = std::clamp(axis, -1.0f, 1.0f);
        action.wasReleased = action.isDown && !isStillDown && !action.isForMenu;
        // After a slow frame, the release may be long past. So the press is measured until the last frame
        // that saw it.
        action.wasShort = action.wasReleased && action.seenAt - action.pressedAt <= ShortPress;
        action.wasDown = action.isDown && isStillDown;
        action.isDown = isDown;
        if (isDown && !action.wasDown) {
            action.pressedAt = world.clock.real;
            action.isForMenu = false;
        }
        if (isDown)
            action.seenAt = world.clock.real;
    }
}

const InputPlayer::Action* InputPlayer::Find(int number) const
{
    for (const Action& action : actions)
        if (action.number == number)
            return &action;
    return nullptr;
}

bool InputPlayer::GetButton(int action) const
{
    const Action* found = Find(action);
    return found && found->isDown;
}

bool InputPlayer::GetButtonDown(int action) const
{
    const Action* found = Find(action);
    return found && found->isDown && !found->wasDown;
}

bool InputPlayer::GetButtonInPlay(int action) const
{
    const Action* found = Find(action);
    return found && found->isDown && !found->isForMenu;
}

bool InputPlayer::GetButtonUp(int action) const
{
    const Action* found = Find(action);
    return found && found->wasReleased;
}

bool InputPlayer::GetShortPress(int action) const
{
    const Action* found = Find(action);
    return found && found->wasShort;
}

float InputPlayer::GetAxis(int action) const
{
    const Action* found = Find(action);
    return found ? found->axis : 0.0f;
}

bool InputPlayer::GetButton(std::string_view action) const
{
    return GetButton(mapping->ActionNumber(action));
}
bool InputPlayer::GetButtonDown(std::string_view action) const
{
    return GetButtonDown(mapping->ActionNumber(action));
}
bool InputPlayer::GetButtonInPlay(std::string_view action) const
{
    return GetButtonInPlay(mapping->ActionNumber(action));
}
bool InputPlayer::GetShortPress(std::string_view action) const
{
    return GetShortPress(mapping->ActionNumber(action));
}
float InputPlayer::GetAxis(std::string_view action) const
{
    return GetAxis(mapping->ActionNumber(action));
}

bool InputPlayer::GetAnyButtonDown() const
{
    if (hasKeyboard && mapping->FirstKeyPressed() != Key::None)
        return true;
    return std::any_of(pads.begin(), pads.end(), [this](int id) {
        const Pad* pad = mapping->FindPad(id);
        return pad && pad->hasNewPress;
    });
}

void InputPlayer::GivePressToMenu()
{
    for (Action& action : actions)
        action.isForMenu |= action.isDown && !action.wasDown;
}

const KeyboardMap* InputPlayer::FindKeyboardMap(int category) const
{
    for (const KeyboardMap& map : keyboardMaps)
        if (map.category == category)
            return &map;
    return nullptr;
}

KeyboardMap* InputPlayer::FindKeyboardMap(int category)
{
    return const_cast<KeyboardMap*>(std::as_const(*this).FindKeyboardMap(category));
}

bool InputPlayer::Uses(const KeyboardMap& map) const
{
    const KeyboardMap* other = map.requiredCategory != 0 ? FindKeyboardMap(map.requiredCategory) : nullptr;
    return hasKeyboard && map.isEnabled && (!other || other->isEnabled);
}

void InputPlayer::EnableKeyboardMaps(int category, bool enabled)
{
    for (KeyboardMap& map : keyboardMaps)
        if (map.category == category)
            map.isEnabled = enabled;
}
