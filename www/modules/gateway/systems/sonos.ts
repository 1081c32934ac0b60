/** Sonos: speakers. */
import type { GatewaySystem } from '../../../script/core/gateway';
import { alike } from '../kit/kinds';
import { lanSystem } from '../kit/lan';

/** "play" is a speaker that the phone drives itself. */
const system = lanSystem(
  'sonos',
  alike('speaker play', {
    command:
      'previous, next, play>state=playing, pause>state=paused, stop>state=stopped, ' +
      'mute>muted=true, unmute>muted=false, volume:0-100%>volume',
    status: 'state=playing|paused|stopped, muted=true|false, volume:0-100%',
    sounder: 'player',
  }),
);

export const Sonos: GatewaySystem = {
  ...system,
  /** The gateway reads the word of a speaker's command in a field of its own. */
  executeCommandCravlon: (gateway, device, command, done) =>
    system.executeCommandCravlon?.(gateway, device, { ...command, command: command.value }, done),
};
