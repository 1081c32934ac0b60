/** Actuators that have to forget the gateway before they are deleted, some with a hand at the device. */
import type { DeviceInfo } from '../../../core/records';
import { ask } from '../../../services/gateway';
import type { TextKey } from '../../../texts/keys';
import { type Markup, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import type { SettingsRow } from '../../kit/settings';

const METERS = [
  'eltako_powermeter',
  'eltako_dsz14drsz',
  'eltako_f3z14d_ec',
  'eltako_f3z14d_gc',
  'eltako_f3z14d_wc',
  'eltako_weather',
  'eltako_fsdg14',
];

/** By the beginning of the actuator's name, which may go on with another model or with a date. Plugs share a hint. */
const HINTS: Record<string, TextKey> = {
  FSB14: 't_delete_fsb14_device_hint',
  'FSR14-2x': 't_delete_fsr14-2x_device_hint',
  'FSR14-4x': 't_delete_fsr14-4x_device_hint',
  FMS61: 't_delete_fms61np_device_hint',
  'FSHA-230V': 't_delete_eltako_eo_plug',
  'FSSA-230V': 't_delete_eltako_eo_plug',
  'FSVA-230V': 't_delete_eltako_eo_plug',
  'FSUD-230V': 't_delete_eltako_eo_plug',
};

export function clearingHint({ deviceText, br, address = '' }: DeviceInfo): Markup {
  const [, hint] = Object.entries(HINTS).find(([name]) => String(deviceText).startsWith(name)) ?? [];
  // The actuator's channels are counted from 1, the addresses from 0. Other hints name no channel, nor do plain addresses.
  const [, channel] = /:(\d)$/.exec(address) ?? [];
  if (hint) return text(hint, channel ? Number(channel) + 1 : '1/2');
  return text(br === '62' ? 't_delete_eltako_br62_device_hint' : 't_delete_eltako_brxx_device_hint');
}

export const clearing: SettingsRow = {
  when: ({ deviceText, br, data = '' }) => !!deviceText && !!br && br !== 'futh' && !METERS.includes(data),
  hint: clearingHint,
  /** Without an answer the user can still go on. */
  async clear({ uxa, info: { sid } }) {
    if (!uxa) return true;
    const command = { sid, data: { cmd: 'delete' } };
    const [error] = await busy(null, () => ask(uxa, 'SendGenericCmd', command, { method: 'POST' }));
    if (error) MNoty.warning(text('request_error'));
    return true;
  },
};
