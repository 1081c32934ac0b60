/** Shades, awnings and garage doors behind outside clouds. */
import { own } from '../../core/own';
import { isKnown } from '../../core/records';
import { type ButtonLine, ButtonRow, type Look, plainLook, type ReadPlan, upStopDown } from '../kit/rows';
import { AT_ONCE, WHOLE_WAY } from '../reads';
import { numberIn } from '../state-control';

export const DRIVE = upStopDown('up', 'down');

// Somfy

export class MSomfyListItemView extends ButtonRow {
  protected readonly look = plainLook(() =>
    this._hasCloudCommand('rotation') || this._device.info.type?.includes('blind') ? 'blind' : 'shutter',
  );
  /** Some devices take only a few of these commands. */
  protected readonly buttons = DRIVE.filter(([, command]) => this._hasCloudCommand(command));

  protected override _hasDetailView(): boolean {
    return this._hasCloudCommand('position') || this._hasCloudCommand('rotation');
  }
  /** It shows no state, so none is missing. */
  protected override _noConnection(): void {
    this._hideSpinner();
  }
  protected override readsAfter(command: string): ReadPlan {
    return { waits: [command === 'stop' ? 10_000 : 500] };
  }
}

// eNet

/** The installation answers before the drive has arrived, and its cloud passes no reports on. */
export const enetReads = (command: string): ReadPlan =>
  command === 'stop' ? AT_ONCE : { waits: [...AT_ONCE.waits, WHOLE_WAY] };
export const enetDrive = (type?: string): readonly ButtonLine[] =>
  type === 'awning' ? upStopDown('in', 'out') : DRIVE;

const ENET_LOOK: Look = {
  states: ['position'],
  picture: ({ type }, value) => {
    const position = numberIn(value!) ?? -1;
    const [open, closed] = type === 'awning' ? ['closed', 'open'] : ['off', 'on'];
    const name =
      position < 0 || position > 100 ? 'stateless' : position > 75 ? closed : position > 30 ? 'middle' : open;
    return `icons/${type === 'awning' ? 'awning' : 'blind'}/${name}.png`;
  },
};

export class MEnetShadingListItemView extends ButtonRow {
  protected readonly look = ENET_LOOK;
  protected override readonly failure = null;
  protected readonly buttons = enetDrive(this._device.info.type);
  protected override isOffline(): boolean {
    return this._states.get('online') === false;
  }
  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override readsAfter(command: string): ReadPlan {
    return enetReads(command);
  }
}

// Novoferm

const DOORS: Record<string, string> = {
  opened: 'open',
  opening: 'ventilation',
  closing: 'ventilation',
  partial: 'ventilation',
  closed: 'closed',
};
const DOOR_LOOK: Look = {
  states: ['state'],
  picture(_info, state) {
    const name = own(DOORS, state);
    return name ? `icons/garage/${name}.png` : 'icons/undefined.png';
  },
};
/** For a minute at most. At first the cloud may still tell the end that the door has just left. */
const untilDoorIs = (end: 'opened' | 'closed'): ReadPlan => ({
  waits: Array<number>(20).fill(3000),
  until: ['state', end],
});

export class MNovofermListItemView extends ButtonRow {
  protected readonly look = DOOR_LOOK;
  protected readonly buttons = DRIVE;

  /** Of a drive out of reach the cloud may tell its last state without `online`. */
  protected override isOffline(): boolean {
    const online = this._states.get('online');
    return isKnown(online) ? !online : isKnown(this._states.get('state'));
  }
  protected override readsAfter(command: string): ReadPlan {
    if (command === 'stop') return { waits: [1500] };
    return untilDoorIs(command === 'up' ? 'opened' : 'closed');
  }
}
