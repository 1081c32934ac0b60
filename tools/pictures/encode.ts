// Small image files: PNG with a palette, and animated GIF.

import { crc32, deflateSync } from 'node:zlib';

/** Pixels as red, green, blue and alpha, not premultiplied. */
export interface Raster {
  width: number;
  height: number;
  pixels: Uint8Array;
}

interface Indexed {
  /**
   * Each colour is one word, packed like a pixel: red in the lowest byte, alpha in the highest.
   */
  palette: number[];
  indexes: Uint8Array;
}

/** At most 256 colours; nearly equal ones fall together. Nothing for pictures that would suffer from it. */
function toPalette({ pixels }: Raster, steps: number[]): Indexed | undefined {
  // A view of the same bytes, not a copy; red comes lowest because the machine is little-endian.
  const words = new Uint32Array(pixels.buffer, pixels.byteOffset, pixels.length / 4);
  // The finest step that fits wins. Step 1 keeps colours exact; step 4 gives the mask 0xfcfcfcfc,
  // so 200 to 203 count as one value.
  for (const step of steps) {
    // Keeping the highest bits of each channel is enough; the first colour met stands for its neighbours.
    const mask = 0x01010101 * (256 - step);
    const seen = new Map<number, number>();
    const palette: number[] = [];
    const indexes = new Uint8Array(words.length);
    let fits = true;
    for (let i = 0; i < words.length && fits; i++) {
      const word = words[i]!;
      // Invisible pixels share key 0 whatever colour they hide, so they take one palette entry.
      const key = word >>> 24 === 0 ? 0 : word & mask;
      let index = seen.get(key);
      if (index === undefined) {
        index = palette.length;
        seen.set(key, index);
        palette.push(key === 0 ? 0 : word);
        // The 257th colour ends the loop; its index wouldn't fit a byte, but this attempt is
        // dropped.
        fits = palette.length <= 256;
      }
      indexes[i] = index;
    }
    if (fits) return { palette, indexes };
  }
  return undefined;
}

/**
 * The length counts the data alone, while the checksum covers type and data. The 8 extra bytes
 * hold these two numbers.
 */
function chunk(type: string, data: Uint8Array): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const whole = Buffer.alloc(body.length + 8);
  whole.writeUInt32BE(data.length, 0);
  body.copy(whole, 4);
  whole.writeUInt32BE(crc32(body), body.length + 4);
  return whole;
}

export function png(raster: Raster): Buffer {
  const { width, height, pixels } = raster;
  const indexed = toPalette(raster, [1, 2, 4, 8]);
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // Eight bits a sample, then colour type 3 for a palette or 6 for full RGBA. The last three bytes
  // stay 0.
  header.set([8, indexed ? 3 : 6], 8);
  const source = indexed?.indexes ?? pixels;
  const line = source.length / height;
  const lines = Buffer.alloc(source.length + height);
  // Each row moves one byte further for its filter type, which stays 0: unfiltered.
  for (let y = 0; y < height; y++) lines.set(source.subarray(y * line, (y + 1) * line), y * (line + 1) + 1);
  const colours: Buffer[] = [];
  if (indexed) {
    const { palette } = indexed;
    colours.push(
      chunk('PLTE', Uint8Array.from(palette.flatMap((word) => [word & 255, (word >> 8) & 255, (word >> 16) & 255]))),
    );
    // One alpha for each palette entry, in the same order; it has to stand between PLTE and IDAT.
    colours.push(chunk('tRNS', Uint8Array.from(palette.map((word) => word >>> 24))));
  }
  const signature = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1');
  return Buffer.concat([
    signature,
    chunk('IHDR', header),
    ...colours,
    chunk('IDAT', deflateSync(lines, { level: 9 })),
    chunk('IEND', new Uint8Array()),
  ]);
}

