/**
 * Returns the lower-case letter that a press stands for in a shortcut, and "" for other keys. Like the application's
 * menu, it follows the layout. On a keyboard without Latin letters, `keyCode` still has the Latin one.
 */
export const latinLetter = ({ keyCode }: Pick<KeyboardEvent, 'keyCode'>): string =>
  keyCode >= 65 && keyCode <= 90 ? String.fromCharCode(keyCode).toLowerCase() : '';
