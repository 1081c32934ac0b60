/** Teaches Homematic IP devices in by their key: from the QR code, or typed. */
import { Systems } from '../../../modules/gateway';
import { CFG } from '../../core/config';
import type { GatewayObject, Params, Reply } from '../../core/gateway';
import { own } from '../../core/own';
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MDeviceGroupFactory } from '../classification/groups';
import {
  LearnFailure,
  LearnScreen,
  learnedDevice,
  type NewDevice,
  nameOfKind,
  offerToKeep,
  pickQrCode,
  resultsIn,
  scanQrCode,
  ToldFailure,
} from '../kit/learn';
import { channelNumber, chosenTargetOf, versionOf } from './channels';

const PICTURES = './images/vendors/hm/';
const ARCHIVE = 'hmip';

/** For devices whose place in the catalog tells nothing. */
const TARGETS: Record<string, string> = { contact: 'door', ip_contact: 'door', switch: 'switch', ip_switch: 'switch' };

interface Code {
  text: string;
  /** By the camera: only such a code may be new to the archive. */
  isScanned: boolean;
}

export class MAddHmIpDeviceView extends LearnScreen {
  protected readonly system = 'HM_X';
  protected override readonly instruction = 'hmip_prepare_qr_code';
  protected override readonly startText = 'next';
  protected override readonly waiting = 'search';
  protected override readonly failure = ['warning', 't_learn_error'] as const;
  protected override readonly radio = { mode868: '0D' };
  /** The code that was read last, for another try, and the one with which the device was taught in. */
  private code?: Code;
  private used?: Code;
  /** What the user has typed instead of a code, for another try. */
  private typed = { key: '', sgtin: '' };
  /** The user's name for a device with several channels. */
  private sharedName?: string;

  protected override get helpVendor(): string {
    return 'homematicip';
  }
  protected override getLearnPictures(): readonly string[] {
    return [`${PICTURES}hmip_qr_example.png`];
  }

  // The steps

  protected override async request(gateway: GatewayObject): Promise<Reply> {
    this.sharedName = undefined;
    let results: Reply[] | null = null;
    while (!results) {
      try {
        results = await this.paired(gateway);
      } catch (error) {
        // The wizard stays where it is, for another try.
        if (!(error instanceof LearnFailure) || this.scope.ended) throw error;
        this.tellFailure(error);
      }
    }
    if (results.length > 1) await this.nameChannels();
    return results;
  }

  /** Nothing when the user has thought better of the way that he chose. */
  private async paired(gateway: GatewayObject): Promise<Reply[] | null> {
    const ways: TextKey[] = [
      't_hmip_qrscanner_start',
      ...(this.code ? (['teach_with_scanned_qr_code'] as const) : []),
      ...(CFG.defaults.hasQrCodeArchive ? (['qr_archive'] as const) : []),
      'or',
      'enter_key_and_sgtin',
    ];
    const { name } = await this.step({ text: text('hmip_init_learn_mode'), buttons: ways });
    if (name === 'enter_key_and_sgtin') return this.pairedByKey(gateway);
    const code = name === 'teach_with_scanned_qr_code' ? this.code : await this.readCode(name === 'qr_archive');
    // The camera covers the app, which may have closed the wizard meanwhile.
    if (this.scope.ended) throw new LearnFailure();
    if (!code) return null;
    this.code = code;
    this.used = code;
    return this.pair(gateway, { qrkey: code.text });
  }
  private async readCode(isKept: boolean): Promise<Code | undefined> {
    const found = await (isKept ? pickQrCode(this.scope, ARCHIVE) : scanQrCode());
    return found ? { text: found, isScanned: !isKept } : undefined;
  }
  private pairedByKey(gateway: GatewayObject): Promise<Reply[] | null> {
    const labels = { key: text('t_hmip_key'), sgtin: text('t_hmip_sgtin') };
    const names = ['key', 'sgtin'] as const;
    const step = {
      text: text('enter_key_and_sgtin_then_next'),
      pictures: [`${PICTURES}hmip_qr_example_marked.png`],
      fields: (form: LearnScreen['_formBuilder']) => {
        for (const name of names) form.addInputText({ name, label: labels[name], value: this.typed[name] });
      },
      buttons: ['next', 'back'] as const,
    };
    return this.step(step, async ({ name, value }) => {
      const typed = { key: value('key').trim(), sgtin: value('sgtin').trim() };
      this.typed = typed;
      if (name === 'back') return null;
      const missing = names.filter((field) => !typed[field]);
      if (missing.length) {
        const errors = missing.map((field) => text('validation_error_value_required_for', labels[field]));
        MNoty.within(this).warnings(errors);
        throw new ToldFailure();
      }
      this.used = undefined;
      return this.pair(gateway, typed);
    });
  }
  private async pair(gateway: GatewayObject, label: Params): Promise<Reply[]> {
    const learn = Systems.HM_X?.learnHmIPDevice;
    const reply = await this.wait(() => learnedDevice(this.system, gateway, (done) => learn(gateway, label, done)));
    const results = resultsIn(reply, (result) => this.isDevice(result));
    const [device, ...others] = results.flatMap((result, index) => this.records(result, index));
    if (!device || others.length || !this._deviceExists(device)) return results;
    // The wizard stays where it is, and doesn't offer the code of a known device for another try.
    this._warnExisting(device);
    this.code = undefined;
    throw new ToldFailure();
  }

