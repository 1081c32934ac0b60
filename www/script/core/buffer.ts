/** Bytes or text, in the shape in which device modules hand them to sockets and files. */
import { BASE64 } from './base64';

type Encoding = 'hex' | 'base64';

const characters = (bytes: number[]): string => bytes.map((byte) => String.fromCharCode(byte)).join('');

export class Buffer {
  readonly _value: string | number[];
  /** What the content was made from. */
  readonly _origType: 'string' | 'array' | 'object';
  readonly _type?: 'hex';
  readonly length: number;
  [index: number]: number;

  constructor(value: string | number[], encoding?: Encoding) {
    const isText = typeof value === 'string';
    this._origType = isText ? 'string' : encoding ? 'object' : 'array';
    if (encoding) this._type = 'hex';
    this._value = isText && encoding ? decode(value, encoding) : value;
    this.length = this._value.length;
    if (typeof this._value !== 'string') Object.assign(this, this._value);
  }

  /** Decoded text shows its bytes as digits, a list made with an encoding one character a byte. */
  toString(encoding?: 'base64'): string {
    const { _value: value } = this;
    if (typeof value === 'string') return encoding ? BASE64.encode(value) : value;
    if (encoding) return BASE64.fromBytes(value);
    if (this._origType === 'object') return characters(value);
    return this._type ? value.map((byte) => byte.toString(16).padStart(2, '0').toUpperCase()).join('') : String(value);
  }

  slice(start?: number, end?: number): Buffer {
    return new Buffer(this._value.slice(start, end), this._type);
  }
}

function decode(text: string, encoding: Encoding): number[] {
  if (encoding === 'base64') return [...BASE64.toBytes(text)];
  return (text.match(/../g) ?? []).map((pair) => Number.parseInt(pair, 16));
}
