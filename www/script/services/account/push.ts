/** The phones that get the account's push messages, and the token under which this one does. */
import { Push } from '../../../modules/push';
import { APP } from '../../core/app';
import { CFG } from '../../core/config';
import { XC } from '../../core/host';
import { storage } from '../../core/storage';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import type { PushDevice } from './records';
import { service } from './webservice';

export type { PushDevice };

/** The endpoint that this phone has registered. */
export const PUSH_DEVICE_KEY = 'push_device_uuid';

export const MPushHandler = {
  getToken(done: (error: unknown, token: string | null) => void): void {
    Push.getDeviceToken((error, token) => {
      XC.debugf(`Push token: ${token ? 'received' : 'none'}`);
      done(error || (token ? null : new Error('no token')), token ?? null);
    });
  },

  getPushDevices(done: (error: unknown, list: PushDevice[] | null) => void): void {
    service().listSnsEndpoints(
      (error: unknown) => done(error ?? true, null),
      (_none: null, list: PushDevice[]) => done(null, list),
    );
  },

  updatePushDevice({ name, uuid }: PushDevice, token: string): void {
    service().updateSnsPushId(
      { name, pushid: token, uuid: uuid ?? null },
      () => MNoty.warning(text('t_error_update_push_device')),
      (_none: null, answer?: PushDevice) => MPushHandler.keepUuid(answer),
    );
  },

  /** By the uuid the app recognises its own endpoint in the list. */
  keepUuid(answer?: PushDevice): void {
    if (answer?.uuid) storage.setItem(PUSH_DEVICE_KEY, answer.uuid);
  },

  /** The platform may change the token at any time: the registered endpoint follows. */
  refresh(): void {
    const own = storage.getItem(PUSH_DEVICE_KEY);
    if (!own) return;
    MPushHandler.getToken((error, token) => {
      if (error || !token) return;
      MPushHandler.getPushDevices((_failure, list) => {
        const device = list?.find(({ uuid }) => uuid === own);
        if (device && device.pushid !== token) MPushHandler.updatePushDevice(device, token);
      });
    });
  },

  /** The kind of service that reaches this phone, told when it is registered. */
  pushType(): string {
    if (XC.type !== 'iOS') return CFG.defaults.pushType;
    return CFG.defaults.iOSPushType + (APP.mode === 'dev' ? '_SANDBOX' : '');
  },
};
