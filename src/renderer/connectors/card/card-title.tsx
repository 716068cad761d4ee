/** More than fits. A search can be as long as a book. */
const SHOWN_CHARS = 500;

/** What a card's header says, on one line whatever the text holds. */
export const CardTitle = ({ text }: { text: string }) => (
  <span className="font-mono">{text.slice(0, SHOWN_CHARS).replace(/\s*\n\s*/g, ' ')}</span>
);
