/** Devices behind outside clouds, as the app reads and commands them through the maker's cloud. */
import {
  type CloudDone,
  CloudService,
  type ModuleCommand,
  type ModuleStates,
  type ModulesInfo,
} from '../../../modules/cloudservice';
import { CommandHandler, type Moment } from '../../../modules/commandhandler';
import { CODES } from '../../../modules/gateway/wire';
import { SystemData } from '../../../modules/systemdata';
import { promised } from '../../core/async';
import { CFG } from '../../core/config';
import { type GatewayError, gatewayError, NO_ANSWER } from '../../core/gateway';
import { XC } from '../../core/host';
import { MDemoHandler } from '../../core/modes';
import { RequestFailure } from '../../core/operations';
import { own } from '../../core/own';
import type { DeviceRecord, GatewayInfo, GatewayRecord, StateMap } from '../../core/records';
import { MAccountHandler } from '../account';
import { homematicStates } from './homematic';

export { MCloudConnection } from './connection';

/** Modules with a host of their own, until the cloud names another. */
const HOSTS: Record<string, string> = {
  gardena: CFG.links.gardenaUrl,
  doorbird: CFG.links.doorbirdUrl,
  homematic: CFG.links.homematicUrl,
  novoferm: CFG.links.novofermUrl,
  tedee: CFG.links.tedeeUrl,
};
const NO_STATES = 'No states';

/** The gateway record that stands for the cloud: cloud devices belong to it. */
const cloudGateway = (): GatewayRecord | undefined =>
  SystemData.getGateways(({ info }) => info.sys === 'cloudservice')[0];

export class MCloudHandler {
  readonly _accHandler = new MAccountHandler();
  readonly _defaultCloudService: CloudService;
  _cloudUrl: string;
  _cloudService: CloudService;

  constructor(readonly _module?: string) {
    this._cloudUrl = own(HOSTS, _module) ?? CFG.links.cloudUrl;
    this._defaultCloudService = this.createService(CFG.links.cloudUrl);
    this._cloudService = this._defaultCloudService;
    this.setService();
  }

  // The service that is asked

  getService(): CloudService {
    return this._cloudService;
  }
  createService(host = this._cloudUrl): CloudService {
    return new CloudService(host, null, this._accHandler.getMail(), this._accHandler.getPassword());
  }
  setService(done?: (service: CloudService) => void): void {
    if (!this._module) return done?.(this._cloudService);
    this.getCloudUrl(this._module, (host) => {
      this._cloudUrl = host.split(':')[0] as string;
      this._cloudService = this.createService();
      done?.(this._cloudService);
    });
  }
  getCloudUrl(module: string, done: (host: string) => void): void {
    const modules = cloudGateway()?.info.moduleInfo as ModulesInfo | undefined;
    done(modules?.[module]?.domain ?? this._cloudUrl);
  }
  getModulesInfo(done: CloudDone<ModulesInfo>): void {
    this._defaultCloudService.getModulesInfo(done);
  }

  /** Tells the record, or nothing after a failure. With the flag, an app without cloud devices is left as it is. */
  updateCloudGateway(done?: (record?: GatewayRecord) => void, onlyIfPresent = false): void {
    if (onlyIfPresent && !cloudGateway()) return done?.();
    this.getModulesInfo((error, modules) => {
      if (!error) this.storeCloudGateway(domainsOf(modules ?? {}));
      done?.(error ? undefined : cloudGateway());
    });
  }
  private storeCloudGateway(moduleInfo: ModulesInfo): void {
    const known = cloudGateway();
    const domains = Object.keys(moduleInfo).length ? { moduleInfo } : {};
    if (known) {
      const { moduleInfo: _old, ...info } = known.info;
      SystemData.saveGateway({ ...known, info: { ...info, ...domains } as GatewayInfo });
      this._accHandler.updateCloudServicesPassword();
      return;
    }
    SystemData.addGateway('CloudService', {
      sys: 'cloudservice',
      username: this._accHandler.getMail() ?? undefined,
      password: this._accHandler.getPassword() ?? undefined,
      ...(CFG.defaults.hasCustomCloudGwUrl && { ip: CFG.links.cloudUrl }),
      ...domains,
    });
  }

