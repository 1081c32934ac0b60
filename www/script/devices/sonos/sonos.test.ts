import { expect, it } from 'vitest';
import { settled, tapOn, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import { MViewPage } from '../../ui/viewpage';
import { MAddSonosIpDeviceView } from './teachin';

const simulated = useHome();

it('brings the alarm its sounds with the first speaker', async () => {
  SystemData.deleteDevices(({ info }) => info.mod === 'sonos');
  new MViewPage({ id: 'speakers', view: new MAddSonosIpDeviceView(1) });
  await tapOn('Kitchen', 'add');
  const sounds = () => [...simulated.home.gateways.home.files.keys()].filter((name) => name.includes('alert'));
  await settled(() => expect(sounds()).toHaveLength(5));
});