/** The GIF variant of LZW: codes grow from 9 to 12 bits, then the table starts anew. */
function lzw(indexes: Uint8Array): Buffer {
  const [clear, end] = [256, 257];
  const bytes: number[] = [];
  let table = new Map<number, number>();
  let [size, next, buffer, filled] = [9, 258, 0, 0];
  const put = (code: number): void => {
    // Codes are packed lowest bits first. At most 7 bits wait here and a code has at most 12, so
    // 32 bits suffice.
    buffer |= code << filled;
    filled += size;
    for (; filled >= 8; filled -= 8, buffer >>>= 8) bytes.push(buffer & 255);
  };
  put(clear);
  let prefix = indexes[0]!;
  for (const index of indexes.subarray(1)) {
    const key = (prefix << 8) | index;
    const known = table.get(key);
    if (known !== undefined) {
      prefix = known;
      continue;
    }
    put(prefix);
    // The table is full. The clear code still goes out at 12 bits, and only then does the width
    // fall back to 9.
    if (next === 4096) {
      put(clear);
      table = new Map();
      [size, next] = [9, 258];
    } else {
      if (next === 1 << size) size++;
      table.set(key, next++);
    }
    prefix = index;
  }
  put(prefix);
  put(end);
  if (filled > 0) bytes.push(buffer & 255);
  const blocks: Buffer[] = [];
  // Blocks hold at most 255 bytes behind their length: 600 bytes become 255, 255 and 90. An empty
  // block ends them.
  for (let i = 0; i < bytes.length; i += 255)
    blocks.push(Buffer.from([Math.min(255, bytes.length - i), ...bytes.slice(i, i + 255)]));
  return Buffer.concat([...blocks, Buffer.from([0])]);
}

/** Frames of one size, shown in turn for ever; pixels are either opaque or not there. */
export function gif(frames: Raster[], delayMs: number): Buffer {
  const { width, height } = frames[0]!;
  const size = Buffer.alloc(4);
  size.writeUInt16LE(width, 0);
  size.writeUInt16LE(height, 2);
  // No shared palette, since each frame brings its own; the loop count 0 repeats for ever.
  const parts: Buffer[] = [
    Buffer.from('GIF89a', 'latin1'),
    size,
    Buffer.from([0, 0, 0]),
    Buffer.from('\x21\xff\x0bNETSCAPE2.0\x03\x01\0\0\0', 'latin1'),
  ];
  for (const frame of frames) {
    // `i | 3` is the alpha byte of the same pixel: 4 to 7 all give 7. Below 128 the whole pixel
    // becomes 0, otherwise its alpha becomes 255.
    const solid = Uint8Array.from(frame.pixels, (value, i) =>
      frame.pixels[i | 3]! < 128 ? 0 : i % 4 === 3 ? 255 : value,
    );
    // Step 64 leaves four values a channel, so at most 64 opaque colours and the transparent one:
    // a palette is always found.
    const { palette, indexes } = toPalette({ ...frame, pixels: solid }, [1, 4, 8, 16, 32, 64])!;
    const gap = palette.indexOf(0);
    const colours = Buffer.alloc(768);
    palette.forEach((word, i) => {
      colours.set([word & 255, (word >> 8) & 255, (word >> 16) & 255], i * 3);
    });
    const delay = Math.round(delayMs / 10);
    // Delays count hundredths of a second, so 500 ms is 50. Both 8 and 9 clear the frame before
    // the next; 9 also names the transparent index.
    parts.push(Buffer.from([0x21, 0xf9, 4, gap < 0 ? 8 : 9, delay & 255, delay >> 8, Math.max(gap, 0), 0]));
    // 0x87 announces a palette of 256 entries, hence the 768 bytes. The 8 must agree with the
    // clear code 256 in `lzw`.
    parts.push(Buffer.from([0x2c, 0, 0, 0, 0]), size, Buffer.from([0x87]), colours, Buffer.from([8]), lzw(indexes));
  }
  return Buffer.concat([...parts, Buffer.from([0x3b])]);
}
