/** The card for the gateway's own light. */
import { devicemanager } from '../../../../modules/gateway/devicemanager';
import type { TaskElement } from '../../../../modules/taskmanager';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { askOne } from '../../editor/ask';
import { type CardKind, link } from '../../editor/card';
import type { TaskHome } from '../home';

type Colour = (typeof devicemanager.GATEWAY_MAP.led.command)[number];
type Light = TaskElement & { command?: { ref?: { value?: unknown } } };

const colours = (): Colour[] => devicemanager.GATEWAY_MAP.led.command;
/** "LED yellow" */
const nameOf = ({ name }: Colour): string => MUI.text(name.replace('LED ', '') as 'yellow');

export const MRgbActionTaskItemView = ({ gateway }: TaskHome): CardKind<Light> => ({
  // A command without a device is meant for the gateway itself; one with a device belongs to the
  // card for device commands.
  matches: ({ subtype, device }) => subtype === 'command' && !device,
  icon: 'led',
  title: 'action_rgb',
  validateData: ({ command }) => (command ? [] : [text('rules_select_rgbcolor')]),
  renderBody({ command }, card) {
    // Colours are compared by their `ref.value`, since the stored command is not the same object
    // as the entry in the map. Undefined when no colour is set or the value isn't in the map.
    const current = colours().find(({ ref }) => ref.value === command?.ref?.value);
    const change = async (): Promise<void> => {
      const list = colours().map((colour) => ({ value: colour.ref.value, text: nameOf(colour) }));
      const chosen = await askOne(list, { title: text('rgb_led'), current: current?.ref.value });
      // The question gives back only the value, so the whole entry is looked up again and becomes
      // the command. Closing it leaves the colour as it was.
      if (chosen) card.change({ command: colours().find(({ ref }) => ref.value === chosen) });
    };
    return [
      [`${text('gateway')}:`, gateway.name],
      [text('led'), link(current && nameOf(current), change)],
    ];
  },
});
