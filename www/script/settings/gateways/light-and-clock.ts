/** The colour of a gateway's light, and its clock. */
import { ask, MGateway } from '../../services/gateway';
import type { MFormBuilder } from '../../ui/forms';
import { selectField, switchRow } from '../../ui/forms/choice';
import { text } from '../../ui/markup';
import { type Administration, gatewayOf, refusedAsLocked, tellSaved } from './screen';
import { SentRow } from './sent-row';
import { type Clock, readClock, writeClock, ZONES } from './values';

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

/** Zone and summer time are one value of the gateway: either row changes its part of what the gateway has by then. */
export function addClock(form: MFormBuilder, { record, info }: Administration): void {
  const { zone, hasSummerTime } = readClock(info.TZ);
  const change = async (chosen: Partial<Clock>): Promise<boolean> => {
    const [unread, { TZ }] = await ask(gatewayOf(record), 'GetSI');
    if (unread) return tellSaved(unread);
    const known = readClock(TZ);
    // Without a zone there is nothing to send yet, and the switch waits for one.
    const clock = { ...known, ...(known.zone === null && { hasSummerTime: summer.value }), ...chosen };
    if (clock.zone === null) return true;
    const [error] = await ask(gatewayOf(record), 'setTZ', { data: writeClock(clock.zone, clock.hasSummerTime) });
    return tellSaved(error);
  };
  let last: Promise<unknown> = Promise.resolve();
  const send = (chosen: Partial<Clock>): Promise<boolean> => {
    if (refusedAsLocked(info)) return Promise.resolve(false);
    const sent = last.then(() => change(chosen));
    last = sent;
    return sent;
  };
  const summer = new SentRow<boolean>({
    value: hasSummerTime,
    draw: (value, callback) => switchRow({ name: 'summer_time', label: text('summer_time'), value, callback }),
    send: (chosen) => send({ hasSummerTime: chosen }),
  });
  const zones = new SentRow<number | null>({
    value: zone,
    draw: (value, callback) =>
      selectField({ name: 'timezone-select', label: text('timezone'), list: ZONES, value, callback }),
    send: (chosen) => send({ zone: chosen }),
  });
  form.addCustom(summer.element).addCustom(zones.element);
}
