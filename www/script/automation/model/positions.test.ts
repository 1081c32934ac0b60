/** Cards and pickers count the positions of each shade from the same end as its detail screen. */
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import { Systems } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import '../../devices';
import { MDeviceDetailViewFactory } from '../../devices/details/factory';
import { PositionScreen } from '../../devices/kit/details';
import { loadTexts } from '../../texts';
import { mapOf } from './offers';
import { isTurned } from './positions';

/**
 * One pair of system name and fields for each kind in a system's `DM.MAP`. A system whose `DM`
 * lacks `fieldsOf` adds nothing, so it is not compared.
 */
const KINDS = Object.entries(Systems).flatMap(([name, { DM }]) =>
  DM.fieldsOf ? Object.keys(DM.MAP).map((kind): [string, Partial<DeviceInfo>] => [name, DM.fieldsOf(kind)]) : [],
);
const K2_PLUS = 3;
/** What the user chooses for a shade. */
const CHOICES: Partial<DeviceInfo>[] = [
  {},
  { _positionInverted: true },
  { _target: 'roller' },
  { _target: 'curtain', _direction: 'ltr' },
  { _target: 'curtain', _direction: 'rtl', vendor: 'erfal', _model: '9500' },
  { _target: 'lamella', _direction: 'rtl' },
];

/** How a screen reads what the device tells. */
type Inner = { position: string; top: string | null; isInverted: boolean; slider?: string };

beforeAll(() => loadTexts('en'));
beforeEach(() => SystemData.save({ ...homeConfig(), devices: [] }));

// Crosses every kind with every choice and holds `isTurned` against the screen built from the same
// `info`.
it('are read as on the screen of the device', async () => {
  const differing: string[] = [];
  let compared = 0;
  for (const [name, fields] of KINDS) {
    for (const choice of CHOICES) {
      // Kinds whose fields carry a `_ver` sit on gateway 3, the others on gateway 1.
      const at = fields._ver ? K2_PLUS : 1;
      const about = { sys: 'uxa', type: Systems[name]!.DM.TYPE, address: '0012AB01', gateway: at };
      // Later spreads win: a kind's fields can replace the `sys` or `type` above, and the user's
      // choice replaces both.
      const info = { ...about, ...fields, ...choice } as DeviceInfo;
      const view = await MDeviceDetailViewFactory.getView({ index: 1, name: 'Shade', info } as DeviceRecord);
      if (!(view instanceof PositionScreen)) continue;
      const { position, top, isInverted, slider } = view as unknown as Inner;
      const told = mapOf(info).status?.map(({ ref }) => ref.value) ?? [];
      // Plain columns show what the device tells.
      const expected = isInverted && slider !== 'segments';
      // A `top` of null matches no name. Where a device tells both states, each is compared.
      for (const state of told.filter((name) => name === position || name === top)) {
        compared++;
        // Collected instead of asserted here, so that one run lists all combinations that differ.
        if (isTurned(info, state) !== expected) differing.push(`${name} ${state} ${JSON.stringify(info)}`);
      }
    }
  }
  // If views were skipped or no state matched, `differing` would stay empty and the next check
  // would pass without comparing anything.
  expect(compared).toBeGreaterThan(100);
  expect(differing).toEqual([]);
});
