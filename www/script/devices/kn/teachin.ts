/** Teaches KN motors in: by a key of their remote control, or by the codes of its keys. */
import type { GatewayObject, Reply } from '../../core/gateway';
import { ask } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { join, text } from '../../ui/markup';
import { LearnFailure, LearnScreen, type NewDevice, nameOfKind } from '../kit/learn';

abstract class KnScreen extends LearnScreen {
  protected override readonly refusesKnown = false;

  protected override get helpVendor(): string {
    return this.item.manufacturer ?? this.item.vendor ?? '';
  }
}

export class MAddKnDeviceView extends KnScreen {
  protected readonly system = 'KN';
  protected override readonly instruction = 'learn_by_remote_control';
  protected override readonly startText = 'learn_in';
  protected override readonly waiting = join(text('learn_in'), '...');
  protected override readonly failure = ['warning', 't_learn_error'] as const;

  protected override get defaultName(): string {
    return nameOfKind(this.kind === 'shutter' ? 'shutter' : 'up');
  }
  protected override parameters() {
    return { freq: '868' };
  }
}

const KEYS = ['up', 'down', 'stop'] as const;
type Codes = Record<(typeof KEYS)[number], string>;
/** Keys of a remote control are listed as they lie on it. */
const ON_REMOTE = ['up', 'stop', 'down'] as const;
/** What the gateway listens for: the 433 MHz remote controls of this family. */
const LISTENING = { freq: '43315' };

/** The gateway records what the remote control sends, and replays it. */
export class MAddKnGaposaDeviceView extends KnScreen {
  protected readonly system = 'CODE';
  protected override readonly failure = ['error', 't_no_code_received'] as const;
  private name = '';

  /** Every step has an instruction of its own. */
  override showSettings(): void {
    void this.learn();
  }
  protected override async request(gateway: GatewayObject): Promise<Reply> {
    const codes: Partial<Codes> = {};
    for (const key of KEYS) codes[key] = await this.learnKey(gateway, key);
    const fallback = nameOfKind('shutter');
    const { value } = await this.step({
      text: text('added_device_success'),
      fields: (form) => form.addInputText({ name: 'name', label: text('name'), value: fallback }),
      buttons: ['save'],
    });
    this.name = value('name').trim() || fallback;
    return { address: 'IR:01', codes };
  }
  private learnKey(gateway: GatewayObject, key: TextKey): Promise<string> {
    const name = { '%s': text(key) };
    return this.step({ text: text('t_learnXKey', name), buttons: ['next'] }, async () => {
      const told = join(text('t_press_button', name), '...');
      const [, { CODE }] = await this.wait(() => ask(gateway, 'Learn', LISTENING), told);
      if (!CODE) throw new LearnFailure();
      return String(CODE);
    });
  }

  protected override records({ address, codes }: Reply): NewDevice[] {
    const ircodes = { codes: ON_REMOTE.map((key) => ({ key, _target: key, code: codes[key] })) };
    const { index } = this.gateway;
    const info = { sys: 'uxa', address, _target: this.kind, type: 'CODE', ircodes, gateway: index };
    return [{ name: this.name, room: this._roomId, info }];
  }
}
