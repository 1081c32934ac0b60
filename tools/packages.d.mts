/**
 * Gives TypeScript callers the type of `isComplete` in `packages.mjs`.
 */
export function isComplete(root: string): boolean;
