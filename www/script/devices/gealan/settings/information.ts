/** What the fan tells of itself: its versions, values, filters and rotors, and its log. */
import type { FanAnswer } from '../../../../modules/lan/gealan';
import { own } from '../../../core/own';
import { View } from '../../../core/view';
import type { TextKey } from '../../../texts/keys';
import { MConfirmDlg } from '../../../ui/dialogs';
import { type Child, el } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { MButtonView, MListView } from '../../../ui/widgets';
import { valueWithUnit } from '../control';
import { askFan } from '../fans';
import { readFanName } from '../name';
import { drawMenu, drawValues, FanDeviceScreen, FanScreen, SETTINGS_ICON, type ValueRow } from './screen';

/** The fan's own field names, with what it told under them. */
const rowsOf = (lines: Readonly<Record<string, TextKey>>, told: Readonly<Record<string, unknown>>): ValueRow[] =>
  Object.entries(lines).map(([field, name]) => [text(name), told[field]]);

export class MGealanDeviceInformationView extends FanDeviceScreen {
  /**
   * Empty until load has the fan's answer. The version screen asks nothing itself: it gets what is
   * held here at the moment it opens, and fields that aren't there yet appear as dashes.
   */
  private software: FanAnswer<'readSoftware'> = {};

  protected draw(): void {
    const { root, fan } = this;
    // Both rows start as dashes. Their positions, 0 for the name and 1 for the serial number, are
    // the types by which updateStates fills them below, so the two places have to change together.
    const values = drawValues(root, [
      [text('name'), null],
      [text('sn'), null],
    ]);
    const menu = el('div');
    root.append(menu);
    // On a tablet the chosen screen takes the place of all that is here.
    drawMenu(MUI.device === 'tablet' ? root : menu, this.scope, [
      {
        text: 'version_information',
        icon: SETTINGS_ICON,
        page: 'deviceinfoversion',
        view: () => new MGealanDeviceInfoVersionView(this.software),
      },
      {
        text: 'main_information',
        icon: SETTINGS_ICON,
        page: 'deviceinfomain',
        view: () => new MGealanDeviceInfoMainView(fan),
      },
      {
        text: 'filter_information',
        icon: SETTINGS_ICON,
        page: 'deviceinfofilter',
        view: () => new MGealanDeviceInfoFilterView(fan),
      },
      {
        text: 'rotor_information',
        icon: 'icons/ventilation/fan.png',
        page: 'deviceinforotor',
        view: () => new MGealanDeviceInfoRotorView(fan),
      },
      { text: 'logs', icon: SETTINGS_ICON, page: 'devicelogs', view: () => new MGealanDeviceInfoLogsView(fan) },
    ]);
    void this.load((name, serial) =>
      values.updateStates([
        { type: 0, value: name },
        { type: 1, value: serial },
      ]),
    );
  }

  private async load(show: (name: string, serial: string) => void): Promise<void> {
    // Kept outside the attempt so that it outlives a failure: if the name is read but the software
    // isn't, show still gets the name.
    let name = '';
    await this.attempt(
      'errorFanRead',
      async () => {
        name = await readFanName(this.fan);
        this.software = await askFan(this.fan, 'readSoftware');
      },
      null,
    );
    show(name, this.software.SerialNr ?? '');
  }
}

/**
 * Needs no fan, since it only draws an answer that was read before.
 */
export class MGealanDeviceInfoVersionView extends View {
  constructor(private readonly software: FanAnswer<'readSoftware'>) {
    super();
  }
  render(root: HTMLElement): void {
    // FanScreen does this for the other screens, but this one extends View directly and has to set
    // the class itself.
    root.classList.add('device-settings');
    const lines = {
      SWMain: 'fanSWMain',
      SWMainBoot: 'fanSWMainBoot',
      SWCom: 'fanSWCom',
      SWComBoot: 'fanSWComBoot',
    } as const;
    drawValues(root, rowsOf(lines, this.software));
  }
}

// Main values

type Ambients = FanAnswer<'readAmbientsA'>;
/**
 * The order here is the order of the rows. The Record type makes the compiler ask for a text for
 * each field of the answer.
 */
const AMBIENTS: Record<keyof Ambients, TextKey> = {
  Temp1: 'fanAmbientTemp1',
  Temp2: 'fanAmbientTemp2',
  Temp3: 'fanAmbientTemp3',
  Temp4: 'fanAmbientTemp4',
  Humidity1: 'fanAmbientHumidity1',
  Humidity2: 'fanAmbientHumidity2',
};

