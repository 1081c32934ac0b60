/** Which devices and scenes are favourites, and in which order they are listed. */
import { SystemData } from '../../../modules/systemdata';
import { isSameIndex } from '../../../modules/systemdata/identity';
import { CFG } from '../../core/config';
import { MDemoHandler, MRemoteHandler } from '../../core/modes';
import type { ActionRecord, DeviceRecord, SceneRecord } from '../../core/records';
import { type ActionEntry, MActionHandler } from '../../services/actions';
import { MGateway, primaryGateway } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { MConfirmDlg, MViewDlg } from '../../ui/dialogs';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MListView } from '../../ui/widgets';
import { inOrder } from '../order';
import { roomOf } from '../rooms';
import { type OrderItem, OrderView, type PlaceOf } from './order-view';

/** What can be a favourite, with the marks that its record keeps. */
interface Candidate {
  /**
   * Its value tells the candidates apart in the whole list, so it must be unique over devices,
   * scenes and action scenes together.
   */
  item: OrderItem;
  isFavorite: boolean;
  /**
   * Undefined until an order with this candidate in it has been saved.
   */
  place?: number;
  mark(on: boolean): void;
  setPlace(place: number): void;
}

export class MFavoriteSettingsView extends OrderView {
  protected readonly sign = 'icons/delete.png';
  /**
   * Kept because the screen is drawn again after loading, adding and removing.
   */
  private container!: HTMLElement;
  /**
   * Filled once by loadActions(). It stays empty where action scenes are not offered, and scenes()
   * then lists only the scenes of the app.
   */
  private actions: ActionRecord[] = [];

  render(container: HTMLElement): void {
    this.container = container;
    const hasActions = CFG.defaults.hasActionScenes && MGateway.hasPrimaryCandidates();
    if (hasActions) void this.loadActions();
    else this.draw();
  }

  private draw(): void {
    // The candidates are collected when a button is pressed and not when the screen is drawn, so a
    // choice offers what is unmarked at that moment.
    this.drawScreen(this.container, 'no_favorites', {
      add_device: () => this.add(this.devices(), 'select_devices', 'no_available_devices', 'available_devices'),
      add_scene: () => this.add(this.scenes(), 'choose_scene', 'no_available_scenes'),
    });
  }

  /** A list without the gateway's scenes would give their places to others. */
  private async loadActions(): Promise<void> {
    this.actions = await busy(null, storedActions);
    // The gateway may answer after the screen has been left, and then nothing may be drawn.
    if (!this.scope.ended) this.draw();
  }

  // What can be a favourite

  private devices(): Candidate[] {
    return SystemData.getDevices().map(deviceCandidate);
  }
  private scenes(): Candidate[] {
    return [...SystemData.getScenes().map(sceneCandidate), ...this.actions.map(actionCandidate)];
  }
  /**
   * Built from the records with every call, so a change by mark() or setPlace() shows in the next
   * one without any state to keep in step.
   */
  private favorites(): Candidate[] {
    const marked = [...this.devices(), ...this.scenes()].filter(({ isFavorite }) => isFavorite);
    return inOrder(marked, ({ place }) => place);
  }

  // The list

  protected items(): OrderItem[] {
    return this.favorites().map(({ item }) => item);
  }
  /**
   * Writes only places that differ, which spares needless saving. If Lamp at 0 and Fan at 1 change
   * places, both are saved, while a Plug that stays at 2 is not.
   */
  protected store(placeOf: PlaceOf): void {
    for (const { item, place, setPlace } of this.favorites()) {
      const now = placeOf(item.value);
      if (now !== place) setPlace(now);
    }
  }
  protected open(value: string, type?: string): void {
    // The value comes in as a string, whereas that of a device is its numeric index, so both sides
    // are compared as strings.
    const favorite = this.favorites().find(({ item }) => String(item.value) === value);
    new MConfirmDlg({
      title: favorite?.item.text,
      body: text(type === 'device' ? 'confirm_remove_favorite' : 'confirm_remove_favorite_scene'),
      okText: text('yes'),
      cancelText: text('no'),
      callback: () => {
        // Takes away the mark only; the place number stays in the record. The mark is saved here
        // at once, without waiting for the order to be saved.
        favorite?.mark(false);
        this.draw();
      },
    }).show();
  }

