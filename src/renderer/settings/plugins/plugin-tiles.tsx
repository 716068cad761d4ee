import type { CatalogEntry, TestResult } from '@vorn/gateway-api/integrations';
import { Plus } from 'lucide-react';
import { memo, type ReactElement, type ReactNode } from 'react';
import { IntegrationIcon } from '../../brands/integration-icon';
import { squircleClip } from '../../brands/squircle';
import { Dot, STATUS_DOT_CLASS } from '../../components/ui/dot';
import { Card } from '../../components/ui/page/card';
import { useDrawnPart } from '../../components/ui/scrolling/use-drawn-part';
import { type ConnectionTone, type CustomServerStatus, describeCustomStatus, StatusGlyph } from './plugin-status';

interface PluginTileProps {
  entry: CatalogEntry;
  tone: ConnectionTone;
  onOpen(entry: CatalogEntry): void;
}

export const PluginTile = memo(function PluginTile({ entry, tone, onOpen }: PluginTileProps) {
  return (
    <Card
      as="button"
      type="button"
      interactive
      onClick={() => onOpen(entry)}
      className="shadow-raised relative flex h-[150px] min-w-0 flex-col justify-between p-4 text-left"
    >
      <IntegrationIcon slug={entry.slug} size={52} />
      <span className="w-full">
        <span className="text-large text-highlight block truncate font-medium">{entry.displayName}</span>
        <span className="text-normal text-muted block truncate">{entry.description}</span>
      </span>
      <Corner>
        <StatusGlyph tone={tone} />
      </Corner>
    </Card>
  );
});

export const CompactTile = memo(function CompactTile({ entry, tone, onOpen }: PluginTileProps) {
  return (
    <SmallTile
      interactive
      icon={<IntegrationIcon slug={entry.slug} size={44} />}
      name={entry.displayName}
      line={entry.description || entry.url}
      badge={<StatusGlyph tone={tone} />}
      onClick={() => onOpen(entry)}
    />
  );
});

const CUSTOM_DOTS: Record<CustomServerStatus['dot'], { label: string; className: string }> = {
  ok: { label: 'Connected', className: STATUS_DOT_CLASS.success },
  bad: { label: 'Connection issue', className: 'bg-error' },
  checking: { label: 'Checking', className: 'bg-warning' },
  unknown: { label: 'Status unknown', className: 'bg-surface-pressed' },
};

interface CustomServerRowProps {
  entry: CatalogEntry;
  test: TestResult | undefined;
  testing: boolean;
  onOpen(entry: CatalogEntry): void;
}

export const CustomServerRow = memo(function CustomServerRow({ entry, test, testing, onOpen }: CustomServerRowProps) {
  const { dot, line } = describeCustomStatus(entry, test, testing);
  const { label, className } = CUSTOM_DOTS[dot];
  return (
    <SmallTile
      icon={<IntegrationIcon slug={entry.slug} size={44} />}
      name={entry.displayName}
      line={line}
      badge={
        <span role="img" aria-label={label} className="flex">
          <Dot className={className} pulse={dot === 'checking'} />
        </span>
      }
      onClick={() => onOpen(entry)}
    />
  );
});

export const NewServerTile = ({ onClick }: { onClick(): void }) => (
  <SmallTile
    interactive
    icon={
      <span
        style={{ clipPath: squircleClip(44) }}
        className="bg-button text-on-button flex size-11 shrink-0 items-center justify-center"
      >
        <Plus size={20} />
      </span>
    }
    name="New server"
    line="Connect a custom MCP"
    onClick={onClick}
  />
);

interface SmallTileProps {
  interactive?: boolean;
  icon: ReactNode;
  name: string;
  line: string | null;
  badge?: ReactNode;
  onClick(): void;
}

const SmallTile = ({ interactive = false, icon, name, line, badge, onClick }: SmallTileProps) => (
  <Card
    as="button"
    type="button"
    interactive={interactive}
    onClick={onClick}
    className="relative flex min-w-0 items-center gap-3 p-3 text-left"
  >
    {icon}
    <span className="min-w-0 flex-1 pr-4">
      <span className="text-medium text-highlight block truncate">{name}</span>
      <span className="text-normal text-muted block truncate">{line}</span>
    </span>
    <Corner>{badge}</Corner>
  </Card>
);

const Corner = ({ children }: { children: ReactNode }) => (
  <span className="absolute top-3 right-3 flex size-3.5 items-center justify-center">{children}</span>
);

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
