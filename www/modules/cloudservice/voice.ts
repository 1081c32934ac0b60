/** Hands what the home has to the maker's cloud, where voice assistants find it. */
import { promised } from '../../script/core/async';
import type { GatewayInfo } from '../../script/core/records';
import { accessHashOf } from '../gateway';
import type { CloudService } from '.';

export interface SceneLink {
  name: string;
  type: 'scene';
  commands: { on: { url: string } };
}
export type SceneLinks = Record<string, SceneLink>;

const SWITCHED_OFF = 'gateway cloud server is deactivated';
/** What the cloud must have to reach the gateway, and the error without it. */
const NEEDED: [has: (info: GatewayInfo) => unknown, message: string][] = [
  [({ sid }) => sid, 'gateway has no sid'],
  [({ server }) => server, SWITCHED_OFF],
  [({ password, at }) => password || at, 'gateway has no password'],
];

/** Fails with a message that the caller shows or knows. */
const upload =
  (kind: string) =>
  async (service: CloudService, info: GatewayInfo, content: object): Promise<void> => {
    const missing = NEEDED.find(([has]) => !has(info));
    if (missing) throw new Error(missing[1]);
    const gateway = { sid: info.sid, server: info.server, at: accessHashOf(info) };
    const path = `/service/voice/${kind}`;
    await promised((done) => service._doJsonRequest('POST', path, null, { gateway, ...content }, done)).catch(
      (error) => {
        const told = messageIn(error);
        // It was asked all the same: another phone may have switched the access on again.
        const isSwitchedOff = info._cloudAccessActive === false && told.message.endsWith('401');
        throw isSwitchedOff ? new Error(SWITCHED_OFF) : told;
      },
    );
  };
export const exportK2Config = upload('config');
export const exportAlexaConfig = upload('alexa');
export const uploadDeviceDB = upload('devices');
export const uploadMacroDB = upload('scenes');

/** A refusal in an envelope may have its status as a code beside the words. */
function messageIn(error: unknown): Error {
  const { msg, message, code } = error as { msg?: string; message?: string; code?: unknown };
  const words = msg ?? message ?? String(error);
  return new Error(Number(code) === 401 && !words.endsWith('401') ? `${words}: 401` : words);
}
