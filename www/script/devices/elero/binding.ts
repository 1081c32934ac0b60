/** Binds drives to a channel: the gateway's programming mode moves them, and the user confirms one of the moves. */
import { ER, isEmptyChannel } from '../../../modules/gateway/systems/elero';
import { CODES } from '../../../modules/gateway/wire';
import { SystemData } from '../../../modules/systemdata';
import { devicesMeant } from '../../../modules/systemdata/identity';
import { type Done, type GatewayError, type GatewayObject, NO_ANSWER, type Reply } from '../../core/gateway';
import type { DeviceRecord } from '../../core/records';
import { View } from '../../core/view';
import { MConfirmDlg } from '../../ui/dialogs';
import { el, fill } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { confirmed } from '../confirm';
import { nameOfKind } from '../kit/learn';
import { isMhz } from '../settings/tables';
import { type Channel, channelName } from './channels';
import type { MAddErDeviceView } from './teachin';

/** "elsewhere" is a programming mode that somebody else began, or an earlier visit: it can only be stopped. */
type Mode = 'off' | 'failed' | 'on' | 'elsewhere';

/** With more drives at once the gateway binds them as a group. */
const GROUP = 10;
/** The gateway's word for drives that can travel silently. */
const SILENT = 'rolMotion';

/**
 * Says nothing on failure, because leaveProgramming has shown its own notice by then.
 */
const tellStopped = (isOver: boolean): void => {
  if (isOver) MNoty.info(text('t_success_stop_binding'));
};

/**
 * Errors travel as values, so the callers look at the first entry instead of catching.
 */
type Answer = [error: GatewayError | null, reply: Reply];
type Operation = (gateway: GatewayObject, done: Done) => void;

/**
 * start() begins the programming mode, a move button asks a drive to travel, and a confirmed move
 * sets isBound and calls stop(). Only when the gateway has left the mode does stop() write the
 * record with add(). So a device isn't stored while the gateway is still programming.
 */
export class MEleroBindingView extends View {
  private readonly form = new MFormBuilder();
  private readonly channelInfo = el('span');
  private readonly spinner = el('img', {
    class: 'spin elero-spinner',
    src: MUI.icon('icons/refresh.png'),
    alt: '',
  });
  /**
   * Change it through enter(), which keeps buttons and spinner in step with it.
   */
  private mode: Mode = 'off';
  /** Whether this screen has begun a programming mode. Without an answer it may be on all the same. */
  private mayRun = false;
  /** The drive has confirmed a move. It is stored once the programming mode is over, be it at the second try. */
  private isBound = false;
  /**
   * Learnt from the reply to start(), and written into the record as its subtype.
   */
  private isSilent = false;

  constructor(
    private readonly addScreen: MAddErDeviceView,
    private readonly channel: Channel,
    private readonly kind: string,
    _target?: string | null,
    private readonly vendor?: string,
  ) {
    super();
  }