  private add(candidates: Candidate[], title: TextKey, nothing: TextKey, label?: TextKey): void {
    // Each list item carries its candidate along, so the callback can mark what was chosen without
    // looking it up by value again.
    const items = candidates
      .filter(({ isFavorite }) => !isFavorite)
      .map((candidate) => ({ ...candidate.item, candidate }));
    // Says that there is nothing to choose, instead of opening an empty dialog.
    if (!items.length) return MNoty.info(text(nothing));
    const list = new MListView<(typeof items)[number]>().setList(items).setMultipleSelection(true).setHeight('40vh');
    if (label) list.setLabel(text(label));
    new MViewDlg(list)
      .setTitle(text(title))
      .setOkText(text('apply_to'))
      .showCancel()
      .setCallback(() => {
        // Several can be chosen, and each is saved with its own call. They get no place here; that
        // comes with store().
        for (const { candidate } of list.getValues()) candidate.mark(true);
        this.draw();
      })
      .show();
  }
}

function deviceCandidate(device: DeviceRecord): Candidate {
  const { info, name, index } = device;
  const room = roomOf(device.room);
  // Writes into the record itself before saving it, so that other holders of the same record see
  // the change too.
  const change = (fields: Partial<typeof info>): void => {
    Object.assign(device.info, fields);
    SystemData.saveDevice(device);
  };
  return {
    item: { text: room ? `${name} (${room.name})` : name, value: index, type: 'device' },
    isFavorite: !!info._isFav,
    place: info._favOrder,
    // The parameter bears the name of the field, so the shorthand object changes exactly this
    // field and leaves the others alone.
    mark: (_isFav) => change({ _isFav }),
    setPlace: (_favOrder) => change({ _favOrder }),
  };
}

function sceneCandidate(scene: SceneRecord): Candidate {
  const change = (fields: Partial<SceneRecord>): void => void SystemData.saveScene(Object.assign(scene, fields));
  // The prefix keeps the values apart: a device, a scene and an action scene that all have the
  // number 4 become 4, 'macro4' and 'action4'.
  return {
    item: { text: scene.name, value: `macro${scene.index}`, type: 'macro' },
    isFavorite: !!scene._isFav,
    place: scene._favOrder,
    mark: (_isFav) => change({ _isFav }),
    setPlace: (_favOrder) => change({ _favOrder }),
  };
}

function actionCandidate(action: ActionRecord): Candidate {
  // Action scenes keep their mark in `fav`, unlike devices and scenes with `_isFav`; the place has
  // the same name in all three.
  const change = (fields: Partial<ActionRecord>): void => SystemData.updateAction(Object.assign(action, fields));
  return {
    item: { text: action.name ?? '', value: `action${action.id}`, type: 'action' },
    isFavorite: !!action.fav,
    place: action._favOrder,
    mark: (fav) => change({ fav }),
    setPlace: (_favOrder) => change({ _favOrder }),
  };
}

/** Action scenes of the primary gateway; from afar, and when it is silent, those that the app knows. */
async function storedActions(): Promise<ActionRecord[]> {
  if (MRemoteHandler.isRemote()) return SystemData.getActions();
  if (MDemoHandler.isDemo()) return [];
  const primary = await primaryGateway();
  if (!primary) return SystemData.getActions();
  const handler = new MActionHandler();
  // An error becomes null, so that it differs from an empty answer: null falls back to the records
  // of the app, while an empty array means that the gateway has no action scenes.
  const entries = await new Promise<ActionEntry[] | null>((resolve) =>
    handler.getActions(primary, (error, stored) => resolve(error ? null : stored)),
  );
  if (!entries) return SystemData.getActions(({ gateway }) => isSameIndex(gateway, primary.index));
  // The answer goes to the handler before the records are asked for one by one. Entries for which
  // no record is found drop out.
  handler.setLocalData(primary, entries);
  return entries.map((entry) => handler.getSysAction(primary, entry)).filter((action) => action !== undefined);
}
