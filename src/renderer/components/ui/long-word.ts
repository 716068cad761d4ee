/** In a text with such a word the letters stand apart (`letters-apart` in app.css), else the window may freeze. */
export const hasLongWord = (text: string) => /\S{300}/.test(text);
