/** The cards of the gateways: their lights, what is plugged in, and what can be made to go wrong with them. */
import { CODES } from '../../www/modules/gateway/wire';
import { CFG } from '../../www/script/core/config';
import { own } from '../../www/script/core/own';
import type { SimulatedGateway } from '../gateway/gateway';
import { fail, Refusal } from '../gateway/refusal';
import { pressReset } from '../gateway/reset-button';
import { comingTrouble, prepareTrouble, troubles } from '../gateway/trouble';
import { updateTroubles } from '../gateway/updating';
import type { Home } from '../home';
import { isNewest, newestFirmware, olderFirmware } from '../services/updates';
import type { Check, GatewayCard } from './model';

const SLOW = 4000;
/**
 * The keys are also what gateway.sticks holds and what the page sends as the name of a change, so
 * none may equal a key of SWITCHES or a change such as power.
 */
const STICKS: Record<string, string> = { enocean: 'EnOcean stick', zigbee: 'Zigbee stick', zwave: 'Z-Wave stick' };

/**
 * One thing that can be turned on and off at a gateway. Nothing remembers the position: the card
 * asks is each time, so turn has to alter just what is reads.
 */
interface Switch {
  label: string;
  hint: string;
  is(gateway: SimulatedGateway): boolean;
  turn(gateway: SimulatedGateway, on: boolean): void;
}

const SWITCHES: Record<string, Switch> = {
  outdated: {
    label: 'Old firmware',
    hint: 'The app offers the new one when it starts',
    is: (gateway) => !isNewest(gateway),
    // Picks one of the two functions first and then calls it with the gateway, whose firmware
    // becomes the result.
    turn: (gateway, on) => void Object.assign(gateway, { firmware: (on ? olderFirmware : newestFirmware)(gateway) }),
  },
  locked: {
    label: 'Locked',
    hint: 'Changes want its PIN first',
    is: (gateway) => gateway.isLocked,
    turn: (gateway, on) => void Object.assign(gateway, { isLocked: on }),
  },
  slow: {
    label: 'Late answers',
    hint: 'It takes four seconds for each',
    is: (gateway) => gateway.delay > 0,
    // Any delay above 0 reads as on, and turning off puts it back to exactly 0.
    turn: (gateway, on) => void Object.assign(gateway, { delay: on ? SLOW : 0 }),
  },
  lost: {
    label: 'Lost answers',
    hint: 'It obeys, and the app never hears of it',
    is: (gateway) => gateway.losesAnswers,
    turn: (gateway, on) => void Object.assign(gateway, { losesAnswers: on }),
  },
  moved: {
    label: 'Another address',
    hint: 'A new one, which the app has to find',
    is: (gateway) => gateway.hasMoved,
    turn: (gateway, on) => void Object.assign(gateway, { hasMoved: on }),
  },
  recovery: {
    label: 'Recovery',
    hint: 'Waits for a restart after a failed update',
    is: (gateway) => gateway.isInRecovery,
    turn: (gateway, on) => void Object.assign(gateway, { isInRecovery: on }),
  },
};

/** By the rule that arms it. */
const ALARMS: Record<string, string> = { 9997: 'Alarm: presence mode', 9999: 'Alarm: absence mode' };
/** Those that people switch. */
function rulesOf({ records }: SimulatedGateway): Check[] {
  // Returning an empty array drops a record from the list, which is how records that are neither
  // alarms nor of type rule stay off the card.
  return [...records.rle].flatMap(([id, rule]) => {
    // Object() turns null or undefined into an empty object, so an empty record is passed over
    // instead of throwing.
    const { type, name = id, active } = Object(rule);
    // Number() lets 1 and '1' both count as on.
    const isOn = Number(active) === 1;
    const alarm = own(ALARMS, id);
    // Alarms are recognised by id before the type is looked at. The id goes out as name, and the
    // page's rule change needs an id for switchRule.
    if (alarm) return { name: id, label: alarm, hint: 'Stays off while a door or window is open', isOn };
    return type === 'rule' ? { name: id, label: String(name), isOn } : [];
  });
}

// The light

/** By the number in which the app sends them. */
const COLOURS: Record<string, string> = {
  '00': 'off',
  '01': 'green',
  '02': 'blue',
  '03': 'red',
  '04': 'yellow',
  '05': 'white',
  '06': 'purple',
  '07': 'cyan',
};

/**
 * The first state that applies wins, so the order is the rule. A gateway that is starting as an
 * access point flashes orange; once started it shines orange steadily, and being switched off
 * hides everything else. Only when none applies does its own light count: '03' gives red, '00'
 * off, and an unlisted number green.
 */
