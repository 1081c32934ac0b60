/** The detail screen of a ventilation fan: its lamps, its levels, and the air that it moves. */
import type { StateValue } from '../../core/records';
import { MTextBtnView } from '../../ui/buttons';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MButtonView } from '../../ui/widgets';
import { ControlScreen } from '../kit/details';
import { addStateList, type StateLine } from '../kit/lan/state-list';
import {
  AFTER_COMMAND,
  FanControl,
  fanPicture,
  isAutomatic,
  isStandby,
  lampsFor,
  valueWithUnit,
  wordsOf,
} from './control';
import { isAtGateway } from './fans';
import { MGealanLEDStateView } from './lamps';

/**
 * Level 0 has no button here: standby among the mode buttons sends it.
 */
const LEVELS = [1, 2, 3, 4, 5];

export class MGealanFanDetailView extends ControlScreen {
  /** Nobody reports the fan's states: it has to be asked, and may be out of reach. */
  protected override readonly isBehindHub = true;
  protected override readonly reads = AFTER_COMMAND;
  private readonly words = wordsOf(this._device.info);
  /**
   * Both fields read `_device`, so the base class must have set it by the time they are
   * initialised.
   */
  private readonly control = new FanControl(this._device, this.showWaiting);

  protected renderControls(root: HTMLElement): void {
    const image = el('img', { class: 'device-picture', alt: '' });
    const panel = el('div', { class: 'fan-panel' });
    root.append(image, panel);
    const lamps = new MGealanLEDStateView().render(panel);
    const modes = this.addModeButtons(panel);
    this.addLevelButtons(panel);
    // Draws from both states each time, since picture, lamps and buttons depend on the pair. With
    // mode `manu` and level 3 the picture is the running fan, three lamps are green and neither
    // mode button is active; with `auto` the level no longer counts for the lamps.
    const draw = (): void => {
      const mode = this._states.get('mode');
      const level = this._states.get(this.words.level);
      image.src = MUI.icon(fanPicture(mode, level));
      // Where neither state is known, `lampsFor` gives only an empty kind, and `setState` fills in
      // its defaults: all lamps off.
      lamps.setState(...lampsFor(mode, level));
      modes.auto.setActive(isAutomatic(mode));
      modes.standby.setActive(isStandby(mode, level));
    };
    draw();
    for (const state of ['mode', this.words.level]) this.follow(state, draw);
    // Each line shows what is already known first and then follows its state, so that it isn't
    // blank until the next reading.
    addStateList(panel, this.measures(), (state, show) => {
      show(this._states.get(state));
      this.follow(state, show);
    });
  }

  private addModeButtons(panel: HTMLElement): Record<'auto' | 'standby', MButtonView> {
    const place = el('div', { class: 'fan-modes' });
    panel.append(place);
    // The name is also the key of the button's text.
    const button = (name: 'auto' | 'standby', run: () => void): MButtonView =>
      new MButtonView().setText(text(name)).hasActiveIndicator().setCallback(run).render(place);
    return {
      auto: button('auto', () => this.control.toAutomatic()),
      standby: button('standby', () => this.control.toLevel(0)),
    };
  }
  private addLevelButtons(panel: HTMLElement): void {
    const place = el('div', { class: 'fan-levels' });
    panel.append(place);
    for (const level of LEVELS) {
      new MTextBtnView()
        .setText(String(level))
        .setFade(true)
        .setCallback(() => this.control.toLevel(level))
        .render(place);
    }
  }

  private measures(): StateLine[] {
    const { words } = this;
    const line = (state: string, name: StateLine['name'], unit: string): StateLine => ({
      state,
      name,
      picture: `icons/${unit === '%' ? 'hum' : 'temp'}/ok.png`,
      // A value of 21.5 reads `21,5 °C` in German and `21.5 °C` otherwise; one that is no number
      // becomes a dash.
      write: (value: StateValue) => valueWithUnit(value, unit),
    });
    // Only fans without a gateway have `Temp2`. It is missing from the shared words, so it stands
    // here under the name that the driver gives it.
    return [
      line(words.temperature, 'fanRoomTemp', '°C'),
      line(words.humidity, 'fanRoomHumidity', '%'),
      ...(isAtGateway(this._device.info) ? [] : [line('Temp2', 'fanSupplyTemp', '°C')]),
      line(words.supplyHumidity, 'fanSupplyHumidity', '%'),
    ];
  }
}
