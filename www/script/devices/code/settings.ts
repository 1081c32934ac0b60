/** The settings of a learned remote control: its output, its picture, and its keys in the user's order. */
import { type CodeEntry, codesOf, isTextKey } from '../../../modules/gateway/systems/code';
import type { DeviceRecord } from '../../core/records';
import { MCodeUxaDevHandler } from '../../services/small';
import { el, fill } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { type Choice, MFormBuilder } from '../../ui/forms';
import { type Markup, text } from '../../ui/markup';
import { MSortableListView } from '../../ui/sortable';
import { openOnce } from '../../ui/viewpage';
import type { SettingsForm } from '../settings/form';
import type { SettingsRow } from '../settings/rows';
import { MSimpleSettingsView } from '../settings/simple';
import { keyIcon } from './keys';
import { MIrLearnView } from './learn';
import { FIRST_OUTPUT, keyName, MIrCodeLists } from './lists';
import { nameOlderKeys } from './older';

const { IR_CODE_ADDED, IR_CODE_EDITED, IR_CODE_DELETED } = MEvents;

/** Draws now, and again whenever a key was learned or deleted. */
function drawWithKeys(form: SettingsForm, draw: () => void): void {
  draw();
  form.scope.add(MEvents.on(IR_CODE_ADDED, IR_CODE_EDITED, IR_CODE_DELETED, draw));
}

/** Only infrared codes need an output. One that no list offers stays until the user chooses another. */
const output: SettingsRow = {
  place: 'top',
  fields(form) {
    const place = el('div');
    form.builder.addCustom(place);
    drawWithKeys(form, () => {
      const { address } = form.info;
      const hasChoice = new MCodeUxaDevHandler()._hasIrCode(codesOf(form.info));
      const others = MIrCodeLists.getRfOutList().filter(({ value }) => value === address);
      const list: Choice[] = [...MIrCodeLists.getIrOutList(), ...others];
      const choice = new MFormBuilder().addSelect({
        name: 'select-output',
        label: text('send_ir'),
        list,
        value: form.entered('select-output') || address,
      });
      fill(place, choice.build());
      place.hidden = !hasChoice;
    });
  },
  take(info, form) {
    info.address = form.entered('select-output') || info.address || FIRST_OUTPUT;
  },
};

const picture: SettingsRow = {
  place: 'above room',
  fields({ builder, info }) {
    const list = MIrCodeLists.getTargetList();
    builder.addSelect({
      name: 'select-target',
      label: text('device_select_icon'),
      list,
      value: info._target ?? 'other',
    });
  },
  take(info, form) {
    info._target = form.entered('select-target');
  },
};

class KeyList {
  private readonly list = new MSortableListView();
  /** As they were stored when the list was drawn. */
  private stored: readonly CodeEntry[] = [];

  constructor(private readonly form: SettingsForm) {}

  render(place: HTMLElement): void {
    this.list.setCallback((key) => this.learn(this.codes.find((entry) => entry.key === key))).render(place);
    drawWithKeys(this.form, () => {
      const { codes } = this;
      this.stored = codesOf(this.form.info);
      const items = codes.map((entry) => ({
        value: entry.key,
        text: isTextKey(entry) ? (entry._name ?? entry.key) : keyName(entry.key),
        icon: isTextKey(entry) ? 'icons/edit.png' : keyIcon(entry._target ?? entry.key),
      }));
      this.list.setList(items).rerender();
    });
  }
  learn(entry?: CodeEntry): void {
    const view = new MIrLearnView(this.form.device, entry);
    openOnce({ id: 'learn-code', view, title: text('add_code'), icon: 'icons/code/ir.png' });
  }

  /** In the order in which the list shows them. One with a new name keeps its place, and new ones come last. */
  get codes(): CodeEntry[] {
    const { stored } = this;
    const shown = this.list.getValues();
    const codes = codesOf(this.form.info);
    const placeOf = (key = ''): number => (shown.includes(key) ? shown.indexOf(key) : shown.length);
    const places = new Map(
      codes.map((entry, index) => {
        const before = codes.length === stored.length ? stored[index]?.key : undefined;
        return [entry, placeOf(shown.includes(entry.key) ? entry.key : before)];
      }),
    );
    return codes.sort((one, other) => places.get(one)! - places.get(other)!);
  }
}

function keys(): SettingsRow {
  let list: KeyList | undefined;
  let before: DeviceRecord;
  return {
    fields(form) {
      const place = el('div');
      list = new KeyList(form);
      form.builder.addCustom(place).addImgAction('icons/add.png', text('add_code'), () => list?.learn());
      list.render(place);
      void nameOlderKeys(form.device);
    },
    /** Nothing is sent yet: the record is copied as it was, so that `save` sees what has changed. */
    send({ device }) {
      before = structuredClone(device);
      return true;
    },
    take(info) {
      const codes = list?.codes.map((entry, order) => ({ ...entry, order })) ?? [];
      info.ircodes = { ...Object(info.ircodes), codes };
    },
    async stored({ device }) {
      await new MCodeUxaDevHandler().save(device, before);
    },
  };
}

export class MIrCodeSettingsView extends MSimpleSettingsView {
  protected override readonly rows = [output, picture, keys()];

  protected override _getLearnSuccessText(): Markup {
    return text('ir_device_added');
  }
  /** The gateway that sends the codes knows nothing of the device; the primary has a copy of it. */
  protected override _sharesRadioDevice(): boolean {
    return true;
  }
  protected override _cleanUpAfterDelete(): Promise<void> {
    return new MCodeUxaDevHandler().removeCopy(this._device);
  }
}
