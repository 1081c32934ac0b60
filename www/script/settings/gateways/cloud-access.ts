/** The switch for the way through the cloud, and the button that tries it. */
import { storage } from '../../core/storage';
import { hasCloudAccess } from '../../services/refresh';
import { el } from '../../ui/dom';
import type { MFormBuilder } from '../../ui/forms';
import { switchField } from '../../ui/forms/choice';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { openScreen } from '../../ui/routes';
import { MButtonView } from '../../ui/widgets';
import { closeCloud, letCloudSwitch, openCloud, testCloud } from './cloud';
import { type Administration, refusedAsLocked } from './screen';
import { SentRow } from './sent-row';

/** `hasNewPassword` is called once the gateway has the password that it needs: the screen then draws itself anew. */
export function addCloudAccess(
  form: MFormBuilder,
  gateway: Administration,
  hasNewPassword: () => void,
): SentRow<boolean> {
  const { record, info } = gateway;
  const send = async (isOn: boolean): Promise<boolean> => {
    if (refusedAsLocked(info)) return false;
    const state = await gateway.wait(() => (isOn ? openCloud(record) : closeCloud(record)));
    // Who has left the page may think that the gateway is closed to the cloud.
    const isTold = gateway.isInUse;
    if (state.notice) MNoty.warning(isTold ? text(state.notice) : join(record.name, ': ', text(state.notice)));
    if (!isTold) return false;
    if (state.needsPassword) openScreen('gateway-cloud-password', record, hasNewPassword);
    return state.isOn === isOn;
  };
  const draw = (value: boolean, callback: (chosen: boolean) => void): HTMLElement => {
    const row = switchField({ name: 'cloud_access', label: text('cloud_access'), value, callback });
    const place = el('div', { class: 'cloud-access' }, row);
    if (value) {
      testButton(gateway).render(place);
      place.append(automaticWay());
    }
    return place;
  };
  const isOn = info.cfg !== undefined && hasCloudAccess(info.cfg);
  const row = new SentRow({ value: isOn, draw, send });
  form.addCustom(row.element);
  return row;
}

/** The app's own choice, for all gateways: a command that fails is sent once more through the cloud. */
function automaticWay(): HTMLElement {
  const name = 'auto_use_cloud_access';
  const value = storage.getItem(name) === 'true';
  return switchField({ name, label: text(name), value, callback: (isOn) => storage.setItem(name, isOn) });
}

function testButton(gateway: Administration): MButtonView {
  const test = async (): Promise<void> => {
    const isReached = await gateway.wait(() => testCloud(gateway.record));
    if (isReached) void letCloudSwitch(gateway.record);
    if (gateway.scope.ended) return;
    if (isReached) MNoty.success(text('cloudAccessSuccess'));
    else MNoty.warning(text('cloudAccessError'));
  };
  return new MButtonView()
    .setId('test-cloud')
    .setText(text('testcloudaccess'))
    .setCallback(() => void test());
}
