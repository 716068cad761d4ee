/** The title beside an icon in a pill. It slides out while the pointer is on the element marked `group/titles`. */
export const SlidingTitle = ({ maxWidth, children }: { maxWidth: number; children: string }) => (
  <span className="grid grid-cols-[0fr] transition-[grid-template-columns,margin] duration-300 ease-out group-hover/titles:-mr-1.5 group-hover/titles:grid-cols-[1fr] group-hover/titles:duration-200 group-focus-visible/titles:-mr-1.5 group-focus-visible/titles:grid-cols-[1fr] motion-reduce:transition-none">
    <span className="min-w-0 overflow-hidden">
      <span style={{ maxWidth: maxWidth + 18 }} className="faded-line -ml-0.5 block">
        {children}
      </span>
    </span>
  </span>
);
