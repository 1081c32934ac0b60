/** Found devices of a hub, a search or a cloud: the user picks some, and they are added one after another. */
import { View } from '../../core/view';
import type { TextKey } from '../../texts/keys';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MButtonView, MListView } from '../../ui/widgets';

export interface ImportEntry<T> {
  text: string;
  icon?: string;
  device: T;
}

interface Words {
  label: TextKey;
  /** The text on the button. */
  face: TextKey;
  failure: TextKey;
}
const USUAL: Words = { label: 'select_devices_to_add', face: 'add', failure: 'request_error' };

export class ImportList<T> extends View {
  private readonly list = new MListView<ImportEntry<T>>();
  private readonly button = new MButtonView();
  private readonly words: Words;

  /** When `add` fails, the devices after this one aren't tried. With `false` only this one isn't added. */
  constructor(
    private entries: readonly ImportEntry<T>[],
    private readonly add: (device: T) => Promise<unknown>,
    words: Partial<Words> = {},
  ) {
    super();
    this.words = { ...USUAL, ...words };
  }

  render(root: HTMLElement): void {
    root.classList.add('import-list');
    this.list
      .setLabel(text(this.words.label))
      .setMultipleSelection(true)
      .setList([...this.entries])
      .setCallback(() => this.offer())
      .render(root);
    this.button
      .setText(text(this.words.face))
      .setType('blue')
      .setCallback(() => void this.addChosen())
      .render(root);
    this.offer();
  }
  private offer(): void {
    this.button.enable(this.list.getValues().length > 0);
  }

  private async addChosen(): Promise<void> {
    const chosen = this.list.getValues();
    if (!chosen.length) return;
    const { added, hasFailed } = await busy(null, () => this.addInTurn(chosen));
    if (this.scope.ended) return;
    if (hasFailed) MNoty.error(text(this.words.failure));
    else if (added.length) return MEvents.trigger(MEvents.DEVICE_ADDED);
    // Those that were added before the failure are not offered once more; the others are still chosen.
    const isOpen = (entry: ImportEntry<T>): boolean => !added.includes(entry);
    this.entries = this.entries.filter(isOpen);
    this.list
      .setList([...this.entries])
      .setCheckedItems(chosen.filter(isOpen))
      .rerender();
    this.offer();
  }
  private async addInTurn(chosen: readonly ImportEntry<T>[]) {
    const added: ImportEntry<T>[] = [];
    for (const entry of chosen) {
      try {
        if ((await this.add(entry.device)) !== false) added.push(entry);
      } catch {
        return { added, hasFailed: true };
      }
    }
    return { added, hasFailed: false };
  }
}
