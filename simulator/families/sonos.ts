/** The simulated Sonos players. */
import type { Family } from '../gateway/family';
import type { Home } from '../home';
import { addToLan } from '../lan';

/**
 * Puts two players on the home's LAN, whose operations read or change one record that the home
 * keeps under the player's name. The number ends the IP address and is part of the uuid, so two
 * players need different ones.
 */
const PORT = 1400;

function player(home: Home, name: string, number: number) {
  const now = home.keep(`sonos ${name}`, { muted: false, state: 'STOPPED', volume: 20 });
  const uuid = `RINCON_5CAAFD00${number}01400`;
  // Gives back a function, so that the record changes when the operation is called and not while
  // the player is being built.
  const change = (to: Partial<typeof now>) => () => void Object.assign(now, to);
  return {
    name: `Sonos ${name}`,
    ip: `10.23.42.${number}`,
    port: PORT,
    about: { name, port: PORT, uuid },
    operations: {
      getUuid: () => uuid,
      isMuted: () => now.muted,
      getPlayState: () => now.state,
      getVolume: () => now.volume,
      previous: () => {},
      next: () => {},
      play: change({ state: 'PLAYING' }),
      pause: change({ state: 'PAUSED_PLAYBACK' }),
      stop: change({ state: 'STOPPED' }),
      mute: change({ muted: true }),
      unmute: change({ muted: false }),
      setVolume: (volume: string) => void Object.assign(now, { volume: Number(volume) }),
    },
  };
}

export default {
  type: 'sonos',
  furnish(home) {
    addToLan(home, 'sonos', player(home, 'Kitchen', 44));
    addToLan(home, 'sonos', player(home, 'Bedroom', 45));
  },
} satisfies Family;
