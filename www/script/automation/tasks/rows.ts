/** How automations stand in lists: cards with all that can be done to them, and plain rows. */
import type { Task } from '../../../modules/taskmanager';
import type { TextKey } from '../../texts/keys';
import { type Child, el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { tap } from '../../ui/touch';
import { picture, pictureOf } from '../../ui/widgets';
import type { ListedRule } from '../model/rules';
import { switchRule, switchTask } from './changes';

type Control = readonly [icon: string, label: TextKey, run: () => unknown];

export const controlButton = ([icon, label, run]: Control): HTMLElement =>
  tap(el('div', { class: 'task-item-button', 'aria-label': String(text(label)) }, picture(icon)), () => void run());

interface Row {
  icon: string;
  name: Child;
  subtext?: Child;
  /** In their order, from left to right. */
  controls: readonly HTMLElement[];
}

/** What stands in one place of a list that fills the width of the screen. */
export const listCard = ({ icon, name, subtext, controls }: Row): HTMLElement =>
  el(
    'article',
    { class: 'automation-card' },
    picture(icon),
    el('div', { class: 'texts' }, el('h2', null, name), subtext && el('p', null, subtext)),
    el('div', { class: 'task-item-buttons' }, ...controls),
  );

/** As on the dashboards: a name, and few buttons. */
export const plainRow = ({ icon, name, subtext, controls }: Row): HTMLElement =>
  el(
    'div',
    { class: 'device-row' },
    el(
      'div',
      { class: 'device-row-top' },
      el('div', { class: 'device-row-picture' }, picture(icon, 'device-row-icon')),
      el(
        'div',
        { class: 'device-row-texts' },
        el('div', { class: 'device-row-title' }, name),
        subtext && el('div', { class: 'device-row-subtitle' }, subtext),
      ),
      el('div', { class: 'device-row-right' }, ...controls),
    ),
  );

/** Rules of a gateway say it in figures. */
const isActive = ({ active }: { active: unknown }): boolean => Number(active) === 1;

/** Shows whether something is on, and turns it. `change` tells whether it was turned. */
export function stateButton(
  record: { active: unknown },
  change: (active: boolean) => Promise<boolean>,
  pictures = ['taskmanager/task_off.png', 'taskmanager/task_on.png'],
): HTMLElement {
  const image = picture('');
  const label = String(text('active'));
  const button = el('div', { class: 'task-item-button', 'aria-label': label }, image);
  const draw = (): void => {
    image.src = pictureOf(pictures[Number(isActive(record))]!);
    button.setAttribute('aria-checked', String(isActive(record)));
  };
  const turn = async (): Promise<void> => {
    const active = !isActive(record);
    if (!(await change(active))) return;
    record.active = typeof record.active === 'boolean' ? active : Number(active);
    draw();
  };
  draw();
  tap(button, () => void turn());
  button.setAttribute('role', 'switch');
  return button;
}
export const taskState = (task: Task): HTMLElement => stateButton(task, (active) => switchTask(task, active));
export const ruleState = (rule: ListedRule): HTMLElement => stateButton(rule, (active) => switchRule(rule, active));
