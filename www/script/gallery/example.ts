/** What the files of the gallery export: named examples, each drawn into a container of its own. */
export type Example = [name: string, draw: (container: HTMLElement) => void];
