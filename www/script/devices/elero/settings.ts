/** The settings of a device on an Elero channel: it can be tried out, and a shade keeps two positions. */
import { own } from '../../core/own';
import type { Choice } from '../../ui/forms';
import { text } from '../../ui/markup';
import type { ButtonLine } from '../kit/buttons';
import { buttonRow, testRow } from '../kit/settings';
import { MSimpleSettingsView } from '../settings/simple';
import { hasKind } from '../settings/tables';
import { LEVELS, RADIO_MOVES } from './buttons';
import { eleroKinds } from './kinds';
import { MErBlindSettingsPosSelView } from './setup';

const TESTS: Record<string, readonly ButtonLine[]> = {
  switch: [
    ['btn_on', 'on'],
    ['btn_off', 'stop'],
  ],
  dimmer: LEVELS,
  heater: LEVELS,
};
const OTHERS: readonly ButtonLine[] = [
  ['btn_on', 'up'],
  ['btn_off', 'stop'],
];

export class MErDeviceSettingsView extends MSimpleSettingsView {
  protected override readonly rows = [
    testRow({ lines: (info) => (hasKind(info) ? RADIO_MOVES : (own(TESTS, info.data) ?? OTHERS)) }),
    buttonRow({
      when: hasKind,
      id: 'pos-save-btn',
      label: 'elero_pos_edit',
      run: ({ device, gateway, info, replaceBy }) =>
        replaceBy(new MErBlindSettingsPosSelView(device, this._hasTarget, this._hasType, gateway, info.address)),
    }),
  ];

  protected override _getTypeList(): Choice[] {
    return hasKind(this._device.info) ? eleroKinds('shading', this._device.info) : [];
  }
  /** Whoever has programmed the wrong channel gets rid of it at once. */
  protected override createFormButtons(): void {
    super.createFormButtons();
    if (this.isNewDevice) this._formBuilder.addButton('dele-btn', text('delete'), 'red', () => void this._delete());
  }
}
