// Draws every picture in the colours of each theme into ".cache/pictures", which the app serves as "images".

import { createHash } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { renderAsync } from '@resvg/resvg-js';
import { type Theme, themes } from './colours';
import { gif, png, type Raster } from './encode';
import type { Sheet } from './kit';
import { pictures, place } from './table';

const folder = fileURLToPath(new URL('../../.cache/pictures', import.meta.url));
/** Path to the hash of what it was drawn from; it lies beside the pictures, not among them. */
const manifestFile = `${folder}.json`;
/** To be raised when the encoders change what they write. */
const version = 2;

interface Job {
  svgs: string[];
  pixels: number;
  files: string[];
}

function svg(sheet: Sheet, theme: Theme): string {
  const body = sheet.draw(themes[theme]);
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${sheet.width} ${sheet.height}" width="${sheet.width}" height="${sheet.height}">${body}</svg>`;
}

/** What there is to draw, each drawing once, whatever number of paths shows it. */
function jobs(): Map<string, Job> {
  const all = new Map<string, Job>();
  for (const picture of pictures)
    for (const theme of picture.shared ? (['light'] as const) : (Object.keys(themes) as Theme[])) {
      const svgs = picture.frames.map((frame) => svg(frame, theme));
      const { pixels } = picture.frames[0]!;
      const hash = createHash('sha1')
        .update(`${version} ${pixels} ${svgs.join('\n')}`)
        .digest('base64url');
      const job = all.get(hash) ?? { svgs, pixels, files: [] };
      job.files.push(place(picture, theme));
      all.set(hash, job);
    }
  return all;
}

async function raster(source: string, width: number): Promise<Raster> {
  const image = await renderAsync(source, { fitTo: { mode: 'width', value: width }, font: { loadSystemFonts: false } });
  return { width: image.width, height: image.height, pixels: straight(image.pixels) };
}

/** The renderer multiplies colours by their alpha; image files hold them as they are. */
function straight(pixels: Uint8Array): Uint8Array {
  for (let i = 0; i < pixels.length; i += 4) {
    const alpha = pixels[i + 3]!;
    if (alpha === 0 || alpha === 255) continue;
    for (let channel = i; channel < i + 3; channel++)
      pixels[channel] = Math.min(255, Math.round((pixels[channel]! * 255) / alpha));
  }
  return pixels;
}

async function draw({ svgs, pixels, files }: Job): Promise<void> {
  const frames = await Promise.all(svgs.map((source) => raster(source, pixels)));
  const image = files[0]!.endsWith('.gif') ? gif(frames, 500) : png(frames[0]!);
  for (const file of files) {
    mkdirSync(dirname(join(folder, file)), { recursive: true });
    writeFileSync(join(folder, file), image);
  }
}

function readManifest(): Record<string, string> {
  try {
    return JSON.parse(readFileSync(manifestFile, 'utf8'));
  } catch {
    return {};
  }
}

/** Brings the folder up to date and tells how many drawings were new. */
export async function drawPictures(): Promise<number> {
  mkdirSync(folder, { recursive: true });
  const before = readManifest();
  const there = new Set(readdirSync(folder, { recursive: true }).map((file) => String(file).replaceAll('\\', '/')));
  const now: Record<string, string> = {};
  const open: Job[] = [];
  for (const [hash, job] of jobs()) {
    for (const file of job.files) now[file] = hash;
    const files = job.files.filter((file) => before[file] !== hash || !there.has(file));
    if (files.length) open.push({ ...job, files });
  }
  for (const file of Object.keys(before)) if (!now[file]) rmSync(join(folder, file), { force: true });

  const count = open.length;
  // A few at a time: the renderer has its own threads, and the rasters are large.
  const next = async (): Promise<void> => {
    for (let job = open.pop(); job; job = open.pop()) await draw(job);
  };
  await Promise.all(Array.from({ length: 16 }, next));
  writeFileSync(manifestFile, JSON.stringify(now));
  return count;
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const start = Date.now();
  const count = await drawPictures();
  console.log(`Pictures: ${count} drawn in ${((Date.now() - start) / 1000).toFixed(1)} s`);
}
