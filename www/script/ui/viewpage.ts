/** The ordinary page: a header and one view below it. */
import type { Scope } from '../core/scope';
import { destroy, type View } from '../core/view';
import { el } from './dom';
import { addFloatingButton } from './fab';
import { type HeaderConfig, MHeaderView } from './header';
import { MPageHandler, type Page } from './pages';

export interface ViewPageConfig extends HeaderConfig {
  id: string;
  view: View;
  asRoot?: boolean;
  floatingActionButton?: boolean;
}

export class MViewPage implements Page {
  _ui?: { $root: HTMLElement };
  readonly scope: Scope;
  header?: MHeaderView;

  constructor(private readonly config: ViewPageConfig) {
    this.scope = config.view.scope;
    MPageHandler.add(config.id, this, config.asRoot);
  }

  onStart(): void {
    const root = this._ui?.$root;
    if (!root) return;
    const { view, floatingActionButton } = this.config;
    this.header = new MHeaderView(this.config).render(root);
    const container = el('main', { class: 'viewpage-container' });
    root.append(container);
    view.render(container);
    view.onStart?.();
    if (floatingActionButton) addFloatingButton(root, container, this.scope, () => view.onFab?.());
  }
  canDestroy(): boolean {
    return this.config.view.canDestroy?.() ?? true;
  }
  onResume(): void {
    this.config.view.onResume?.();
  }
  onDestroy(): void {
    destroy(this.config.view);
  }
}

/**
 * Scripts and gateways may take a moment: the second tap of an impatient user opens no second page, and what the second
 * view has begun to listen to ends.
 */
export function openOnce(config: ViewPageConfig): MViewPage | undefined {
  if (config.asRoot || !MPageHandler.has(config.id)) return new MViewPage(config);
  config.view.scope.end();
  return undefined;
}
