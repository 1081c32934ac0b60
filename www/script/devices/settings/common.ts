/** Rows for devices of several families, and for kinds that have no folder of their own yet. */
import type { DeviceInfo } from '../../core/records';
import { views } from '../../core/registry';
import { ask, MGateway } from '../../services/gateway';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { furtherAddresses } from './addresses';
import { blindTimeErrors, codedBlindTimes, storedBlindTimes } from './blindtimes';
import type { SettingsForm } from './form';
import { buttonRow, switchRow } from './kinds';
import { DIRECT_LINKS, hasDirectLinks, hasLinks, openLinks } from './links';
import type { SettingsRow } from './rows';
import { hasKind, hasTarget } from './tables';
import { deletionWarning, needsDeletionWarning } from './warnings';

const CURTAINS = ['lamella', 'curtain'];
const HOMEMATIC_SHADES = ['blind', 'jalousie', 'ip_blind', 'ip_shading', 'ip_jalousie'];
const DEFAULT_BLIND_TIMES = '50,50';
/** In seconds; the gateway keeps tenths of them in 16 bits. */
const LONGEST_ON_TIME = 6553;

const isHomematic = ({ type, sys, module }: DeviceInfo): boolean =>
  type === 'HM' || (sys === 'cloudservice' && module === 'homematic');
const isCurtain = ({ _target }: DeviceInfo): boolean => CURTAINS.includes(_target ?? '');

/** Tries an Internorm blind out, and stores its favourite position. */
const internormTest: SettingsRow = {
  isAbove: true,
  when: ({ type, deviceType }, { isNew }) => !isNew && type === 'IN' && deviceType === '01',
  fields(form) {
    const button = (id: string, caption: Parameters<typeof text>[0], run: () => void): void =>
      void form.builder.addButton(id, text(caption), '', run);
    form.builder.addText({ text: text('test_device') });
    button('move-up', 'action_moveup', () => void form.send('moveUp'));
    button('move-down', 'action_movedown', () => void form.send('moveDown'));
    button('stop', 'action_stop', () => void form.send('stop'));
    button('i-position', 'blind_save_pos_itec', async () => {
      if (await form.send('saveP', 1)) MNoty.success(text('blind_save_pos_itec_success'));
    });
  },
};

const blindTimes: SettingsRow = {
  isAbove: true,
  when: (info) =>
    info.type === 'HM' && (info.data === 'blind' || info.data === 'jalousie') && !MGateway.isAtK2Plus(info),
  fields({ builder, info }) {
    const value = String(info._blindtime ?? DEFAULT_BLIND_TIMES);
    builder.addInputText({ name: 'blindtime', label: text('value_blindtimes'), value });
  },
  check(form) {
    const typed = form.entered('blindtime');
    if (typed) return blindTimeErrors(typed);
    return !form.isNew && form.info.data === 'blind' ? [text('t_enter_blindtime')] : [];
  },
  take(info, form) {
    const typed = form.entered('blindtime');
    if (typed) info._blindtime = storedBlindTimes(typed);
  },
  /** The record is kept in any case; the user hears when the gateway didn't take the times. */
  async stored(form) {
    const { uxa, info } = form;
    const typed = form.entered('blindtime');
    if (!uxa || !typed) return;
    const [error] = await ask(uxa, 'hmblindcal', { adr: info.address, data: codedBlindTimes(typed) });
    if (error) MNoty.warning(text('request_error'));
  },
};

const showDevice = switchRow({
  when: ({ _target }) => _target === 'contact',
  name: 'show_device',
  field: '_hidden',
  values: [true, false],
  isImmediate: true,
});
const lamella = switchRow({
  when: ({ data, vendor }) => data === 'ip_shading' && vendor !== 'jab',
  name: 'lamella',
  field: '_lamella',
  isImmediate: true,
});
const inversePosition = switchRow({
  when: (info) => isHomematic(info) && !isCurtain(info) && HOMEMATIC_SHADES.includes(info.data ?? ''),
  name: 'inverse_position',
  field: '_positionInverted',
});
const direction = switchRow({
  when: (info) => isCurtain(info) && (isHomematic(info) || info.type === 'ERFAL'),
  name: 'rtl_direction',
  field: '_direction',
  values: ['ltr', 'rtl'],
});

const isAtK3 = ({ gateway }: SettingsForm): boolean => !!gateway && MGateway.isK3(gateway);

const directLinks: SettingsRow = {
  when: (info, form) => isAtK3(form) && hasDirectLinks(info),
  fields(form) {
    const caption = join('HmIP ', text('direct_links'));
    form.builder.addButton('direct-link-btn', caption, '', async () => {
      const LinksView = await views.load(DIRECT_LINKS);
      if (!LinksView || form.scope.ended) return;
      const { device, info, isNew } = form;
      form.replaceBy(new LinksView(device, hasTarget(info), hasKind(info), isNew));
    });
  },
};
const links = buttonRow({
  when: (info, form) => isAtK3(form) && hasLinks(info),
  id: 'link-btn',
  label: 'link2',
  run: ({ device, gateway }) => void (gateway && openLinks(device, gateway)),
});

/** How long a switch stays on by itself. */
const onForTime: SettingsRow = {
  when: ({ type, data, br }) =>
    type === 'ENOCEAN' &&
    (['eltako_fsr14', 'eltako_fsr71'].includes(data ?? '') || (data === 'eltako_tf_switch' && br === '62')),
  fields({ builder, info }) {
    const label = join(text('onFor'), ' (', text('seconds'), ')');
    builder.addInputText({ name: 'onForTime', label, value: String(info._onForTime ?? '0') });
  },
  check(form) {
    const typed = form.entered('onForTime');
    const isRight = /^\d*$/.test(typed) && Number(typed) <= LONGEST_ON_TIME;
    return isRight ? [] : [text('t_enter_valid_numbers', 0, LONGEST_ON_TIME)];
  },
  take(info, form) {
    const typed = form.entered('onForTime');
    if (typed) info._onForTime = typed;
  },
};

/** Actuators that have to forget the gateway too, some with a hand at the device. */
const clearing: SettingsRow = {
  when: needsDeletionWarning,
  hint: deletionWarning,
  /** Without an answer the user can still go on. */
  async clear({ uxa, info: { type, sid } }) {
    if (!uxa || type !== 'ENOCEAN') return true;
    const command = { sid, data: { cmd: 'delete' } };
    const [error] = await busy(null, () => ask(uxa, 'SendGenericCmd', command, { method: 'POST' }));
    if (error) MNoty.warning(text('request_error'));
    return true;
  },
};

export const common: readonly SettingsRow[] = [
  internormTest,
  blindTimes,
  onForTime,
  showDevice,
  lamella,
  directLinks,
  inversePosition,
  direction,
  links,
  clearing,
  furtherAddresses,
];