const ambientRows = (air: Ambients): ValueRow[] =>
  (Object.entries(AMBIENTS) as [keyof Ambients, TextKey][]).map(([field, name]) => {
    // The fan tells hundredths: a Temp1 of 2150 becomes 21.5 with °C, a Humidity1 of 4500 becomes
    // 45 with %. A missing value has to be caught before the division, which would make it NaN,
    // while 0 is a real value and is shown.
    const value = air[field];
    return [text(name), value === undefined ? null : valueWithUnit(value / 100, field.startsWith('Temp') ? '°C' : '%')];
  });

type Status = FanAnswer<'readStatus'>;

/**
 * Only a missing part becomes a dash: "ERROR" with 5 gives "ERROR (5)", nothing at all gives "-
 * (-)", and the number 0 stays.
 */
export const withNumber = (word = '-', number: string | number = '-'): string => `${word} (${number})`;
/**
 * Any other word gives null, which drawValues shows as a dash.
 */
const yesOrNo = (word?: string): Child => (word === 'yes' || word === 'no' ? MUI.text(word) : null);

/** Only an error has a number, and only the night a speed of its own. */
function stateRows(status: Status): ValueRow[] {
  const { State } = status;
  if (State === 'ERROR') return [[text('fanError'), withNumber(status.Error, status.ErrorNr)]];
  // The empty list adds no row when statusRows spreads it.
  return State === 'NIGHT_IN' || State === 'NIGHT_OUT' ? [[text('fanNightModeLevel'), status.NightSpeed]] : [];
}

const statusRows = (status: Status): ValueRow[] => [
  [text('fanState'), withNumber(status.State, status.StateNr)],
  ...stateRows(status),
  [text('fanReplaceFilterRequired'), yesOrNo(status.ReplaceFilter)],
  [text('fanSleepMode'), yesOrNo(status.SleepMode)],
  ...rowsOf(
    {
      StateNrInternal: 'fanStateInternal',
      StateOfHumidityNr: 'fanStateHumidityNr',
      StateOfFreezeNr: 'fanStateFreezeNr',
      UsageMode: 'fanUsageMode',
      NightModeState: 'fanStateNightMode',
    },
    status,
  ),
];

/** Some fans misspell a field: "UPDRemainTime". */
function counterRows(counter: FanAnswer<'readCounter'>): ValueRow[] {
  // A missing time stays null and so becomes a dash, instead of the word "undefined" with a unit
  // behind it.
  const seconds = (value?: string): string | null => (value === undefined ? null : `${value} ${MUI.text('seconds')}`);
  return [
    [text('fanCounterStage5Remain'), seconds(counter.Stage5RemainTime)],
    [text('fanCounterNightModeRemain'), seconds(counter.NightModeRemainTime)],
    [text('fanCounterUDPRemain'), seconds(counter.UDPRemainTime ?? counter.UPDRemainTime)],
  ];
}

export class MGealanDeviceInfoMainView extends FanScreen {
  protected draw(): void {
    void this.load();
  }
  /** What was read before a failure is shown all the same. */
  private async load(): Promise<void> {
    const { fan } = this;
    // Two lists, because the order of asking isn't the order of showing: the status is read first,
    // but the air stands on top.
    const air: ValueRow[] = [];
    const others: ValueRow[] = [];
    const readAll = async (): Promise<void> => {
      // Each answer is stored before the next question. If the counters fail, the status and the
      // air are already in the lists.
      others.push(...statusRows(await askFan(fan, 'readStatus')));
      air.push(...ambientRows(await askFan(fan, 'readAmbientsA')));
      others.push(...counterRows(await askFan(fan, 'readCounter')));
    };
    await this.attempt('errorFanRead', readAll, null);
    if (!this.scope.ended) drawValues(this.root, [...air, ...others]);
  }
}

// Filters and rotors

const REPLACE: Record<string, TextKey> = {
  NO: 'fanFilterReplaceNO',
  SHOULD: 'fanFilterReplaceSHOULD',
  MUST: 'fanFilterReplaceMUST',
};
/**
 * Each name is the end of a field and of a text key: Warn0 reads RemainingWarn0 and is labelled by
 * fanFilterRemainingWarn0.
 */
const HOURS = ['Warn0', 'Warn1', 'Warn5', 'Err0', 'Err1', 'Err5'] as const;

