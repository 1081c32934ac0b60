/** The open ring of the round dial. Angles are degrees, clockwise from straight below. */
interface RingLook {
  width: number;
  height: number;
  from: number;
  to: number;
  ground?: string;
  fill?: string;
  /** Colours at the start, at the top and at the end. */
  colours?: readonly [string, string, string];
}

const TOP = 180;
/** Room between the ring and the edge for half the thumb. */
const MARGIN = 16;
let drawn = 0;

function svg(tag: string, attributes: Record<string, string | number>, ...children: Node[]): SVGElement {
  const element = document.createElementNS('http://www.w3.org/2000/svg', tag);
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
  element.append(...children);
  return element;
}

export class DialRing {
  readonly element: SVGElement;
  /** The filled part has two halves, which meet at the top. */
  private readonly left = svg('path', { class: 'fill' });
  private readonly right = svg('path', { class: 'fill' });
  private readonly radius: number;

  constructor(private readonly look: RingLook) {
    const { width, height, from, to, ground, fill, colours } = look;
    this.radius = Math.min(width, height) / 2 - MARGIN;
    const whole = svg('path', { class: 'ring', d: this.arc(from, to) });
    if (ground) whole.style.stroke = ground;
    if (fill) this.left.style.stroke = this.right.style.stroke = fill;
    this.element = svg('svg', { viewBox: `0 0 ${width} ${height}` }, whole, this.left, this.right);
    if (colours) this.element.prepend(this.gradients(colours));
  }

  /** Fills the ring up to an angle and tells where that is, in percent of the drawing. */
  draw(angle: number): { left: string; top: string } {
    this.left.setAttribute('d', this.arc(this.look.from, Math.min(angle, TOP)));
    this.right.setAttribute('d', angle > TOP ? this.arc(TOP, angle) : '');
    const [x, y] = this.point(angle);
    return { left: `${(x / this.look.width) * 100}%`, top: `${(y / this.look.height) * 100}%` };
  }

  private point(angle: number): [x: number, y: number] {
    const turn = (angle * Math.PI) / 180;
    return [this.look.width / 2 - Math.sin(turn) * this.radius, this.look.height / 2 + Math.cos(turn) * this.radius];
  }
  private arc(from: number, to: number): string {
    return `M${this.point(from)}A${this.radius},${this.radius},0,${to - from > 180 ? 1 : 0},1,${this.point(to)}`;
  }

  /** Each half runs from corner to corner, so that the colour changes along the ring. */
  private gradients([start, top, end]: readonly [string, string, string]): SVGElement {
    const { width, height } = this.look;
    const id = `ring-${++drawn}`;
    const stop = (offset: number, colour: string) => svg('stop', { offset, 'stop-color': colour });
    const down = { gradientUnits: 'userSpaceOnUse', x1: 0, y1: 0, x2: width, y2: height };
    const up = { ...down, x1: width, y1: height, x2: 0, y2: 0 };
    this.left.style.stroke = `url(#${id}-up)`;
    this.right.style.stroke = `url(#${id}-down)`;
    return svg(
      'defs',
      {},
      svg('linearGradient', { id: `${id}-up`, ...up }, stop(0, start), stop(0.8, top)),
      svg('linearGradient', { id: `${id}-down`, ...down }, stop(0.2, top), stop(1, end)),
    );
  }
}
