/** The editor of an app scene: its name, and what is done one after the other. */
import { SystemData } from '../../../modules/systemdata';
import { View } from '../../core/view';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { Guard } from '../../ui/guard';
import { type Markup, text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { Container } from '../editor/container';
import { entriesIn } from '../editor/entries';
import { MSensorElements } from '../model/elements';
import { MSceneEditElementFactory, stepElements } from './cards';
import { type AppScene, LONGEST_NAME, newScene, type SceneStep } from './records';
import { oncePerTap, playScene } from './runner';

const MSceneContainerView = (steps: SceneStep[]): Container =>
  new Container({
    kind: 'then-always',
    title: text('actions'),
    entries: entriesIn(steps),
    cards: MSceneEditElementFactory(MSensorElements.getAllActionDevices()),
    elements: stepElements,
    question: 'rules_select_actiontype',
    isSortable: true,
  });

export class MEditSceneView extends View {
  private readonly steps: SceneStep[];
  private readonly form = new MFormBuilder();
  private readonly guard = new Guard(() => this.built, 'confirm_task_edit_leave');
  private readonly container: Container;

  /** Without a scene, the editor makes a new one. */
  constructor(private readonly scene?: AppScene) {
    super();
    this.steps = structuredClone(scene?.commands ?? []);
    this.container = MSceneContainerView(this.steps);
  }

  render(container: HTMLElement): void {
    const parts = el('div', { class: 'automation' });
    const buttons = new MFormBuilder()
      .addButton('new-action', text('new_action'), null, () => void this.container.addElement())
      .addButton(
        'test',
        text('test'),
        null,
        oncePerTap(() => this.test()),
      )
      .addButton('save', text('save'), 'blue', () => this.save());
    const name = this.scene?.name ?? MUI.text('new_scene');
    this.form.addInputText({ name: 'name', label: text('name'), value: name });
    container.append(el('div', { class: 'scene-editor' }, this.form.build(), parts, buttons.build()));
    this.show(this.container, parts);
    this.guard.begin();
  }
  override canDestroy = (): boolean => this.guard.mayLeave();

  private get built(): Pick<AppScene, 'name' | 'commands'> {
    return { name: this.form.getValue('name').trim(), commands: this.steps };
  }

  /** A stored scene keeps its own. */
  private get pause(): Pick<AppScene, 'pause'> {
    const { pause } = this.scene ?? {};
    return pause === undefined ? {} : { pause };
  }

  /** Plays what is shown, saved or not. */
  private test(): void {
    const problems = this.container.problems();
    if (problems.length) MNoty.within(this).warnings(problems);
    else playScene({ ...newScene('', structuredClone(this.steps)), ...this.pause });
  }

  private save(): void {
    const { name, commands } = this.built;
    const problems = [...this.container.problems(), ...this.wrongName(name)];
    if (problems.length) return MNoty.within(this).warnings(problems);
    // The star of the page and the list work on the stored scene, which may also be gone.
    const [stored] = SystemData.getScenes(({ index }) => index === this.scene?.index);
    if (stored) SystemData.saveScene({ ...stored, name, commands });
    else SystemData.addScene(newScene(name, commands));
    this.guard.release();
    MEvents.trigger(MEvents.SCENE_EDITED);
    MPageHandler.back();
  }
  /** The first thing that is wrong with it. */
  private wrongName(name: string): Markup[] {
    if (!name) return [text('name_missing')];
    if (name.length > LONGEST_NAME) return [text('name_too_long')];
    const isTaken = SystemData.getScenes(
      (other) => other.index !== this.scene?.index && other.name.toLowerCase() === name.toLowerCase(),
    ).length;
    return isTaken ? [text('scene_name_exists')] : [];
  }
}
