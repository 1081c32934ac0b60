/**
 * The notation of the device catalogs. One table per category serves all gateway models:
 *
 *     2+3Eem. Elero: er                             an entry: name, type and, after a slash, vendor
 *     2+.Ee.. Opus: ENOCEAN/opus, target=window     more fields; a name without a value is true
 *     2...... - OPUS 1 / 55: f6-02-01               a model of the entry above: name and subtype
 *             - FTKE: d5-00-01, oldname=FHF [+E]    a field for some gateways only
 *     ....e.. > Elero                               here Elero stands in this gateway's list
 *
 * The marks in front are the gateways that can be taught the product (`gatewayMarks`); a model without marks comes
 * with its entry. Names are shown as written or, where a text has that key, in the user's language.
 */

/** The catalogs and their marks. */
export const gatewayMarks = {
  k2Plus: '2', // K2+
  k3plus: '+', // K3+
  k3: '3', // K3
  k3e: 'E', // K3 EnOcean
  k3e_mini: 'e', // K3 EnOcean mini
  k3_mini: 'm', // K3 mini
  k2Brix: 'b', // the partner's edition
} as const;

export type CatalogType = keyof typeof gatewayMarks;

export interface DeviceCatalog {
  /** Category keys, each also the key of its text and the name of its icon, in the order of the device groups. */
  readonly types: Readonly<Record<string, readonly CatalogEntry[]>>;
}

interface Product {
  /** A text key or a name that is the same in every language. */
  readonly name: string;
  /** Device kind or radio profile that the learn screen creates. */
  readonly subtype?: string;
  /** What the device is shown as, such as "window" or "roller". */
  readonly target?: string;
  /** Chooses the learn screen of EnOcean devices that several vendors share. */
  readonly manufacturer?: string;
  /** Eltako series. */
  readonly br?: string;
}

/** A vendor or product line of a category. */
export interface CatalogEntry extends Product {
  /** Radio system, cloud module or LAN vendor; in lower case it chooses the learn screen. */
  readonly type: string;
  readonly vendor?: string;
  /** Reached through the maker's cloud. */
  readonly cloud?: boolean;
  /** MHz of a motor whose radio comes in two kinds. */
  readonly freq?: '434' | '868';
  /** Nobily PRE motor; false for the PR motor. */
  readonly pre?: boolean;
  /** Two channels, taught one after the other. */
  readonly is2Ch?: boolean;
  /** Empty when the entry itself is taught. */
  readonly devices: readonly CatalogModel[];
}

export interface CatalogModel extends Product {
  /** Replaces the entry's type. */
  readonly type?: string;
  readonly vendor?: string;
  /** Chooses instructions of the learn screen. */
  readonly model?: string;
  /** Former product name, under which instructions and pictures are kept. */
  readonly oldname?: string;
  /** The drive gives no feedback. */
  readonly unidirectional?: boolean;
}

const ROW = /^([2+3Eemb.]{7}| {7}) (?:([->]) )?(.*?)(?:: (.+))?$/;
const FIELD = /^(\w+)(?:=(.+?))?(?: \[(.+)\])?$/;

/** The entries that one gateway type has in a category's table. */
export function readTable(table: string, type: CatalogType): CatalogEntry[] {
  const mark = gatewayMarks[type];
  const entries = new Map<string, CatalogEntry>();
  let models: CatalogModel[] | undefined;
  for (const line of table.split('\n').filter(Boolean)) {
    const [, marks = '', sign, name = '', fields = ''] = match(ROW, line);
    const offered = marks.includes(mark);
    if (sign === '-') {
      if (offered || !marks.trim()) models?.push(readModel(name, fields, mark));
    } else if (sign === '>') {
      if (offered) moveHere(entries, name);
    } else {
      models = offered ? [] : undefined;
      if (models) entries.set(name, readEntry(name, fields, mark, models));
    }
  }
  return [...entries.values()];
}

/** A map keeps the place of a key's first entry, so an entry may be moved before or after its own row. */
function moveHere(entries: Map<string, CatalogEntry>, name: string): void {
  const entry = entries.get(name) ?? { name, type: '', devices: [] };
  entries.delete(name);
  entries.set(name, entry);
}

function readEntry(name: string, fields: string, mark: string, devices: CatalogModel[]): CatalogEntry {
  const [system = '', ...others] = fields.split(', ');
  const [type = '', vendor] = system.split('/');
  return { name, type, ...(vendor && { vendor }), ...readFields(others, mark), devices };
}

function readModel(name: string, fields: string, mark: string): CatalogModel {
  const [first = '', ...others] = fields.split(', ');
  return { name, ...readFields([first.includes('=') ? first : `subtype=${first}`, ...others], mark) };
}

function readFields(fields: string[], mark: string): Partial<CatalogModel & CatalogEntry> {
  const read: Record<string, string | boolean> = {};
  for (const field of fields) {
    const [, key = '', value, marks] = match(FIELD, field);
    if (!marks || marks.includes(mark)) read[key] = value === undefined || (value === 'false' ? false : value);
  }
  return read;
}

function match(pattern: RegExp, text: string): RegExpExecArray {
  const found = pattern.exec(text);
  if (!found) throw new Error(`Device catalog: cannot read "${text}"`);
  return found;
}
