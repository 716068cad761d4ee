/** Characters that show nothing themselves, or turn the reading direction of others. */
const HIDDEN_RE = /(?![\t\r\n])[\p{Cc}\p{Cf}\p{Zl}\p{Zp}\p{Default_Ignorable_Code_Point}]/gu;

/** A text as its reader must see it before allowing it: what would be invisible shows as its code. */
export const revealHidden = (text: string) =>
  text.replace(HIDDEN_RE, (character) => {
    const code = character.codePointAt(0) ?? 0;
    return `‹U+${code.toString(16).toUpperCase().padStart(4, '0')}›`;
  });
