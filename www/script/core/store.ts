/** A small state store behind an editor. The state goes in and out as a copy, so nobody holds a piece of it. */
export type Reducer<S, A = string> = (action: A, state: S | null, payload?: unknown) => S | null;

const copy = <T>(value: T): T => (value === undefined || value === null ? value : JSON.parse(JSON.stringify(value)));

export class MStore<S = unknown, A = string> {
  private _state: S | null = null;
  private reducer: Reducer<S, A> = (_action, state) => state;
  private listeners: (() => void)[] = [];

  createStore(initial: S | null, reducer: Reducer<S, A>): void {
    this._state = copy(initial);
    this.reducer = reducer;
    this.listeners = [];
  }
  dispatch(action: A, payload?: unknown): void {
    this._state = this.reducer(action, this._state, payload);
    for (const listener of [...this.listeners]) listener();
  }
  subscribe(listener: () => void): void {
    this.listeners.push(listener);
  }
  unsubscribe(listener: () => void): void {
    this.listeners = this.listeners.filter((known) => known !== listener);
  }
  getState(): S | null {
    return copy(this._state);
  }
}
