import type { ReactElement } from 'react';
import { useDrawnPart } from '../../components/ui/scrolling/use-drawn-part';

const COLUMNS = 3;
const PART_TILES = COLUMNS * 2;
/** How many parts are drawn at first: as many as a usual window shows. */
const FIRST_PARTS = 4;
const TILE_PX = 70;
const GAP_PX = 12;

/** Small tiles, each with a key. There can be hundreds, so those out of view are drawn when the window has time. */
export function TileGrid({ tiles }: { tiles: readonly ReactElement[] }) {
  const parts = Array.from({ length: Math.ceil(tiles.length / PART_TILES) }, (_, part) => part);
  return (
    <div className="@container flex flex-col gap-3">
      {parts.map((part) => (
        <Part key={part} isFirst={part < FIRST_PARTS} tiles={tiles.slice(part * PART_TILES, (part + 1) * PART_TILES)} />
      ))}
    </div>
  );
}

function Part({ isFirst, tiles }: { isFirst: boolean; tiles: readonly ReactElement[] }) {
  const [part, drawn] = useDrawnPart();
  const isDrawn = isFirst || drawn !== 'nothing';
  const height = Math.ceil(tiles.length / COLUMNS) * (TILE_PX + GAP_PX) - GAP_PX;
  return (
    <div
      ref={part}
      style={isDrawn ? { containIntrinsicHeight: `auto ${height}px` } : { height }}
      className="grid auto-rows-[70px] grid-cols-1 gap-3 [content-visibility:auto] [overflow-clip-margin:3px] @md:grid-cols-2 @xl:grid-cols-3"
    >
      {isDrawn && tiles}
    </div>
  );
}
