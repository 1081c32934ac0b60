/** Detail screen of Rehau's ventilation unit: fan levels, and automatic modes that follow a linked sensor. */
import { devicesMeant } from '../../../../modules/systemdata/identity';
import { MRemoteHandler } from '../../../core/modes';
import { MGateway } from '../../../services/gateway';
import type { MImageBtnView } from '../../../ui/buttons';
import { el } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { ControlScreen, modeLines } from '../../kit/details';
import { AT_ONCE } from '../../reads';
import { MStateControl } from '../../state-control';
import { isLinked, readLinks, rememberedSensor, rememberLink } from './links';
import { fanLook } from './rows';
import { type Air, levelFor } from './thresholds';

/**
 * `air` is the name of the sensor's state, the value of the unit's `mode` state and the value sent
 * to set that mode. `picture` is a file name without its ending, to which "_active" may be added.
 */
const MODES: [air: Air, picture: string][] = [
  ['humidity', 'btn_h2o'],
  ['co2', 'btn_co2'],
];

/**
 * Buttons are drawn first and allowed by what the record remembers of the links. The gateway is
 * asked afterwards, and its answer may allow more of them.
 */
export class MInnoventDetailView extends ControlScreen {
  /** The cloud passes no reports on. */
  protected override readonly reads = AT_ONCE;
  /**
   * Filled by `addAutomatic` and read by `allowLinked`, which therefore has to run later.
   */
  private readonly automatic = new Map<Air, MImageBtnView>();

  protected renderControls(root: HTMLElement): void {
    const picture = el('img', { class: 'device-picture', alt: '' });
    root.append(picture);
    this.follow('level', (level) => {
      picture.src = MUI.icon(fanLook.picture(null, level));
    });
    // `String` makes a level that is reported as a number comparable with the names of the lines:
    // 3 becomes '3'.
    this.addModes(root, {
      name: 'manual',
      state: 'level',
      lines: modeLines('icons/zahlen', ['1', '2', '3', '4'], { ending: '-active' }),
      chosen: String,
      command: 'level',
    });
    this.addAutomatic(this.addLine(root, text('auto')));
    // Level 0 is not among the four lines above and has this button instead.
    this.addButtons(root, [['buttons/btn_on2.png', 'level', '0']]);
    this.addMeasures(root, [['temperature', 'outdoor_temp', '°C']]);
    this.allowLinked();
    // Not awaited: the screen is usable while the gateway is still being asked.
    void this.readLinks();
  }

  private addAutomatic(place: HTMLElement): void {
    place.classList.add('device-modes');
    for (const [air, picture] of MODES) {
      const button = this.addButton(place, `buttons/${picture}.png`, () => this.followAir(air));
      this.automatic.set(air, button);
      // With the mode at "co2" this button shows btn_co2_active.png and the other one btn_h2o.png.
      // A manual mode matches neither.
      this.follow('mode', (mode) => button.updateImg(`buttons/${picture}${mode === air ? '_active' : ''}.png`));
    }
  }
  /** Without a sensor there is nothing to follow. */
  private allowLinked(): void {
    for (const [air, button] of this.automatic) {
      if (isLinked(this._device, air)) button.enable();
      else button.disable();
    }
  }
  /**
   * In remote mode, without a gateway or without an answer, `links` is null and the remembered
   * links stay as they are. A link that isn't found doesn't overwrite the record either.
   */
  private async readLinks(): Promise<void> {
    const gateway = MGateway.getUXAByDevice(this._device);
    const links = gateway && !MRemoteHandler.isRemote() ? await readLinks(this._device, gateway) : null;
    for (const [air] of MODES) if (links?.[air]) rememberLink(this._device, air, links[air]);
    // The screen may have been left during the wait. The links are remembered all the same, but
    // its buttons are no longer touched.
    if (!this.scope.ended) this.allowLinked();
  }

  /** The unit begins at the level that fits the air as it is. */
  private followAir(air: Air): void {
    const sid = rememberedSensor(this._device, air);
    // The remembered id is looked up among the devices of the unit's own gateway, as that gateway
    // keeps the link.
    const [sensor] = devicesMeant({ sid }, [{ index: this._device.info.gateway }]);
    const level = levelFor(air, sensor && new MStateControl(sensor).get(air));
    // The mode is sent from the callback of the level command, so the level always goes out first.
    // With 1200 for co2 that is level '3', then mode 'co2'.
    this._states.exec({ value: 'level', ext: level }, () => this.set('mode', air, 'mode', air));
  }
}
