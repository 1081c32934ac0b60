/** Learns the code of one key, and lets the user say which key it is. */
import { Code, type CodeEntry, codesOf, isTextKey, TEXT_KEY } from '../../../modules/gateway/systems/code';
import { sameContent } from '../../core/format';
import type { GatewayError, Reply } from '../../core/gateway';
import type { DeviceRecord } from '../../core/records';
import { View } from '../../core/view';
import { MGateway } from '../../services/gateway';
import { MCodeUxaDevHandler, renameKeys } from '../../services/small';
import type { TextKey } from '../../texts/keys';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { type Choice, MFormBuilder, textField } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { spread } from '../choice';
import { MIrCodeLists } from './lists';
import { type MBaseIrTemplate, templateOf } from './templates';

const LONGEST_NAME = 40;

/** Devices of these categories have no other keys. */
const keysOfCategory = spread({
  'bell light siren switch': ['on', 'off'],
  'garage shading': ['up', 'down', 'stop'],
});
function offeredKeys({ subtype }: DeviceRecord['info']): Choice[] {
  const all = MIrCodeLists.getCodeTypeList();
  const keys = keysOfCategory.get(subtype ?? '');
  // Keys come in the order of the category, and one that the full list lacks is dropped. For
  // 'garage' that gives up, down and stop; other categories get the full list.
  return keys?.flatMap((key) => all.find(({ value }) => value === key) ?? []) ?? all;
}

/**
 * A picked key goes into the draft at once, while the code and the name stay in the form until
 * `_save` reads them. The device's record changes only in `store`.
 */
export class MIrLearnView extends View {
  private readonly form = new MFormBuilder();
  private readonly names = el('div');
  /** What the user edits; the device has it once it is saved. */
  private readonly draft: CodeEntry;
  private readonly template?: MBaseIrTemplate;
  private readonly offered: Choice[];

  /** Without an entry it is a new key. */
  constructor(
    private readonly device: DeviceRecord,
    private readonly entry?: CodeEntry,
  ) {
    super();
    this.template = templateOf(device.info._template, device);
    this.offered = offeredKeys(device.info);
    // With a template no key is chosen beforehand, so saving is refused until the user presses
    // one. Otherwise the first offered key is set, to match what the list shows.
    const first = this.template ? '' : String(this.offered[0]?.value);
    // The entry is copied because it must keep its stored content: `_save`, `problem` and
    // `_delete` find it in the device's list by comparing content.
    this.draft = entry ? { ...entry } : { key: first, _target: first, code: '' };
  }

  // The form

  render(container: HTMLElement): void {
    const { form, draft, entry } = this;
    form.addTextArea('code', text('code'), draft.code, text('code_reset'));
    form.addButton('learn-btn', text('learn_code'), '', () => void this.learn());
    this.addKeyChoice();
    this.names.append(textField({ name: 'name', label: text('name'), value: draft._name ?? '' }));
    form.addCustom(this.names);
    this.showName();
    if (entry && MUI.device === 'tablet') form.beginInline();
    form.addButton('save-btn', text('save'), 'blue', () => void this._save());
    if (entry) form.addButton('dele-btn', text('delete'), 'red', () => void this._delete());
    form.endInline().appendTo(container);
  }
  private addKeyChoice(): void {
    const { form, template, draft, offered: list } = this;
    const pick = (key: unknown): void => this._onPickKey(String(key));
    if (!template) {
      // The list is matched by `_target`, because the `key` of a saved text key is its name, which
      // no choice has.
      form.addSelect({ name: 'code-type', label: text('icon'), list, value: draft._target, callback: pick });
      return;
    }
    const place = el('div');
    // The draft has to be set before the template is shown, as drawing reads it to tell which key
    // is chosen.
    this.show(template.enableLearnMode().setCode(draft).setKeyCallback(pick), place);
    form.addCustom(place);
  }
  private _onPickKey(key: string): void {
    Object.assign(this.draft, { key, _target: key });
    this.showName();
  }
  private showName(): void {
    this.names.hidden = !isTextKey(this.draft);
  }