  /** By now the gateway has the channels. Whoever leaves without a name finds them under the usual one. */
  private async nameChannels(): Promise<void> {
    this.sharedName = this.defaultName;
    this.used = undefined;
    const value = this.sharedName;
    const step = {
      text: text('added_device_success'),
      fields: (form: LearnScreen['_formBuilder']) =>
        void form.addInputText({ name: 'name', label: text('name'), value }),
      buttons: ['save'] as const,
      mustAnswer: true,
    };
    try {
      this.sharedName = await this.step(step, async (answer) => {
        const name = answer.value('name').trim();
        if (!name) throw new LearnFailure('validation_error_name_required');
        return name;
      });
    } catch (error) {
      if (!this.scope.ended) throw error;
    }
  }
  protected override announce(devices: DeviceRecord[]): void {
    if (this.sharedName) {
      for (const { index } of devices) MEvents.trigger(MEvents.DEVICE_EDITED, index);
      return MEvents.trigger(MEvents.DEVICE_ADDED);
    }
    super.announce(devices);
    if (this.used?.isScanned) offerToKeep(ARCHIVE, this.used.text);
  }

  // The record

  protected override get defaultName(): string {
    return this.createDefaultName(this.kind);
  }
  private createDefaultName(kind?: string): string {
    const { text: product, target } = this.item;
    const kindName = nameOfKind(target || kind);
    if (product?.includes('TEXINO')) return product;
    return product ? `${product} ${kindName}` : kindName;
  }
  private nameOf(device: NewDevice, index: number): string {
    const { data, address } = device.info;
    if (this.sharedName) return `${this.sharedName} ${MUI.text('channel')} ${channelNumber(address) ?? index}`;
    if (data === 'ip_mod_window') return MUI.text('texino_window_control');
    return this.item.qr ? this.createDefaultName(MDeviceGroupFactory.get({ index: 0, ...device })) : this.defaultName;
  }

  protected override records(result: Reply, index: number): NewDevice[] {
    const { snr, data, address, sid } = result;
    const info: DeviceInfo = {
      sys: 'uxa',
      type: 'HM',
      ...{ snr, data, address },
      gateway: this.gateway.index,
      ...versionOf(result, this.gateway),
      ...(sid && { sid }),
      ...this.productInfo(data),
    };
    const device = { name: '', room: this._roomId, info };
    return [{ ...device, name: this.nameOf(device, index) }];
  }
  /** Other makers sell Homematic IP under their own names. */
  private productInfo(data: string): Partial<DeviceInfo> {
    const { vendor, target, text: product } = this.item;
    const _target = (vendor && target?.toLowerCase()) || chosenTargetOf(data, this.kind) || own(TARGETS, data);
    return {
      ...(_target && { _target }),
      ...(vendor && { vendor: vendor.toLowerCase(), _model: product.toLowerCase() }),
    };
  }
}
