/** Cameras behind the maker's cloud: previews, recordings and video, or the way into the camera's own app. */
import { DoorBird, type DoorBirdCamera, Ring, type RingCamera } from '../../../modules/cloudservice';
import { calledBack, promised } from '../../core/async';
import { asWord, matching, optional, type Reader, recordOf } from '../../core/readers';
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import { Scope } from '../../core/scope';
import { XC_https } from '../../core/shim';
import { MPageHandler } from '../../ui/pages';
import { MCloudHandler } from '.';
import { getPlayer } from './player';
import { eventPage, motionsIn, type PageMarker, piecesOf, type VideoPiece, videoPieces } from './recordings';

const picture = recordOf({ url: asWord });
export type Picture = ReturnType<typeof picture>;

/** A picture of one moment, and how long the video from there lasts; both times in milliseconds. */
export interface Preview extends Partial<Picture> {
  time: number;
  duration: number;
}
export interface Recording extends Preview {
  subRecords: VideoPiece[];
}
type Done<R> = (error: unknown, result?: R) => void;

/** The token is sent to the host, so only a plain host name counts. */
const previewAccess = recordOf({ host: matching(/^[\w-]+(\.[\w-]+)+(:\d+)?$/), token: asWord, url: optional(asWord) });
type PreviewAccess = ReturnType<typeof previewAccess>;

const PAGE = 20;
/** Pages of events that are looked through for one recording. */
const MOST_PAGES = 3;
/** The last recording may go on a little after the motion has ended. */
const AFTER_MOTION = 60;

const newestFirst = (one: Preview, other: Preview): number => other.time - one.time;

export class MCloudCamHandler extends MCloudHandler {
  readonly hasPreview = (_device?: DeviceRecord): boolean => true;
  readonly openAppForDetail: boolean = false;
  private isFinding = false;

  /** One picture after another with a pause between them, until `off` or until one can't be had. */
  getPreviews(device: DeviceRecord, interval: number, callback: Done<PreviewAccess | Picture>): { off(): void } {
    const watching = new Scope();
    const showNext = (access: PreviewAccess): void => {
      const show = (picture: Picture | null): void => {
        if (!picture) return callback('cannot get preview');
        callback(null, picture);
        showNext(access);
      };
      watching.after(interval, () => receivePicture(device, access, watching.guard(show)));
    };
    const start = (error: unknown, access?: PreviewAccess): void => {
      callback(error, access);
      if (access) showNext(access);
    };
    calledBack(this.ask(device, 'live_preview', previewAccess), watching.guard(start));
    return { off: () => watching.end() };
  }

  /** The callback gets failures only. */
  startLiveStream(device: DeviceRecord, callback: Done<never> = () => {}): void {
    this.play(() => this.ask(device, 'live_stream', picture, { format: 'hls' }), callback);
  }
  startRecordStream(device: DeviceRecord, { time, duration }: Preview, callback: Done<never> = () => {}): void {
    const query = { format: 'hls', start_time: time, end_time: time + duration, q: 0 };
    this.play(() => this.ask(device, 'record_stream', picture, query), callback);
  }
  /** A second tap asks for no second player, and a stream that comes late opens over no other page. */
  private play(find: () => Promise<Picture>, callback: Done<never>): void {
    if (this.isFinding) return;
    this.isFinding = true;
    const { page } = MPageHandler.current() ?? {};
    calledBack(find(), (error, found) => {
      this.isFinding = false;
      if (MPageHandler.current()?.page !== page) return;
      if (error || !found) return callback(error ?? 'no stream');
      void getPlayer().playHLS(found.url);
    });
  }

  /** One page of recordings, the newest first, and the marker of the next page. */
  getRecordings(
    device: DeviceRecord,
    marker: PageMarker | null | undefined,
    callback: (error: unknown, recordings?: Recording[], next?: PageMarker) => void,
  ): void {
    calledBack(this.readRecordings(device, marker ?? undefined), (error, page) =>
      callback(error, page?.recordings, page?.next),
    );
  }
  private async readRecordings(device: DeviceRecord, marker?: PageMarker) {
    let next = marker;
    for (let page = 0; page < MOST_PAGES; page++) {
      const asked = { limit: PAGE, page_marker: next };
      const events = eventPage(await this.send('POST', device, 'events', null, asked));
      const motions = motionsIn(events.items);
      next = events.next_page;
      const [first, last] = [motions[0], motions.at(-1)];
      if (!first || !last) {
        if (!next) break;
        continue;
      }
      const pieces = await this.ask(device, 'records', videoPieces, {
        start_time: Math.round(first.time),
        end_time: Math.round(last.time + last.duration) + AFTER_MOTION,
      });
      const recordings = piecesOf(motions, pieces).map(async (subRecords) => ({
        ...(await this.previewOf(device, subRecords[0] as VideoPiece)),
        subRecords,
      }));
      return { recordings: (await Promise.all(recordings)).sort(newestFirst), next };
    }
    return { recordings: [], next };
  }

