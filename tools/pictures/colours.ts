// The colours of the pictures, one palette for each theme: the same as in the app's `tokens.css`.

export interface Colours {
  /** Behind everything. */
  page: string;
  /** Headers, cards, rows and tiles: what pictures stand on. */
  surface: string;
  /** Buttons and fields on a surface. */
  raised: string;
  /** Hairlines and edges. */
  line: string;
  /** Texts and plain pictures. */
  ink: string;
  /** Second texts, and things that are off. */
  muted: string;
  /** The theme's one accent: navigation, chosen things, shades that are down. */
  accent: string;
  /** On the accent. */
  onAccent: string;
  // The colours of states are for pictures and marks; small texts stay in ink.
  /** Switched on, open. */
  on: string;
  ok: string;
  warn: string;
  alarm: string;
  /** Not reachable, or not known yet. */
  offline: string;
  /** Water, rain, cooling. */
  cool: string;
  /** Window panes, and the sky behind them. */
  glass: string;
}

export const themes = {
  light: {
    page: '#f3f5f9',
    surface: '#ffffff',
    raised: '#edf0f6',
    line: '#d3d9e4',
    ink: '#1d2430',
    muted: '#5d6878',
    accent: '#1b5fd9',
    onAccent: '#ffffff',
    on: '#c27400',
    ok: '#1f8446',
    warn: '#b85c00',
    alarm: '#cf222e',
    offline: '#848e9e',
    cool: '#1b7fc4',
    glass: '#d7e7fa',
  },
  dark: {
    page: '#12161d',
    surface: '#1b212b',
    raised: '#2a323f',
    line: '#3b4555',
    ink: '#e8ecf2',
    muted: '#a0abbb',
    accent: '#6eaaff',
    onAccent: '#0d1520',
    on: '#ffc145',
    ok: '#53c98b',
    warn: '#ff9d45',
    alarm: '#ff7370',
    offline: '#748094',
    cool: '#5cc0f0',
    glass: '#2c4260',
  },
  ovu: {
    page: '#f5ecdf',
    surface: '#fffaf2',
    raised: '#f4e8d7',
    line: '#dfcdb5',
    ink: '#2a1f18',
    muted: '#6d5c4c',
    accent: '#0d6870',
    onAccent: '#ffffff',
    on: '#b87800',
    ok: '#47791f',
    warn: '#a85b00',
    alarm: '#c8102e',
    offline: '#92836f',
    cool: '#2f73b8',
    glass: '#d9e6e4',
  },
} as const satisfies Record<string, Colours>;

export type Theme = keyof typeof themes;
