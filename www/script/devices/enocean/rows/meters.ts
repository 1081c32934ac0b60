/** Meters for electricity, gas and water: readings, and what flows at the moment. */
import type { StateValue } from '../../../core/records';
import { spread } from '../../choice';
import { plainLook, StateRow, type TileLine } from '../../kit/rows';
import { numberIn } from '../../state-control';

const METER = 'icons/electricity_meter/middle.png';
const POWER = 'icons/energymeter_s/power.png';
const USAGE = 'icons/energymeter/on.png';

/** Until the meter has told a value. */
const AWAITED = '...';
/** Without zeros after the point. */
const short = (value: StateValue): number => Number(value);

/**
 * Builds a tile for one state: 'power' at 230 gives "230 W". Anything that isn't a number gives
 * the dots without a unit, so the tile is there before its first value.
 */
const reading = (state: string, picture: string, unit: string, format = short): TileLine => [
  [state],
  picture,
  (value = '?') => (numberIn(value) === null ? AWAITED : `${format(value)} ${unit}`),
];
/** Meters count in watt-hours. */
const inKilo = (value: StateValue): number => short((Number(value) / 1000).toFixed(1));
/**
 * Takes watt-hours and shows them with one decimal at most: 1234 becomes "1.2 kWh", and 2960
 * becomes "3 kWh", as short drops the zero of "3.0".
 */
const energy = (state: string, picture: string, unit = 'kWh'): TileLine => reading(state, picture, unit, inKilo);
/** What goes out to the grid has a sign. */
const delivered = ([states, picture, write]: TileLine): TileLine => [
  states,
  picture,
  (value = '?') => (Number(value) > 0 ? `-${write(value)}` : write(value)),
];

/**
 * The tiles that all electricity meters begin with, in the order in which they are shown.
 */
const consumed = [reading('power', POWER, 'W'), energy('energy', METER), energy('ongoing_energy_usage', USAGE)];
/**
 * The state names are built from the kind, so 'gas' reads 'meter_gas', 'gas_flow' and
 * 'ongoing_gas_usage'. Volumes are shown as they come, not divided by 1000.
 */
const volume = (kind: 'gas' | 'water'): readonly TileLine[] => {
  const picture = `icons/${kind}_meter/middle.png`;
  return [
    reading(`meter_${kind}`, picture, 'm³'),
    reading(`${kind}_flow`, picture, 'l/s'),
    reading(`ongoing_${kind}_usage`, picture, 'm³'),
  ];
};

/**
 * The folder of the picture and the tiles for each kind. A delivery of 1500 shows as "-1500 W",
 * while one of 0 stays "0 kWh" without a sign.
 */
const meters = spread<readonly [folder: string, tiles: readonly TileLine[]]>({
  'eltako_powermeter eltako_fsdg14 eltako_f3z14d_ec': [
    'electricity_meter',
    [...consumed, energy('energyNT', METER, 'kWh (NT)')],
  ],
  eltako_dsz14drsz: [
    'electricity_meter',
    [
      ...consumed,
      ...[
        reading('power_delivery', POWER, 'W'),
        energy('energy_delivery', METER),
        energy('ongoing_energy_delivery', USAGE),
      ].map(delivered),
    ],
  ],
  eltako_f3z14d_gc: ['gas_meter', volume('gas')],
  eltako_f3z14d_wc: ['water_meter', volume('water')],
});

export class MEltakoPowerMeterListItemView extends StateRow {
  /**
   * A kind that isn't in the table has no tiles, and look then takes the picture 'undefined'. Both
   * fields below read this one, so it has to come first.
   */
  private readonly meter = meters.get(this._device.info.data ?? '') ?? (['energymeter_s', []] as const);
  protected readonly look = plainLook(this.meter[0], this.meter[1].length ? 'middle' : 'undefined');
  protected override readonly tiles = this.meter[1];

  protected override _hasDetailView(): boolean {
    return true;
  }
}
