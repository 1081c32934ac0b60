/** Teach-ins as families describe them: by fields, by steps, and by QR codes. */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { Systems } from '../../../../modules/gateway';
import { SystemData } from '../../../../modules/systemdata';
import type { Done, GatewayObject, Reply } from '../../../core/gateway';
import { type HostReply, XC } from '../../../core/host';
import type { DeviceInfo, DeviceRecord } from '../../../core/records';
import { destroy, View } from '../../../core/view';
import { MGateway } from '../../../services/gateway';
import { loadTexts } from '../../../texts';
import { MEvents } from '../../../ui/events';
import { MUI } from '../../../ui/mui';
import { MOverlay } from '../../../ui/overlay';
import { addRoutes } from '../../../ui/routes';
import { MViewPage } from '../../../ui/viewpage';
import type { CatalogItem } from '../../catalogs/items';
import { emptyHome, press, storedDevice } from '../../testing';
import { announceInTurn, LearnFailure, LearnScreen } from '.';

/**
 * Views that a test has rendered and not destroyed itself. A test that destroys one takes it out
 * with `pop`, so that the clean-up doesn't end it a second time.
 */
const open: View[] = [];
/**
 * Gets the arguments of every DEVICE_ADDED event: the index for a single device, nothing for
 * several at once, and also a function when settings are shown in turn.
 */
const added = vi.fn();
/**
 * What the gateway will answer, one entry for each teach-in, used up from the front.
 */
let answers: [error: unknown, reply?: unknown][];

class Below extends View {
  render(): void {}
}

