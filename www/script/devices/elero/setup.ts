/**
 * Sets up the two positions that an Elero motor keeps. It measures them from one end: the shade is driven there first,
 * then to the place where it shall stop. Each screen takes the place of the one before.
 */
import { CommandHandler } from '../../../modules/commandhandler';
import type { DeviceRecord, GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import type { TextKey } from '../../texts/keys';
import { MFormBuilder } from '../../ui/forms';
import { drawWayOut, iconButton } from '../../ui/header';
import { join, type Markup, text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { settle } from '../../ui/settle';
import { confirmed } from '../confirm';
import { MDeviceSettingsViewFactory } from '../settings/factory';
import { warnUnreachable } from '../state-control';
import { type Position, positionName } from './positions';

/** What the screens hand to each other. */
interface SetupContext {
  device: DeviceRecord;
  hasTarget: boolean;
  hasType: boolean;
  gw?: GatewayRecord;
  deviceChannel?: string;
  /**
   * Picks the entry of `WAYS` that the next two screens follow.
   */
  selectedPosType: Position;
}

/** The way to each position: to an end, back to the place, and the commands that keep and forget it. */
const WAYS = {
  int: {
    toEnd: ['moveup', '3sUp'],
    toPlace: ['movedown', '3sDown'],
    end: ['t_elero_int_top_pos', 't_elero_int_top_pos2'],
    place: 't_elero_get_to_int_pos',
    save: 'setInterPos',
    forget: 'delInterPos',
  },
  tilt: {
    toEnd: ['movedown', '3sDown'],
    toPlace: ['moveup', '3sUp'],
    end: ['t_elero_tilt_bottom_pos', 't_elero_tilt_bottom_pos2'],
    place: 't_elero_get_to_tilt_pos',
    save: 'setTiltPos',
    forget: 'delTiltPos',
  },
} as const;

/**
 * Frame of the three screens: a back arrow, the way out, and a form that each subclass fills in
 * `build`. A screen moves on by emptying the shared root and showing the next one there.
 */
abstract class SetupScreen extends View {
  private root!: HTMLElement;
  protected readonly form = new MFormBuilder();

  constructor(protected readonly device: DeviceRecord) {
    super();
  }

  render(root: HTMLElement): void {
    // Kept for `replaceBy` and `openSettings`, which can't work before the screen has been
    // rendered.
    this.root = root;
    root.append(iconButton('icons/arrow/left.png', MUI.text('back'), () => this.back()));
    drawWayOut(root, true);
    // The form is filled before it is put on the page, so `build` can't look for its elements in
    // the document.
    this.build();
    this.form.appendTo(root);
  }
  protected abstract build(): void;
  protected abstract back(): void;

  protected replaceBy(view: View): void {
    // The old arrow and form have to go first, since the next screen appends its own to the same
    // root.
    this.root.replaceChildren();
    settle(this.root);
    this.show(view, this.root);
  }
  protected async openSettings(): Promise<void> {
    const settings = await MDeviceSettingsViewFactory.getView(this.device);
    // Getting the view takes a while, and the user may have left by then. The root must not be
    // drawn over in that case.
    if (this.scope.ended) return;
    drawWayOut(this.root, false);
    this.replaceBy(settings);
  }

  protected nameOf(position: Position): Markup {
    // A product without kept positions has no name for them and gets the general word. For
    // 'awning', 'tilt' gives the text 'elero_pos_tilt_awning'.
    return text(positionName(position, this.device.info.data) ?? 'position');
  }
  /** "%d" is the product, "%p" the position. */
  protected told(key: TextKey, position: Position): Markup {
    return text(key, { '%d': text(this.device.info.data ?? ''), '%p': this.nameOf(position) });
  }
  /** False, and a notice, when the drive didn't take it. These commands have no second way by the cloud. */
  protected async command(value: string): Promise<boolean> {
    const { device } = this;
    // The promise is resolved with whatever the handler reports, so an error arrives here as a
    // value and isn't thrown.
    const error = await busy(
      text('pleasewait'),
      () => new Promise<unknown>((done) => CommandHandler.execute(device.index, { value }, true, done)),
    );
    // Also false when the drive did take the command but the screen has ended meanwhile. Callers
    // then stop without a notice and without changing screens.
    if (this.scope.ended) return false;
    if (error) warnUnreachable(device);
    return !error;
  }
}

/** Which position, and whether it is kept anew or forgotten. */
export class MErBlindSettingsPosSelView extends SetupScreen {
  /**
   * The arguments besides the device are handed through the later screens, so that their way back
   * can build this one again.
   */
  constructor(
    device: DeviceRecord,
    private readonly hasTarget: boolean,
    private readonly hasType: boolean,
    private readonly gw?: GatewayRecord,
    private readonly deviceChannel?: string,
  ) {
    super(device);
  }

  protected build(): void {
    const { data } = this.device.info;
    this.addPosition('int', 'int');
    this.form.addDivider();
    // The button's id follows the product: 'elero_pos_tilt_blind' becomes 'tilt_blind', then
    // 'tilt-blind', and the button is called 'tilt-blind-save-btn'. Without a name it is plain
    // 'tilt'.
    this.addPosition('tilt', positionName('tilt', data)?.replace('elero_pos_', '').replace('_', '-') ?? 'tilt');
  }
  private addPosition(position: Position, id: string): void {
    const { device, hasTarget, hasType, gw, deviceChannel } = this;
    // A new object for each position, so both save buttons carry their own choice to the next
    // screen.
    const context = { device, hasTarget, hasType, gw, deviceChannel, selectedPosType: position };
    this.form
      .addCaption(this.nameOf(position))
      .addButton(`${id}-save-btn`, text('save'), '', () => this.replaceBy(new MErBlindSettingsPosSetupView(context)))
      .addButton(`${id}-del-btn`, text('delete'), 'red', () => void this.forget(position));
  }
  private async forget(position: Position): Promise<void> {
    const question = this.told('elero_del_pos_confirm', position);
    // Nothing is sent before the user agrees. After a "no" or a failed command this screen stays,
    // and the user can choose again.
    if (!(await confirmed(question, text('yes'), text('no'), { deletes: true }))) return;
    if (!(await this.command(WAYS[position].forget))) return;
    MNoty.success(this.told('elero_del_pos_success', position));
    this.back();
  }
  protected back(): void {
    void this.openSettings();
  }
}

/** Drives the shade to the end from which the position is measured. */
export class MErBlindSettingsPosSetupView extends SetupScreen {
  constructor(private readonly context: SetupContext) {
    super(context.device);
  }

  protected build(): void {
    const { context, form } = this;
    // For 'int' the caption is 'moveup', the command '3sUp' and the button's id 'move-up-btn'. For
    // 'tilt' all of it points down.
    const { end, toEnd } = WAYS[context.selectedPosType];
    const [caption, command] = toEnd;
    for (const key of end) form.addInfo(this.told(key, context.selectedPosType), undefined, true);
    form.addButton(`${caption.replace('move', 'move-')}-btn`, text(caption), 'blue', async () => {
      // `next` is declared further down. That works because this runs on a tap, when `build` is
      // long done. A failed command leaves the button hidden, so nobody goes on to save a position
      // before the drive has taken the way to its end.
      if (await this.command(command)) next.hidden = false;
    });
    form.addButton('next-btn', text('next'), '', () => this.replaceBy(new MErBlindSettingsPosSaveView(context)));
    // Looked up in the form itself, which isn't on the page yet, and after the button was added.
    // Before that there would be nothing to find.
    const next = form.build().querySelector<HTMLElement>('#next-btn')!;
    next.hidden = true;
  }
  protected back(): void {
    // Unpacks what the selection screen takes one by one. The chosen position is left out, since
    // it is chosen anew there.
    const { device, hasTarget, hasType, gw, deviceChannel } = this.context;
    this.replaceBy(new MErBlindSettingsPosSelView(device, hasTarget, hasType, gw, deviceChannel));
  }
}

/** Drives the shade to its place, and has the motor keep that. */
export class MErBlindSettingsPosSaveView extends SetupScreen {
  constructor(private readonly context: SetupContext) {
    super(context.device);
  }

  protected build(): void {
    const { selectedPosType: position } = this.context;
    const { place, toPlace, save } = WAYS[position];
    // The opposite direction to the screen before: what went to its end with '3sUp' comes back
    // with '3sDown'. The button may be tapped again until the shade is where it should be, as
    // nothing is kept before the other button is tapped.
    const [caption, command] = toPlace;
    // The word order of most languages here: the position, then "save". English turns the list
    // round and puts "save" first.
    const words = [this.nameOf(position), ' ', text('save')];
    const isEnglish = MUI.text('lang') === 'en';
    this.form
      .addInfo(this.told(place, position), undefined, true)
      .addButton(`${caption.replace('move', 'move-')}-btn`, text(caption), '', () => void this.command(command))
      .addButton('save-pos-btn', join(...(isEnglish ? words.reverse() : words)), 'blue', async () => {
        // When the motor didn't take it, the screen stays, and the user can save again without
        // driving the shade anew.
        if (!(await this.command(save))) return;
        MNoty.success(this.told('elero_save_pos_success', position));
        await this.openSettings();
      });
  }
  protected back(): void {
    // The same context goes back, so the position needn't be chosen again.
    this.replaceBy(new MErBlindSettingsPosSetupView(this.context));
  }
}
