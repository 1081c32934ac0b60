/** The frame of the screens that teach a device in: what the user has to do, what he may choose, and a start button. */
import { isTaken } from '../../../../modules/systemdata/identity';
import type { DeviceRecord } from '../../../core/records';
import { View } from '../../../core/view';
import { renewFromTeachIn } from '../../../services/sync/renewal';
import type { Child } from '../../../ui/dom';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { Instructions, LearnStage } from './stage';

export type NewDevice = Omit<DeviceRecord, 'index'>;

export abstract class MBaseUxaAddDeviceView extends View {
  protected _$root!: HTMLElement;
  protected _device?: NewDevice;
  protected readonly _formBuilder = new MFormBuilder();
  private readonly instructions = new Instructions();
  private settings?: HTMLElement;
  private place?: LearnStage;

  /** The room into which the device goes. */
  constructor(protected readonly _roomId: number) {
    super();
  }

  protected abstract _getLearnText(): Child;
  /** Addresses of pictures that show what to do, such as "./images/vendors/brix/switch.png". Several take turns. */
  protected getLearnPictures(): readonly string[] {
    return [];
  }
  abstract learn(): void | Promise<void>;
  /** Adds what the user chooses before the teach-in. */
  protected extendForm(_form: MFormBuilder): void {}
  protected renderStartButton(): void {
    this._formBuilder.addButton('search-btn', text('start'), 'blue', () => void this.learn());
  }

  /** Shows one screen at a time. */
  protected get stage(): LearnStage {
    this.place ??= new LearnStage(this.scope, this._$root);
    return this.place;
  }

  /** Builds the form the first time, and afterwards shows it as it was left. */
  showSettings(): void {
    if (!this.settings) {
      this._formBuilder.addInfo(this.instructions.element, undefined, true);
      this.extendForm(this._formBuilder);
      this.renderStartButton();
      this.settings = this._formBuilder.build();
    }
    this.stage.show(() => this.settings);
    this.drawInstructions();
  }

  /** Again after a choice on which they depend. */
  protected drawInstructions(): void {
    this.stage.pictures = this.getLearnPictures();
    this.instructions.draw(this.stage.scope, this._getLearnText(), this.stage.pictures);
  }

  protected _deviceExists({ info }: NewDevice): boolean {
    return isTaken(info);
  }
  /** The gateway may have given the device a new id, which the app's record takes over. */
  protected _warnExisting(taught = this._device): void {
    if (taught) renewFromTeachIn(taught.info);
    MNoty.about(this).warning(text('t_deviceexists', this._device?.name || text('device')));
  }
}
