/** How a simulated gateway says no, and how it takes its time. */

/** A refusal with one of the codes that the app knows. */
export class Refusal extends Error {
  constructor(
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

export function fail(code: string, message: string): never {
  throw new Refusal(code, message);
}

/** Never keeps the program running by itself. */
export const pause = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => {
    setTimeout(resolve, milliseconds).unref?.();
  });
