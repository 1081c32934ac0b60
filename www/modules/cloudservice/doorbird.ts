/** A door station as the maker's cloud gives it: one picture of the door, and the way into the station's own app. */
import { calledBack, promised } from '../../script/core/async';
import { asWord, recordOf } from '../../script/core/readers';
import type { DeviceInfo } from '../../script/core/records';
import type { CloudDone, CloudService } from '.';

const address = recordOf({ url: asWord });
type Address = ReturnType<typeof address>;

export interface DoorBirdCamera {
  getLivePreview(unused: null, done: CloudDone<Address>): void;
  getAppScheme(done: CloudDone<Address>): void;
}

export const DoorBird = {
  /** Nothing for a record that names no station. */
  parseJSON({ id, connection }: DeviceInfo, service: CloudService): DoorBirdCamera | undefined {
    if (!id) return undefined;
    const station = [connection ?? 1, id].map((part) => encodeURIComponent(String(part))).join('/');
    const ask = (name: string, done: CloudDone<Address>): void => {
      const answered = promised((finish) =>
        service._doJsonRequest('GET', `/eapi/v1/doorbird/devices/${station}/${name}`, null, null, finish),
      );
      calledBack(answered.then(address), done);
    };
    return {
      getLivePreview: (_unused, done) => ask('live_preview', done),
      getAppScheme: (done) => ask('app', done),
    };
  },
};
