/** What the tables of Eltako's models and panels name is there. */
import { beforeAll, expect, it, vi } from 'vitest';
import { picturePaths } from '../../../../../tools/pictures/table';
import { CommandHandler } from '../../../../modules/commandhandler';
import { devicemanager } from '../../../../modules/gateway';
import { loadTexts, lookup } from '../../../texts';
import { catalogFor } from '../../catalogs';
import { searchItems } from '../../catalogs/items';
import { learnScreen } from '../../catalogs/screens';
import { emptyHome, press, storedDevice } from '../../testing';
import '../../index';
import { panels } from './panels';
import { modelPictures } from './pictures';

// Compares the tables with what they refer to: the models' pictures with the list of picture
// files, and the panels' commands and states with those the device manager knows for each kind.
// Both tests gather the misses in a list before they compare, so a failure names all of them at
// once.
beforeAll(async () => {
  await loadTexts('en');
  emptyHome();
});

it('every model has a picture of its own or of one that looks alike', () => {
  const known = new Set(picturePaths().map((path) => `./images/${path}`));
  const products = (['k3e', 'k2pro'] as const).flatMap((type) => searchItems(catalogFor(type)!, lookup));
  // F[^6] leaves out views such as MAddEltakoF6TEncDeviceView, while F followed by another
  // character is covered.
  const models = products.filter((item) => /Eltako(TF|BR14|F[^6])/.test(learnScreen(item) ?? ''));
  const missing = models.filter((item) => modelPictures(item).some((path) => !known.has(path))).map(({ text }) => text);
  // The two models named here are expected to lack a picture. The set drops repeats, since a model
  // can turn up in both catalogs.
  expect([...new Set(missing)]).toEqual(['Eltako (Baureihe 14)', 'Eltako (Baureihe 61)']);
});

it('panels read and send what the kinds of devices know', () => {
  const sent = vi.spyOn(CommandHandler, 'execute').mockReturnValue();
  const unknown = [...panels].flatMap(([data, Panel]) => {
    const device = storedDevice({ type: 'ENOCEAN', data, vendor: 'eltako' });
    const { command = [], status = [] } = devicemanager.getSystem(device.info)!.DM.getCommandStatusMap(device.info);
    const known = [...command, ...status].map(({ ref }) => ref.value);
    const panel = new Panel(device);
    const root = document.createElement('div');
    // The spy is shared by all rounds, so it is emptied for each panel; otherwise commands of an
    // earlier kind would be held against this one.
    sent.mockClear();
    panel.render(root);
    for (const control of root.querySelectorAll('.img-btn, .text-btn')) press(control);
    const commands = sent.mock.calls.map(([, { value }]) => value);
    const states = [...(panel.look?.states ?? []), ...panel.told.map(([state]) => state)];
    panel.scope.end();
    return [...commands, ...states].filter((name) => !known.includes(name)).map((name) => `${data}: ${name}`);
  });
  expect(unknown).toEqual([]);
});
