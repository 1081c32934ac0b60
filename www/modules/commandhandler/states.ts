/**
 * What is known of the devices, in one order of events. The answer to a read tells how things were when it was asked for,
 * however late it comes: what a message has told since is newer, and a command makes it doubtful.
 */
import { type StateValue, UNKNOWN_STATE } from '../../script/core/records';

/** The place of an event among all others. */
export type Moment = number;

/** What the user has set and the device hasn't confirmed yet. */
interface Shown {
  readonly value: StateValue;
  readonly at: Moment;
}
interface Known {
  told: StateValue;
  at: Moment;
  /** When it was last told something else than before. */
  changed: Moment;
  shown?: Shown;
}

export class States {
  private latest: Moment = 0;
  private readonly devices = new Map<number, Map<string, Known>>();
  /** Commands without an answer, and when the last answer came. */
  private readonly commands = new Map<number, { underWay: number; ended: Moment }>();

  now(): Moment {
    return ++this.latest;
  }
  get(device: number, name: string): StateValue {
    const known = this.devices.get(device)?.get(name);
    return known?.shown?.value ?? known?.told ?? UNKNOWN_STATE;
  }
  namesOf(device: number): string[] {
    return [...(this.devices.get(device)?.keys() ?? [])];
  }
  /** False when something newer is known. */
  tell(device: number, name: string, told: StateValue, at = this.now()): boolean {
    const known = this.devices.get(device)?.get(name);
    if (known && known.at > at) return false;
    this.setKnown(device, name, { told, at, changed: changeOf(known, told, at) });
    return true;
  }
  /** What is shown before the device confirms it isn't told. */
  told(device: number, name: string): StateValue {
    return this.devices.get(device)?.get(name)?.told ?? UNKNOWN_STATE;
  }
  /** Nothing when the device hasn't told it since. */
  toldSince(device: number, name: string, moment: Moment): StateValue | undefined {
    const known = this.devices.get(device)?.get(name);
    return known && known.at > moment ? known.told : undefined;
  }
  /** Of all states, or of those that count. */
  hasChanged(device: number, since: Moment, counts = (_name: string, _told: StateValue): boolean => true): boolean {
    const known = [...(this.devices.get(device) ?? [])];
    return known.some(([name, { changed, told }]) => changed > since && counts(name, told));
  }
  private setKnown(device: number, name: string, known: Known): void {
    const states = this.devices.get(device) ?? new Map<string, Known>();
    this.devices.set(device, states.set(name, known));
  }
  forget(device: number): void {
    this.devices.delete(device);
  }
  clear(): void {
    this.devices.clear();
  }

  // What is shown before the device confirms it

  show(device: number, name: string, value: StateValue): Shown {
    const shown = { value, at: this.now() };
    const known = this.devices.get(device)?.get(name) ?? { told: UNKNOWN_STATE, at: 0, changed: 0 };
    this.setKnown(device, name, { ...known, shown });
    return shown;
  }
  /** The device has taken it, and may have told something else since. */
  confirm(device: number, name: string, taken: Shown): void {
    const known = this.devices.get(device)?.get(name);
    if (!known || known.at > taken.at) return;
    const shown = known.shown === taken ? undefined : known.shown;
    const changed = changeOf(known, taken.value, taken.at);
    this.setKnown(device, name, { told: taken.value, at: taken.at, changed, shown });
  }
  /** False when it isn't shown any more. */
  takeBack(device: number, name: string, refused: Shown): boolean {
    const known = this.devices.get(device)?.get(name);
    if (known?.shown !== refused) return false;
    known.shown = undefined;
    return true;
  }

  // Commands

  /** A command has been sent. Call the result when it is answered. */
  command(device: number): () => void {
    const commands = this.commands.get(device) ?? { underWay: 0, ended: 0 };
    this.commands.set(device, commands);
    commands.underWay++;
    return () => {
      commands.underWay--;
      commands.ended = this.now();
    };
  }
  isCommanded(device: number): boolean {
    return !!this.commands.get(device)?.underWay;
  }
  /** The answer to a read that was asked for at that moment may come from before a command or from after it. */
  isDoubtful(device: number, asked: Moment): boolean {
    return this.isCommanded(device) || (this.commands.get(device)?.ended ?? 0) > asked;
  }
}

/** What is told for the first time may have been so before. */
const changeOf = (known: Known | undefined, told: StateValue, at: Moment): Moment =>
  known && known.told !== UNKNOWN_STATE && known.told !== told ? at : (known?.changed ?? 0);
