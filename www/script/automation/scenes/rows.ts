/** The row of a scene: its name, and the button that begins it. */
import type { GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import { readSeen } from '../../devices/reads';
import { MActionHandler } from '../../services/actions';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { tap } from '../../ui/touch';
import { picture } from '../../ui/widgets';
import { type ListedScene, sceneName } from './listed';
import { isAppScene } from './records';
import { oncePerTap, playScene } from './runner';

/** How long a row shows that the gateway plays its scene: nobody tells when that ends. */
const GLOW = 1200;

export class MSimpleSceneListItemView extends View {
  private readonly row = el('div', { class: 'device-row scene-row' });

  constructor(
    private readonly scene: ListedScene,
    private readonly primary?: GatewayRecord | null,
  ) {
    super();
  }

  render(container: HTMLElement): void {
    const name = sceneName(this.scene);
    const button = el('div', { class: 'scene-play', 'aria-label': `${text('play')}: ${name}` });
    button.append(picture('scenes/play.png'));
    tap(
      button,
      oncePerTap(() => this.play()),
      { noDoubleTap: false },
    );
    const icon = el('div', { class: 'device-row-picture' }, picture('scenes/scene.png', 'device-row-icon'));
    const title = el('div', { class: 'device-row-texts' }, el('div', { class: 'device-row-title' }, name));
    const right = el('div', { class: 'device-row-right' }, button);
    this.row.append(el('div', { class: 'device-row-top' }, icon, title, right));
    container.append(this.row);
  }

  private play(): void {
    const { scene, primary } = this;
    if (isAppScene(scene)) {
      this.glow(true);
      playScene(scene, () => this.glow(false));
    } else if (primary) {
      this.glow(true);
      this.scope.after(GLOW, () => this.glow(false));
      void new MActionHandler().executeAction(primary, scene).then(readSeen);
    }
  }
  private glow(isOn: boolean): void {
    this.row.classList.toggle('playing', isOn);
  }
}