function ledOf(gateway: SimulatedGateway): GatewayCard['led'] {
  const { isSilent, isStarting, isAccessPoint, isInRecovery, light } = gateway;
  const led = (colour: string, says: string, isFlashing = false) => ({ colour, says, isFlashing });
  if (isSilent) return led('off', 'Switched off: it answers nobody, and its rules rest');
  if (isStarting) return led(isAccessPoint ? 'orange' : 'green', 'Starts, or joins a network', true);
  if (isAccessPoint) return led('orange', 'Has a network of its own and waits to be set up');
  if (isInRecovery) return led('red', 'Recovery mode');
  const colour = COLOURS[light] ?? 'green';
  return led(colour, colour === 'off' ? 'Works, with its light off' : 'Works');
}

/**
 * Looks the hardware version up among the app's known gateways, with a fixed name for one that
 * isn't there.
 */
const modelOf = (hwv: string): string =>
  Object.values(CFG.gateways).find(({ version }) => version === hwv)?.name ?? 'UXA Gateway K2';

/**
 * Takes a whole entry of home.gateways, because the key must reach the page: changeGateway finds
 * the gateway by it again.
 */
function cardOf([key, gateway]: [string, SimulatedGateway]): GatewayCard {
  const { about, ip, pin, firmware } = gateway;
  return {
    key,
    name: about.name,
    model: `${modelOf(about.hwv)}, firmware ${firmware}`,
    facts: [ip, `PIN ${pin}`, about.mac],
    led: ledOf(gateway),
    isOn: !gateway.isSilent,
    password: gateway.password ?? '',
    switches: Object.entries(SWITCHES).map(([name, { label, hint, is }]) => ({ name, label, hint, isOn: is(gateway) })),
    sticks: Object.entries(STICKS).map(([name, label]) => ({ name, label, isOn: gateway.sticks.has(name) })),
    rules: rulesOf(gateway),
    troubles,
    trouble: comingTrouble(gateway) ?? '',
    updateTroubles: [...updateTroubles],
    updateTrouble: gateway.update.trouble ?? '',
  };
}

export const gatewaysOf = (home: Home): GatewayCard[] => Object.entries(home.gateways).map(cardOf);

/** What the page asks for, by name; each gets the value that was set. */
const CHANGES: Record<string, (gateway: SimulatedGateway, value: unknown) => void> = {
  ...Object.fromEntries(
    Object.entries(SWITCHES).map(([name, { turn }]) => [
      name,
      (gateway: SimulatedGateway, on: unknown) => turn(gateway, on === true),
    ]),
  ),
  ...Object.fromEntries(
    Object.keys(STICKS).map((name) => [
      name,
      ({ sticks }: SimulatedGateway, on: unknown) => void (on === true ? sticks.add(name) : sticks.delete(name)),
    ]),
  ),
  // Only an exact true switches on. The silence ends before rest is called, and its result isn't
  // waited for.
  power: (gateway, on) => {
    gateway.isSilent = on !== true;
    if (on === true) void gateway.rest();
  },
  // The value is an object with id and on; a missing one becomes an empty object. The check for
  // isAway comes before the rule is touched.
  rule({ automation, isAway }, value) {
    const { id, on } = Object(value);
    if (isAway) fail(CODES.noAnswer, 'no phone can reach the gateway');
    automation.switchRule(String(id), on === true);
  },
  // Empty text removes the password by storing null, which the card shows as empty text again.
  password: (gateway, value) => void Object.assign(gateway, { password: String(value) || null }),
  trouble: (gateway, value) => prepareTrouble(gateway, String(value)),
  updateTrouble: ({ update }, value) => {
    update.trouble = updateTroubles.find((trouble) => trouble === value);
  },
  // Any value but 'red' counts as orange. The change reports success without waiting for what
  // pressReset returns.
  reset: (gateway, value) => void pressReset(gateway, value === 'red' ? 'red' : 'orange'),
};

/**
 * Returns false for an unknown gateway, an unknown change or a refusal, which the page gets as
 * status 400.
 */
export function changeGateway({ gateways }: Home, key: unknown, name: unknown, value: unknown): boolean {
  const gateway = own(gateways, key);
  const change = own(CHANGES, name);
  if (!gateway || !change) return false;
  try {
    // Called without await, so the catch below sees only what is thrown during the call itself.
    change(gateway, value);
    return true;
  } catch (error) {
    // As when an alarm is to be armed while a window is open.
    if (error instanceof Refusal) return false;
    // Anything but a refusal goes on to the caller, so that a fault isn't reported as a setting
    // the gateway declined.
    throw error;
  }
}
