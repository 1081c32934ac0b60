/** What kind of gateway a record is, which one is the primary, and the object through which it is asked. */
import { CommandHandler } from '../../modules/commandhandler';
import { accessHashOf, CODES, orEmpty, resolveGateway, UXAGatewayAdmin } from '../../modules/gateway';
import { SystemData } from '../../modules/systemdata';
import { promised } from '../core/async';
import { CFG } from '../core/config';
import type { Done, GatewayError, GatewayObject, Reply } from '../core/gateway';
import { hardwareOf, MODES_433, MODES_868 } from '../core/hardware';
import { MDemoHandler, MRemoteHandler } from '../core/modes';
import { own } from '../core/own';
import type { DeviceInfo, DeviceRecord, GatewayRecord } from '../core/records';
import type { TextKey } from '../texts/keys';
import type { Choice } from '../ui/forms';
import { join, text } from '../ui/markup';
import { MUI } from '../ui/mui';
import { MNoty } from '../ui/noty';
import { busy } from '../ui/overlay';
import { openScreen } from '../ui/routes';
import type { OlderAlarmHandler } from './alarm/older';

const LED_COLOURS: Record<string, string> = {
  please_choose: '',
  off: '00',
  white: '05',
  green: '01',
  red: '03',
  blue: '02',
  yellow: '04',
  cyan: '07',
  purple: '06',
};

const isUxa = (record: GatewayRecord): boolean => record.info.sys === 'uxa';
const choices = (table: Record<string, string>, names: string[]): Choice[] =>
  names.map((name) => ({ text: name, value: table[name] ?? '' }));

/** The search for a primary that isn't marked yet; the primary and secondary handler fills it in. */
type SearchPrimary = (done: (error: unknown, record: GatewayRecord | null) => void) => void;

class GatewayModelService {
  searchPrimary: SearchPrimary = (done) => done(null, null);
  /** A new handler of the older alarm; the alarm services fill it in. */
  getAlarmHandler!: (record: GatewayRecord) => OlderAlarmHandler;

  isKx = (record: GatewayRecord): boolean => isUxa(record) && record.info.hwv !== 'EA';
  isK2Plus = (record: GatewayRecord): boolean => isUxa(record) && record.info.hwv === 'EA';
  isK3Plus = (record: GatewayRecord): boolean => isUxa(record) && record.info.hwv === 'CA';
  isK3 = (record: GatewayRecord): boolean => hardwareOf(record.info.hwv).generation === 'K3';
  isK2 = (record: GatewayRecord): boolean => hardwareOf(record.info.hwv).generation === 'K2';
  isK2Brix = (record: GatewayRecord): boolean => record.info.hwv === 'E2';
  hasAlarm2 = (record: GatewayRecord): boolean => !this.isK2(record);

  getGatewayType(record: GatewayRecord): ReturnType<typeof hardwareOf>['type'] {
    return hardwareOf(record.info.hwv || 'E1').type;
  }

  /** The first gateway decides for the whole app. */
  isKxMode(): boolean {
    const first = this.getFirstGw();
    return !!first && this.isKx(first);
  }
  isK3PlusMode(): boolean {
    const first = this.getFirstGw();
    return !!first && this.isK3Plus(first);
  }
  isKxMixMode(): boolean {
    const first = this.getFirstGw();
    return this.isKxMode() && uxaGateways().some((record) => record.info.hwv !== first?.info.hwv);
  }

  getFirstGw(): GatewayRecord | undefined {
    return uxaGateways()[0];
  }
  getGatewayByIndex(index: number | string | undefined): GatewayRecord | undefined {
    return SystemData.getGateways((record) => String(record.index) === String(index))[0];
  }
  getLocalPrimary(): GatewayRecord | null {
    return SystemData.getGateways((record) => !!record.info._primary)[0] ?? null;
  }
  getLocalConnectedGws(): GatewayRecord[] {
    return SystemData.getGateways((record) => !!record.info._primary || !!record.info._secondary);
  }
  isPrimaryCandidate = (record: GatewayRecord): boolean => isUxa(record) && this.isK3(record);
  hasPrimaryCandidates = (): boolean => SystemData.getGateways(this.isPrimaryCandidate).length > 0;
  isSecondaryCandidate = (record: GatewayRecord): boolean => isUxa(record) && (this.isK3(record) || this.isK2(record));

  /** Whether a K2+ drives the device, whatever the home's first gateway is. */
  isAtK2Plus({ gateway }: Partial<DeviceInfo>): boolean {
    const record = this.getGatewayByIndex(gateway);
    return !!record && this.isK2Plus(record);
  }
  /** Whether codes and addresses are those of a Kx gateway. Without the device's own gateway, the home's first one says it. */
  isAtKx({ gateway }: Partial<DeviceInfo>): boolean {
    const record = this.getGatewayByIndex(gateway);
    return record ? this.isKx(record) : this.isKxMode();
  }

