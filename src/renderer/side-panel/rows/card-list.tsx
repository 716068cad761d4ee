import { memo, type ReactNode, useMemo, useState } from 'react';
import { areSame } from '../../components/ui/are-same';
import { createKeptNames } from '../../components/ui/kept-names';
import { beginsPart, cutAt } from '../../components/ui/row-parts';
import { useDrawnPart } from '../../components/ui/scrolling/use-drawn-part';

/** A card of two lines, with the gap after it. */
const CARD_PX = 66;
const GAP_PX = 6;

interface CardListProps<Item extends { id: string }> {
  items: readonly Item[];
  nameOf(item: Item): string;
  /** Draws the card of one. To be the same function each time, as `nameOf`, or all are drawn anew. */
  draw(item: Item): ReactNode;
}

/** A workspace may have thousands of finished jobs: their cards are drawn as somebody comes near. */
export function CardList<Item extends { id: string }>({ items, ...rest }: CardListProps<Item>) {
  const [nameParts] = useState(createKeptNames<string>);
  const parts = useMemo(() => {
    const cut = cutAt(items, ({ id }) => beginsPart(id));
    const names = nameParts(cut.map((part) => part.map(({ id }) => id)));
    return cut.map((part, index) => ({ name: names[index], items: part }));
  }, [items, nameParts]);
  return (
    <div className="flex flex-col gap-1.5">
      {parts.map(({ name, items }) => (
        <Part key={name} items={items} {...(rest as unknown as Omit<CardListProps<{ id: string }>, 'items'>)} />
      ))}
    </div>
  );
}

const Part = memo(
  function Part({ items, nameOf, draw }: CardListProps<{ id: string }>) {
    const [part, drawn] = useDrawnPart();
    return (
      <div
        ref={part}
        style={{ height: items.length * CARD_PX - GAP_PX }}
        className="flex flex-col gap-1.5 [content-visibility:auto]"
      >
        {drawn === 'names' &&
          items.map((item) => (
            <p key={item.id} className="h-15 truncate">
              {nameOf(item)}
            </p>
          ))}
        {drawn === 'all' && items.map(draw)}
      </div>
    );
  },
  (before, after) => before.draw === after.draw && before.nameOf === after.nameOf && areSame(before.items, after.items),
);
