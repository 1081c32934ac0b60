/** The detail screens of shades behind outside clouds. */
import { text } from '../../ui/markup';
import { MBlindDetailView, type ReadPlan } from '../kit/details';
import { NO_READS } from '../reads';
import { DRIVE, enetDrive, enetReads } from './shades';

export class MSomfyShadingDetailView extends MBlindDetailView {
  protected override readonly product = 'shutter';
  protected override readonly step = 5;
  protected override readonly moveCommand = 'position';
  protected override readonly commands = DRIVE;
  protected override readonly reads = NO_READS;

  protected override renderMore(root: HTMLElement): void {
    // The slider for the slats appears only if the device offers the `rotation` command.
    if (this.offers('rotation')) this.renderRotationSlider(root);
  }
  private renderRotationSlider(root: HTMLElement): void {
    const tilt = { state: 'rotation', unit: '%' };
    // The level shown and the command sent share the name `rotation`, and the value goes out as a
    // number in percent.
    this.addLevel(root, text('lamellapos'), tilt, (value) => this.set('rotation', value, 'rotation', value));
  }
  protected override moveTo(position: number): void {
    this.set('position', position, 'position', position);
  }
}

export class MEnetShadingDetailView extends MBlindDetailView {
  protected override readonly product = this._device.info.type === 'awning' ? 'awning' : 'blind';
  /**
   * Looks at the states in the record, not at the commands. `Object()` turns a record without
   * states into an empty object, so the tilt is then null instead of an error.
   */
  protected override readonly tilt = Object.hasOwn(Object(this._device.info.states), 'rotation') ? 'rotation' : null;
  protected override readonly isTiltInverted = true;
  protected override readonly moveCommand = 'position';
  protected override readonly tiltCommand = 'rotation';
  protected override readonly commands = enetDrive(this._device.info.type);

  /** Installations don't always tell which commands a shade takes. */
  protected override offers(): boolean {
    // Has to hold for each command, so the record's own list isn't asked.
    return true;
  }
  /** They read levels as text. */
  protected override moveTo(position: number): void {
    this.send('position', String(position));
  }
  protected override tiltTo(tilt: number): void {
    this.send('rotation', String(tilt));
  }
  /** Slats turn in small steps. */
  protected override readsAfter(command: string): ReadPlan {
    // A turn of the slats is read once, after five seconds. Other commands follow the plan of the
    // row: `stop` is read at once, a drive also after the time for the whole way.
    return command === 'rotation' ? { waits: [5000] } : enetReads(command);
  }
}
