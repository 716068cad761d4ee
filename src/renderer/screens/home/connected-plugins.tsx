import type { CatalogEntry } from '@vorn/gateway-api/integrations';
import { Plus } from 'lucide-react';
import { colorIntegrationLogoFor } from '../../brands/integration-brands';
import { McpLogo } from '../../brands/mcp-logo';
import { IconButton } from '../../components/ui/controls/icon-button';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { useStore } from '../../store/app-store';

const openPlugins = () => useStore.getState().openPage({ type: 'plugins' });

interface ConnectedPluginsRowProps {
  plugins: readonly Pick<CatalogEntry, 'slug' | 'displayName'>[];
}

/** The services that the agent can use for the briefing. */
export function ConnectedPluginsRow({ plugins }: ConnectedPluginsRowProps) {
  if (plugins.length === 0) return <ConnectPluginsEmptyState onClick={openPlugins} />;
  return (
    <div className="flex flex-wrap items-center gap-y-1 pl-1.5">
      {plugins.map(({ slug, displayName }) => {
        const Logo = colorIntegrationLogoFor(slug) ?? McpLogo;
        return (
          <Tooltip key={slug} message={displayName} placement="below">
            <span
              role="img"
              aria-label={displayName}
              className="border-line-faint bg-surface-raised relative -ml-1.5 flex size-7 items-center justify-center rounded-full border"
            >
              <Logo size={15} />
            </span>
          </Tooltip>
        );
      })}
      <Tooltip message="Connect more plugins" placement="below">
        <IconButton icon={Plus} aria-label="Connect more plugins" onClick={openPlugins} className="ml-1" />
      </Tooltip>
    </div>
  );
}

const EMPTY_STATE_CONNECTOR_SLUGS = ['linear', 'github', 'slack', 'x'];
const ORB = 'border-line-strong relative flex size-7 items-center justify-center rounded-full border border-dashed';

/** A button with a few services that could be connected. They are pale until the pointer is on it. */
export const ConnectPluginsEmptyState = ({ onClick }: { onClick(): void }) => (
  <button
    type="button"
    onClick={onClick}
    className="group text-normal text-muted hover:text-highlight flex items-center gap-3 rounded-full transition-colors duration-200"
  >
    Add plugins
    <span aria-hidden="true" className="flex pl-1.5">
      {EMPTY_STATE_CONNECTOR_SLUGS.map((slug, index) => {
        const Logo = colorIntegrationLogoFor(slug) ?? McpLogo;
        return (
          <span
            key={slug}
            style={{ zIndex: EMPTY_STATE_CONNECTOR_SLUGS.length - index }}
            className={`${ORB} bg-surface-page -ml-1.5`}
          >
            <span className="opacity-55 saturate-45 transition duration-200 group-hover:opacity-100 group-hover:saturate-100">
              <Logo size={slug === 'x' ? 12 : 15} />
            </span>
          </span>
        );
      })}
      <span
        className={`${ORB} text-dim group-hover:text-highlight -ml-1.5 transition-[margin,color] duration-200 group-hover:ml-2.5`}
      >
        <Plus size={14} />
      </span>
    </span>
  </button>
);
