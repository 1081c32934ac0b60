/** The basic widgets: made anew for each use, set up by chained calls, drawn by `render(container)`. */
export { MButtonView } from './button';
export { MCancelableListView } from './cancelable';
export { MEmptyListView } from './empty';
export { MGridView, type Renders } from './grid';
export { MLinkView } from './link';
export { MListView } from './list';
export { type DrawRow, LongList } from './long';
export { MMenuListView } from './menu';
export { MProgressBar, type ProgressOptions } from './progress';
export { type Item, picture, pictureOf } from './rows';
export { MStateListView, type RowState } from './states';
export { MStepsView, type StepChange, type StepSection, type StepView } from './steps';
export { MSwitchView } from './switch';
export { MTabView } from './tabs';
export { MTileView } from './tiles';
