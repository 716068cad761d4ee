/** One of an issue's labels. */
export const LabelPill = ({ name }: { name: string }) => (
  <span className="border-line text-small text-muted max-w-32 shrink-0 truncate rounded-full border px-2">{name}</span>
);
