import type { ReactElement } from 'react';
import { DrawnWhenNear } from '../card/growing-rows';

/** How many comments are drawn at once: as many as a window shows. */
const FIRST_BOXES = 5;

interface CommentListProps {
  /**
   * Each box should have a key of its own. While people read, new comments push out the oldest, and the others must
   * stay in place.
   */
  boxes: readonly ReactElement[];
}

export function CommentList({ boxes }: CommentListProps) {
  const drawn = new Map<string | null, number>();
  return (
    <div className="flex flex-col gap-4">
      {boxes.map((box, index) => {
        const twins = drawn.get(box.key) ?? 0;
        drawn.set(box.key, twins + 1);
        return (
          <DrawnWhenNear key={`${box.key} ${twins}`} isFirst={index < FIRST_BOXES} height={120}>
            {box}
          </DrawnWhenNear>
        );
      })}
    </div>
  );
}
