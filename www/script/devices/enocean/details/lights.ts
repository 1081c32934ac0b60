/** Eltako's lights with colours, or with white from warm to cold. */
import { isKnown } from '../../../core/records';
import { LightScreen, PRESETS, WHITE } from '../../kit/details';
import { lightStatesOf } from '../lights';

/** The rail-mounted controller tells its states under two names, depending on its gateway. */
const OTHER_STATES = { power: 'switchState', level: 'brightness' };

export class MEltakoRGBDetailView extends LightScreen {
  private readonly states = this.toldStates();
  protected override readonly power = this.states.power;
  protected override readonly brightness = { state: this.states.level, command: 'dimTo' };
  protected override readonly colour = this.hasColours ? { state: 'rgb', command: 'color' } : null;
  protected override readonly presets = this.hasColours ? PRESETS : [];
  protected override readonly white = {
    ...(this._device.info.data === 'eltako_wwkw'
      ? { state: 'colorTemp', command: 'colorTemp' }
      : { state: 'white', command: 'white' }),
    stops: WHITE,
  };

  /** Of the controllers for strips, one model has colours. */
  private get hasColours(): boolean {
    const { data, deviceText } = this._device.info;
    return data === 'eltako_frgbw14' || deviceText === 'FRGBW71L';
  }
  private toldStates(): typeof OTHER_STATES {
    return isKnown(this._states.get(OTHER_STATES.power)) ? OTHER_STATES : lightStatesOf(this._device.info);
  }
}
