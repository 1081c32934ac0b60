/** The basic widgets: made anew for each use, set up by chained calls, drawn by `render(container)`. */
export { MButtonView } from './button';
export { MCancelableListView } from './cancelable';
export { MEmptyListView } from './empty';
export { MGridView } from './grid';
export { MLinkView } from './link';
export { MListView } from './list';
export { type DrawRow, LongList } from './long';
export { MMenuListView } from './menu';
export { MProgressBar } from './progress';
export { type Item, picture, pictureOf } from './rows';
export { MStateListView } from './states';
export { MStepsView, type StepChange, type StepView } from './steps';
export { MSwitchView } from './switch';
export { MTabView } from './tabs';
export { MTileView } from './tiles';