  getSubRecordPreviews(device: DeviceRecord, pieces: VideoPiece[], callback: Done<Preview[]>): void {
    const previews = Promise.all(pieces.map((piece) => this.previewOf(device, piece)));
    calledBack(
      previews.then((found) => found.sort(newestFirst)),
      callback,
    );
  }
  private async previewOf(device: DeviceRecord, { start_time: time, duration }: VideoPiece): Promise<Preview> {
    return { ...(await this.ask(device, 'record_preview', optional(picture), { time, q: 0 })), time, duration };
  }

  private async ask<R>(
    device: DeviceRecord,
    name: string,
    read: Reader<R>,
    query: Record<string, unknown> | null = null,
  ): Promise<R> {
    return read(await this.send('GET', device, name, query, null));
  }
  private send(
    method: 'GET' | 'POST',
    { info }: DeviceRecord,
    name: string,
    query: Record<string, unknown> | null,
    body: Record<string, unknown> | null,
  ): Promise<unknown> {
    const path = `/eapi/v1/ivideon/devices/1/${encodeURIComponent(String(info.id))}/${name}`;
    return promised((done) => this.getService()._doJsonRequest(method, path, query, body, done));
  }
}

function receivePicture(
  { info }: DeviceRecord,
  { host, token }: PreviewAccess,
  done: (picture: Picture | null) => void,
): void {
  const url = `https://${host}/cameras/${encodeURIComponent(String(info.id))}/live_preview`;
  XC_https.getFile(url, { headers: { Authorization: `Bearer ${token}` } }, (file) => done(file ? { url: file } : null));
}

interface RingRecording {
  id: PageMarker;
  time: Date;
}
const RING_PAGE = 30;
const FROM_START = -1;

/** Ring's cameras show everything in their own app. Their recordings are there for scripts from outside. */
export class MRingCamHandler extends MCloudHandler {
  readonly hasPreview = (_device?: DeviceRecord): boolean => false;
  readonly openAppForDetail = true;

  getRing({ info }: DeviceRecord): RingCamera {
    return Ring.parseJSON(info, this.getService());
  }
  /** One page of recordings, and the marker of the next one. What can't be read is an empty page. */
  getRecordings(
    device: DeviceRecord,
    marker: PageMarker | null | undefined,
    callback: (error: null, recordings: RingRecording[], next?: PageMarker) => void,
  ): void {
    this.getRing(device).getEvents({ limit: RING_PAGE, older_than: marker ?? undefined }, (_error, events = []) => {
      const ready = events.filter(({ recording }) => recording?.status === 'ready');
      callback(
        null,
        ready.map(({ id, created_at }) => ({ id, time: new Date(created_at) })),
        events[0]?.id,
      );
    });
  }
  /** The callback gets failures only. */
  startRecordStream(device: DeviceRecord, { id: eventID }: Pick<RingRecording, 'id'>, callback?: Done<never>): void {
    this.getRing(device).getRecordStream({ eventID }, (error, address) => {
      if (error || !address) return callback?.(error ?? 'no stream');
      const player = getPlayer();
      const play = (): void => player.playMP4(address, FROM_START);
      player.on('replay', play);
      play();
    });
  }
  startLiveStream(_device: DeviceRecord): void {}
}

export class MDoorBirdCamHandler extends MCloudHandler {
  readonly hasPreview = (_device?: DeviceRecord): boolean => true;
  readonly openAppForDetail = true;

  constructor() {
    super('doorbird');
  }

  getCam(info: DeviceInfo): DoorBirdCamera | undefined {
    return DoorBird.parseJSON(info, this.getService());
  }
  getPreview({ info }: DeviceRecord, _unused: unknown, callback: Done<Picture>): void {
    const camera = this.getCam(info);
    if (camera) camera.getLivePreview(null, callback);
    else callback('no camera');
  }
  /** Without an address the caller opens the app at its start. */
  getAppScheme({ info }: DeviceRecord, callback: (address?: string) => void): void {
    const camera = this.getCam(info);
    if (camera) camera.getAppScheme((_error, answer) => callback(answer?.url));
    else callback();
  }
}
