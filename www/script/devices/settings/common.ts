/** The settings rows that no family adds itself: those that several share, and a few for a single kind of device. */
import { type DeviceInfo, isHomematic } from '../../core/records';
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
import { hasKind } from './tables';
import { hasTarget } from './targets';

const CURTAINS = ['lamella', 'curtain'];
const HOMEMATIC_SHADES = ['blind', 'jalousie', 'ip_blind', 'ip_shading', 'ip_jalousie'];
const DEFAULT_BLIND_TIMES = '50,50';

const isCurtain = ({ _target }: DeviceInfo): boolean => CURTAINS.includes(_target ?? '');

/** Forms into whose field the user has typed, be it what stood there. */
const typedInto = new WeakSet<SettingsForm>();
/**
 * Empty unless the gateway has to be told. It keeps the times without telling them, and another phone may have set some:
 * those that only stand in the form are no wish, except for a new device.
 */
const newBlindTimes = (form: SettingsForm): string =>
  form.isNew || typedInto.has(form) ? form.entered('blindtime') : '';

const blindTimes: SettingsRow = {
  place: 'above room',
  when: (info) =>
    info.type === 'HM' && (info.data === 'blind' || info.data === 'jalousie') && !MGateway.isAtK2Plus(info),
  fields(form) {
    form.builder.addInputText({
      name: 'blindtime',
      label: text('value_blindtimes'),
      value: String(form.info._blindtime ?? DEFAULT_BLIND_TIMES),
      editCallback: () => typedInto.add(form),
    });
  },
  check(form) {
    const typed = form.entered('blindtime');
    if (typed) return blindTimeErrors(typed);
    return !form.isNew && form.info.data === 'blind' ? [text('t_enter_blindtime')] : [];
  },
  async send(form) {
    const { uxa, info } = form;
    const typed = newBlindTimes(form);
    if (!typed) return true;
    const question = { adr: info.address, data: codedBlindTimes(typed) };
    const [error] = uxa ? await busy(text('pleasewait'), () => ask(uxa, 'hmblindcal', question)) : [];
    if (error) MNoty.warning(text('request_error'));
    else info._blindtime = storedBlindTimes(typed);
    // The settings of a new device can only be left by "Save".
    return !error || form.isNew;
  },
};

const switchShowChannel = switchRow({
  when: ({ _target }) => _target === 'contact',
  name: 'show_device',
  field: '_hidden',
  values: [true, false],
  isImmediate: true,
});
const lamellaCheck = switchRow({
  when: ({ data, vendor }) => data === 'ip_shading' && vendor !== 'jab',
  name: 'lamella',
  field: '_lamella',
  isImmediate: true,
});
const invertPosition = switchRow({
  when: (info) => isHomematic(info) && !isCurtain(info) && HOMEMATIC_SHADES.includes(info.data ?? ''),
  name: 'inverse_position',
  field: '_positionInverted',
});
const setDirection = switchRow({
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

export const common: readonly SettingsRow[] = [
  blindTimes,
  switchShowChannel,
  lamellaCheck,
  directLinks,
  invertPosition,
  setDirection,
  links,
  furtherAddresses,
];