  // Learning

  private async learn(): Promise<void> {
    const gateway = MGateway.getUXAByDevice(this.device);
    const [error, result] = await busy(
      null,
      () =>
        new Promise<[GatewayError | null, Reply?]>((resolve) => {
          // A failure is resolved as a value, not thrown, so the lines below handle both outcomes.
          // Without a gateway the result has neither error nor reply, which ends in the general
          // warning.
          if (gateway && Code.learn) Code.learn(gateway, null, (failed, reply) => resolve([failed, reply]));
          else resolve([null]);
        }),
    );
    // The user may have left while the gateway was waiting for a code; then neither the form nor a
    // message is touched.
    if (this.scope.ended) return;
    const { message = '' } = error ?? {};
    if (!error && result?.code) this.form.setValue('code', result.code);
    else MNoty.warning(!message || /timeout/i.test(message) ? text('t_error_loading_ir') : message);
  }

  // Saving

  private async _save(): Promise<void> {
    const { draft, entry } = this;
    draft.code = this.form.getValue('code').trim();
    // A text key is known by its name, so the name has to become the key before `problem` checks
    // for length and duplicates.
    if (isTextKey(draft)) draft.key = this.form.getValue('name').trim();
    const problem = this.problem();
    if (problem) return MNoty.within(this).warning(text(problem));
    if (isTextKey(draft)) Object.assign(draft, { _name: draft.key, _target: TEXT_KEY });
    else delete draft._name;
    const codes = codesOf(this.device.info);
    // An edited key keeps its place in the list, and a new one goes to the end.
    const changed = entry
      ? codes.map((each) => (sameContent(each, entry) ? { ...draft } : each))
      : [...codes, { ...draft }];
    // Only an edited key whose name differs is renamed: 'Lamp' changed to 'Desk' gives one pair,
    // from old to new. A new key gives an empty map.
    const names = new Map(entry && entry.key !== draft.key ? [[entry.key, draft.key]] : []);
    await this.store(changed, entry ? MEvents.IR_CODE_EDITED : MEvents.IR_CODE_ADDED, names);
  }
  private problem(): TextKey | null {
    const { draft, entry, device } = this;
    // A text key without a name passes here and is reported further down, after the code, with a
    // message of its own.
    if (!draft.key && !isTextKey(draft)) return 'key_missing';
    if (!draft.code) return 'code_missing';
    if (!draft.key) return 'validation_error_name_required';
    if (draft.key.length > LONGEST_NAME) return 'name_too_long';
    // The edited key itself is left out, or saving it under its old name would fail. Case doesn't
    // count: 'Power' is taken if 'power' exists.
    const isTaken = codesOf(device.info).some(
      (other) => !sameContent(other, entry) && other.key.toLowerCase() === draft.key.toLowerCase(),
    );
    return isTaken ? 'ir_duplicate_cmd' : null;
  }

  private async _delete(): Promise<void> {
    const codes = codesOf(this.device.info).filter((each) => !sameContent(each, this.entry));
    await this.store(codes, MEvents.IR_CODE_DELETED);
  }

  private async store(codes: CodeEntry[], event: string, names = new Map<string, string>()): Promise<void> {
    const { device } = this;
    const hasFollowed = !names.size || (await renameKeys(device, names));
    // The copy has to be taken before the next line changes the record, or it would already hold
    // the new codes. If renaming did not succeed, `save` gets no earlier record.
    const before = hasFollowed ? structuredClone(device) : undefined;
    device.info.ircodes = { ...Object(device.info.ircodes), codes };
    await new MCodeUxaDevHandler().save(device, before);
    MEvents.trigger(event);
    MEvents.trigger(MEvents.DEVICE_EDITED, device.index);
    // If the view was closed during the saving, going back would leave whatever page is open by
    // then.
    if (!this.scope.ended) MPageHandler.back();
  }
}
