/*
 * Draws one picture of the agent using a plug-in: a landscape, a curved line, and up to four
 * bubbles that name the search and the tools. The label and tools come from the props, from a
 * table of exceptions by slug, or from the catalog entry. The resulting list is matched by index
 * with fixed places. The whole is one image to screen readers and ignores the pointer.
 */
import type { CatalogEntry } from '@vorn/gateway-api/integrations';
import { colorIntegrationLogoFor } from '../../../brands/integration-brands';
import { McpLogo } from '../../../brands/mcp-logo';
import { pickTools } from './demo-tools';

interface Anchor {
  /** In percent of the picture. */
  left: number;
  /**
   * In percent too, of the height.
   */
  top: number;
}

/**
 * Bubbles fill these places in order, and what exceeds four is dropped. The `left` values serve as
 * React keys and must differ. They also limit the width: at 62, a bubble gets 38% less 16px.
 */
const DEFAULT_POSITIONS: readonly Anchor[] = [
  { left: 6, top: 16 },
  { left: 13, top: 54 },
  { left: 47, top: 35 },
  { left: 62, top: 73 },
];

/** Replaces names of the catalog that are too long or say too little. */
const PLUGIN_DEMO_OVERRIDES: ReadonlyMap<string, { label?: string; tools?: readonly string[] }> = new Map([
  ['cloudflare-workers', { label: 'Workers' }],
  [
    'cloudflare-observability',
    { label: 'Observability', tools: ['observability_keys', 'observability_values', 'workers_list'] },
  ],
  ['magic-patterns', { tools: ['create_inspiration_document', 'create_design_system', 'create_design'] }],
]);

/**
 * In units of the `viewBox` below, from its top left corner to its bottom right at 856, 573. A
 * change of the one requires a change of the other.
 */
const CURVE = 'M0 0C60 190 250 330 430 300C600 272 720 170 668 92C624 26 520 70 540 190C562 322 700 430 856 573';

interface PluginToolUseDemoProps {
  entry: CatalogEntry;
  bg: string;
  backgroundPosition?: string;
  /** The tools to name. If missing, some of the entry's are chosen. */
  tools?: readonly string[];
  /**
   * Whether the first bubble says that the tools were searched. Without it, the first tool takes
   * that place.
   */
  searchBubble?: boolean;
}

/** The agent at work with a plug-in's tools, as a picture. */
export function PluginToolUseDemo({
  entry: { slug, displayName, toolNames },
  bg,
  backgroundPosition = 'center top',
  tools,
  searchBubble = true,
}: PluginToolUseDemoProps) {
  const override = PLUGIN_DEMO_OVERRIDES.get(slug);
  const label = override?.label ?? displayName;
  // An empty `tools` array counts as given, since `??` passes over only null and undefined. The
  // entry's own names are used last.
  const shown = tools ?? override?.tools ?? pickTools(toolNames);
  // `null` stands for the search. With it, three tools fill the four places; without it, there is
  // room for four.
  const bubbles = searchBubble ? [null, ...shown] : shown;
  return (
    <div
      role="img"
      aria-label={`vorn using ${label} tools`}
      className="border-line-faint rounded-card bg-surface-active pointer-events-none relative h-80 shrink-0 overflow-hidden border bg-clip-padding select-none"
    >
      <img src={bg} alt="" style={{ objectPosition: backgroundPosition }} className="absolute size-full object-cover" />
      <div className="absolute inset-0 bg-black/10" />
      <svg
        viewBox="0 0 856 573"
        fill="none"
        aria-hidden="true"
        className="absolute top-[-3%] left-[-12%] h-[112%] w-[124%]"
      >
        <path d={CURVE} stroke="#FFFEF2" strokeWidth={1.5} strokeLinecap="round" strokeLinejoin="round" opacity={0.7} />
      </svg>
      {DEFAULT_POSITIONS.slice(0, bubbles.length).map(({ left, top }, index) => (
        <div
          key={left}
          style={{ left: `${left}%`, top: `${top}%`, maxWidth: `calc(${100 - left}% - 16px)` }}
          className="border-line-faint bg-surface-raised text-normal text-foreground/60 absolute flex items-center gap-2 rounded-full border px-3.5 py-2 whitespace-nowrap shadow-[0_12px_34px_rgb(0_0_0/24%)]"
        >
          <LogoSlot slug={slug} />
          <BubbleText label={label} tool={bubbles[index]} />
        </div>
      ))}
    </div>
  );
}

/**
 * The loose comparison also covers undefined, which the type of an indexed access may include. In
 * a tool bubble the label doesn't shrink, so a long tool name is cut first.
 */
const BubbleText = ({ label, tool }: { label: string; tool: string | null | undefined }) =>
  tool == null ? (
    <span className="truncate">Searched {label} tools</span>
  ) : (
    <>
      <span className="shrink-0">{label}</span>
      <span className="bg-surface-active text-muted rounded-small max-w-75 truncate px-1.5 font-mono text-[11.5px] leading-[18px]">
        {tool}
      </span>
    </>
  );

/**
 * Services without a logo in colour get the one of MCP. The slot is a little wider than the 15px
 * logo, so the text starts at the same distance in every bubble.
 */
function LogoSlot({ slug }: { slug: string }) {
  const Logo = colorIntegrationLogoFor(slug) ?? McpLogo;
  return (
    <span aria-hidden="true" className="flex w-[17px] shrink-0 justify-center">
      <Logo size={15} />
    </span>
  );
}
