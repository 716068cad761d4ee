/** Returns the letter that a press stands for in a shortcut, or "". `keyCode` has a Latin one on every keyboard. */
export const latinLetter = ({ keyCode }: Pick<KeyboardEvent, 'keyCode'>): string =>
  keyCode >= 65 && keyCode <= 90 ? String.fromCharCode(keyCode).toLowerCase() : '';