  // States

  getModuleStates(module: string, done: CloudDone<ModuleStates>): void {
    if (MDemoHandler.isDemo()) return done(null, MDemoHandler._getCloudStates() as ModuleStates);
    this.setService((service) => service.getModuleStates(module, done));
  }
  getDeviceStates(device: DeviceRecord, done?: (error: unknown, states?: StateMap) => void): void {
    void this.readDevices([device]).then(([lost]) => {
      if (lost) done?.(NO_STATES);
      else done?.(null, CommandHandler.getStates(device));
    });
  }
  setHMDeviceStates(device: DeviceRecord, states: StateMap): void {
    CommandHandler.setStates(device, homematicStates(device.info.data, states));
  }
  /** Reads devices of this module with one request, and gives those of which the cloud has told nothing. */
  async readDevices(devices: DeviceRecord[]): Promise<DeviceRecord[]> {
    const asked = CommandHandler.beginRead();
    const modules = await new Promise<ModuleStates | null>((resolve) =>
      this.getModuleStates(this._module ?? '', (error, states) => resolve(error ? null : (states ?? {}))),
    );
    // After a failed read, what was known of an alarm still stands.
    return modules ? devices.filter((device) => !takeStates(device, modules, asked)) : devices;
  }
  /** Groups of the Homematic IP cloud are no devices: their ids don't begin with "D". */
  isHmGroup({ info: { module, id } }: DeviceRecord): boolean {
    return module === 'homematic' && !!id && !String(id).startsWith('D');
  }

  // Commands

  /** The demo takes every command and does nothing. */
  executeModuleCommand(module: string, command: ModuleCommand, done: CloudDone): void {
    if (MDemoHandler.isDemo()) setTimeout(() => done(null));
    else this._cloudService.executeModuleCommand(module, command, done);
  }
  executeCommand(command: ModuleCommand, done?: CloudDone): void {
    this.executeModuleCommand(this._module ?? '', command, (error, result) => {
      if (error) XC.debugf(`Cloud command "${command.command}" failed`, 'warn');
      done?.(error, result);
    });
  }
}

/** Those of the connection types that this edition offers. */
function domainsOf(modules: ModulesInfo): ModulesInfo {
  const offered = Object.entries(modules).filter(
    ([type, { domain }]) =>
      typeof domain === 'string' && domain && CFG.cloudConnections.some((known) => known.type === type && known.active),
  );
  return Object.fromEntries(offered.map(([type, { domain }]) => [type, { domain }]));
}

/** False when the cloud doesn't know the device: then nothing is known of it. Of scenes there is nothing to tell. */
function takeStates(device: DeviceRecord, modules: ModuleStates, asked: Moment): boolean {
  const { module, connection, id = '', data } = device.info;
  const found = modules[String(connection)]?.[id];
  const { online, states = {} } = found ?? {};
  const named = module === 'homematic' ? homematicStates(data, states) : states;
  CommandHandler.replaceStates(device, online === undefined ? named : { online, ...named }, asked);
  return !!found || device.info.type === 'scene';
}

/** A refusal is sure. Without an answer the command may have been carried out all the same. */
function failureOf(error: unknown): GatewayError {
  const isUnanswered = error instanceof RequestFailure && (!error.status || error.status >= 500);
  if (isUnanswered) return gatewayError(NO_ANSWER, String(error.cause ?? error));
  return gatewayError(CODES.invalid, String(Object(error).msg ?? error));
}

/** Scenes and groups command cloud devices as they do all others. */
CommandHandler.cloud = {
  execute({ info: { module, id, connection } }, { value, ext }, done) {
    const command = { device: id, connection, command: value, ...(ext !== undefined && { value: ext }) };
    new MCloudHandler(module).executeCommand(command, (error) => done(error ? failureOf(error) : null));
  },
  getStates(device, done) {
    const read = promised((finish) => new MCloudHandler(device.info.module).getDeviceStates(device, finish));
    read.then(
      () => done(null, {}),
      (error) => done(gatewayError(NO_ANSWER, String(error))),
    );
  },
};
