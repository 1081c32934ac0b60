/** Updates the K3+, which tells its stages over a web socket. */
import { accessHashOf } from '../../../modules/gateway';
import { K3PUpdater, SILENCE } from '../../../modules/m10t';
import type { GatewayRecord } from '../../core/records';
import { XC_websocket, type XCWebSocket } from '../../core/shim';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import type { FirmwareOffer } from './offers';
import type { UpdateRun } from './run';

/**
 * No watchdog is set on the run here: the updater is handed this limit, and its error with the
 * message SILENCE is what ends the run as a timeout.
 */
const PATIENCE = 60_000;

/** Through the host: pages may not open connections into the home's network themselves. */
class GatewaySocket {
  private readonly socket: XCWebSocket;

  constructor(address: string) {
    this.socket = XC_websocket.createWebSocket(address);
    this.socket.open();
  }
  on(event: 'open' | 'close' | 'error' | 'message', handler: (value: never) => void): void {
    // The host's socket gives onerror a bare message, so the handler gets it wrapped in an Error;
    // the other events pass on what the socket gives.
    if (event === 'error') this.socket.onerror = (message) => handler(new Error(message) as never);
    else this.socket[`on${event}`] = handler as () => void;
  }
  close(): void {
    this.socket.close();
  }
}

export function startUpdateK3Plus(run: UpdateRun, parts: FirmwareOffer[], { info }: GatewayRecord): void {
  const options = { ip: info.ip ?? '', port: '80', version: info.hwv ?? '', at: accessHashOf(info) };
  // Only a rise is logged: stages told as 1, 1, 2 give two lines. A message without a stage counts
  // as 0 and adds no line, though its progress still shows.
  let highest = 0;
  new K3PUpdater(options, PATIENCE, undefined, GatewaySocket)
    .on('error', ({ message }) =>
      message === SILENCE ? run.end('timeout', text('updateFirmwareTimeout')) : run.end('error', message),
    )
    .on('start', () => run.log('Started firmware update process.'))
    .on('stage', (told) => {
      if (!told) return run.log('Empty stage argument in callback.');
      const { stage = 0, progress, message } = told;
      if (stage > highest) {
        highest = stage;
        run.log(MUI.text(`fwInstallK3P_stage${stage}`, typeof message === 'string' ? message : ''));
      }
      // With a single argument, show also keeps the number for the closing line: 41.6 moves the
      // bar to 42, and a run that ended there would say 42%.
      if (typeof progress === 'number') run.show(Math.round(progress));
    })
    .on('end', (error) => (error ? run.end('error', error.message) : run.end('success', text('updateFirmwareSuccess'))))
    .start(parts[0]!.link);
}
