/** A title for the rows below it. Their texts begin at the same distance from the edge. */
export const SectionDivider = ({ label }: { label: string }) => (
  <div className="text-medium text-faint flex items-center gap-3 px-2.75 pt-4 pb-1">
    <span className="shrink-0">{label}</span>
    <span className="bg-primary/6 h-px grow" />
  </div>
);
