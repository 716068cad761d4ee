// biome-ignore-all lint/a11y/useSemanticElements: a table would lay out its rows by itself
// biome-ignore-all lint/a11y/useFocusableInteractive: the grid keeps the focus, and names the row that the keys are at
import type { ComponentProps } from 'react';

/** A list of rows to tick, described to screen readers as a grid. It has the focus, and takes the keys for all rows. */
export const Grid = ({ className = '', ...props }: ComponentProps<'div'>) => (
  <div
    role="grid"
    aria-multiselectable="true"
    tabIndex={0}
    {...props}
    className={`@container outline-none ${className}`}
  />
);

export const GridGroup = (props: ComponentProps<'div'>) => <div role="rowgroup" {...props} />;
export const GridRow = (props: ComponentProps<'div'>) => <div role="row" {...props} />;
export const GridCell = (props: ComponentProps<'span'>) => <span role="gridcell" {...props} />;
