/** The second generation of SmartGuard sensors has a security key, and a motion detector that can be set. */
export const isSecondGeneration = (data?: string): boolean => data === 'd2-06-ff' || data === 'SmartGuard2';
