import { breakLoneCarriageReturns } from '@vorn/client-core/text/line-endings';
import { useMemo, useState } from 'react';
import { DiffLines } from './diff-lines';
import { diffSections } from './diff-sections';

interface DiffBlockProps {
  /** Its ending chooses the grammar. */
  name: string;
  oldString: string;
  newString: string;
  /** The line of the file at which the texts begin. */
  startLine?: number;
  /** Lines that are left out can be shown. */
  expandable?: boolean;
  lineNumbers?: boolean;
}

/** Shows how one text became another, as a diff. */
export function DiffBlock({ name, oldString, newString, startLine, expandable = false, lineNumbers }: DiffBlockProps) {
  const [opened, setOpened] = useState<ReadonlySet<number>>(new Set());
  const oldText = useMemo(() => breakLoneCarriageReturns(oldString), [oldString]);
  const newText = useMemo(() => breakLoneCarriageReturns(newString), [newString]);
  const parts = useMemo(() => diffSections(oldText, newText, startLine, opened), [oldText, newText, startLine, opened]);
  return (
    <DiffLines
      {...{ name, parts, oldText, newText, lineNumbers }}
      gaps={expandable ? ({ line }) => setOpened(new Set([...opened, line])) : 'bar'}
    />
  );
}
