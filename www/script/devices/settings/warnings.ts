/** What the user has to do at the device itself before it is deleted. */
import type { DeviceInfo } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { type Markup, text } from '../../ui/markup';

const METERS = [
  'eltako_powermeter',
  'eltako_dsz14drsz',
  'eltako_f3z14d_ec',
  'eltako_f3z14d_gc',
  'eltako_f3z14d_wc',
  'eltako_weather',
  'eltako_fsdg14',
];

export const needsDeletionWarning = ({ type, deviceText, br, data }: DeviceInfo): boolean =>
  type === 'BK' || (type === 'ENOCEAN' && !!deviceText && !!br && br !== 'futh' && !METERS.includes(data ?? ''));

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

export function deletionWarning({ type, deviceText, br, data, address = '' }: DeviceInfo): Markup {
  if (type !== 'ENOCEAN') return text(`t_delete_${type?.toLowerCase()}_device_hint`, text(data ?? ''));
  const [, hint] = Object.entries(HINTS).find(([name]) => String(deviceText).startsWith(name)) ?? [];
  // The actuator's channels are counted from 1, the addresses from 0. Other hints name no channel, nor do plain addresses.
  const [, channel] = /:(\d)$/.exec(address) ?? [];
  if (hint) return text(hint, channel ? Number(channel) + 1 : '1/2');
  return text(br === '62' ? 't_delete_eltako_br62_device_hint' : 't_delete_eltako_brxx_device_hint');
}
