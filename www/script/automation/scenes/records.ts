/** The app's own scenes: lists of steps that the phone plays. Gateways keep others, which they play themselves. */
import type { SceneRecord } from '../../core/records';

interface Commanded {
  /** The app's number of the device or sensor group. */
  device: { index: number; name?: string; room?: number };
  /** The command's name, and its value as people read it. */
  value: string;
  name?: string;
  ext?: unknown;
  type?: string;
}
export interface CommandStep {
  classid: 'command';
  index: 1;
  action: Commanded;
}
export interface WaitStep {
  classid: 'sleep';
  /** In milliseconds. */
  time: number;
}
/** A command for a sensor group. No editor makes them, but older configurations have some. */
export interface GroupStep {
  classid: 'sgroup';
  action: Commanded;
}
export type SceneStep = CommandStep | WaitStep | GroupStep;

export interface AppScene extends SceneRecord {
  classid: 'macro';
  /** What follows each step, in milliseconds. */
  pause?: number;
  commands: SceneStep[];
  /** Its place among all scenes. */
  order?: number;
}

/** Rows of the gateway's scenes don't have this field. */
export const isAppScene = (scene: object): scene is AppScene => 'classid' in scene;

export const LONGEST_NAME = 40;
const PAUSE = 250;
export const newScene = (
  name: string,
  commands: SceneStep[],
): Pick<AppScene, 'name' | 'classid' | 'pause' | 'commands'> => ({
  name,
  classid: 'macro',
  pause: PAUSE,
  commands,
});