// Registered once for all tests; in `beforeEach` the listeners would pile up and each event would
// be counted several times. English is loaded because the tests compare the words on the screen.
beforeAll(async () => {
  await loadTexts('en');
  MEvents.on(MEvents.DEVICE_ADDED, (_event, ...args) => added(...args));
});
// The body has to be emptied before the app's frame and the root page are put into it, or they
// would be wiped out again.
beforeEach(() => {
  emptyHome();
  document.body.replaceChildren();
  MUI.init();
  new MViewPage({ id: 'below', view: new Below(), asRoot: true });
  added.mockClear();
  answers = [];
  // Calls back at once with the next entry: `[null, { address: 'C1' }]` becomes `done(null, {
  // address: 'C1' })`. With the queue empty it is `done(null)`, a success that brings no device.
  // Some tests put their own function here; the next `beforeEach` replaces it.
  Systems.CR!.learn = (_gateway, _parameters, done) => done(...((answers.shift() ?? [null]) as Parameters<Done>));
});
afterEach(() => {
  // Views end while a test's fake timers are still in place, so that they stop their timers on the
  // same clock that started them. `splice(0)` hands out the views and empties the list in one go.
  for (const view of open.splice(0)) destroy(view);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The least that a family has to describe: its system and one choice between two kinds, with the
 * switch chosen at first. `about` copies the choice into the stored device, where the tests can
 * see it. The other screens here extend this one and change a field or two.
 */
class Teach extends LearnScreen<{ address: string }> {
  protected readonly system = 'CR';
  protected override readonly choices = [['what', 'type', { light: 'light', switch: 'switch' }, 'switch']] as const;
  protected override about(): Partial<DeviceInfo> {
    return { _target: this.chosen('what') };
  }
}

const ITEM: CatalogItem = { text: 'Conrad', value: 'cr', target: null, subtype: 'switch' };

/**
 * Renders a screen for room 4 and the first gateway. The place of an earlier screen is removed
 * first, since the tests look for ids in the whole document and would otherwise hit the old
 * buttons. Its view stays in `open` until the test is over.
 */
function shown(Screen: typeof Teach): HTMLElement {
  const view = new Screen(4, ITEM, SystemData.getGateways()[0]!);
  const container = document.createElement('div');
  for (const before of document.querySelectorAll('.place')) before.remove();
  container.className = 'place';
  MUI.main.append(container);
  view.render(container);
  open.push(view);
  return container;
}
const notice = () => document.querySelector('.noty')?.textContent;
/**
 * `waitFor` tries again as long as its callback throws. A plain null would count as a result,
 * hence the `expect.fail` for an element that isn't there yet.
 */
const seen = (selector: string): Promise<HTMLElement> =>
  vi.waitFor(() => document.querySelector<HTMLElement>(selector) ?? expect.fail(`no ${selector}`), 5000);
const tapOn = async (id: string): Promise<void> => press(await seen(`#${id}`));
const isAdded = (): Promise<void> => vi.waitFor(() => expect(added).toHaveBeenCalled(), 5000);

describe('a teach-in', () => {
  // One teach-in from the tap to its outcome, which is either an event or a notice. Traces of the
  // one before are cleared first, or the wait would end at once on them. A warning ends the wait
  // too, even when the device is stored only after it.
  async function taught(error: unknown, reply?: unknown, Screen: typeof Teach = Teach): Promise<void> {
    added.mockClear();
    document.querySelector('.noty')?.remove();
    answers = [[error, reply]];
    press(shown(Screen).querySelector('#search-btn'));
    await vi.waitFor(() => expect(added.mock.calls.length || document.querySelector('.noty')).toBeTruthy(), 5000);
  }

  it('stores what the gateway heard, with what the user chose', async () => {
    await taught(null, { address: 'C1' });
    const [device] = SystemData.getDevices();
    expect(device).toMatchObject({
      name: 'Conrad Switch',
      room: 4,
      info: { sys: 'uxa', type: 'CR', address: 'C1', data: 'switch', _target: 'switch' },
    });
    // A single device is announced by its index.
    expect(added).toHaveBeenCalledWith(device!.index);
  });

  it('stores it also when the user has left before the gateway’s answer', async () => {
    let answer!: Done;
    // Keeps the callback instead of calling it, so that the answer can be given after the view is
    // destroyed. What the gateway has learned must not be lost just because nobody is looking any
    // more.
    Systems.CR!.learn = (_gateway, _parameters, done) => {
      answer = done;
    };
    press(shown(Teach).querySelector('#search-btn'));
    await vi.waitFor(() => expect(answer).toBeDefined());
    destroy(open.pop());
    answer(null, { address: 'C1' });
    await isAdded();
    expect(SystemData.getDevices()).toMatchObject([{ name: 'Conrad Switch', room: 4, info: { address: 'C1' } }]);
  });

  it('of several devices keeps the new ones and leaves the screen', async () => {
    // The known device has another type than the screen's system, and still C1 counts as the same
    // one. Of the three in the answer two are new, which makes three stored. Several devices are
    // announced without an index.
    storedDevice({ type: 'HM', address: 'C1' });
    await taught(null, [{ address: 'C1' }, { address: 'C2' }, { address: 'C3' }]);
    expect(SystemData.getDevices()).toHaveLength(3);
    expect(added).toHaveBeenCalledWith();
  });

  it('stores nothing that is known, and nothing after a failure', async () => {
    storedDevice({ type: 'HM', address: 'C1' });
    await taught(null, { address: 'C1' });
    expect(notice()).toBe('Device already exists');
    // Four ways to come back with nothing: an error, an empty list, no reply at all, and a reply
    // without an address. They all end in the screen's general failure text.
    for (const answer of [[new Error('no')], [null, []], [null], [null, { sid: 'S1' }]] as [unknown, unknown?][]) {
      await taught(...answer);
      expect(notice()).toBe('No teach-in devices could be found.');
    }
    expect(SystemData.getDevices()).toHaveLength(1);
    // The cover that lies over the app while the gateway works has to go after a failure as well,
    // or the user couldn't try again. One that is just fading out doesn't count.
    expect(document.querySelector('.inactive-overlay:not(.fading)')).toBeNull();
  });

  it('takes the new number of a known device over, without which nobody reaches it', async () => {
    const [gateway] = SystemData.getGateways();
    // The record is changed in place: the `sid` goes from 7 to 8, while what the user has set,
    // such as the favourite, stays. The notice is the same as for a device without any change.
    const known = storedDevice({ type: 'CR', address: 'C1', sid: '7', gateway: gateway!.index, _isFav: true });
    await taught(null, { address: 'C1', sid: '8' });
    expect(notice()).toBe('Device already exists');
    expect(known.info).toMatchObject({ sid: '8', _isFav: true });
  });

  it('stores the same device twice where a family wants that', async () => {
    class Again extends Teach {
      protected override readonly refusesKnown = false;
    }
    for (const _ of [1, 2]) await taught(null, { address: 'C1' }, Again);
    expect(SystemData.getDevices()).toHaveLength(2);
  });

  it('needs the gateway’s stick, and warns of a radio in another mode', async () => {
    class TeachByStick extends Teach {
      /**
       * The type is written out because the class below overrides the field with 'enocean'; from
       * the value alone it would be narrowed to 'zigbee' and the override wouldn't compile.
       */
      protected override readonly stick: 'zigbee' | 'enocean' = 'zigbee';
    }
    class TeachEnOcean extends TeachByStick {
      protected override readonly stick = 'enocean';
    }
    class TeachByRadio extends Teach {
      protected override readonly radio = { mode868: '13' };
    }
    const replies: Record<string, unknown> = { GetUSBDevices: [], GetSI: { RFM: '0D01' } };
    vi.spyOn(MGateway, 'getUXA').mockReturnValue({
      _executeRequest: (target: string, _params: unknown, _options: unknown, done: Done) =>
        done(null, replies[target] as Reply),
    } as unknown as GatewayObject);
    await taught(null, { address: 'C1' }, TeachByStick);
    expect(notice()).toContain('No Zigbee USB-Stick');
    expect(SystemData.getDevices()).toHaveLength(0);
    await taught(null, { address: 'C1' }, TeachByRadio);
    expect(notice()).toContain('sensor mode does not match');
    // A missing stick stops the teach-in, a radio mode only warns. The warning may come before the
    // device is stored, so the storing is awaited on its own.
    await vi.waitFor(() => expect(SystemData.getDevices()).toHaveLength(1));

    // The list of sticks is still empty, but this gateway has the radio built in and isn't even
    // asked. With the hardware set below, `needsStick` says yes and the same screen fails.
    await taught(null, { address: 'C2' }, TeachEnOcean);
    expect(SystemData.getDevices()).toHaveLength(2);
    emptyHome({ hwv: 'EA' });
    await taught(null, { address: 'C3' }, TeachEnOcean);
    expect(notice()).toContain('No Enocean USB-Stick');
  });

  it('tells what to do with the device that was chosen', async () => {
    class Choosing extends Teach {
      /**
       * Both depend on the choice, so they have to be worked out again when the user changes it,
       * not just when the screen is drawn.
       */
      protected override _getLearnText = () => `Teach the ${this.chosen('what')}`;
      protected override getLearnPictures = () => [`./${this.chosen('what')}.png`];
    }
    const screen = shown(Choosing);
    const picture = screen.querySelector('img')!;
    expect([screen.textContent, picture.getAttribute('src')]).toEqual([
      expect.stringContaining('Teach the switch'),
      './switch.png',
    ]);
    // A picture that can't be loaded is hidden instead of leaving a broken frame.
    picture.dispatchEvent(new Event('error'));
    expect(picture.hidden).toBe(true);
    press(screen.querySelector('.select'));
    press(await seen('.dialog .list-item'));
    await vi.waitFor(() => expect(screen.textContent).toContain('Teach the light'));
  });

  it('shows the settings of several channels one after another', () => {
    announceInTurn([storedDevice({}), storedDevice({})]);
    // The first event carries the index and a function that goes on to the next device. The last
    // one has no such function, which is why it is expected with the index alone. Two devices
    // stored in a row have neighbouring indexes.
    const [first, next] = added.mock.calls[0]!;
    next();
    expect(added).toHaveBeenLastCalledWith(first + 1);
  });
});

describe('a teach-in of several steps', () => {
  const cleaned = vi.fn();
  // Two steps in a row: an address that is typed in, then a question whether the device has moved.
  // `request` reads like plain code because each step is a promise. Its result goes the same way
  // as a gateway's answer, so an empty object means that nothing was taught in.
  class Steps extends Teach {
    protected override readonly failure = ['instead', 't_learn_eo_error_actor'] as const;
    protected override async request(): Promise<Reply> {
      const address = await this.step(
        {
          text: 'Turn the switch to 2',
          pictures: ['./a.png', './b.png'],
          fields: (form) => form.addInputText({ name: 'address' }),
          link: 'eltako_teach_w_adr',
        },
        async ({ name, value }) => {
          // The continue button stands for an attempt that fails, the link for one that works. The
          // failure has no text of its own, so the screen's `failure` is told, in place of the
          // instruction. The step's promise stays open, and `request` doesn't notice.
          if (name === 'continue') throw new LearnFailure();
          return value('address');
        },
      );
      // Set before the question, so that the clean-up runs for "no" and also when `ask` rejects
      // because the user has left. Only a "yes" keeps it from running.
      let hasMoved = false;
      try {
        hasMoved = (await this.ask('Did it move?', 'yes', 'no')) === 'yes';
      } finally {
        if (!hasMoved) cleaned();
      }
      return hasMoved ? { address } : {};
    }
  }
  beforeEach(() => cleaned.mockClear());

  // Goes by the link, since the continue button would keep the first step on the screen.
  async function atQuestion(): Promise<HTMLElement> {
    const screen = shown(Steps);
    press(screen.querySelector('#search-btn'));
    ((await seen('input[name=address]')) as HTMLInputElement).value = '0512AB34';
    press(await seen('.link-view'));
    await seen('#yes-btn');
    return screen;
  }

  it('takes what was entered, and ends with the device', async () => {
    await atQuestion();
    // Nothing may cover the app during a question, as its buttons couldn't be tapped.
    expect(MOverlay.isSetted()).toBe(false);
    await tapOn('yes-btn');
    await isAdded();
    expect(SystemData.getDevices()[0]?.info.address).toBe('0512AB34');
    expect(cleaned).not.toHaveBeenCalled();
  });

  it('keeps a step that fails, and tells there what to try', async () => {
    const screen = shown(Steps);
    press(screen.querySelector('#search-btn'));
    ((await seen('input[name=address]')) as HTMLInputElement).value = '12';
    await tapOn('continue-btn');
    await vi.waitFor(() => expect(screen.textContent).toContain('could not be detected automatically'));
    // The entry is still there, because a failed step is shown anew only when its stage has ended.
    // The user can correct what was typed instead of starting over.
    expect(screen.querySelector<HTMLInputElement>('input[name=address]')?.value).toBe('12');
  });

  it('cleans up behind a question that the user leaves', async () => {
    await atQuestion();
    // Ending the view rejects the open question. That lets the `finally` in `request` run, and no
    // device comes out of it.
    destroy(open.pop());
    await vi.waitFor(() => expect(cleaned).toHaveBeenCalledOnce());
    expect(SystemData.getDevices()).toHaveLength(0);
  });

  it('moves its pictures until the next step is shown', async () => {
    vi.useFakeTimers();
    const screen = shown(Steps);
    press(screen.querySelector('#search-btn'));
    // Moves no time on, but lets the pending promises run, so that the first step is on the screen
    // before its picture is looked up.
    await vi.advanceTimersByTimeAsync(0);
    const picture = screen.querySelector('img')!;
    const sources: unknown[] = [];
    // Looks first and moves on a second afterwards, which gives the pictures at 0, 1 and 2
    // seconds: a, b, and a again.
    for (let second = 0; second < 3; second++) {
      sources.push(picture.getAttribute('src'));
      await vi.advanceTimersByTimeAsync(1000);
    }
    expect(sources).toEqual(['./a.png', './b.png', './a.png']);
    press(screen.querySelector('.link-view'));
    await vi.advanceTimersByTimeAsync(2000);
    expect(screen.querySelector('#yes-btn')).not.toBeNull();
    expect(picture.getAttribute('src')).toBe('./b.png');
  });
});

describe('the panel after a success', () => {
  const ended = vi.fn();
  // Stands for the panel where a family lets the user try the new device. It reports the end of
  // its scope, which shows that the screen clears it away after either answer.
  class Panel extends View {
    constructor(private readonly device: DeviceRecord) {
      super();
      this.scope.onEnd(ended);
    }
    render(container: HTMLElement): void {
      container.append(`Try ${this.device.name}`);
    }
  }
  class Tested extends Teach {
    protected override testPanel = (device: DeviceRecord): View => new Panel(device);
    /**
     * Holds the user on the screen until one of the buttons is tapped; the header's back arrow is
     * hidden for that time.
     */
    protected override get mustAnswer(): boolean {
      return true;
    }
  }
  const arrow = () => document.querySelector<HTMLElement>('header .nav.left')?.style.visibility;

  // The button, the number of devices left, and whether the device is announced. After "cancel"
  // the device is gone and the search button is back for another try.
  it.each([
    ['continue', 1, true],
    ['cancel', 0, false],
  ])('ends with "%s"', async (answer, stored, isAnnounced) => {
    ended.mockClear();
    answers = [[null, { address: 'C1' }]];
    const screen = shown(Tested);
    press(screen.querySelector('#search-btn'));
    await seen('#continue-btn');
    expect(screen.textContent).toContain('Learning successfulTry Conrad Switch');
    // No event yet: others hear of the device only once the user has confirmed it.
    expect([added.mock.calls, arrow()]).toEqual([[], 'hidden']);
    await tapOn(`${answer}-btn`);
    await vi.waitFor(() => expect(ended).toHaveBeenCalledOnce());
    expect(arrow()).toBe('visible');
    expect(SystemData.getDevices()).toHaveLength(stored);
    expect(added.mock.calls.length > 0).toBe(isAnnounced);
    expect(!!screen.querySelector('#search-btn')).toBe(!isAnnounced);
  });
});

describe('a QR code', () => {
  // Codes of this vendor begin with 30S and the rest is the address, so 30SC1 gives C1. Any other
  // code gives undefined, which the screen takes as unknown. The request needs no gateway here: it
  // answers with what was read from the label.
  class ByCode extends Teach {
    protected override readonly qrCodes = {
      vendor: 'opus',
      read: (code: string) => (code.startsWith('30S') ? { address: code.slice(3) } : undefined),
    };
    protected override request = async (): Promise<Reply> => ({ address: this.label?.address });
  }
  const editor = vi.fn();
  // The host's answer to whether it can scan. It is looked up at each call, so a test may replace
  // it before tapping. Any other call to the host gives a scanned code.
  let scanner: HostReply;
  beforeEach(() => {
    editor.mockClear();
    addRoutes({ 'qr-archive-edit': editor });
    scanner = { value: true };
    vi.spyOn(XC, 'callHost').mockImplementation((_target, name, _args, done) =>
      done?.(name === 'supportScanner' ? scanner : { value: '30SC1' }),
    );
  });

  it('is scanned, taught in, and may be kept', async () => {
    shown(ByCode);
    await tapOn('qrscan-btn');
    await isAdded();
    expect(SystemData.getDevices()[0]?.info.address).toBe('C1');
    const dialog = await seen('.dialog.confirm');
    expect(dialog.textContent).toContain('store the qr code');
    press(dialog.querySelector('.blue'));
    // Agreeing opens the archive's editor with the code and vendor filled in; the name is left to
    // the user.
    expect(editor).toHaveBeenCalledWith({ name: '', vendor: 'opus', code: '30SC1' });
  });

  it('is typed where no camera can be relied on', async () => {
    scanner = { value: true, isTyped: true };
    shown(ByCode);
    await tapOn('qrscan-btn');
    const dialog = await seen('.dialog.input');
    expect(dialog.textContent).toContain('type the code');
    // The blanks around the code have to be dropped, or it wouldn't begin with 30S and would be
    // refused.
    dialog.querySelector('input')!.value = ' 30SC7 ';
    press([...dialog.querySelectorAll('.btn, button')].at(-1));
    await isAdded();
    expect(SystemData.getDevices()[0]?.info.address).toBe('C7');
  });

  it('of the archive is taken from its vendor’s, and not offered again', async () => {
    shown(ByCode);
    await tapOn('qr-archive');
    expect(notice()).toContain('do not have any QR codes');
    // Both codes could be read by this screen; only the vendor keeps the first one out of the
    // list.
    SystemData.addQrCode({ name: 'Other', vendor: 'rehau', code: '30SC8' });
    SystemData.addQrCode({ name: 'Kitchen', vendor: 'opus', code: '30SC9' });
    await tapOn('qr-archive');
    const items = document.querySelectorAll('.dialog .list-item');
    expect([...items].map(({ textContent }) => textContent)).toEqual(['Kitchen']);
    press(items[0]);
    await isAdded();
    expect(SystemData.getDevices()[0]?.info.address).toBe('C9');
    // That a dialog doesn't come can only be seen by giving it time, as the offer to keep a code
    // may appear a little after the device is stored.
    await new Promise((resolve) => setTimeout(resolve, 600));
    expect(document.querySelector('.dialog.confirm')).toBeNull();
  });

  it('that is another maker’s, or can’t be scanned, teaches nothing in', async () => {
    // Holds for the first call only, the question whether the host can scan. The general answer
    // set further down serves both calls: as a value that isn't empty it passes for a yes, and as
    // a code it can't be read.
    vi.mocked(XC.callHost).mockImplementationOnce((_target, _name, _args, done) => done?.({ value: false }));
    shown(ByCode);
    await tapOn('qrscan-btn');
    expect(notice()).toContain('cannot scan');
    vi.mocked(XC.callHost).mockImplementation((_target, _name, _args, done) => done?.({ value: 'http://x' }));
    await tapOn('qrscan-btn');
    // Waits for the text itself, since the notice about scanning may still be on the screen.
    await vi.waitFor(() => expect(notice()).toContain('Unknown device type'));
    expect(SystemData.getDevices()).toHaveLength(0);
  });
});
