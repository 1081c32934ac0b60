/** Players that the phone drives itself, for homes whose gateway doesn't know them. */
import { CommandHandler, type DeviceDriver } from '../../../modules/commandhandler';
import { findPlayer, type Player, type PlayerPlace, resolveDevice } from '../../../modules/lan/sonos';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayError } from '../../core/gateway';
import { soon } from '../../core/patience';
import type { DeviceCommand, DeviceRecord, StateMap } from '../../core/records';
import { answerTo } from '../kit/lan/home';

/** The record follows a player that has moved to another address. */
async function playerOf({ index, info }: DeviceRecord): Promise<Player> {
  // The cast only informs the compiler. A record may lack `uuid`, and then the address is all
  // there is to search by.
  const { ip, port, uuid } = info as PlayerPlace & { uuid?: string };
  const place = await findPlayer({ ip, port, uuid });
  const device = SystemData.getDevice(index);
  // The record is read again after the search, because it may have been deleted or changed in the
  // meantime. `place` is spread last, so the new address wins while fields such as `sys` and
  // `type` stay.
  if (device && place.ip !== ip) SystemData.saveDevice({ ...device, info: { ...device.info, ...place } });
  return resolveDevice(place);
}

async function read(player: Player): Promise<StateMap> {
  const muted = await answerTo<boolean>(player.isMuted);
  const state = await answerTo<string>(player.getPlayState);
  const volume = await answerTo<number>(player.getVolume);
  // A missing answer for `muted` counts as not muted, while `state` and `volume` are left out when
  // there is none. Volume 0 is kept, since the check is against undefined. "PLAYING" becomes
  // "playing", which the row's play button compares with.
  return {
    muted: muted === true,
    ...(state && { state: String(state).toLowerCase() }),
    ...(volume !== undefined && { volume }),
  };
}

/** Commands are called as the player's functions, but for "volume". */
const nameOf = (command: string): keyof Player => (command === 'volume' ? 'setVolume' : (command as keyof Player));

async function play(device: DeviceRecord, { value, ext }: DeviceCommand): Promise<void> {
  const player = await soon(playerOf(device));
  // `nameOf` casts whatever string it gets, so a command that the player doesn't have shows only
  // here, as undefined.
  const command = player[nameOf(value)] as Player['setVolume'] | undefined;
  if (!command) throw new Error(`no command ${value}`);
  await answerTo((done) => command(ext === undefined ? undefined : String(ext), done));
}

const driver: DeviceDriver = {
  // `play` is async, so an unknown command also reaches `done` as an error. With both handlers in
  // one `then`, an exception thrown by `done(null)` doesn't call `done` a second time.
  execute(device, command, done) {
    play(device, command).then(
      () => done(null),
      (error: GatewayError) => done(error),
    );
  },
  getStates(device, done) {
    playerOf(device)
      .then(read)
      .then(
        (states) => done(null, states),
        (error: GatewayError) => done(error),
      );
  },
};
// The key is the `sys` of the records. `mayUseCloud` in state-control looks it up too, so this
// entry also keeps failed commands from being repeated by the cloud.
CommandHandler.drivers.set('sonos', driver);
