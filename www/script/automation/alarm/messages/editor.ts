/** One message: its name, who gets it, and what it says. */
import type { Side } from '../../../services/keeping';
import { FramedScreen } from '../../../settings/gateways/screen';
import { type Child, el, fill } from '../../../ui/dom';
import { MFormBuilder } from '../../../ui/forms';
import { Guard } from '../../../ui/guard';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { MPageHandler } from '../../../ui/pages';
import { carryOut } from '../../editor/carry-out';
import { pleaseChoose } from '../lists';
import type { Message, MessageStore, Receiver } from './messages';

/**
 * The domain needs a dot and an ending of two or more letters: "home" alone fails as a domain,
 * "home.example" passes.
 */
const MAIL = /^[^\s@]+@([a-z\d-]+\.)+[a-z]{2,}$/i;
/**
 * The longest text for each field. Its keys are also the list of fields that isValid checks.
 */
const LIMITS = { name: 100, recipient: 200, message: 500 };
type Field = keyof typeof LIMITS;

/**
 * Gives the first problem of a field, or false. Blanks alone count as empty, but the length is
 * taken with them: a message of 500 letters and a trailing space has 501 and is too long.
 */
export function problemOf({ kind, ...message }: Message, field: Field): Child {
  const value = message[field].trim();
  if (!value) return text('validation_error_value_required');
  if (message[field].length > LIMITS[field]) return text('t_validate_text_maxlen', LIMITS[field]);
  const isWrong = field === 'recipient' && kind === 'EMAIL' && !MAIL.test(value);
  return isWrong && text('validation_error_mail_invalid');
}

/**
 * Typing writes straight into the message that was handed in, and the same object is checked,
 * saved and watched by the guard. Saving or deleting ends in `finish`, which reloads the list and
 * leaves.
 */
class MessageEditor extends FramedScreen {
  private readonly form = new MFormBuilder();
  private readonly problems = {} as Record<Field, HTMLElement>;
  /** A new message of the account service has no texts yet: one that was typed and erased again is a change. */
  private isBegun = false;
  private readonly guard = new Guard(() => [this.message, this.isBegun]);

  constructor(
    private readonly message: Message,
    private readonly store: MessageStore,
    private readonly reload: () => Promise<void>,
    private readonly isOfAccount: boolean,
  ) {
    super();
  }
  override canDestroy = (): boolean => this.guard.mayLeave();

  protected draw(): void {
    void this.load();
  }
  private async load(): Promise<void> {
    const isPush = this.message.kind === 'PUSH';
    // An e-mail needs no list of phones. Null stands for a failed request and an empty list for an
    // account without phones, and each has its own warning.
    const receivers = isPush ? await this.wait(() => this.store.receivers().catch(() => null)) : [];
    if (this.scope.ended) return;
    if (!receivers) MNoty.warning(text('t_error_getting_pushdevices'));
    else if (isPush && !receivers.length) MNoty.warning(text('t_warn_no_push_alarm'));
    // The form is drawn without receivers too, so the name and text can still be changed and a
    // stored phone stays chosen.
    this.drawForm(receivers ?? []);
    // The guard begins once the form stands, so that what is typed from here on counts as a
    // change.
    this.guard.begin();
  }

  private drawForm(receivers: Receiver[]): void {
    const { message, form, isOfAccount } = this;
    const placeholder = text('required').toString();
    // Name and recipient are trimmed as they are typed. The message keeps its blanks and line
    // breaks.
    const typed =
      (field: Field) =>
      ({ value }: { value: string }): void =>
        this.put(field, field === 'message' ? value : value.trim());
    form.addInputText({
      name: 'message-name',
      label: text('desc'),
      value: message.name,
      placeholder,
      editCallback: typed('name'),
    });
    this.addProblem('name');
    if (message.kind === 'PUSH') this.addReceivers(receivers);
    else
      form.addInputText({
        name: 'message-recipient',
        label: text('recipient'),
        value: message.recipient,
        placeholder,
        editCallback: typed('recipient'),
      });
    this.addProblem('recipient');
    // Trimmed for display alone: the message itself stays as it came until somebody types.
    const shown = isOfAccount ? message.message.trim() : message.message;
    form.addTextArea('message', text('message'), shown, text('reset'), placeholder, typed('message'));
    this.addProblem('message');
    form.addButton('save-message', text('save'), 'blue', () => void this.save());
    form.addButton('cancel-message', text('cancel'), null, () => MPageHandler.back());
    // A message without an id isn't stored yet, so there is nothing to delete.
    if (message.id) form.addButton('delete-btn', text('delete'), 'red', () => void this.remove());
    form.appendTo(this.content);
  }

  private put(field: Field, value: string): void {
    this.message[field] = value;
    // Stays false for stored messages and those of a gateway, where comparing the texts is enough.
    this.isBegun = this.isOfAccount && !this.message.id;
  }

  /** A stored phone that isn't in the account's list any more stays until another is chosen. */
  private addReceivers(receivers: Receiver[]): void {
    const stored = this.message.recipient;
    // With nothing stored, the entry that asks for a choice is selected, and no unknown device is
    // needed.
    const isKnown = !stored || receivers.some(({ value }) => value === stored);
    const unknown = { value: stored, text: text('unknown_device') };
    this.form.addDropdown(
      'message-recipient',
      text('device'),
      [pleaseChoose(), ...(isKnown ? [] : [unknown]), ...receivers],
      stored,
      (value: string) => this.put('recipient', value),
    );
  }

  /**
   * The line is added where the form has got to, so this has to follow directly after its field.
   * It stays hidden until isValid finds a problem.
   */
  private addProblem(field: Field): void {
    const line = el('p', { class: 'field-problem', role: 'alert', hidden: true });
    this.problems[field] = line;
    this.form.addCustom(line);
  }
  private isValid(): boolean {
    // All fields are checked before the answer, so that every problem shows at once and lines of
    // mended fields are hidden again.
    const found = (Object.keys(LIMITS) as Field[]).map((field) => {
      const problem = problemOf(this.message, field);
      fill(this.problems[field], problem);
      this.problems[field].hidden = !problem;
      return problem;
    });
    return !found.some(Boolean);
  }

  private async save(): Promise<void> {
    if (!this.isValid()) return;
    // The side that carryOut passes, if any, goes on to the store with the same message.
    const request = (side?: Side): Promise<unknown> => this.store.save(this.message, side);
    const saved = await carryOut({ request, canBeNew: true, failed: 't_save_message_error' });
    if (saved) this.finish();
  }
  private async remove(): Promise<void> {
    const removed = await carryOut({
      question: text('t_confirm_del_msg'),
      deletes: this.message.name,
      request: () => this.store.remove(this.message),
      // A message that is already gone ends the same way as one deleted here.
      gone: () => this.finish(),
      failed: 't_save_message_error',
    });
    if (removed) this.finish();
  }
  private finish(): void {
    // Released before leaving, or canDestroy would still hold the page for changes that are
    // already saved or deleted.
    this.guard.release();
    void this.reload();
    this.leave();
  }
}

export type EditorOf = (message: Message, store: MessageStore, reload: () => Promise<void>) => MessageEditor;
/**
 * The two editors differ in the last argument alone, which says whether the account service keeps
 * the message.
 */
export const MMailEditView: EditorOf = (...shown) => new MessageEditor(...shown, true);
export const MGatewayNotificationEditView: EditorOf = (...shown) => new MessageEditor(...shown, false);
