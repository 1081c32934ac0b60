/** Plays the app's own scenes, one step after the other. */
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import { isSameIndex } from '../../../modules/systemdata/identity';
import { keepAwake } from '../../core/keep-awake';
import type { DeviceCommand } from '../../core/records';
import { afterCommand, readSeen } from '../../devices/reads';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { commandFor } from './commands';
import type { AppScene, CommandStep, GroupStep, SceneStep, WaitStep } from './records';

type Done = () => void;

function missing(done: Done): void {
  MNoty.warning(text('unknown_device'));
  done();
}

/** Each calls back once, whatever becomes of its step: a lamp that is away, or has gone, must not keep the others dark. */
const PLAY = {
  command({ action }: CommandStep, done: Done): void {
    const device = SystemData.getDevice(action?.device?.index ?? '');
    if (!device) return missing(done);
    const command = commandFor(device.info, action);
    const read = afterCommand(device, command, true);
    CommandHandler.execute(device.index, command, false, () => {
      read();
      done();
    });
  },
  sgroup({ action }: GroupStep, done: Done): void {
    const [group] = SystemData.getSGroups(({ index }) => isSameIndex(index, action?.device?.index));
    if (!group) return missing(done);
    const { value, ext } = action;
    CommandHandler.executeGroup(group, { value, ...(ext !== undefined && { ext }) } as DeviceCommand, () => {
      readSeen();
      done();
    });
  },
  sleep({ time }: WaitStep, done: Done): void {
    setTimeout(done, time);
  },
};

/** A phone that has slept goes on when it wakes: what was switched on is to go off. Hours later nobody expects it. */
const LATEST = 3 * 3_600_000;

export const MSceneRunner = {
  /**
   * `done` comes once, a pause after the last step. Steps of a kind that this app doesn't know are left out, and all that
   * would come much too late.
   */
  run({ commands, pause = 0 }: Pick<AppScene, 'commands' | 'pause'>, done: Done): void {
    const steps = commands.filter(({ classid }) => Object.hasOwn(PLAY, classid));
    const next = (): void => {
      const step = steps.shift();
      if (!step) return done();
      const due = Date.now() + ('time' in step ? step.time : 0) + pause;
      const goOn = (): void => {
        if (!steps.length || Date.now() < due + LATEST) return next();
        MNoty.warning(text('t_scene_slept'), false);
        done();
      };
      (PLAY[step.classid] as (step: SceneStep, done: Done) => void)(step, () => {
        if (pause) setTimeout(goOn, pause);
        else goOn();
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

export function oncePerTap(play: () => void): () => void {
  let last = Number.NEGATIVE_INFINITY;
  return () => {
    const now = performance.now();
    if (now - last < GUARD) return;
    last = now;
    play();
  };
}
