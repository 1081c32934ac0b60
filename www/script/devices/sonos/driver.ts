/** Players that the phone drives itself, for homes whose gateway doesn't know them. */
import { CommandHandler, type DeviceDriver } from '../../../modules/commandhandler';
import { type Player, resolveDevice } from '../../../modules/lan/sonos';
import type { GatewayError } from '../../core/gateway';
import type { DeviceInfo, StateMap } from '../../core/records';
import { answerTo } from '../kit/lan/home';

const playerOf = (info: DeviceInfo): Player => {
  const { ip, port, uuid } = info as DeviceInfo & Parameters<typeof resolveDevice>[0];
  return resolveDevice({ ip, port, uuid });
};

async function read(player: Player): Promise<StateMap> {
  const muted = await answerTo<boolean>(player.isMuted);
  const state = await answerTo<string>(player.getPlayState);
  const volume = await answerTo<number>(player.getVolume);
  return {
    muted: muted === true,
    ...(state && { state: String(state).toLowerCase() }),
    ...(volume !== undefined && { volume }),
  };
}

/** Gateways call it "volume". */
const nameOf = (command: string): keyof Player => (command === 'volume' ? 'setVolume' : (command as keyof Player));

export const driver: DeviceDriver = {
  execute({ info }, { value, ext }, done) {
    const command = playerOf(info)[nameOf(value)] as Player['setVolume'] | undefined;
    if (!command) return done(new Error(`no command ${value}`) as unknown as GatewayError);
    command(ext === undefined ? undefined : String(ext), (error) => done(error as GatewayError | null));
  },
  getStates({ info }, done) {
    read(playerOf(info)).then(
      (states) => done(null, states),
      (error: GatewayError) => done(error),
    );
  },
};
CommandHandler.drivers.set('sonos', driver);
