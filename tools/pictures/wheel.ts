// The colour wheel: red below, then clockwise yellow, green, cyan, blue; white in the middle.

import { ofHue } from '../../www/script/ui/controls/colour';
import { round, type Sheet } from './kit';

const wedges = 240;

export const colourWheel: Sheet = {
  width: 200,
  height: 200,
  pixels: 720,
  draw: () => {
    const point = (turn: number): string => {
      const angle = turn * 2 * Math.PI;
      return `${round(100 - 104 * Math.sin(angle))} ${round(100 + 104 * Math.cos(angle))}`;
    };
    let svg = '';
    for (let i = 0; i < wedges; i++) {
      // Each wedge runs a little under the next one, so that no seam shows.
      svg += `<path fill="#${ofHue((i + 0.5) / wedges, 1)}" d="M100 100L${point(i / wedges)} ${point((i + 1.6) / wedges)}z"/>`;
    }
    return `<clipPath id="disc"><circle cx="100" cy="100" r="100"/></clipPath>
    <radialGradient id="white" gradientUnits="userSpaceOnUse" cx="100" cy="100" r="100"><stop stop-color="#fff"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient>
    <g clip-path="url(#disc)">${svg}<path fill="url(#white)" d="M0 0h200v200H0z"/></g>`;
  },
};
