/**
 * Types each module under "virtual:texts/" as a table from key to text.
 */
declare module 'virtual:texts/*' {
  const table: Record<string, string>;
  export default table;
}
