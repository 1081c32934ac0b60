/** What a view draws of its device's states. One state message redraws one part. */
import type { StateValue } from '../core/records';

export class Followed {
  private readonly parts: { state: string; draw: (value: StateValue) => void }[] = [];

  constructor(private readonly read: (state: string) => StateValue) {}

  /** Draws now, and again whenever the state changes. */
  add(state: string, draw: (value: StateValue) => void): void {
    this.parts.push({ state, draw });
    draw(this.read(state));
  }
  update(name: string): void {
    for (const { state, draw } of this.parts) if (state === name) draw(this.read(name));
  }
  get states(): string[] {
    return this.parts.map(({ state }) => state);
  }
}
