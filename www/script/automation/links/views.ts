/** The link screens by the names under which the settings of devices ask for them. */
import type { DeviceRecord, GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import { join, text } from '../../ui/markup';
import { openOnce } from '../../ui/viewpage';
import { MListView } from '../../ui/widgets';
import { pressName } from '../model/texts';
import { type ButtonPair, dimmer, heater, type LinkKind, pairsOf, switching, temperature, toggle } from './kinds';
import { MBaseLinkView, MSelectButtoDevicesLinkView } from './screen';

/**
 * Makes a class that needs just the source and the keeper, so whoever opens a link screen doesn't
 * have to know its kind. The kind is worked out when the screen is created.
 */
const screen = (kindFor: (source: DeviceRecord) => LinkKind) =>
  class extends MBaseLinkView {
    constructor(source: DeviceRecord, keeper: GatewayRecord) {
      super(source, keeper, kindFor(source));
    }
  };

export const MDimmerLinkView = screen(() => dimmer);
export const MEltakoButton1LinkView = screen(() => toggle);
export const MTempLinkView = screen(() => temperature);
/**
 * `heater` is passed as a function because its rules depend on the source: one thermostat reports
 * its setpoint as `setpoint`, a Homematic one as `state`.
 */
export const MHeaterLinkView = screen(heater);

/**
 * The pair `buttonBO` and `buttonBI` reads "Button B O / Button B I".
 */
const nameOf = ({ values }: ButtonPair, { info }: DeviceRecord) =>
  values.map((press) => pressName(press, info)).join(' / ');

/** Each pair of a switch's buttons has links of its own. */
export class MButtonLinkView extends View {
  constructor(
    private readonly source: DeviceRecord,
    private readonly keeper: GatewayRecord,
  ) {
    super();
  }

  render(container: HTMLElement): void {
    // The pair travels with its text, so the callback gets it back without searching by name.
    const pairs = pairsOf(this.source, this.keeper).map((pair) => ({ text: nameOf(pair, this.source), pair }));
    new MListView<(typeof pairs)[number]>()
      .setList(pairs)
      .setCallback(({ pair }) => this.open(pair))
      .render(container);
  }

  /**
   * `switching(pair)` narrows the screen to the rules of this pair; links of the other pairs stay
   * untouched.
   */
  private open(pair: ButtonPair): void {
    openOnce({
      id: 'link-button-device-select',
      icon: 'settings/link.png',
      title: join(text('on'), ' / ', text('off'), ' ', text('link2'), ' ', text('devices')),
      view: new MSelectButtoDevicesLinkView(this.source, this.keeper, switching(pair)),
    });
  }
}
