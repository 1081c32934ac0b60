/** Forms: `MFormBuilder` for whole forms, and the single fields that widgets use. */
export { type LinkOptions, MFormBuilder, type Styles, type TextRowOptions } from './builder';
export type { Choice, RadioOptions, SelectOptions, SwitchOptions } from './choice';
export type { RangeOptions, RangeValue } from './stepper';
export { type PasswordOptions, type TextOptions, type Typed, textField } from './text';