  getPrimary(done: (error: unknown, record: GatewayRecord | null) => void): void {
    const known = this.getLocalPrimary();
    if (MDemoHandler.isDemo()) done(null, known);
    else if (!this.hasPrimaryCandidates()) done(null, null);
    else if (known) done(null, known);
    else this.searchPrimary(done);
  }

  async getSecondaryGateways(
    gateway: GatewayObject,
    done: (error: GatewayError | null, list: Secondary[]) => void,
  ): Promise<void> {
    const [error, reply] = await busy(null, () => askList(gateway, '/api/gateways'));
    if (error) MNoty.warning(text('errorgettingsysteminfo'), 9000);
    done(error, error ? [] : secondariesIn(reply));
  }

  /** A new object for every use; callers hold it as long as they need it. */
  getUXA(record: GatewayRecord | null | undefined): GatewayObject | null {
    if (!record) return null;
    const { info } = record;
    const gateway = resolveGateway(info);
    if (info.server) {
      gateway.setRemoteUrl(`https://${info.server.split(':')[0]}/rapi/live/`);
      UXAGatewayAdmin.K2.setCloudServer(info.server);
      UXAGatewayAdmin.K2.setCloudServerUrl(`https://${info.server}`);
    }
    const at = accessHashOf(info);
    if (at) gateway._at = at;
    if (info._token) gateway._token = info._token;
    gateway._gateway = record;
    gateway.setCloudAccess(MRemoteHandler.isRemote());
    return gateway;
  }
  getUXAByDevice(device: DeviceRecord): GatewayObject | null {
    return this.getUXA(this.getGatewayByIndex(device.info.gateway));
  }

  /** Screens ask this before every change on a gateway. */
  checkGatewayState(record: GatewayRecord, done: (ok: boolean) => void): void {
    const gateway = this.getUXA(record);
    const refuse = (notice: TextKey): void => {
      MNoty.warning(text(notice), 9000);
      done(false);
    };
    if (!gateway) return refuse('t_error_getting_gw_info');
    gateway._executeRequest('/info', null, null, (error, reply) => {
      if (this.evalErrorCode(error, record)) done(false);
      else if (error) refuse('t_error_getting_gw_info');
      else if (reply?.locked === true) refuse('t_info_gateway_locked');
      else done(true);
    });
  }

  getGatewayList(records: GatewayRecord[], withoutPlaceholder = false): Choice[] {
    const icon = 'settings/gateway.png';
    const list = records.map(({ name, index, info }) => ({
      icon,
      text: `${name}(${info.ip ?? info.address ?? ''})`,
      value: index,
    }));
    return withoutPlaceholder ? list : [{ icon, text: MUI.text('please_choose'), value: '' }, ...list];
  }
  getRgbList(): Choice[] {
    return Object.entries(LED_COLOURS).map(([key, value]) => ({ text: MUI.text(key), value }));
  }

  /** False for a model without such modes, nothing for an unknown model. */
  getRfmList(hwv: string): Choice[] | false | undefined {
    const model = modelOf(hwv);
    return model && (model.sensorMode ? choices(MODES_868, model.sensorMode) : false);
  }
  get433RfmList(hwv: string): Choice[] | false | undefined {
    const model = modelOf(hwv);
    return model && (model.sensorMode433 ? choices(MODES_433, model.sensorMode433) : false);
  }
  getRfmValue = (mode: string): string | undefined => own(MODES_868, mode);
  get433RfmValue = (mode: string): string | undefined => own(MODES_433, mode);

  /**
   * True when the gateway takes nothing at all, and the user has been told why. With its record the page opens that asks for
   * the password, which another phone has changed.
   */
  evalErrorCode(error?: { code?: string } | null, record?: GatewayRecord | null): boolean {
    const reason = closedBy(error);
    if (!reason) return false;
    MNoty.warning(text(reason), 12000);
    if (record && reason === 'gatewayPwProtected') openScreen('gateway-password', record, true);
    return true;
  }

  /** Both versions need three parts, compared as numbers. */
  checkMinFwVersion(minimum: string, record: GatewayRecord): boolean {
    const parts = (version: string): number[] => version.split('.').map(Number);
    const wanted = parts(minimum);
    const given = parts(record.info.firmware ?? '');
    if (wanted.length !== 3 || given.length !== 3) return false;
    const differing = given.findIndex((part, index) => part !== wanted[index]);
    return differing < 0 || (given[differing] ?? 0) > (wanted[differing] ?? 0);
  }
}

const modelOf = (hwv: string) => Object.values(CFG.gateways).find((model) => model.version === hwv);

