/** Forms: `MFormBuilder` for whole forms, and the single fields that widgets use. */
export { MFormBuilder } from './builder';
export type { Choice } from './choice';
export { textField } from './text';
