/** A message that the person has sent. The number in its text is its place among all. */
export interface Letter {
  text: string;
  /** It came back, and was sent later than those after it. */
  isLate: boolean;
  /** The window went before the gateway had it. */
  mayBeLost: boolean;
}

/** Those of all messages in the text, which may be several that came back together. */
export const numbersIn = (text: string) => [...text.matchAll(/[a-z]+ (\d+)/g)].map(([, number]) => Number(number));
