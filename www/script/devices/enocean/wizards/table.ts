/** The teach-in screens of Roto, Siegenia, Schüco, Winkhaus, Elero and Rehau. */
import { own } from '../../../core/own';
import { nameOfKind } from '../../kit/learn';
import { WINDOW_KINDS } from '../windows/kinds';
import { wizard } from './wizard';

/**
 * With `first`, the user confirms a page of preparations before the settings and the actual
 * teach-in appear. The item "ComTec Comfort" with the target "window" gets the name "ComTec
 * Comfort Window sensor".
 */
export const MAddRotoDeviceView = wizard(({ text, target }) => ({
  first: 't_learn_roto_generic',
  learn: 't_learn_roto_generic2',
  wait: 't_learn_roto_press_btn',
  picture: 'roto/comtec-sensors',
  name: `${text} ${nameOfKind(target)}`,
  target,
  isPlain: true,
}));

/**
 * Has no target, so the name is built from the general kind and `_target` is stored as undefined.
 * The start button reads "next" here.
 */
export const MAddRotoEtecDriveDeviceView = wizard(({ text }) => ({
  learn: 't_learn_roto_etec-drive-generic',
  wait: 't_learn_press_btn_generic',
  start: 'next',
  picture: 'roto/etec-drive',
  name: `${text} ${nameOfKind()}`,
  vendor: 'roto',
  isPlain: true,
}));

export const MAddSiegeniaEnoceanDeviceView = wizard(({ text, target }) => ({
  learn: 't_learn_siegenia_window',
  wait: 't_learn_siegenia_move_handle',
  name: `${text} ${nameOfKind(target)}`,
  target,
  isPlain: true,
  // These fields are spread last into the record. A `deviceType` of "02" becomes "paf_window", and
  // a code that the table lacks becomes "window". A reply without a type adds no `subtype` field
  // at all.
  about: ({ deviceProtocol, deviceType }) => ({
    deviceProtocol,
    ...(deviceType && { subtype: own(WINDOW_KINDS, deviceType) ?? 'window' }),
  }),
}));

/**
 * The name follows the category, as the row sets no target. Without `isPlain`, a device that the
 * gateway knows goes through `unlessKnown`.
 */
export const MAddSchuecoDeviceView = wizard(
  ({ category }) => ({
    learn: 't_learn_eo_general',
    wait: 't_learn_eo_general_action',
    picture: 'schueco/senstrack',
    name: `Schüco ${nameOfKind(category)}`,
  }),
  false,
);

export const MAddWinkhausDeviceView = wizard(({ category, target, subtype }) => {
  // The subtype selects both texts together, so the instruction and the waiting text fit the same
  // model.
  const isLong = subtype === 'd5-00-01';
  // An item without a target stores its subtype as `_target`.
  return {
    learn: isLong ? 't_learn_eo_winkhaus_btn-d5-00-01' : 't_learn_eo_winkhaus_btn-a5-14-01',
    wait: isLong ? 't_learn_eo_winhaus_press_btn-d5-00-01' : 't_learn_eo_winhaus_press_btn-a5-14-01',
    picture: 'enocean/contact',
    name: `Winkhaus ${nameOfKind(category)}`,
    target: target ?? subtype,
  };
}, false);

/** An Elero motor behind a radio module of Eltako's. */
export const MAddErEnOceanDeviceView = wizard(({ text, target }) => ({
  learn: 't_learn_eo_eltako_device_learnmode2',
  wait: 'search',
  picture: 'eltako/frm60_image',
  name: `${text} ${nameOfKind(target)}`,
  target: 'shutter',
  isPlain: true,
}));

export const MAddRehauInnoventDeviceView = wizard(
  () => ({
    learn: 't_rehau_teachin_innovent',
    wait: 't_learn_rehau_innovent_search',
    name: 'Rehau Geneo Innovent',
    vendor: 'rehau',
    isPlain: true,
    timeout: 35_000,
    // Spread over the fields of the base class, so "rehau" is the vendor that ends up in the
    // record. Both links start switched off.
    about: ({ deviceProtocol }) => ({ deviceProtocol, vendor: 'rehau', _humLink: false, _co2Link: false }),
  }),
  false,
);
