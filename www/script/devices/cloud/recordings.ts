/** A camera's recordings, the newest first; older ones are loaded page by page. */
import type { DeviceRecord } from '../../core/records';
import { View } from '../../core/view';
import { MCloudCamHandler, type Preview, type Recording } from '../../services/cloud/cameras';
import type { PageMarker } from '../../services/cloud/recordings';
import { MViewDlg } from '../../ui/dialogs';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MOverlay } from '../../ui/overlay';
import { MButtonView } from '../../ui/widgets';
import { imageButton } from '../buttons';
import { cameraPreview } from './preview';

/** The overlay has faded out by then. */
const DIALOG_DELAY = 300;

/**
 * Lets `draw` and `play` take whole recordings and the previews of their parts alike. A preview
 * without `subRecords` counts as having no parts, so a tap plays it directly.
 */
type Shown = Preview & Partial<Pick<Recording, 'subRecords'>>;

export class MCamRecordingsView extends View {
  private readonly camera = new MCloudCamHandler();
  private readonly list = el('ul', { class: 'recordings' });
  /**
   * The times of the recordings already listed, as text. They serve as identity: a recording that
   * comes again with a later page is left out.
   */
  private readonly known = new Set<string>();
  /**
   * Where the next page begins. Undefined at first, which asks for the newest recordings.
   */
  private next?: PageMarker;

  constructor(private readonly device: DeviceRecord) {
    super();
  }

  render(root: HTMLElement): void {
    root.append(this.list);
    new MButtonView()
      .setText(text('load_more'))
      .setCallback(() => void this.load())
      .render(root);
    void this.load();
  }

  /**
   * Runs once from `render` and then for each tap on the button. An error arrives as an empty
   * object and a wait ended by a tap as null; both return before `next` is changed, so the next
   * tap asks for the same page again.
   */
  private async load(): Promise<void> {
    const { camera, device, known } = this;
    const page = await this.patiently<{ recordings?: Recording[]; next?: PageMarker }>((tell) =>
      camera.getRecordings(device, this.next, (error, recordings, next) => tell(error ? {} : { recordings, next })),
    );
    if (!page?.recordings) return;
    this.next = page.next;
    const added = page.recordings.filter(({ time }) => !known.has(String(time)));
    for (const { time } of added) known.add(String(time));
    this.draw(added, this.list);
  }

  /** A tap on the overlay ends the wait: nothing comes then, and another try may begin. */
  private async patiently<T>(ask: (tell: (answer: T) => void) => void): Promise<T | null> {
    const wait = this.scope.child();
    const overlay = MOverlay.set({ spin: true, text: text('loading_records'), cb: () => wait.end() });
    wait.onEnd(() => MOverlay.removeOwn(overlay));
    // A promise settles once, so whichever comes first counts. If the wait ends first, the answer
    // is null and a late one is ignored; if the answer comes first, the null from `wait.end()`
    // below has no effect.
    const answer = await new Promise<T | null>((resolve) => {
      wait.onEnd(() => resolve(null));
      ask(resolve);
    });
    // Needed after an answer as well: ending the wait is what takes the overlay away.
    wait.end();
    return answer;
  }

  /**
   * Appends to the list it is given, so the page's list grows with each load, while the dialog
   * gets a fresh one. An entry without `url` has no picture but keeps its button.
   */
  private draw(recordings: readonly Shown[], list: HTMLElement): void {
    for (const recording of recordings) {
      const { url, time, subRecords = [] } = recording;
      const date = el('span', { class: 'recording-time' }, new Date(time).toLocaleString());
      const item = el('li', { class: 'recording' }, el('div', null, date));
      if (url) {
        const preview = cameraPreview('small', '');
        preview.show(null, { url });
        item.firstElementChild?.append(preview.element);
      }
      imageButton(subRecords.length > 1 ? 'icons/player/playlist.png' : 'icons/player/play.png')
        .setCallback(() => void this.play(recording))
        .render(item);
      list.append(item);
    }
  }

  private async play(recording: Shown): Promise<void> {
    const { camera, device } = this;
    const { subRecords = [] } = recording;
    // With no parts or a single one there is nothing to choose from, so the recording itself is
    // played.
    if (subRecords.length < 2) return camera.startRecordStream(device, recording);
    const answer = await this.patiently<{ previews?: Preview[] }>((tell) =>
      camera.getSubRecordPreviews(device, subRecords, (error, previews) => tell(error ? {} : { previews })),
    );
    const previews = answer?.previews;
    // Three outcomes: previews open the dialog once the overlay is gone, an error (an empty
    // object) gives the warning, and a wait ended by the user (null) stays silent.
    if (previews) this.scope.after(DIALOG_DELAY, () => this.offer(previews));
    else if (answer) MNoty.warning(text('error_loading_records'));
  }
  private offer(previews: readonly Preview[]): void {
    const render = (container: HTMLElement): void => {
      const list = el('ul', { class: 'recordings' });
      container.append(list);
      this.draw(previews, list);
    };
    const dialog = new MViewDlg({ render }).show();
    // The dialog lies outside this view's elements, so it is tied to the scope and goes when the
    // view does.
    this.scope.onEnd(() => dialog.hide());
  }
}
