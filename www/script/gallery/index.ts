/**
 * The gallery for development: every widget, control and dialog, in each theme and on each kind of screen. Without an
 * address parameter it shows a frame with switches; "example" draws one example, or a whole file of them, as the app
 * would on a screen of this size.
 */
import './gallery.css';
import { useMouseAsFinger } from '../../../shell/page/finger';
import { XC } from '../core/host';
import { loadTexts } from '../texts';
import { el, fill } from '../ui/dom';
import { MUI } from '../ui/mui';
import type { Example } from './example';

const files = import.meta.glob<Record<string, unknown>>(['./*.ts', '!./index.ts', '!./example.ts']);
const SIZES: Record<string, [width: number, height: number]> = {
  phone: [390, 844],
  small: [360, 640],
  tablet: [1180, 820],
};

/** A file that can't be loaded at the moment doesn't take the others with it. */
async function examplesOf(path: string): Promise<Example[]> {
  const module = await files[path]?.().catch((error) => console.error(path, error));
  return Object.values(module ?? {})
    .filter(Array.isArray)
    .flat() as Example[];
}

/** All examples of a file by its name, or one by its own. */
async function find(name: string): Promise<Example[]> {
  if (files[`./${name}.ts`]) return examplesOf(`./${name}.ts`);
  for (const path of ['./widgets.ts', './controls.ts', './dialogs.ts', ...Object.keys(files)]) {
    const found = (await examplesOf(path)).find(([example]) => example === name);
    if (found) return [found];
  }
  return [];
}

function drawExamples(examples: Example[]): void {
  const page = el('main', { class: 'viewpage-container gallery' });
  MUI.main.append(el('div', { class: 'page' }, page));
  for (const [name, draw] of examples) {
    const place = el('section', { 'data-example': name, style: 'position: relative' });
    if (examples.length > 1) page.append(el('h2', { class: 'gallery-name' }, name));
    page.append(place);
    draw(place);
  }
  MUI.main.dataset.ready = '';
}

async function drawFrame(): Promise<void> {
  const chosen = { example: 'widgets', theme: 'light', size: 'phone' };
  const frame = el('iframe', { title: 'example' });
  const show = (): void => {
    const { example, theme, size } = chosen;
    const [width, height] = SIZES[size] ?? [390, 844];
    Object.assign(frame, { src: `?${new URLSearchParams({ example, theme })}`, width, height });
  };
  const choice = (key: keyof typeof chosen, names: string[]): HTMLElement => {
    const list = el('select', { 'aria-label': key }, ...names.map((name) => el('option', null, name)));
    list.value = chosen[key];
    list.addEventListener('change', () => {
      chosen[key] = list.value;
      show();
    });
    return list;
  };
  const names: string[] = [];
  for (const path of Object.keys(files)) {
    names.push(path.slice('./'.length, -'.ts'.length), ...(await examplesOf(path)).map(([name]) => name));
  }
  const switches = [choice('example', names), choice('theme', MUI.getThemes()), choice('size', Object.keys(SIZES))];
  fill(MUI.main, el('nav', { class: 'gallery-switches' }, ...switches), frame);
  show();
}

XC.init();
useMouseAsFinger();
await loadTexts();
MUI.init();
MUI.setTheme(XC.getURLParam('theme') ?? MUI.getTheme());
const wanted = XC.getURLParam('example');
if (wanted) drawExamples(await find(wanted));
else await drawFrame();