  render(root: HTMLElement): void {
    const { form } = this;
    const move = (id: string, caption: 'up' | 'stop' | 'down2', operation: typeof ER.learnERUp): void =>
      void form.addButton(id, text(caption), '', () => void this.confirmMove(operation));
    form
      .addInfo(text('t_elero_bind', text('up'), text('down2')), undefined, true)
      .addInfo(this.channelInfo, text('channel'))
      .beginInline('elero-moves');
    move('up-btn', 'up', ER.learnERUp);
    move('stop-btn', 'stop', ER.learnERStop);
    move('down-btn', 'down2', ER.learnERDown);
    form
      .endInline()
      .addCustomElement(this.spinner)
      .addButton('start-bind-btn', 'P', 'blue', () => void this.start())
      .addButton('stop-bind-btn', text('stop_binding'), 'red', () => void this.stop())
      .addButton('delete-ch-btn', text('delete_channel'), 'red', () => void this.deleteChannel())
      .appendTo(root);
    // Comes after the form is complete, since enter() looks for the buttons and for the group
    // around the spinner.
    this.enter('off');
    this.drawChannel();
  }
  private drawChannel(channel = this.channel): void {
    fill(this.channelInfo, channelName(channel));
  }
  private enter(mode: Mode): void {
    this.mode = mode;
    const isOn = mode === 'on';
    // The whole form group is hidden, not just the picture, so no empty line is left.
    this.spinner.closest<HTMLElement>('.form-group')!.hidden = !isOn;
    // After a failure, or with a mode begun elsewhere, the user can try to start again. Deleting
    // the channel is offered only in "off".
    this.showButton('start-bind-btn', !isOn);
    this.showButton('stop-bind-btn', isOn || mode === 'elsewhere');
    this.showButton('delete-ch-btn', mode === 'off');
    this.allowMoves(isOn);
  }
  private allowMoves(isOn: boolean): void {
    for (const id of ['up-btn', 'stop-btn', 'down-btn']) this.buttonOf(id).disabled = !isOn;
  }
  private buttonOf(id: string): HTMLButtonElement {
    return this.form.build().querySelector<HTMLButtonElement>(`#${id}`)!;
  }
  private showButton(id: string, isVisible: boolean): void {
    this.buttonOf(id).closest<HTMLElement>('.form-group')!.hidden = !isVisible;
  }

  /** Leaving ends the programming mode: otherwise nobody could bind a drive until the gateway restarts. */
  override onDestroy(): void {
    // A start that is still waiting for its answer isn't covered here; start() sees to that
    // itself.
    if (this.mayRun) void this.leaveProgramming().then(tellStopped);
  }

  // The gateway

  private ask(operation: Operation): Promise<Answer> {
    const { uxa } = this.addScreen;
    return new Promise((resolve) => {
      // Always resolves: a missing reply becomes an empty object, which callers can take apart,
      // and a missing gateway becomes an error of its own.
      if (uxa) operation(uxa, (error, reply) => resolve([error, reply ?? {}]));
      else resolve([{ code: '', msg: '', message: 'no gateway' }, {}]);
    });
  }

  private async start(): Promise<void> {
    const { code: address } = this.channel;
    const [error, { data, subtype }] = await busy(null, () =>
      this.ask((gateway, done) => ER.startLearnER(gateway, { address }, done)),
    );
    // An answer without data doesn't count as a start, even when there is no error.
    const isOn = !error && !!data;
    // Once true, a later failed start doesn't clear it; only a confirmed stop does.
    this.mayRun ||= isOn || error?.code === NO_ANSWER;
    // The user left while the gateway was being asked. onDestroy ran before mayRun was set, so the
    // mode has to be ended here.
    if (this.scope.ended) {
      if (this.mayRun) void this.leaveProgramming();
      return;
    }
    if (isOn) {
      this.enter('on');
      this.isSilent ||= subtype === SILENT;
      // Ten entries pass without a word, eleven bring the notice.
      if (data.length > GROUP) MNoty.info(text('binding_10'));
      return;
    }
    // The gateway is programming already, though not through this start, so the stop button is
    // offered as well.
    const isRunning = error?.code === CODES.learning;
    this.enter(isRunning ? 'elsewhere' : 'failed');
    MNoty.info(text(isRunning ? 'binding_failed_2' : 'binding_failed'));
  }

  /** False, and a notice, when the gateway goes on programming. */
  private async leaveProgramming(): Promise<boolean> {
    const [error, reply] = await this.ask((gateway, done) => ER.stopLearnER(gateway, done));
    // The gateway can refuse in the reply itself, without an error. In both cases mode and mayRun
    // stay, so the user can press stop again, and leaving the screen tries once more.
    const isOver = !error && !reply.error;
    if (isOver) {
      this.mayRun = false;
      this.enter('off');
    } else MNoty.error(text('t_error_stop_binding'));
    return isOver;
  }
  private async stop(): Promise<void> {
    const isOver = await busy(null, () => this.leaveProgramming());
    // When stopping fails, isBound is kept, and the next successful stop still stores the drive.
    if (!isOver || !this.isBound) return tellStopped(isOver);
    // Cleared before adding, so that another stop doesn't store the same binding twice.
    this.isBound = false;
    MNoty.success(text('t_success_binding'));
    if (!this.scope.ended) this.add();
  }

