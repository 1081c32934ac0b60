/** The colour of a gateway's light, and its clock. */
import { ask, MGateway } from '../../services/gateway';
import type { MFormBuilder } from '../../ui/forms';
import { selectField, switchField } from '../../ui/forms/choice';
import { text } from '../../ui/markup';
import { type Administration, gatewayOf, refusedAsLocked, saveSetting, tellSaved } from './screen';
import { SentRow } from './sent-row';
import { readClock, writeClock, ZONES } from './values';

/** What the gateway calls its own light among the colours that it sends. */
const OWN_LIGHT = '01';

export function addLight(form: MFormBuilder, { record, info }: Administration): void {
  const send = async (colour: string): Promise<boolean> => {
    if (refusedAsLocked(info)) return false;
    if (!colour) return true;
    const [error] = await ask(gatewayOf(record), 'SendSC', { type: 'RGB', data: OWN_LIGHT + colour });
    return tellSaved(error);
  };
  const list = MGateway.getRgbList();
  const draw = (value: string, callback: (chosen: string) => void): HTMLElement =>
    selectField({ name: 'rgb-select', label: text('rgb_led'), list, value, callback });
  form.addCustom(new SentRow({ value: '', draw, send }).element);
}

/** Zone and summer time are one value of the gateway: either row sends both. */
export function addClock(form: MFormBuilder, { record, info }: Administration): void {
  const { zone, hasSummerTime } = readClock(info.TZ);
  const send = async (): Promise<boolean> => {
    if (refusedAsLocked(info)) return false;
    // Without a zone there is nothing to send yet.
    if (zones.value === null) return true;
    const data = writeClock(zones.value, summer.value);
    return saveSetting(record, 'setTZ', { data }, ({ TZ }) => String(TZ).slice(0, 2).toLowerCase() === data);
  };
  const summer = new SentRow<boolean>({
    value: hasSummerTime,
    draw: (value, callback) => switchField({ name: 'summer_time', label: text('summer_time'), value, callback }),
    send,
  });
  const zones = new SentRow<number | null>({
    value: zone,
    draw: (value, callback) =>
      selectField({ name: 'timezone-select', label: text('timezone'), list: ZONES, value, callback }),
    send,
  });
  form.addCustom(summer.element).addCustom(zones.element);
}
