import { type ReactNode, useState } from 'react';
import { DiffBlock } from '../../code/diff-block';
import { Line } from '../../gallery/line';
import { ChangedFile, type ChangeGlyph } from '../changed-file-row';
import { BodyNote, LoadingBody } from '../missing-diff';

export const title = 'Git: changed files';

const OLD = `const HOLD = 5 * MINUTE;

export const isHeld = (hold) => hold.expires > now();
`;
const NEW = `const HOLD = 15 * MINUTE;

export const isHeld = (hold) => hold.expires > now();
`;

interface SampleProps {
  glyph: ChangeGlyph;
  path: string;
  origPath?: string | null;
  counts?: [additions: number, deletions: number];
  isUnsaved?: boolean;
  /** Open from the start. */
  children?: ReactNode;
}

function Sample({ glyph, path, origPath = null, counts: [additions, deletions] = [0, 0], ...props }: SampleProps) {
  const [isOpen, setIsOpen] = useState(props.children !== undefined);
  const file = { glyph, path, origPath, additions, deletions, isOpen, isUnsaved: props.isUnsaved };
  return (
    <ChangedFile {...file} onToggle={() => setIsOpen(!isOpen)}>
      {props.children ?? <BodyNote>No content changes.</BodyNote>}
    </ChangedFile>
  );
}

const DEEP = 'packages/harbour-office/src/berths/winter-moorings/prices/2026/waiting-list-for-large-boats.test.ts';

const List = ({ className, children }: { className: string; children: ReactNode }) => (
  <div className={`border-line-faint bg-popover-bg rounded-card overflow-hidden border ${className}`}>{children}</div>
);

export default function ChangesSamples() {
  return (
    <>
      <Line label="kinds">
        <List className="w-120">
          <Sample glyph="M" path="src/seats/hold.ts" counts={[1, 1]} isUnsaved>
            <DiffBlock name="hold.ts" oldString={OLD} newString={NEW} />
          </Sample>
          <Sample glyph="A" path="src/seats/hold.test.ts" counts={[31, 0]} />
          <Sample glyph="U" path="notes.md">
            <BodyNote>New file is empty.</BodyNote>
          </Sample>
          <Sample glyph="D" path="src/seats/legacy-lock.ts" counts={[0, 58]}>
            <LoadingBody />
          </Sample>
          <Sample glyph="R" path="docs/holds.md" origPath="docs/seat-locks.md" />
          <Sample glyph="X" path="src/time.ts" counts={[9, 1]} />
        </List>
      </Line>
      <Line label="narrow">
        <List className="w-70">
          <Sample glyph="M" path={DEEP} counts={[1204, 87]} isUnsaved />
          <Sample glyph="R" path="docs/holds.md" origPath={DEEP} counts={[2, 2]} />
        </List>
      </Line>
    </>
  );
}