function filterRows(filter: FanAnswer<'readFilter2'>['Filter'][number], index: number): ValueRow[] {
  const number = index + 1;
  // Upper case makes "Should" and "SHOULD" the same. A missing field turns into "UNDEFINED", which
  // isn't in the table, so the row gets a dash.
  const replace = own(REPLACE, String(filter.ReplaceFilter).toUpperCase());
  return [
    [text('fanFilterName', number), filter.Name],
    [text('fanFilterState', number), withNumber(filter.InternalState, filter.ErrorCode)],
    [text('fanFilterReplace', number), replace && MUI.text(replace)],
    ...HOURS.map((name): ValueRow => {
      const hours = filter[`Remaining${name}`];
      return [
        text(`fanFilterRemaining${name}`, number),
        hours === undefined ? null : text('fanFilterRemainingTime', hours),
      ];
    }),
  ];
}

export class MGealanDeviceInfoFilterView extends FanScreen {
  protected draw(): void {
    void this.load();
  }
  private async load(): Promise<void> {
    const told = await this.read('readFilter2');
    // flatMap hands filterRows the filter and its index, and joins the nine rows of each into one
    // list. The second filter therefore begins at row type 9.
    if (told) drawValues(this.root, told.Filter.flatMap(filterRows));
  }
}

const ROTORS = {
  ActualRotationSpeedIN: 'fanActualInRPM',
  TargetRotationSpeedIN: 'fanTargetInRPM',
  ActualRotationSpeedOUT: 'fanActualOutRPM',
  TargetRotationSpeedOUT: 'fanTargetOutRPM',
  MinRotationSpeed: 'fanMinRPM',
  MaxRotationSpeed: 'fanMaxRPM',
} as const;

export class MGealanDeviceInfoRotorView extends FanScreen {
  protected draw(): void {
    // Drawn with an empty answer first, so the rows stand as dashes until the fan replies, and
    // stay so if the read fails.
    const list = drawValues(this.root, rowsOf(ROTORS, {}));
    const fields = Object.keys(ROTORS) as (keyof typeof ROTORS)[];
    void this.read('readFan').then((told) => {
      // fields and the drawn rows both come from ROTORS in the same order, so the index of a field
      // is the type of its row.
      if (told) list.updateStates(fields.map((field, type) => ({ type, value: told[field] ?? '-' })));
    });
  }
}

// The log

/** So many log entries are listed at once: a fan that has run for years has thousands. */
const PORTION = 100;

export class MGealanDeviceInfoLogsView extends FanScreen {
  protected draw(): void {
    void this.load();
  }
  private async load(): Promise<void> {
    const status = await this.read('readStatus');
    // A fan that tells no count gets an empty list. The count is made whole because the entry
    // numbers are worked out from it.
    if (status) this.list(Math.floor(status.LOGEntries ?? 0));
  }
  /** The newest of so many entries, and the way to those before them. */
  private list(count: number): void {
    const length = Math.max(Math.min(count, PORTION), 0);
    // With 250 entries the first list shows 250 down to 151 and carries the numbers 249 to 150, as
    // readLog counts from 0. The next calls get 150 and then 50, and the last ends at entry 1 with
    // number 0.
    new MListView()
      .setList(Array.from({ length }, (_, row) => ({ text: text('log_entry', count - row), number: count - row - 1 })))
      .setAutoScroll(false)
      .setCallback(({ number }) => void this.openEntry(number))
      .render(this.root);
    if (count <= PORTION) return;
    const more = new MButtonView().setText(text('load_more')).render(this.root);
    more.setCallback(() => {
      // The next portion is a list of its own in the same root, with a new button if still more
      // remain, so the used button has to go.
      more.show(false);
      this.list(count - PORTION);
    });
  }
  private async openEntry(number: number): Promise<void> {
    // attempt answers a failure with null. Wrapped in an object, an entry that is itself null or
    // empty can still be told from that.
    const read = (): Promise<{ entry: unknown }> => askFan(this.fan, 'readLog', number).then((entry) => ({ entry }));
    const told = await this.attempt('errorFanRead', read, text('log_loading'));
    if (!told) return;
    const area = el('textarea', { class: 'fan-log', readonly: true });
    area.value = JSON.stringify(told.entry, null, 2);
    // Back to the number under which the entry stood in the list.
    const dialog = new MConfirmDlg({ title: text('log_entry', number + 1), body: area, noCancel: true }).show();
    this.scope.onEnd(() => dialog.hide());
  }
}
