/** Plays the app's own scenes, one step after the other. */
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import { isSameIndex } from '../../../modules/systemdata/identity';
import type { DeviceCommand, DeviceInfo } from '../../core/records';
import { keepAwake } from '../../services/keep-awake';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { storedCommand } from '../model/command-values';
import type { AppScene, CommandStep, GroupStep, Step, WaitStep } from './records';

type Done = () => void;

/** Scenes hold values as people read them; devices want some of them otherwise. */
function commandFor(info: DeviceInfo, { value, ext }: CommandStep['action']): DeviceCommand {
  if (ext === undefined || ext === null) return { value };
  const command = storedCommand(info, { value, ext }) as DeviceCommand;
  return info.mod ? { ...command, id: info.id } : command;
}

function missing(done: Done): void {
  MNoty.warning(text('unknown_device'));
  done();
}

/** Each calls back once, whatever becomes of its step: a lamp that is away must not keep the others dark. */
const PLAY = {
  command({ action }: CommandStep, done: Done): void {
    const device = SystemData.getDevice(action.device.index);
    if (!device) return missing(done);
    CommandHandler.execute(device.index, commandFor(device.info, action), false, () => done());
  },
  sgroup({ action: { device, value, ext } }: GroupStep, done: Done): void {
    const [group] = SystemData.getSGroups(({ index }) => isSameIndex(index, device.index));
    if (!group) return missing(done);
    CommandHandler.executeGroup(group, { value, ...(ext !== undefined && { ext }) } as DeviceCommand, () => done());
  },
  sleep({ time }: WaitStep, done: Done): void {
    setTimeout(done, time);
  },
};

export const MSceneRunner = {
  /** `done` comes once, a pause after the last step. Steps of a kind that this app doesn't know are left out. */
  run({ commands, pause }: Pick<AppScene, 'commands' | 'pause'>, done: Done): void {
    const steps = commands.filter(({ classid }) => Object.hasOwn(PLAY, classid));
    const next = (): void => {
      const step = steps.shift();
      if (!step) return done();
      (PLAY[step.classid] as (step: Step, done: Done) => void)(step, () => {
        if (pause) setTimeout(next, pause);
        else next();
      });
    };
    next();
  },
};

/** Plays a scene for the user, who may put the phone aside meanwhile. */
export function playScene(scene: Pick<AppScene, 'commands' | 'pause'>, done?: Done): void {
  MNoty.info(text('play_scene'));
  const release = keepAwake();
  MSceneRunner.run(scene, () => {
    release();
    done?.();
  });
}

/** A second tap within this time is no wish to play the scene twice. */
const GUARD = 700;

export function guarded(play: () => void): () => void {
  let last = Number.NEGATIVE_INFINITY;
  return () => {
    const now = performance.now();
    if (now - last < GUARD) return;
    last = now;
    play();
  };
}
