import { expect, test, vi } from 'vitest';

test('what older web views lack does the same there', async () => {
  const record = { name: 'Lamp', later: undefined, states: [{ level: 1 }, undefined, null] };
  const use = () => {
    const copy = structuredClone(record);
    const isOwn = copy.states[0] !== record.states[0];
    const levels = [1, 2, 3, 4];
    const last = [levels.findLast((level) => level < 3), levels.findLastIndex((level) => level > 4)];
    return [copy, isOwn, ...last, Object.hasOwn(copy, 'later'), Object.hasOwn(copy, 'toString')];
  };
  const expected = use();
  const missing: [object, string][] = [
    [globalThis, 'structuredClone'],
    [Object, 'hasOwn'],
    [Array.prototype, 'findLast'],
    [Array.prototype, 'findLastIndex'],
  ];
  const natives = missing.map(([owner, name]) => Object.getOwnPropertyDescriptor(owner, name)!);
  for (const [owner, name] of missing) Reflect.deleteProperty(owner, name);
  vi.resetModules();
  try {
    await import('./older');
    expect(use()).toStrictEqual(expected);
    expect(Object.keys(Array.prototype)).toEqual([]);
  } finally {
    missing.forEach(([owner, name], place) => void Object.defineProperty(owner, name, natives[place]!));
  }
});
