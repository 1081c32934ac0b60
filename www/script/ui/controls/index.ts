/** Everything that is set by moving a finger: sliders, dials, colours and shading pictures. */
export { MShadingBlindSliderView } from './blindslider';
export { MColorSliderView } from './colourslider';
export { MColorPickerView } from './colourwheel';
export { MShadingSliderHorizontalView } from './curtainslider';
export { MCircleSliderView } from './dial';
export { MLamellaSliderView } from './lamella';
export { MColorPaletteView } from './palette';
export { MShadingTdbuSliderView } from './railsslider';
export { MShadingSliderView } from './shadingslider';
export { MShutterSliderView } from './shutter';
export { MSliderView } from './slider';
