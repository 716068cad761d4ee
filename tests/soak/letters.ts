/** A message that the person has sent. The number in its text is its index among all messages. */
export interface Letter {
  text: string;
  /** The message came back, and was sent after later ones. */
  isLate: boolean;
  /** The window went away before the gateway had the message. */
  mayBeLost: boolean;
}

/** Returns the numbers of all messages in a text. Several messages may have come back as one text. */
export const numbersIn = (text: string) => [...text.matchAll(/[a-z]+ (\d+)/g)].map(([, number]) => Number(number));
