/** What a device can do, as the editors of tasks and rules read it, written in one line of text. */
export interface Descriptor {
  type: 'enum' | 'int' | (string & {});
  name: string;
  ref: { value: string; ext?: unknown; extMeta?: unknown; options?: string[]; unit?: string };
}

/** The words of one device kind: "on off dimTo:0-100" are commands, "state=open|closed" is a state. */
export interface Kind {
  command?: string;
  status?: string;
  event?: string;
}
export interface CommandStatusMap {
  command?: Descriptor[];
  status?: Descriptor[];
  event?: Descriptor[];
  ipevt?: Descriptor[];
  /** Template of an alarm trigger. */
  alarm?: Record<string, unknown>;
}

export function describe(words = ''): Descriptor[] {
  return words.split(' ').filter(Boolean).map(describeWord);
}

function describeWord(word: string): Descriptor {
  const [, name = word, sign, meta = ''] = /^([^:=]+)([:=])(.*)$/.exec(word) ?? [];
  if (sign === '=') return { type: 'enum', name, ref: { value: name, options: meta.split('|') } };
  if (sign === ':') return { type: 'int', name, ref: { value: name, extMeta: meta } };
  return { type: 'enum', name, ref: { value: name } };
}

export function mapOf(kind?: Kind): CommandStatusMap {
  if (!kind) return {};
  const { command, status, event = status } = kind;
  return { command: describe(command), status: describe(status), event: describe(event) };
}
