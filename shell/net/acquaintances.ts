/** Whose datagrams reach the page. Strangers may answer a search and make themselves known, but not flood the page. */

/** Datagrams that one stranger may send in a second, and how many strangers are heard in it. */
const MOST_MESSAGES = 20;
const MOST_STRANGERS = 50;

export class Acquaintances {
  private readonly known = new Set<string>();
  private readonly strangers = new Map<string, number>();
  private second = 0;

  /** The page has spoken to this address. */
  add(address: string): void {
    this.known.add(address);
  }

  admits(address: string): boolean {
    if (this.known.has(address)) return true;
    const second = Math.floor(Date.now() / 1000);
    if (second !== this.second) this.strangers.clear();
    this.second = second;
    const messages = this.strangers.get(address) ?? 0;
    if (messages >= MOST_MESSAGES || (!messages && this.strangers.size >= MOST_STRANGERS)) return false;
    this.strangers.set(address, messages + 1);
    return true;
  }
}
