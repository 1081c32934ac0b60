/** The card for a key of an infrared remote control, whose code the gateway learns. */
import { SystemData } from '../../../../modules/systemdata';
import type { TaskElement } from '../../../../modules/taskmanager';
import { NO_ANSWER } from '../../../core/gateway';
import { ask } from '../../../services/gateway';
import { el, fill } from '../../../ui/dom';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { askBy, Picker } from '../../editor/ask';
import { type CardKind, link } from '../../editor/card';
import type { TaskHome } from '../home';

type Infrared = TaskElement & { ir: { code: string }; name?: string };

/** Gateways keep the codes alone: this app gives them names. */
type Named = { _codeNames?: Record<string, string> };

const LONGEST_NAME = 40;
const LEARNING = 15_000;
const SHOWN = 10;

interface Learned {
  code: string;
  name: string;
}

/**
 * Asks for a name and lets the gateway learn a code. `learn` replaces the code as often as it is
 * used, and `getData` hands over the latest one with the name as it stands in the form.
 */
class MIrLearnCodeView extends Picker<Learned> {
  private readonly form = new MFormBuilder();
  private readonly shown = el('div', { class: 'learned-code' });

  constructor(
    private readonly home: TaskHome,
    private code: string,
    private readonly name: string,
  ) {
    super();
  }

  render(container: HTMLElement): void {
    const { form, name, shown } = this;
    form
      .addInputText({ name: 'code-name', label: text('name'), value: name, maxlength: LONGEST_NAME })
      .addInfo(shown, text('ircode'))
      .addButton('learn', text('learn_ir'), null, () => void this.learn());
    container.append(form.build());
    this.draw();
  }
  /**
   * Either may be empty here; the card's `change` and `validateData` deal with that.
   */
  getData(): Learned {
    return { code: this.code, name: this.form.getValue('code-name').trim() };
  }

  private draw(): void {
    fill(this.shown, this.code || '-');
  }
  private async learn(): Promise<void> {
    const request = () => ask(this.home.uxa, 'LearnIR', null, { timeout: LEARNING });
    const [error, reply] = await busy(text('pleasewait'), request);
    // Learning can outlast the dialog. Once that has ended, neither a code nor a warning may come
    // from it.
    if (this.scope.ended) return;
    // Without a code in the reply, the one learned before stays. No answer and an answer without a
    // code share one message; other errors bring their own.
    if (reply.CODE) this.code = String(reply.CODE);
    else MNoty.warning(!error || error.code === NO_ANSWER ? text('t_error_loading_ir') : error.msg);
    this.draw();
  }
}

export function MIrTriggerTaskItemView(home: TaskHome): CardKind<Infrared> {
  const { gateway } = home;
  // Read from the gateway on each call, because `saveName` puts a new object in its place.
  const names = (): Record<string, string> => (gateway as Named)._codeNames ?? {};
  const saveName = ({ code, name }: Learned): void => {
    // Copies the known names and adds this one, so the others survive. A code that already has a
    // name gets the new one.
    Object.assign(gateway, { _codeNames: { ...names(), [code]: name } });
    SystemData.saveGateway(gateway);
  };
  /** What another phone has named stands in its trigger alone. */
  const nameOf = ({ ir: { code }, name }: Infrared): string => names()[code] || name || '';
  return {
    matches: ({ type }) => type === 'ir',
    icon: 'ir',
    title: 'ir',
    // Both messages can appear together. A name known for the code is enough, even if the trigger
    // itself carries none.
    validateData: (entry) => [
      ...(entry.ir.code ? [] : [text('select_code')]),
      ...(nameOf(entry) ? [] : [text('select_code_name')]),
    ],
    renderBody(entry, card) {
      const { code } = entry.ir;
      // Only the last ten characters of a longer code are shown, followed by dots; a code of
      // exactly ten stays whole.
      const shown = code.length > SHOWN ? `${code.slice(-SHOWN)}...` : code;
      const change = async (): Promise<void> => {
        const learned = await askBy(new MIrLearnCodeView(home, code, nameOf(entry)), { title: text('ircode') });
        if (!learned) return;
        // Stops before anything is written, so both the trigger and the saved names stay as they
        // were.
        if (learned.name.length > LONGEST_NAME) return MNoty.warning(text('name_too_long'));
        // Names are filed by code, so without a code there is nothing to file. The card still
        // takes the name, and `validateData` goes on asking for the code.
        if (learned.code) saveName(learned);
        card.change({ ir: { ...card.entry.ir, code: learned.code }, name: learned.name });
      };
      return [[link(nameOf(entry) || shown, change, text('ircode')), text('is_executed')]];
    },
  };
}