  /** The user has seen the drive move like this. */
  private async confirmMove(operation: typeof ER.learnERUp): Promise<void> {
    // Locked while the gateway is asked, so no second move is sent before the first is answered.
    this.allowMoves(false);
    const { code: address } = this.channel;
    const [error, reply] = await this.ask((gateway, done) => operation(gateway, { address }, done));
    // The mode may have been stopped meanwhile; then the buttons stay locked and a late answer is
    // dropped.
    this.allowMoves(this.mode === 'on');
    if (this.mode !== 'on' || this.scope.ended) return;
    // An empty reply means that no drive has confirmed. The programming mode goes on, and the user
    // can try a move again.
    if (error || !Object.keys(reply).length) return MNoty.info(text('t_learn_error'));
    // Set before stop(), which stores a record only if it finds this true.
    this.isBound = true;
    await this.stop();
  }

  private async deleteChannel(): Promise<void> {
    const { code } = this.channel;
    if (!(await confirmed(text('t_removebinding'), text('ok'), text('cancel'), { deletes: true }))) return;
    const [error] = await busy(null, () => this.ask((gateway, done) => ER.delERsensor(gateway, code, done)));
    // An empty channel isn't a failure to end at: it is drawn as unused like a deleted one, and
    // only the notice differs. Its records stay, as the return below comes before they are
    // removed.
    if (error && !isEmptyChannel(error)) return MNoty.error(text('t_error_delete_ch'));
    this.drawChannel({ ...this.channel, isUsed: false });
    if (error) return MNoty.info(text('t_error_delete_ch_empty'));
    MNoty.success(text('t_success_delete_ch'));
    const devices = this.known();
    // The gateway has cleared the channel by now, so only the records have to go. The events
    // follow the removal, one for each record.
    SystemData.removeDevices((device) => devices.includes(device), { records: true, unlearn: false });
    for (const { index } of devices) MEvents.trigger(MEvents.DEVICE_DELETED, index);
  }

  // The record

  /** The records that stand for this channel already. */
  private known(): DeviceRecord[] {
    return devicesMeant({ type: 'ER', adr: this.channel.code }, [this.addScreen.gateway]);
  }
  private add(): void {
    const { isUsed } = this.channel;
    const [known, ...others] = this.known();
    // Only a used channel with exactly one record leads to the notice. With no record, or with
    // several, a new one is added.
    if (isUsed && known && !others.length) return this.tellKnown(known);
    const { room, gateway, item } = this.addScreen;
    const { kind: data, vendor } = this;
    // For the vendors that isMhz knows, the name is the catalogue entry's text; otherwise it comes
    // from the kind.
    const name = isMhz({ sys: 'uxa', vendor }) ? item.text : nameOfKind(data);
    const info = {
      sys: 'uxa',
      type: 'ER',
      data,
      address: this.channel.code,
      gateway: gateway.index,
      ...(this.isSilent && { _subtype: 'silentShutter' }),
      ...(vendor && { vendor }),
    };
    // Users have one drive in two rooms.
    const device = SystemData.addDevice({ name, room, info }, false, true);
    // Without a stored device there is no event, and the page stays.
    if (!device) return;
    this.addScreen.showPrevBtn(false);
    MEvents.trigger(MEvents.DEVICE_ADDED, device.index);
    if (isUsed) MPageHandler.back();
  }
  /** The drives follow the device that is there. */
  private tellKnown({ name, room }: DeviceRecord): void {
    // A room that isn't found leaves the place empty, and trim() takes away the space before the
    // name: "Blind" instead of " Blind".
    const place = SystemData.getRooms(({ index }) => index === room)[0]?.name ?? '';
    new MConfirmDlg({
      body: text('t_existing_er_device', `${place} ${name}`.trim()),
      okText: text('ok'),
      noCancel: true,
      callback: () => MPageHandler.back(),
    }).show();
  }
}
