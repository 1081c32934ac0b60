/** Cameras that have an app of their own, as the maker's cloud gives them. */
import { calledBack, promised } from '../../script/core/async';
import { asId, asText, asWord, listOf, optional, type Reader, recordOf } from '../../script/core/readers';
import type { DeviceInfo } from '../../script/core/records';
import type { CloudDone, CloudService } from '.';

const address = recordOf({ url: asWord });
type Address = ReturnType<typeof address>;

type Ask = <T>(name: string, read: Reader<T>, done: CloudDone<T>, query?: Record<string, unknown>) => void;

function cameraAt(module: string, { id, connection }: DeviceInfo, service: CloudService): Ask {
  const camera = [connection ?? 1, id].map((part) => encodeURIComponent(String(part))).join('/');
  return (name, read, done, query) => {
    const path = `/eapi/v1/${module}/devices/${camera}/${name}`;
    const answered = promised((finish) => service._doJsonRequest('GET', path, query ?? null, null, finish));
    calledBack(answered.then(read), done);
  };
}

export interface DoorBirdCamera {
  getLivePreview(unused: null, done: CloudDone<Address>): void;
  getAppScheme(done: CloudDone<Address>): void;
}
/** One picture of the door, and the way into the station's own app. */
export const DoorBird = {
  /** Nothing for a record that names no station. */
  parseJSON(info: DeviceInfo, service: CloudService): DoorBirdCamera | undefined {
    if (!info.id) return undefined;
    const ask = cameraAt('doorbird', info, service);
    return {
      getLivePreview: (_unused, done) => ask('live_preview', address, done),
      getAppScheme: (done) => ask('app', address, done),
    };
  },
};

const events = listOf(
  recordOf({ id: asId, created_at: asWord, recording: optional(recordOf({ status: optional(asText) })) }),
);
type EventId = string | number;

export interface RingCamera {
  getEvents(options: { limit: number; older_than?: EventId }, done: CloudDone<ReturnType<typeof events>>): void;
  getRecordStream(options: { eventID: EventId }, done: CloudDone<string>): void;
}
/** What the camera has seen, and the video of each event. */
export const Ring = {
  parseJSON(info: DeviceInfo, service: CloudService): RingCamera {
    const ask = cameraAt('ring', info, service);
    return {
      getEvents: (options, done) => ask('history', events, done, options),
      getRecordStream: (options, done) => ask('recording', (told) => address(told).url, done, options),
    };
  },
};
