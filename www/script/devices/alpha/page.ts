/** Where the hub's own web page lies. */
export const PAGE = '/indexdesktop.html';
