import { areSame } from '@vorn/client-core/store/are-same';
import { memo, type ReactNode } from 'react';
import { useDrawnPart } from '../../components/ui/scrolling/use-drawn-part';

/** The height of a card with two lines, and of the gap below it. */
const CARD_PX = 66;
const GAP_PX = 6;
const PART_CARDS = 20;

interface CardListProps<Item extends { id: string }> {
  items: readonly Item[];
  nameOf(item: Item): string;
  /** Draws an item's card. Like `nameOf`, it must stay the same function, or all cards are rendered again. */
  draw(item: Item): ReactNode;
}

/**
 * A list of cards. A workspace may have thousands of finished jobs, so cards are drawn only when they come near the
 * view.
 */
export const CardList = <Item extends { id: string }>({ items, ...rest }: CardListProps<Item>) => (
  <div className="flex flex-col gap-1.5">
    {partsOf(items).map(({ name, items }) => (
      <Part key={name} items={items} {...(rest as unknown as Omit<CardListProps<{ id: string }>, 'items'>)} />
    ))}
  </div>
);

/**
 * Cuts the list into parts. They are counted from the end, since new items come first: each then moves few cards to
 * another part.
 */
function partsOf<Item>(items: readonly Item[]) {
  const count = Math.ceil(items.length / PART_CARDS);
  return Array.from({ length: count }, (_, index) => {
    const name = count - index;
    const end = items.length - (name - 1) * PART_CARDS;
    return { name, items: items.slice(Math.max(0, end - PART_CARDS), end) };
  });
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