/** Why there is nothing to be told of the alarm: a phone that knows only a secondary lacks the gateway that keeps it. */
export function alarmTrouble(): TextKey {
  const isMissing = !MGateway.getLocalPrimary() && uxaGateways().some(({ info }) => info._secondary);
  return isMissing ? 'main_gateway_missing' : 'erroralarmstate';
}

/** Long enough for a refusal. The user has waited for a silent gateway already. */
const REFUSAL_TIME = 2_000;

/** A gateway that wants its password is the reason for all that fails there: nothing else is said then. */
export async function tellProtected(record: GatewayRecord): Promise<boolean> {
  const [error] = await ask(MGateway.getUXA(record)!, '/info', null, { timeout: REFUSAL_TIME });
  if (error?.code !== CODES.password) return false;
  warnProtected(record);
  return true;
}
/** Another phone has given it a password, or a new one. */
export const warnProtected = ({ name }: GatewayRecord): void =>
  MNoty.warning(join(name, ': ', text('gatewayPwProtected2')));

export async function tellAlarmTrouble(): Promise<void> {
  const keeper = MGateway.getLocalPrimary();
  const told = await Promise.all((keeper ? [keeper] : uxaGateways()).map(tellProtected));
  if (!told.includes(true)) MNoty.warning(text(alarmTrouble()));
}

/** How a locked gateway refuses a change. */
export const isLockedCode = (given?: string): boolean => given === CODES.locked || given === '000008';

/** Why a gateway refuses whatever it is asked; nothing for a failure of this request alone. */
export function closedBy(error?: { code?: string } | null): TextKey | undefined {
  if (error?.code === CODES.password) return 'gatewayPwProtected';
  return isLockedCode(error?.code) ? 't_info_gateway_locked' : undefined;
}

/** All gateways of the user's, in their order. */
export const uxaGateways = (): GatewayRecord[] => SystemData.getGateways(isUxa);

export const sameMac = (one: unknown, other: unknown): boolean =>
  String(one ?? '').toLowerCase() === String(other ?? '').toLowerCase();
export const gatewayWithMac = (mac: unknown): GatewayRecord | undefined =>
  mac ? uxaGateways().find(({ info }) => sameMac(info.mac, mac)) : undefined;

/** Whether a gateway answers and is unlocked. The user is told otherwise. */
export const takesChanges = (record: GatewayRecord): Promise<boolean> =>
  new Promise((resolve) => MGateway.checkGatewayState(record, resolve));

/** Another gateway as the primary has stored it. */
export type Secondary = Reply & { id: string };
export const secondariesIn = (reply: Reply): Secondary[] =>
  Object.entries(reply)
    .filter(([, entry]) => entry && typeof entry === 'object')
    .map(([id, entry]) => ({ ...entry, id }));

/** Null without a primary. Rejects when it can't be told which one it is. */
export const findPrimary = (): Promise<GatewayRecord | null> =>
  promised<GatewayRecord | null>((done) => MGateway.getPrimary(done));
/** An error when it can't be told which gateway is the primary; neither when there is none. */
export const primaryOrError = (): Promise<[error: unknown, record: GatewayRecord | null]> =>
  new Promise((resolve) => MGateway.getPrimary((...found) => resolve(found)));
/** Null without a primary, and when it can't be told which one it is. */
export const primaryGateway = async (): Promise<GatewayRecord | null> => (await primaryOrError())[1];

/** One request as a promise that never fails: the error first, then the reply. */
export function ask(
  gateway: GatewayObject,
  target: string,
  params: Parameters<GatewayObject['_executeRequest']>[1] = null,
  options: Parameters<GatewayObject['_executeRequest']>[2] = null,
): Promise<[GatewayError | null, Reply]> {
  return new Promise((resolve) => {
    const done: Done = (error, reply) => resolve([error, reply ?? {}]);
    gateway._executeRequest(target, params, options, done);
  });
}

/** All records of a kind, to be shown or added to. */
export const askList = (gateway: GatewayObject, path: string): Promise<[GatewayError | null, Reply]> =>
  new Promise((resolve) => {
    gateway._executeRequest(
      path,
      null,
      null,
      orEmpty((error, reply) => resolve([error, reply ?? {}])),
    );
  });

export const MGateway = new GatewayModelService();
CommandHandler.gatewayOf = (device) => MGateway.getUXAByDevice(device);

/** Notices for the error code inside a failed reply. */
const REQUEST_NOTICES: Record<string, TextKey> = {
  [CODES.pin]: 'invalid_pin',
  [CODES.password]: 'gatewayPwProtected2',
  [CODES.locked]: 't_info_unlock_gateway',
};
export const MUXARequestHandler = {
  checkErrorCode(_error: unknown, reply?: Reply | null): boolean {
    const notice = own(REQUEST_NOTICES, reply?.error?.code);
    if (notice) MNoty.warning(text(notice));
    return !!notice;
  },
};
