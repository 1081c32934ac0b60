/**
 * The running call of each of the app's ids. The app reuses its ids, so the shell knows calls by numbers of their own:
 * a late reply never reaches the next owner of an id.
 */
export class RunningCalls {
  private readonly calls = new Map<number, number>();
  private last = 0;

  get ids(): number[] {
    return [...this.calls.keys()];
  }
  /** A receiver that is passed again keeps its call. */
  begin(id: number): number {
    const call = this.calls.get(id) ?? ++this.last;
    this.calls.set(id, call);
    return call;
  }
  idOf(call: number): number | undefined {
    return this.ids.find((id) => this.calls.get(id) === call);
  }
  end(id: number): void {
    this.calls.delete(id);
  }
}
