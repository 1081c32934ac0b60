/** Settings of Homematic IP devices that work in several ways, of smoke detectors and of garage relays. */
import type { Reply } from '../../core/gateway';
import { own } from '../../core/own';
import { MGateway } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { el, fill } from '../../ui/dom';
import type { Choice } from '../../ui/forms';
import { selectField } from '../../ui/forms/choice';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { buttonRow, type SettingsForm, type SettingsRow } from '../kit/settings';
import { MSimpleSettingsView } from '../settings/simple';
import { askHomematicDevice, ConfiguredSettings } from './configuration';

/** What a device may be set to: by the key of its name, the key of each choice and the value that is written. */
const MODES: Record<string, readonly [text: TextKey, value: string | boolean][]> = {
  show_humidity: [
    ['show', true],
    ['dont_show', false],
  ],
  button_mode: [
    ['switch', 'switch'],
    ['button', 'button'],
  ],
  floor_heating_mode: [
    ['floor_heater', 'standard'],
    ['low_energy_floor_heater', 'low_energy'],
    ['radiator', 'radiator'],
    ['convector_passive', 'convector_passive'],
    ['convector_active', 'convector_active'],
  ],
  input_mode: [
    ['switch', 'switch'],
    ['button', 'button'],
    ['contact', 'contact'],
  ],
};

/** Milliseconds until the list of choices has faded out. */
const FADING = 300;

/** Written as soon as it is chosen. What the device refuses goes back. */
const modeRow = (key: string, known: unknown): SettingsRow => ({
  place: 'below room',
  fields(form) {
    const place = el('div');
    const list: Choice[] = (own(MODES, key) ?? []).map(([name, value]) => ({ value, text: text(name) }));
    let current = known;
    const draw = (): void => {
      const callback = (chosen: unknown): void => void form.scope.after(FADING, () => void write(chosen));
      fill(place, selectField({ name: key, label: text(key), list, value: current, callback }));
    };
    const write = async (value: unknown): Promise<void> => {
      if (value === current) return;
      const [error] = await askHomematicDevice(form, 'setHMConfigK3', { [key]: value });
      if (!error) {
        current = value;
        takeMode(form, String(value));
      }
      if (form.scope.ended) return;
      draw();
      if (error) MNoty.error(text('error_general'));
      else MNoty.success(text('success_general'));
    };
    draw();
    form.builder.addCustom(place);
  },
});
/** An input is shown as what it is wired to: a switch, a button or a contact. */
function takeMode(form: SettingsForm, mode: string): void {
  if (form.info.data === 'ip_multi_input_bat') form.store({ _target: mode });
}

export class MHmIPDeviceSettingsView extends ConfiguredSettings {
  protected readonly question = this._gw && MGateway.isKx(this._gw) ? 'getHMConfigK3' : null;

  protected rowsFor(configuration: Reply = {}): readonly SettingsRow[] {
    return Object.entries(configuration)
      .filter(([key]) => Object.hasOwn(MODES, key))
      .map(([key, entry]) => modeRow(key, entry?.value));
  }
}

export class MHmSmokeSettingsView extends MSimpleSettingsView {
  protected override readonly rows = [
    buttonRow({
      id: 'reset',
      label: 'reset',
      run: async (form) => {
        if (await form.send('smokeRst')) MNoty.success(text('t_success_reset_alarm_alarm'));
      },
    }),
  ];
}

/** Seconds for which the relay may close, as long as somebody presses the garage's own button. */
const IMPULSES = [3, 5, 8, 10, 15, 20];

export class MHmGarageDoorSettingsView extends MSimpleSettingsView {
  protected override readonly rows: readonly SettingsRow[] = [
    {
      fields(form) {
        const list: Choice[] = [
          { value: 'on', text: 'on' },
          ...IMPULSES.map((seconds) => ({ value: `onFor.${seconds}`, text: `on ${seconds} sec` })),
        ];
        form.builder.addSelect({
          name: 'command',
          label: text('command'),
          list,
          value: form.info._cmdon ?? 'on',
          callback: (chosen) => form.store({ _cmdon: chosen }),
        });
      },
    },
  ];
}
